/*
 * Turns the table's messages about bids, plays and passes into card groups, effects and calls to
 * the TurnPanel, and sends the player's own play back. A message that opens a turn sets the
 * seconds first and then opens the own buttons or another seat's clock, because the panel shows no
 * clock below 1. A message with a result closes them again, shows what was done and refreshes the
 * bet. onDiscard takes both kinds for plays and ends by comparing the hand with the count the
 * server gives.
 */
#include "engine/core/Log.h"
#include "framework/JsonUtil.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerPlayerController.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/kit/PokerSoundUtil.h"
#include "poker/table/PokerTableController.h"
#include "poker/table/PokerWindowController.h"
#include "tables/TableEffects.h"
#include "tables/TableParts.h"

using namespace pokertable;

namespace {

// Below 1, so the panel shows no clock, and onPlayed can tell from it that no turn was open.
constexpr int NoTurn = -1;

} // namespace

// --- Bids, doubles and shown hands

void PokerTableController::onAction(const Document& message) {
    const PokerPlayer* player = playerOf(message);
    if (!player) return;
    const bool isOwn = player->seat == SEAT_ME;
    if (codeOf(message) == PokerMessageCode::ActionTurn) {
        silence(player->seat);
        turn_.setSeconds(JsonUtil::getInt(message, Seconds, table_->actionSeconds));
        if (!isOwn) return viewThinkingClockShow(player->seat);
        // Without a list of offers no buttons open in the own turn; an empty list still goes to
        // the panel.
        if (!JsonUtil::getValue(message, Offers).IsArray()) return;
        std::vector<PokerAction> actions;
        for (const rapidjson::Value& offer : JsonUtil::getArray(message, Offers)) {
            // A negative kind is raised to 0, so -1 is handled like 0.
            PokerAction action{.value = JsonUtil::getInt(offer, Choice),
                               .kind = std::max(0, JsonUtil::getInt(offer, Action))};
            // A shown hand brings a factor as its number; the other kinds bring cards instead.
            if (action.kind == ShowHand)
                action.number = JsonUtil::getInt(offer, ShowFactor);
            else
                action.cards = cardsOf(offer, ActionCards);
            actions.push_back(std::move(action));
        }
        return viewActionTabShow(actions);
    }
    if (isOwn)
        viewActionTabClose();
    else
        viewThinkingClockClose(player->seat);
    viewActionEffectText(player->seat, JsonUtil::getInt(message, Action), player->gender);
    turn_.setSeconds(NoTurn);
    // What others double does not count for the player himself.
    const int type = JsonUtil::getInt(message, Bet);
    const int value = JsonUtil::getInt(message, Factor);
    // Another's double of these two types only shows its effect with the factor, and refreshBet is
    // not called. The player's own double, or another type from whatever seat, goes to refreshBet.
    if (!isOwn && (type == OwnDoubleBet || type == OwnSecondDoubleBet))
        viewActionEffectBet(value);
    else
        refreshBet(type, value);
}

void PokerTableController::viewActionTabShow(const std::vector<PokerAction>& actions) { turn_.offerActions(actions); }

void PokerTableController::viewActionTabClose() { turn_.close(); }
void PokerTableController::viewThinkingClockShow(PokerSeat seat) { turn_.showClock(seat); }
void PokerTableController::viewThinkingClockClose(PokerSeat seat) { turn_.hideClock(seat); }

// --- Plays

int PokerTableController::handSize(PokerSeat seat) const {
    return int(cards()->getCardBatchData(seat, BATCH_INHAND)->sprites.size());
}

void PokerTableController::replaceHand(PokerSeat seat, const Cards& hand, const Cards& fresh) {
    // The old hand goes first, or the new one would be added to it.
    PokerCardGroup::inhandCardDelete(cardNode_, seat);
    PokerCardGroup::inhandCardShow(cardNode_, seat, hand, fresh);
}

void PokerTableController::onDiscard(const Document& message) {
    PokerPlayer* player = playerOf(message);
    if (!player) return;
    if (codeOf(message) == PokerMessageCode::PlayTurn)
        onPlayTurn(message, player);
    else
        onPlayed(message, player);
    if (player->controller) player->controller->animation(player, PokerPlayerController::Normal);
    // Comes after onPlayed has discarded the cards, since Left is compared with what remains in
    // the hand.
    checkHandSize(player, JsonUtil::getInt(message, Left));
}

// --- A turn

