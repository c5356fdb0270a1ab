/*
 * Runs the play of cards from the server's turn to the played cards on the table. A turn brings
 * the hints and the time, from which the buttons and the clock are built. The player's raised
 * cards are sent, and the buttons stay hidden until the server accepts the play in onPlayed or
 * refuses it in onInvalid. After each turn or play, checkHandSize compares the server's count with
 * the hand that is shown. turnSeconds and relateLists carry the state of the turn between these
 * steps.
 */
#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/QELVisibleRect.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerCardSprite.h"
#include "poker/kit/PokerClockSprite.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker/kit/PokerPlayerController.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/kit/PokerSoundUtil.h"
#include "poker/table/PokerTableController.h"
#include "poker/table/PokerWindowController.h"
#include "tables/TableParts.h"

#include <algorithm>

using engine::Node;
using engine::Vec2;
using qel::QELVisibleRect;
using namespace pokertable;

namespace {

constexpr int NoticeZ = 880;
constexpr int NoTurn = -1;
constexpr const char* Clock = "clock";

Vec2 overHand(float x) { return QELVisibleRect::bottom() + Vec2(x, 280); }

} // namespace

int PokerTableController::handSize(PokerSeat seat) const {
    return int(cards()->getCardBatchData(seat, BATCH_INHAND)->sprites.size());
}

void PokerTableController::onDiscard(const Document& message) {
    PokerPlayer* player = playerOf(message);
    if (!player) return;
    if (codeOf(message) == PokerMessageCode::PlayTurn)
        onPlayTurn(message, player);
    else
        onPlayed(message, player);
    if (player->controller) player->controller->animation(player, PokerPlayerController::Normal);
    // Comes last, when the played cards have already left the hand; earlier, each play would look
    // like a difference.
    checkHandSize(player, JsonUtil::getInt(message, Left));
}

// --- A turn

void PokerTableController::onPlayTurn(const Document& message, PokerPlayer* player) {
    std::vector<Cards> hints;
    for (const rapidjson::Value& hint : JsonUtil::getArray(message, Hints))
        if (hint.IsArray()) hints.push_back(cardsOf(hint));
    const bool leads = JsonUtil::getInt(message, IsLead) != 0;
    // A lead starts a new round, so all plays leave the table. Otherwise only the seat whose turn
    // it is loses its last play, and the others remain to be beaten.
    if (leads)
        for (PokerSeat seat : cards()->getSeats())
            PokerCardGroup::discardCardDelete(cardNode, seat);
    else
        PokerCardGroup::discardCardDelete(cardNode, player->seat);
    turnSeconds = JsonUtil::getInt(message, Seconds, table_->playSeconds); // a turn that is opened again has less left
    if (player->seat == SEAT_ME)
        viewDiscardTabShow(hints, leads, JsonUtil::getInt(message, MayPass, 1) != 0);
    else
        viewThinkingClockShow(player->seat);
}

