// Puts cards on a poker table: deals, sorts, raises, plays and removes them, seat by seat.
//
// What a seat has is kept in its groups (PokerCardManager::getCardBatchData). `node` is the table's node for cards, at
// which the counts of the other players' cards stand as well. A card that is none, such as -1, lies face down.
#pragma once

#include "framework/QELController.h"
#include "poker/kit/PokerCard.h"

#include <vector>

class PokerCardGroup : public qel::QELController {
public:
    using Cards = std::vector<int>;
    using Sprites = std::vector<engine::Sprite*>;
    // At the table's node for cards: there an effect hides no play.
    static constexpr int UnderThePlays = 1980;

    // --- A hand
    // Adds cards to the hand. Those that are `fresh` too pop up for a moment.
    static void inhandCardShow(engine::Node* node, PokerSeat seat, const Cards& hand, Cards fresh = {});
    // Lays the hand out as it is now; the own one can be touched from then on.
    static void inhandCardSort(engine::Node* node, PokerSeat seat);
    // Card after card, from the index on. It ends when the hand is deleted.
    static void inhandCardDealAnimate(engine::Node* node, const Cards& cards, PokerSeat seat, int index);
    static void inhandCardDelete(engine::Node* node, PokerSeat seat);
    // Shows how many cards another player holds; -1: as many as there are sprites.
    static void inhandCardCount(engine::Node* node, PokerSeat seat, int count, bool isDealing = false);
    // Greys the first cards, and no others: the seat need not get rid of them, and is nearer to the end.
    static void inhandCardDark(PokerSeat seat, int count);

    // --- The own hand
    // Raises one card for each number, and lowers all others.
    static void inhandCardPull(const Cards& numbers);
    static void inhandCardComplete(const Cards& numbers); // the same, after a tap that has raised some of them
    static void inhandCardPullReset();
    static Cards inhandCardPulled(); // which are raised

    // --- Played cards
    // Moves cards from the hand to the table. `shown` are the same cards, but with what a wildcard stands for.
    static void inhandCardDiscard(engine::Node* node, PokerSeat seat, const Cards& played, const Cards& shown);
    enum class Laid { JustNow, Before, AtTheEnd }; // the last are the rest of a hand, and no play
    // The same for cards that have left the hand already.
    static void discardCardRestore(engine::Node* node, PokerSeat seat, Cards played, Cards shown,
                                   Laid when = Laid::Before);
    // `marked` are the places in the row that show a wildcard.
    static void discardCardShow(engine::Node* node, PokerSeat seat, const Cards& shown, const Cards& marked,
                                bool isHighest = false);
    // Says for a moment what the seat has played: on its cards, below their suits.
    static void discardSignShow(engine::Node* node, PokerSeat seat, const std::string& frame);
    // At the end of a hand, when the cards of all seats lie open at once: what lies before the seat moves closer
    // together, where it covers nothing. The last play travels there, and gets a golden rim and a seal. Of two players
    // the winner may have cards left: they get the rim alone.
    enum class Rest { Lost, Won, LastPlay };
    static void discardCardGather(PokerSeat seat, Rest rest = Rest::Lost);
    static engine::Rect gatheredArea(PokerSeat seat); // where they lie then
    // With the sign that says what was played.
    static void discardCardDelete(engine::Node* node, PokerSeat seat);
    // Unless the seat plays something else before.
    static void discardCardDeleteLater(engine::Node* node, PokerSeat seat, float seconds);

    // --- Any group
    // Null for a group that has no cards.
    static engine::Sprite* simpleCardCreate(engine::Node* node, int number, PokerSeat seat, PokerBatch batch);
    static engine::Vec2 simpleCardPosition(int index, PokerSeat seat, PokerBatch batch);
    static void batchCardUpdatePos(PokerSeat seat, PokerBatch batch);
    static void batchCardSort(PokerSeat seat, PokerBatch batch);
    static void batchCardSortAndUpdatePos(PokerSeat seat, PokerBatch batch);
    static bool batchCardSortCompare(const engine::Sprite* a, const engine::Sprite* b);
    static void batchCardDeleteMuch(const Sprites& cards, PokerSeat seat, PokerBatch batch);
    static void batchCardDeleteMuch(const Cards& numbers, PokerSeat seat, PokerBatch batch);
    // Shows the wildcards of the group as such.
    static void batchCardUpdateLaizi(PokerSeat seat, PokerBatch batch);

    QEL_COMPONENT(PokerCardGroup)
};
