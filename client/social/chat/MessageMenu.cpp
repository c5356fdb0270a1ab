/*
 * Opens the menu of a single message and carries out what is chosen there: copying, passing on or
 * deleting. The message is coloured while the menu is open, and the board is sized to the buttons
 * on offer before a place beside the bubble is sought. Passing on leads through a second dialog
 * with the list of chats, whose choice sends a copy through the mail. The handlers share ownership
 * of the message, so it lives on even if the chat drops it meanwhile.
 */
#include "social/chat/MessageMenu.h"

#include "engine/draw/Sprite.h"
#include "social/SocialDialog.h"
#include "social/chat/SocialController.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"

#include <algorithm>
#include <vector>

using ui::text;

void MessageMenu::open(const qel::QELReader* bubble, std::shared_ptr<ChatMessage> message) {
    SocialDialog* menu = SocialDialog::open(chat_.owner(), "layout/socialmenu.qel", "bg", SocialDialog::MenuTag);
    if (!menu) return;
    mark(bubble->find("contentbg"), menu->owner());
    const auto* content = bubble->find<engine::Label>("content");
    const bool isText = content && content->isVisible() && message->kind() != ChatMessage::Kind::Voice;
    menu->onClick("delete", [this, message] { chat_.deleteMessage(message); });
    // Pictures, emotes and voices have no text to copy, and a note of the hall is kept nowhere.
    const bool isOnItsWay = chat_.mail->isWaiting(*message);
    // What is still on its way cannot be passed on, and is deleted only if the mail can withdraw
    // it. Anything else can be deleted only if it is kept.
    const std::pair<const char*, bool> buttons[] = {
        {"copy", isText},
        {"relay", !isOnItsWay},
        {"delete", isOnItsWay ? chat_.mail->canWithdraw(*message) : message->isKept()},
    };
    std::vector<engine::Node*> offered;
    for (const auto& [name, isOffered] : buttons) {
        menu->reader->setNodeVisiable(name, isOffered);
        // Only buttons that the layout has and this message allows are collected, so the board
        // leaves no gaps for the others.
        if (engine::Node* button = menu->reader->find(name); button && isOffered) offered.push_back(button);
    }
    // Without a positive step the board and its buttons stay where the layout puts them.
    if (const float step = menu->reader->getPropertyFloat("buttonStep"); step > 0)
        hangBeside(bubble->find("btn"), menu, offered, step);
    // The text is taken from the label now, so it is what the bubble shows, with long text already
    // cut, and the bubble is not needed later.
    menu->onClick("copy", [this, shown = content ? content->text() : ""] {
        fn::FunctionFactory::getInstance()->invoke("platform", "pasteBoard " + shown);
        MessageController::tip(chat_.owner(), text("pasteboard_any_ok"));
    });
    menu->onClick("relay", [this, message] { chooseSession(message); });
}

// As wide as its buttons ask for.
void MessageMenu::hangBeside(const engine::Node* message, SocialDialog* menu, const std::vector<engine::Node*>& buttons,
                             float step) const {
    constexpr float Margin = 16;
    auto* board = menu->reader->find<engine::NineSliceSprite>("bg");
    if (!board) return;
    // With a step of 60, three buttons have their middles at 46, 106 and 166, on a board 3 * 60 +
    // 2 * 16 = 212 wide.
    for (std::size_t i = 0; i < buttons.size(); ++i)
        buttons[i]->setPositionX(Margin + step * (float(i) + 0.5f));
    board->setPreferredSize({step * float(buttons.size()) + 2 * Margin, board->contentSize().height});
    // Needs the new width, and the dialog mode below needs the final box, so the order matters.
    placeBeside(message, board);
    qel::QELDirector::getInstance()->enableDialogMode(menu->owner(), board->boundingBox(), true);
}

// Shows which message is meant, for as long as the menu is open.
void MessageMenu::mark(const engine::Node* background, engine::Node* menu) const {
    constexpr engine::Color3 Chosen{255, 222, 150};
    if (!background) return;
    // Weak, because the bubble may leave the list while the menu is open; parts that are gone are
    // skipped when the colour is put back.
    std::vector<engine::Weak<engine::Node>> parts;
    for (const char* name : {"contentbg", "imgSprite", "emote"})
        if (engine::Node* part = background->parent()->childByName(name)) parts.emplace_back(part);
    const auto paint = [parts](engine::Color3 color) {
        for (const auto& part : parts)
            if (part) part->setColor(color);
    };
    paint(Chosen);
    menu->setOnExitCallback([paint, rest = chat_.colors.rest] { paint(rest); });
}

// Beside the message, where nothing else is said. Beside a wide one there is no room: then above it, or below; of one
// that fills the chat it covers the upper end.
void MessageMenu::placeBeside(const engine::Node* message, engine::Node* board) const {
    constexpr float Gap = 4;
    const auto* list = chat_.reader->find("chatList");
    if (!message || !list) return;
    // Turns two opposite corners into the space of the board's parent. Bubble, chat and board can
    // then be compared directly, whatever scale their own parents have.
    const auto boxOf = [board](const engine::Node* node) {
        const auto place = [&](engine::Vec2 local) { return board->parent()->toNodeSpace(node->toWorldSpace(local)); };
        const engine::Vec2 corner = place({}), size = place(engine::Vec2(node->contentSize())) - corner;
        return engine::Rect{corner.x, corner.y, size.x, size.y};
    };
    const engine::Rect bubble = boxOf(message), chat = boxOf(list);
    const engine::Size half = board->contentSize() * 0.5f;
    // The board is placed by its middle, so half its size is kept from each end. The clamp needs a
    // chat at least as high as the board.
    const float middle = std::clamp(bubble.y + bubble.height / 2, chat.y + half.height, chat.maxY() - half.height);
    // To the right only if the board fits and the bubble stands nearer the left edge. In a chat
    // from 0 to 600, a bubble from 20 to 220 and a board 212 wide, its middle comes to 220 + 4 +
    // 106 = 330.
    if (bubble.maxX() + Gap + 2 * half.width < chat.maxX() && bubble.x - chat.x < chat.maxX() - bubble.maxX())
        return board->setPosition(bubble.maxX() + Gap + half.width, middle);
    if (bubble.x - Gap - 2 * half.width > chat.x) return board->setPosition(bubble.x - Gap - half.width, middle);
    float y = bubble.maxY() + Gap + half.height;
    // In a chat 500 high, with a bubble from 50 to 480 and a board 60 high, above gives 514 and
    // below gives 16. Both stick out, so the board goes to 500 - 4 - 30 = 466, over the bubble.
    if (y + half.height > chat.maxY()) y = bubble.y - Gap - half.height;
    if (y - half.height < chat.y) y = chat.maxY() - Gap - half.height;
    board->setPosition(std::clamp(bubble.x + bubble.width / 2, chat.x + half.width, chat.maxX() - half.width), y);
}

void MessageMenu::chooseSession(std::shared_ptr<ChatMessage> message) {
    SocialDialog* dialog = SocialDialog::open(chat_.owner(), "layout/socialchoosesession.qel", "bg");
    if (!dialog) return;
    // The list is a member and outlives this call, so it starts afresh for each dialog and keeps
    // nothing of the last one.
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
    // The mail takes over the copy, so it must not be used afterwards. The answer only chooses the
    // tip.
    const bool isSent = chat_.mail->onWebSocketMessageSend(session, std::move(copy));
    MessageController::tip(chat_.owner(), text(isSent ? "relay_ok" : "chat_waits"));
}
