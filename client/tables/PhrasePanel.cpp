/*
 * Lists the session's chat phrases when the panel enters and sends the number of the touched one.
 */
#include "tables/PhrasePanel.h"

#include "engine/ui/ListView.h"
#include "session/UserManager.h"
#include "ui/Phrases.h"

void PhrasePanel::onEnter() {
    TablePopup::onEnter();
    refreshListView();
    qel::QELDirector::getInstance()->enableDialogMode(reader->find("chatbg"), {}, true);
}

void PhrasePanel::refreshListView() {
    constexpr float RowHeight = 66;
    // The numbers sent count from one: index 0 goes out as 1.
    ui::showPhrases(reader->find<engine::ListView>("textListView"), UserManager::getInstance()->chatPhrases,
                    game_.layout("chattext_item"), RowHeight, [this](std::size_t phrase) { send({int(phrase) + 1}); });
}
