#include "social/chat/MessageMenu.h"

#include "social/SocialDialog.h"
#include "social/chat/SocialController.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"

#include <algorithm>

using ui::text;

void MessageMenu::open(const qel::QELReader* bubble, std::shared_ptr<ChatMessage> message) {
    SocialDialog* menu = SocialDialog::open(chat_.owner(), "layout/socialmenu.qel", "bg", SocialDialog::MenuTag);
    if (!menu) return;
    const auto* content = bubble->find<engine::Label>("content");
    const bool isText = content && content->isVisible() && message->kind() != ChatMessage::Kind::Voice;
    menu->onClick("delete", [this, message] { chat_.deleteMessage(message); });
    // Pictures, emotes and voices have no text to copy, and a note of the hall is kept nowhere.
    const bool isOnItsWay = chat_.mail->isWaiting(*message);
    const std::pair<const char*, bool> buttons[] = {
        {"copy", isText},
        {"relay", !isOnItsWay},
        {"delete", isOnItsWay ? chat_.mail->canWithdraw(*message) : message->isKept()},
    };
    constexpr float Step = 226;
    float x = -Step / 2 * float(std::ranges::count(buttons, true, &std::pair<const char*, bool>::second) - 1);
    for (const auto& [name, isOffered] : buttons) {
        menu->reader->setNodeVisiable(name, isOffered);
        engine::Node* button = menu->reader->find(name);
        if (!button || !isOffered) continue;
        button->setPositionX(x);
        x += Step;
    }
    menu->onClick("copy", [this, shown = content ? content->text() : ""] {
        fn::FunctionFactory::getInstance()->invoke("platform", "pasteBoard " + shown);
        MessageController::tip(chat_.owner(), text("pasteboard_any_ok"));
    });
    menu->onClick("relay", [this, message] { chooseSession(message); });
}

void MessageMenu::chooseSession(std::shared_ptr<ChatMessage> message) {
    SocialDialog* dialog = SocialDialog::open(chat_.owner(), "layout/socialchoosesession.qel", "bg");
    if (!dialog) return;
    sessions_ = {};
    sessions_.open(dialog, "sessionList", "layout/socialfriend_item1.qel");
    sessions_.show(chat_.chats.all(), [this, dialog, message](qel::QELReader* row, const auto& session) {
        ui::setShortText(row->find<engine::Label>("name"), session->name);
        row->setLabelString("datetime", session->time);
        chat_.showAvatar(row, session->avatar, session->gender, session->level);
        row->addClickEventListener("btn", [this, dialog, message, session] {
            dialog->close();
            relay(*message, *session);
        });
    });
}

// A copy travels: the message on the screen keeps its number and its sender.
void MessageMenu::relay(const ChatMessage& message, const ChatSession& session) {
    auto copy = std::make_shared<ChatMessage>();
    copy->contentType = message.contentType;
    copy->content = message.content;
    copy->action = message.action;
    copy->attachment = message.attachment;
    const bool isSent = chat_.mail->onWebSocketMessageSend(session, std::move(copy));
    MessageController::tip(chat_.owner(), text(isSent ? "relay_ok" : "chat_waits"));
}
