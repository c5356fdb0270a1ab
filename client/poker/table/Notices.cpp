#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/draw/Label.h"
#include "engine/scene/Action.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "poker/table/PokerTableController.h"
#include "session/UserManager.h"
#include "ui/ConfirmController.h"
#include "ui/MessageController.h"

using engine::Node;
using namespace pokertable;

namespace {

const engine::Vec2 NoticeStart{10, 40}; // in the strip
constexpr float Margin = 60;
constexpr float SecondsToRead = 3; // before a long text begins to move
constexpr float StepSeconds = 0.04f;
constexpr float SecondsOfTip = 8;
constexpr int OneIn = 16; // seconds bring a tip

bool wantsNotices() { return UserManager::getInstance()->getBoolForKey("enable_notice", true); }

} // namespace

void PokerTableController::onMessage(const Document& message) {
    const std::string text = JsonUtil::getString(message, Text);
    switch (const auto kind = PokerMessageKind(JsonUtil::getInt(message, MessageKind))) {
    case PokerMessageKind::Chat:
        return onChat({.senderId = JsonUtil::getInt(message, Speaker),
                       .targetId = JsonUtil::getInt(message, Target),
                       .value = JsonUtil::getInt(message, Item),
                       .text = text});
    case PokerMessageKind::Tip:
        return MessageController::tip(text);
    case PokerMessageKind::Box:
        return MessageController::show(nullptr, text);
    case PokerMessageKind::Notice:
    case PokerMessageKind::NoticeReset:
        return gameNotice(kind, kind == PokerMessageKind::Notice ? text : "");
    case PokerMessageKind::Question: {
        const auto answer = [table = engine::Weak<PokerTableController>(this)](int value) {
            return [table, value](engine::Widget*) {
                if (table) table->onWebSocketSendConfirmMsg(value);
            };
        };
        ConfirmController::confirm(nullptr, text, answer(1), answer(2));
        return;
    }
    case PokerMessageKind::Command:
        fn::FunctionFactory::getInstance()->invoke(JsonUtil::getString(message, Command));
        return;
    }
}

// --- The strip: a notice of the server, or now and then a tip

void PokerTableController::gameNotice(PokerMessageKind kind, const std::string& text) {
    engine::log("gameNotice");
    Node* strip = reader->find("nodeNotice");
    const bool isNotice = kind == PokerMessageKind::Notice;
    if (!strip || !reader->find("noticeLabel") || (isNotice && text.empty())) return;
    bindNotice(text);
    strip->stopAllActions();
    strip->unschedule("tip");
    strip->unschedule("notice");
    strip->setVisible(isNotice && wantsNotices());
    if (isNotice)
        strip->schedule(
            "notice", [strip](float) { strip->setVisible(wantsNotices()); }, 1);
    else
        strip->schedule(
            "tip", [this](float) { checkTips(); }, 1);
    strip->unschedule("scroll");
    strip->schedule(
        "scroll", [this](float) { scrollNotice(); }, StepSeconds, Node::Forever, SecondsToRead);
}

// "words|command": a tap on the words runs the command.
void PokerTableController::bindNotice(const std::string& text) {
    const std::vector<std::string> parts = qel::StringUtil::splitString(text, "|");
    reader->addClickEventListener("noticeBtn", [command = parts.size() >= 2 ? parts[1] : ""] {
        if (!command.empty()) fn::FunctionFactory::getInstance()->invoke(command);
    });
    if (engine::Label* label = reader->setLabelString("noticeLabel", parts.empty() ? "" : parts[0]))
        label->setPosition(NoticeStart);
}

void PokerTableController::checkTips() {
    Node* strip = reader->find("nodeNotice");
    if (!wantsNotices()) return strip->setVisible(false);
    if (engine::randomInt(1, OneIn) != 1) return;
    const auto& tips = PokerTableManager::getInstance()->getTipDatas();
    const auto mine = tips.find(table_->gameType);
    if (mine == tips.end() || mine->second.empty()) return onWebSocketSendDataMsg();
    if (strip->isVisible()) return;
    const std::string& tip = mine->second[std::size_t(engine::randomInt(0, int(mine->second.size()) - 1))];
    if (tip.empty()) return;
    bindNotice(tip);
    strip->runAction(engine::sequence({engine::show(), engine::wait(SecondsOfTip), engine::hide()}));
}

// A text that is longer than the strip runs through it, and comes in again from the right.
void PokerTableController::scrollNotice() {
    const Node* strip = reader->find("nodeNotice");
    auto* label = reader->find<engine::Label>("noticeLabel");
    if (!strip || !label) return;
    const float width = label->boundingBox().size().width;
    if (strip->contentSize().width - Margin >= width) return;
    const float x = label->position().x - 1;
    label->setPositionX(x < -width ? strip->contentSize().width : x);
}
