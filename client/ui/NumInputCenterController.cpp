/*
 * Opens a number pad filled with the number stored last, lets the shared pad code type into the
 * text, and on "ok" checks it, stores it and hands it over. A refused number leaves the window
 * open with a tip.
 */
#include "ui/NumInputCenterController.h"

#include "engine/ui/Widget.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"
#include "ui/NumberKeys.h"
#include "ui/Texts.h"

namespace {

constexpr const char* HistoryKey = "user_history_room_num";

} // namespace

void NumInputCenterController::showSelectRoom(engine::Node* parent, const std::string& mode, Done onDone) {
    engine::Node* popup = qel::QELDirector::getInstance()->openWindow(parent, "layout/inputcenter.qel", mode);
    if (auto* controller = qel::findController<NumInputCenterController>(popup))
        controller->callback = std::move(onDone);
}

void NumInputCenterController::onEnter() {
    QELController::onEnter();
    mode = owner()->userText();
    if (mode == "fbinviter") reader->setSpriteFrameName("title", "title_feedback_friend.png");
    text = UserManager::getInstance()->getStringForKey(HistoryKey);
    const auto showNumber = [this] {
        reader->setLabelString("result", text);
        reader->setNodeVisiable("hint", text.empty());
    };
    showNumber();
    // The stored text has to be there already: the pad looks once, now, whether it is empty, to
    // know if the first digit replaces it.
    ui::addNumberPad(reader.get(), text, showNumber);
    reader->addClickEventListener("ok", [this] { confirm(); });
}

void NumInputCenterController::confirm() {
    const auto refuse = [this](const char* key) { MessageController::tip(owner(), ui::text(key)); };
    UserManager* session = UserManager::getInstance();
    if (text.empty()) return refuse("room_num_null");
    if (mode == "fbinviter" && text == std::to_string(session->getUser()->id)) return refuse("fbinviter_is_self");

    session->setStringForKey(HistoryKey, text);
    // Number and callback are copied because removing the window can end this controller; after
    // that no member may be touched.
    const std::string number = text;
    const Done done = callback;
    owner()->removeFromParent();
    if (done) done(number);
}
