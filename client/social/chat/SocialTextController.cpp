/*
 * Fills the list with the phrases of the text table and closes with the touched one. The list
 * hands back a position in phrases_, and btnClick passes finish a text message with the words
 * found there.
 */
#include "social/chat/SocialTextController.h"

#include "engine/ui/ListView.h"
#include "ui/Phrases.h"
#include "ui/Texts.h"

void SocialTextController::onEnter() {
    constexpr int Phrases = 8;
    SocialBaseController::onEnter();
    qel::QELDirector* director = qel::QELDirector::getInstance();
    // The keys count from 1: content_common_chat1 to content_common_chat8.
    for (int i = 1; i <= Phrases; ++i)
        phrases_.push_back(ui::text("content_common_chat" + std::to_string(i)));
    refreshListView();
    director->enableDialogMode(reader->find("chatBg"), {}, true);
}

void SocialTextController::refreshListView() {
    constexpr float RowHeight = 70;
    ui::showPhrases(reader->find<engine::ListView>("listView"), phrases_, "layout/socialtext_item.qel", RowHeight,
                    [this](std::size_t phrase) { btnClick(phrases_[phrase]); });
}

void SocialTextController::btnClick(const std::string& phrase) {
    finish(ChatMessage::make(ChatMessage::Kind::Text, phrase));
}