void PokerTableController::viewDiscardTabShow(const std::vector<Cards>& hints, bool lead, bool canPass) {
    // A lead has nothing to beat, so raising a card must not pull up a whole hint with it.
    relateLists = lead ? std::vector<Cards>() : hints;
    hintIndex = 0;
    viewActionTabClose();
    Node* panel = reader->find("nodeActionTab");
    if (!panel) return;

    const bool nothingBeats = !lead && hints.empty();
    canPass &= !lead;
    // Offsets from the middle. A lead has the clock at 0, hint at -150 and play at 150. With hints
    // and a pass the clock is at -85, pass at -235, hint at 65 and play at 275. When nothing
    // beats, the clock is at -100 and pass at 50.
    const float clockX = lead || (!canPass && !nothingBeats) ? 0 : nothingBeats ? -100 : -85;
    const float playX = lead ? 150 : canPass ? clockX + 360 : 160;
    const float hintX = lead ? -150 : canPass ? clockX + 150 : -160;
    const float passX = clockX + (nothingBeats ? 150 : -150);

    auto* clock = PokerClockSprite::create(turnSeconds, true);
    clock->setPosition(overHand(clockX));
    panel->addChild(clock, 5, Clock);
    const auto add = [panel](const char* name, float x, bool isVisible, std::function<void()> onClick) {
        engine::Button* button = tables::touchButton(name, overHand(x), std::move(onClick));
        button->setVisible(isVisible);
        panel->addChild(button, 3, name);
    };
    add("gameb_chupai", playX, !nothingBeats, [this] { playerDiscard(); });
    // The handler keeps its own copy of the hints, because the list ends with the message that
    // brought it.
    add("gameb_tishi", hintX, !hints.empty(), [this, hints] { pressHint(hints); });
    // A pass closes the buttons at once, without waiting for the server, which has no ground to
    // refuse it as it may a play.
    const auto pass = [this] {
        PokerCardGroup::inhandCardPullReset();
        onWebSocketSendPassMsg();
        viewActionTabClose();
    };
    add("gameb_buchu", passX, canPass, pass);
    if (!nothingBeats) return;
    if (canPass) tables::passSoon(panel->childByName("gameb_buchu"), pass);
    panel->addChild(tables::picture("noovercard.png", QELVisibleRect::bottom() + Vec2(0, 110)), NoticeZ);
}

void PokerTableController::pressHint(const std::vector<Cards>& hints) {
    // Three hints come as 0, 1, 2 and then 0 again. The exchange stands first so that the wish to
    // restart is used up even when the index would wrap anyway.
    if (std::exchange(hintRestart, false) || hintIndex >= int(hints.size())) hintIndex = 0;
    if (hints.empty()) return;
    PokerCardGroup::inhandCardPull(hints[std::size_t(hintIndex)]);
    ++hintIndex;
    engine::log("tishiCount==%d", hintIndex);
}

PokerTableController::Cards PokerTableController::raisedCards() const {
    Cards raised;
    for (const auto& sprite : cards()->getCardBatchData(SEAT_ME, BATCH_INHAND)->sprites)
        if (const auto* card = engine::as<PokerCardSprite>(sprite.get()); card && card->isPulled())
            raised.push_back(card->getPoker());
    return raised;
}

void PokerTableController::cardRelate() {
    if (!table_->inHand) return;
    Cards raised = raisedCards();
    // std::includes needs both sides sorted. The hint is sorted in a copy, so the cards are pulled
    // in their given order. Equal cards are counted: with 12 raised, a hint of 7 and 12 fits, but
    // two raised 12s would need two in the hint.
    std::sort(raised.begin(), raised.end());
    for (const Cards& hint : relateLists) {
        Cards whole = hint;
        std::sort(whole.begin(), whole.end());
        if (std::includes(whole.begin(), whole.end(), raised.begin(), raised.end()))
            return PokerCardGroup::inhandCardPull(hint);
    }
}

void PokerTableController::cardRelateReset(bool restart) {
    hintRestart = restart;
    // Until the next turn brings new lists, raising a card pulls no others.
    relateLists.clear();
}

// --- The own play. The buttons are hidden until the server has answered.

void PokerTableController::playerDiscard() {
    const Cards raised = raisedCards();
    if (raised.empty()) return;
    // Only buttons that were visible are remembered, so a refused play does not bring up one that
    // was not offered.
    hiddenButtons.clear();
    if (const Node* panel = reader->find("nodeActionTab"))
        for (const auto& child : panel->children()) {
            if (child->name() == Clock) {
                savedClockPosition = child->position();
                // The clock stays in sight but moves to the middle, and its old place is kept for
                // a refusal.
                child->stopAllActions();
                child->setPosition(overHand(0));
            } else if (child->isVisible()) {
                child->setVisible(false);
                hiddenButtons.emplace_back(child.get());
            }
        }
    Cards counts;
    // Counted in the order of positions, not of seats, which differ from client to client; an
    // empty position is left out.
    for (int position = 1; position <= table_->playerCount; ++position)
        if (const PokerPlayer* player = players()->getPlayerByPos(position)) counts.push_back(handSize(player->seat));
    engine::log("counts==%s", joined(counts).c_str());
    onWebSocketSendDiscardMsg(joined(raised), joined(counts));
}

