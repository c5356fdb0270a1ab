// The small dialogs over the chat.
#include "social/chat/SocialController.h"

#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "social/PicturePreview.h"
#include "social/SocialDialog.h"
#include "social/contacts/AddMenu.h"
#include "social/contacts/SocialUserInfoController.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"

#include <algorithm>

using ui::text;

void SocialController::showAddMenuDialog() { openAddMenu(this, reader->find<engine::Widget>("addFriBtn")); }

// A session without a positive id has no card. The change is matched by key, because the card may
// hold another object for the same chat than the list does.
void SocialController::showSocialInfoDialog(std::shared_ptr<ChatSession> session) {
    if (session->id < 1) return;
    SocialUserInfoController::showSocialInfo(owner(), std::move(session), [this](const ChatSession& changed) {
        // The list is brought up to date even if the chat has closed. What follows touches the
        // screen and needs it running.
        for (const auto& each : sessions)
            if (each->key == changed.key) each->blocked = changed.blocked;
        if (!owner()->isRunning()) return; // the card has closed together with the chat
        refreshSessionList();
        if (changed.key != currentSession->key) return;
        conversation.openGap(); // while somebody is blocked nothing of his is shown
        // After a block is lifted, the messages missed meanwhile are fetched. While it lasts, the
        // gap stays open.
        if (!changed.blocked) catchUp();
    });
}

// Which buttons are offered is settled once, when the menu opens. A message still on its way
// cannot be relayed, and it can be deleted only if the mail can still withdraw it.
void SocialController::showMenuDialog(qel::QELReader* bubble, std::shared_ptr<ChatMessage> message) {
    SocialDialog* menu = SocialDialog::open(owner(), "layout/socialmenu.qel", "bg", SocialDialog::MenuTag);
    if (!menu) return;
    const auto* content = bubble->find<engine::Label>("content");
    const bool isText = content && content->isVisible() && message->kind() != ChatMessage::Kind::Voice;
    menu->onClick("delete", [this, message] { deleteMessage(message); });
    // Pictures, emotes and voices have no text to copy, and a note of the hall is kept nowhere.
    const bool isOnItsWay = mail->isWaiting(*message);
    const std::pair<const char*, bool> buttons[] = {
        {"copy", isText},
        {"relay", !isOnItsWay},
        {"delete", isOnItsWay ? mail->canWithdraw(*message) : message->isKept()},
    };
    constexpr float Step = 226;
    // The offered buttons stand centred around 0. Three begin at -226 and stand at -226, 0 and
    // 226, two at -113 and 113, a single one at 0. With none the start is 113, but nobody uses it.
    float x = -Step / 2 * float(std::ranges::count(buttons, true, &std::pair<const char*, bool>::second) - 1);
    for (const auto& [name, isOffered] : buttons) {
        menu->reader->setNodeVisiable(name, isOffered);
        engine::Node* button = menu->reader->find(name);
        // A button that is hidden or absent takes no step, so the next one moves up into its
        // place.
        if (!button || !isOffered) continue;
        button->setPositionX(x);
        x += Step;
    }
    // The text is copied when the menu opens, because the bubble may be emptied by showNearBubbles
    // while the menu is still there.
    menu->onClick("copy", [this, shown = content ? content->text() : ""] {
        fn::FunctionFactory::getInstance()->invoke("platform", "pasteBoard " + shown);
        MessageController::tip(owner(), text("pasteboard_any_ok"));
    });
    menu->onClick("relay", [this, message] { showChooseSessionDialog(message); });
}

void SocialController::showChooseSessionDialog(std::shared_ptr<ChatMessage> message) {
    SocialDialog* dialog = SocialDialog::open(owner(), "layout/socialchoosesession.qel", "bg");
    if (!dialog) return;
    // The rows of an earlier dialog are dropped before the list of this one is opened.
    relayRows = {};
    relayRows.open(dialog, "sessionList", "layout/socialfriend_item1.qel");
    relayRows.show(sessions, [this, dialog, message](qel::QELReader* row, const auto& session) {
        ui::setShortText(row->find<engine::Label>("name"), session->name);
        row->setLabelString("datetime", session->time);
        showAvatar(row, session->avatar, session->gender, session->level);
        // Message and session are held by the listener itself, so the choice still works if the
        // list of sessions is replaced while the dialog is open.
        row->addClickEventListener("btn", [this, dialog, message, session] {
            dialog->close();
            relay(*message, *session);
        });
    });
}

// A copy travels: the message on the screen keeps its number and its sender.
void SocialController::relay(const ChatMessage& message, const ChatSession& session) {
    auto copy = std::make_shared<ChatMessage>();
    copy->contentType = message.contentType;
    copy->content = message.content;
    copy->action = message.action;
    copy->attachment = message.attachment;
    const bool isSent = mail->onWebSocketMessageSend(session, std::move(copy));
    MessageController::tip(owner(), text(isSent ? "relay_ok" : "chat_waits"));
}

void SocialController::showPreviewImageDialog(const engine::Node* picture) {
    // The user data is a pointer to a shared pointer, hence the two steps to the attachment. A
    // picture without a message opens nothing.
    const auto* message = picture ? picture->userData<std::shared_ptr<ChatMessage>>() : nullptr;
    if (message) showPicturePreview(owner(), (*message)->attachment);
}
