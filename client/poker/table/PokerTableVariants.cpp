/*
 * Adapts the common table to single games of the family: each override builds on the base handler
 * or replaces it. For two players the banker message stores the number of conceded cards in the
 * table; later plays and the result read it from there to darken cards and to choose the labels.
 * The fast game puts in its own title and shows no roles.
 */
#include "poker/table/PokerTableVariants.h"

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerPlayerManager.h"
#include "tables/Plate.h"

using namespace pokertable;

// --- Two players

void PokerTable2pController::onEnter() {
    PokerTableController::onEnter();
    hideConceded();
    for (const char* name : {"checkLabel", "checkLabelMine"})
        tables::Plate::under(reader->find<engine::Label>(name), tables::Plate::Lake);
    if (auto* label = reader->find("checkLabelMine")) label->setZOrder(3100);
}

void PokerTable2pController::viewClearAll() {
    PokerTableController::viewClearAll();
    hideConceded();
}

void PokerTable2pController::hideConceded() {
    setPanelVisible("checkLabel", false);
    setPanelVisible("checkLabelMine", false);
}

void PokerTable2pController::onBanker(const rapidjson::Value& message) {
    PokerTableController::onBanker(message);
    hideConceded();
    // Stored even when it is 0, so that rangPai and onResult do not go on with the number of the
    // hand before.
    const int conceded = table()->concededCards = JsonUtil::getInt(message, Conceded);
    if (conceded >= 1 && table()->playerCount == 2) {
        const auto text = [conceded](const char* key) {
            return qel::StringUtil::formatInt(qel::QELDirector::getInstance()->getResource("poker", key), conceded);
        };
        setPanelVisible("checkLabel", true);
        setPanelVisible("checkLabelMine", true);
        reader->setLabelString("checkLabel", text("rang_text"));
        // With 3 conceded cards and the player himself as landlord, his label gets the losing text
        // with a 3 in it; otherwise it gets the winning one.
        reader->setLabelString("checkLabelMine",
                               text(table()->bankerSeat == SEAT_ME ? "rang_text_lose" : "rang_text_win"));
    }
    rangPai();
}

void PokerTable2pController::onDiscard(const Document& message) {
    PokerTableController::onDiscard(message);
    // A play changes the hand, so the cards are marked again.
    if (codeOf(message) == PokerMessageCode::Played) rangPai();
}

void PokerTable2pController::onResult(const Document& message) {
    const PokerSeat peasant = table()->bankerSeat == SEAT_ME ? SEAT_TOP : SEAT_ME;
    // Counted first, because the base lays the hands open and deletes the cards that are counted
    // here.
    const int left = handSize(peasant);
    PokerTableController::onResult(message);
    // With 3 conceded, a peasant who still holds 2 has won by them and sees the label. With 0 he
    // has played everything out, and with 4 he did not get that far: both hide it.
    setPanelVisible("checkLabelMine", left > 0 && left <= table()->concededCards); // it says why he has won
}

void PokerTable2pController::rangPai() {
    if (table()->playerCount != 2 || table()->concededCards < 1) return;
    // This finds somebody when the player himself is landlord. If the other one is, no seat passes
    // the test and nothing is darkened.
    for (const PokerPlayer* player : players()->getPlayers())
        if (player->seat != SEAT_ME && player->seat != table()->bankerSeat)
            PokerCardGroup::inhandCardDark(player->seat, table()->concededCards);
}

// --- The fast game

void PokerTablePdkController::onBegin(const Document& message) {
    PokerTableController::onBegin(message);
    showRoles(nullptr);
}

// The base handler is left out on purpose of the rules: without a landlord there is no role to
// show.
void PokerTablePdkController::onBanker(const rapidjson::Value&) { showRoles(nullptr); }

void PokerTablePdkController::onEnter() {
    PokerTableController::onEnter();
    if (engine::SpriteFrame* title = engine::spriteFrames().find("game_table_center_title_26.png"))
        centerTitle_->setSpriteFrame(title);
    const engine::Node* game = reader->find("gameLabel");
    // The title follows the game's label: x 100 and a width of 60 give 160.
    if (engine::Node* zone = reader->find("titleLabel"); zone && game)
        zone->setPositionX(game->position().x + game->contentSize().width);
}