void PokerTableController::onInvalid(const Document&) {
    Node* panel = reader->find("nodeActionTab");
    if (!panel) return;
    auto* notice = tables::picture("norules.png", QELVisibleRect::bottom() + Vec2(0, 110));
    notice->runAction(engine::sequence({engine::wait(2), engine::removeSelf()}));
    panel->addChild(notice, NoticeZ);
    PokerCardGroup::inhandCardPullReset();
    // A button may have been removed while the server was thinking, so each is tested before it is
    // shown.
    for (const auto& button : hiddenButtons)
        if (button) button->setVisible(true);
    // The saved place belongs to the last own play and means nothing when no buttons were hidden
    // for one.
    if (Node* clock = panel->childByName(Clock); clock && !hiddenButtons.empty())
        clock->setPosition(savedClockPosition);
    hiddenButtons.clear();
}

// --- What a seat has played

PokerTableController::Cards PokerTableController::shownCards(const rapidjson::Value& play) const {
    return cardsOf(play, cards()->getLaizis().empty() ? Played : Shown);
}

void PokerTableController::onPlayed(const Document& message, PokerPlayer* player) {
    const Cards played = cardsOf(message, Played);
    for (int card : played)
        refreshCardsCount(card);
    const Cards shown = shownCards(message);
    // The hand loses the cards that were really played, while the table shows them as they count;
    // the two lists differ only when there are laizis.
    PokerCardGroup::inhandCardDiscard(cardNode, player->seat, played, shown);
    if (player->seat == SEAT_ME) {
        // Must be read before it is set to NoTurn below. A turn sets the seconds, so a value of 0
        // or less means that no turn came before this play.
        if (turnSeconds <= 0) onWebSocketSendAutoMsg(true); // the server has played for him, without a turn
        relateLists.clear();
    }
    viewActionTabClose();
    turnSeconds = NoTurn;
    // A play without cards is a pass and is shown just as onPass shows one.
    if (played.empty())
        viewActionEffectText(player->seat, PassedPlay, player->gender);
    else
        viewActionEffectCard(*player, shown, JsonUtil::getInt(message, PlayType),
                             JsonUtil::getInt(message, IsLead) != 0);
    // Counted after the discard: from three cards, a single leaves 2 and a pair leaves 1, and both
    // are called out.
    if (const int left = handSize(player->seat); left == 1 || left == 2)
        PokerSoundUtil::playDealCardLess(player->gender, left);
    refreshBet(JsonUtil::getInt(message, Bet), JsonUtil::getInt(message, Factor));
}

void PokerTableController::onPass(const Document& message) {
    const PokerPlayer* player = playerOf(message);
    if (!player) return;
    if (player->seat == SEAT_ME)
        viewActionTabClose();
    else
        viewThinkingClockClose(player->seat);
    viewActionEffectText(player->seat, PassedPlay, player->gender);
}

// The server counts as well. Another's hand follows it; for the own one it is asked what the player really holds.
void PokerTableController::checkHandSize(const PokerPlayer* player, int count) {
    const PokerSeat seat = player->seat;
    // Taken before the hand is redrawn, so the server learns what the client showed when they
    // differed.
    const int shown = handSize(seat);
    // A count below 1 is no ground for a correction.
    if (count < 1 || count == shown) return;
    Cards hand;
    if (seat != SEAT_ME) {
        PokerCardGroup::inhandCardDelete(cardNode, seat);
        // If the server counts 10 and 11 are shown, ten hidden cards replace them, and the message
        // carries no cards and the number 11.
        PokerCardGroup::inhandCardShow(cardNode, seat, Cards(std::size_t(count), PokerCard::Hidden));
    } else {
        hand = cards()->getCardBatchData(seat, BATCH_INHAND)->cards;
        PokerWindowController::open(sceneRoot, "layout/poker_sync.qel", SyncWindow);
    }
    onWebSocketSendSyncMsg(joined(hand), shown, player->position);
}
