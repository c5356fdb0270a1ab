/*
 * Fills the strip over the table with a notice or with hints, and moves a text that is too long.
 * Both ways in pass through begin, which replaces the text and restarts two timers on the strip:
 * one decides each second what is to be seen, the other scrolls. A notice stays and is only hidden
 * while there is no room for it; hints are drawn by lot and vanish by themselves.
 */
#include "poker/table/NoticeStrip.h"

#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/draw/Label.h"
#include "engine/scene/Action.h"
#include "framework/FunctionFactory.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/table/PokerTable.h"
#include "session/UserManager.h"

#include <algorithm>

using engine::Node;

namespace poker {

namespace {

const engine::Vec2 Start{2, 40}; // in the strip
constexpr float Margin = 76;
constexpr float SecondsToRead = 3; // before a long text begins to move
constexpr float StepSeconds = 0.04f;
constexpr float SecondsOfHint = 8;
constexpr int OneIn = 16; // seconds bring a hint

bool wantsNotices() { return UserManager::getInstance()->getBoolForKey("enable_notice", true); }

} // namespace

void NoticeStrip::showNotice(const std::string& text) {
    // The room is tested again each second, so the notice gives way when the result appears and
    // returns when it is gone.
    if (!text.empty()) begin(text, hasRoom(), [this] { table_.reader->setNodeVisiable("nodeNotice", hasRoom()); });
}

// The verdict of four players stands where the strip is.
bool NoticeStrip::hasRoom() const {
    const Node* result = table_.reader->find("nodeResult");
    const bool isCovered = PokerCardManager::getInstance()->getPlayerCount() == 4 && result && result->isVisible();
    return wantsNotices() && !isCovered;
}

void NoticeStrip::showHints(int gameType) {
    begin("", false, [this, gameType] { showHint(gameType); });
}

void NoticeStrip::begin(const std::string& text, bool isVisible, std::function<void()> eachSecond) {
    engine::log("gameNotice");
    Node* strip = table_.reader->find("nodeNotice");
    if (!strip || !table_.reader->find("noticeLabel")) return;
    write(text);
    // A hint that is still showing has a hide waiting at its end, which would otherwise take the
    // new text away.
    strip->stopAllActions();
    strip->setVisible(isVisible);
    strip->unschedule("notice");
    strip->schedule(
        "notice", [eachSecond = std::move(eachSecond)](float) { eachSecond(); }, 1);
    // One unit each 0.04 seconds makes 25 units a second, after the pause for reading.
    strip->unschedule("scroll");
    strip->schedule(
        "scroll", [this](float) { scroll(); }, StepSeconds, Node::Forever, SecondsToRead);
}

void NoticeStrip::write(const std::string& text) {
    // "Hello|open" shows Hello and a tap runs open. Without the bar the command is empty and a tap
    // does nothing.
    const std::vector<std::string> parts = qel::StringUtil::splitString(text, "|");
    table_.reader->addClickEventListener("noticeBtn", [command = parts.size() >= 2 ? parts[1] : ""] {
        if (!command.empty()) fn::FunctionFactory::getInstance()->invoke(command);
    });
    engine::Label* label = table_.reader->setLabelString("noticeLabel", parts.empty() ? "" : parts[0]);
    const Node* strip = table_.reader->find("nodeNotice");
    if (!label || !strip) return;
    label->setPosition(Start);
    // A little smaller it may stand still.
    constexpr float Smallest = 0.8f;
    constexpr float BeforeTheEdge = 12;
    const float room = strip->contentSize().width - Margin - BeforeTheEdge;
    // With a strip 500 wide the room is 412. A label of 450 gets 0.92 and stands still; one of 600
    // would need 0.69, so it keeps its full size and scrolls. The lower limit of 1 avoids a
    // division by zero for an empty text.
    const float scale = room / std::max(1.f, label->contentSize().width);
    label->setScale(scale < Smallest ? 1 : std::min(1.f, scale));
}

void NoticeStrip::showHint(int gameType) {
    Node* strip = table_.reader->find("nodeNotice");
    const Node* result = table_.reader->find("nodeResult");
    if (!wantsNotices() || (result && result->isVisible())) return strip->setVisible(false);
    // Drawn once a second, this lets a hint through about every 16 seconds. It stands before the
    // search, so that missing hints are not asked for each second either.
    if (engine::randomInt(1, OneIn) != 1) return;
    const auto& hints = PokerTableManager::getInstance()->getTipDatas();
    const auto mine = hints.find(gameType);
    if (mine == hints.end() || mine->second.empty()) return askForHints_();
    if (strip->isVisible()) return;
    const std::string& hint = mine->second[std::size_t(engine::randomInt(0, int(mine->second.size()) - 1))];
    if (hint.empty()) return;
    write(hint);
    strip->runAction(engine::sequence({engine::show(), engine::wait(SecondsOfHint), engine::hide()}));
}

// A text that is longer than the strip runs through it, and comes in again from the right.
void NoticeStrip::scroll() {
    const Node* strip = table_.reader->find("nodeNotice");
    auto* label = table_.reader->find<engine::Label>("noticeLabel");
    if (!strip || !label) return;
    const float width = label->boundingBox().size().width;
    // The bounding box includes the scale, so a label that was made to fit does not move.
    if (strip->contentSize().width - Margin >= width) return;
    const float x = label->position().x - 1;
    // In a strip 500 wide, a text of 600 runs down to -600 and then starts again at 500.
    label->setPositionX(x < -width ? strip->contentSize().width : x);
}

} // namespace poker