void PokerTableController::onPlayTurn(const Document& message, PokerPlayer* player) {
    std::vector<Cards> hints;
    // The order of the hints is kept, because the first one that holds the raised cards is the one
    // completed. Entries that are not lists are left out.
    for (const rapidjson::Value& hint : JsonUtil::getArray(message, Hints))
        if (hint.IsArray()) hints.push_back(cardsOf(hint));
    const bool leads = JsonUtil::getInt(message, IsLead) != 0;
    for (PokerSeat seat : cards()->getSeats()) {
        // A lead clears the last play of each seat. Otherwise only the seat whose turn it is loses
        // its own, and the others stay on the table.
        if (!leads && seat != player->seat) continue;
        // A bomb of the upper player lies there until it has burst. The others have their clock or their buttons there.
        const float celebrated = seat == SEAT_TOP ? TableEffect::secondsLeft() : 0;
        // If the effect has 1.5 seconds left when a new lead begins, the top seat's cards are
        // removed after 1.5 seconds and those of the other seats at once.
        if (leads && celebrated > 0)
            PokerCardGroup::discardCardDeleteLater(cardNode_, seat, celebrated);
        else
            PokerCardGroup::discardCardDelete(cardNode_, seat);
    }
    silence(player->seat);
    turn_.setSeconds(JsonUtil::getInt(message, Seconds, table_->playSeconds)); // less in a turn that is opened again
    // Passing is allowed unless the message says 0, since a missing MayPass counts as 1.
    if (player->seat == SEAT_ME)
        viewDiscardTabShow(hints, leads, JsonUtil::getInt(message, MayPass, 1) != 0);
    else
        viewThinkingClockShow(player->seat);
}

void PokerTableController::viewDiscardTabShow(const std::vector<Cards>& hints, bool lead, bool canPass) {
    turn_.offerPlay(hints, lead, canPass);
}

void PokerTableController::cardRelate() {
    if (table_->inHand) turn_.completeRaised();
}

void PokerTableController::cardRelateReset(bool restart) { turn_.forgetHints(restart); }

void PokerTableController::playerDiscard() {
    const Cards raised = PokerCardGroup::inhandCardPulled();
    if (raised.empty()) return turn_.tell(tables::nothingRaised());
    // The buttons hide before the play is sent. onPlayed closes the panel when the play counts,
    // and onInvalid hands a refusal to it.
    turn_.waitForAnswer();
    Cards counts;
    // Positions start at 1 and empty ones are skipped, so the list can be shorter than
    // playerCount: with 5 cards at position 1, nobody at 2 and 8 cards at 3, it holds 5 and 8.
    for (int position = 1; position <= table_->playerCount; ++position)
        if (const PokerPlayer* player = players()->getPlayerByPos(position)) counts.push_back(handSize(player->seat));
    engine::log("counts==%s", joined(counts).c_str());
    onWebSocketSendDiscardMsg(joined(raised), joined(counts));
}

void PokerTableController::onInvalid(const Document&) { turn_.refusePlay(); }

// --- What a seat has played

PokerTableController::Cards PokerTableController::shownCards(const rapidjson::Value& play) const {
    // The separate list of shown cards is read only in a game that has laizis; otherwise the
    // played cards are the shown ones.
    return cardsOf(play, cards()->getLaizis().empty() ? Played : Shown);
}

void PokerTableController::onPlayed(const Document& message, PokerPlayer* player) {
    const Cards played = cardsOf(message, Played);
    // Counts the cards that were really played, not those shown, which may differ when there are
    // laizis.
    for (int card : played)
        refreshCardsCount(card);
    const Cards shown = shownCards(message);
    const bool isLead = JsonUtil::getInt(message, IsLead) != 0;
    if (isLead) silenceAll(); // a pass counts until then
    PokerCardGroup::inhandCardDiscard(cardNode_, player->seat, played, shown);
    if (player->seat == SEAT_ME) {
        // Must be read before the seconds are reset below: 15 means that a turn was open, the -1
        // of an earlier play that there was none.
        if (turn_.seconds() <= 0) onWebSocketSendAutoMsg(true); // the server has played for him, without a turn
        turn_.forgetHints();
    }
    // Called whichever seat has played, while onPass closes the panel only for the own seat and
    // otherwise hides one clock.
    viewActionTabClose();
    turn_.setSeconds(NoTurn);
    // A play without cards is a pass and gets the same words as in onPass.
    if (played.empty())
        viewActionEffectText(player->seat, PassedPlay, player->gender);
    else
        viewActionEffectCard(*player, shown, JsonUtil::getInt(message, Combination), isLead);
    // Measured after the discard, so a hand of 5 that plays 3 is announced as 2. An empty hand
    // says nothing.
    if (const int left = handSize(player->seat); left == 1 || left == 2)
        voices_.say(tableNode_, PokerSoundUtil::fewCardsLeft(player->gender, left));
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
    const int shown = handSize(seat);
    // A count below 1 is ignored even when cards are still shown, and an equal one needs no
    // message.
    if (count < 1 || count == shown) return;
    Cards hand;
    if (seat != SEAT_ME) {
        replaceHand(seat, Cards(std::size_t(count), PokerCard::Hidden));
    } else {
        hand = cards()->getCardBatchData(seat, BATCH_INHAND)->cards;
        PokerWindowController::open(scene_, "layout/poker_sync.qel", SyncWindow);
    }
    // For another seat the list of cards is empty, and the size sent is the one from before the
    // repair: with 10 shown and 8 counted, 8 hidden cards now stand there but 10 is sent.
    onWebSocketSendSyncMsg(joined(hand), shown, player->position);
}
