/*
 * Sorts what is said in the room by its kind and passes it on: chat to the speech at the seats,
 * tips and boxes to message windows, notices to the strip, commands to the function factory. A
 * question is the one kind that sends something back, through the handlers of its two buttons.
 */
#include "framework/JsonUtil.h"
#include "poker/table/PokerTableController.h"
#include "ui/ConfirmController.h"
#include "ui/MessageController.h"

using namespace pokertable;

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
        // Each button gets its own handler with the value it sends, 1 or 2. The table is held
        // weakly, because the window may still be open when the table is gone.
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

void PokerTableController::gameNotice(PokerMessageKind kind, const std::string& text) {
    // Every kind but Notice leads back to the hints of this game, whatever the text.
    if (kind == PokerMessageKind::Notice)
        notices_.showNotice(text);
    else
        notices_.showHints(table_->gameType);
}

void PokerTableController::onChat(const PokerChatMessage& message) { speech_.show(message); }
