// What a regular makes of single situations, at a table of three without wildcards.
#include "hall/poker/Mind.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

namespace {

using namespace hall::poker;

// A card's point is its index here: '3' stands at 3, 'T' at 10, '2' at 15 and the jokers 'x' and
// 'X' at 16 and 17. The three blanks keep the indices aligned, and the order also serves for
// sorting.
constexpr std::string_view Points = "   3456789TJQKA2xX";

// Cards of these points, each of another suit than those before it.
class Deck {
public:
    // Removes what it hands out, so one Deck can fill all hands of a situation without giving a
    // card twice. Ask only for points that the deck still has.
    Cards take(std::string_view points) {
        Cards cards;
        for (const char point : points) {
            const auto card =
                std::ranges::find_if(deck_, [&](int other) { return Points[std::size_t(pointOf(other))] == point; });
            cards.push_back(*card);
            deck_.erase(card);
        }
        return cards;
    }

private:
    Cards deck_ = deckOf(*findGame(21));
};

// Sorts by the place in Points, so an expected play can be written down without regard to the
// order in which the cards were chosen.
std::string pointsOf(const Cards& cards) {
    std::string points;
    for (const int card : cards)
        points += Points[std::size_t(pointOf(card))];
    std::ranges::sort(points, {}, [](char point) { return Points.find(point); });
    return points;
}

// Near the end of a round. Seat 0 is the landlord.
struct Situation {
    std::string_view landlord, next, last; // by their turns
    int turn = 0;
    std::string_view lying = {}; // what the seat before has just played
    std::string_view gone = {};  // what has been played before, card by card
};

std::string choose(const Situation& situation) {
    Deck deck;
    Deal deal;
    deal.hands = {deck.take(situation.landlord), deck.take(situation.next), deck.take(situation.last)};
    // Only seat 0 bids, which makes it the landlord before the play begins.
    Round round(*findGame(21), deal, true);
    for (int seat = 0; seat < round.seats(); ++seat)
        round.bid(seat, seat == 0);
    round.beginPlay();
    round.turn = situation.turn;
    // Writes the history straight into the round: each card as a single of the seat on turn, then
    // two passes. The lead thus comes back to that seat, and the hands stay as given.
    for (const int card : deck.take(situation.gone)) {
        round.plays.push_back({round.turn, {card}, {card}, {Kind::Single, pointOf(card)}});
        for (const int other : {1, 2})
            round.plays.push_back({(round.turn + other) % 3, {}, {}, {}});
    }
    if (!situation.lying.empty()) {
        // The seat before must own these cards when it plays them, so they are added to its hand
        // first. For turn 1 that is (1 + 2) % 3 = 0, the landlord.
        const Cards lying = deck.take(situation.lying);
        round.turn = (situation.turn + 2) % 3;
        Cards& hand = round.hands[std::size_t(round.turn)];
        hand.insert(hand.end(), lying.begin(), lying.end());
        EXPECT_EQ(round.play(round.turn, lying), nullptr);
    }
    return pointsOf(choosePlay(round, situation.turn));
}

// The third and fourth cases differ only in the 'x' played before. Once it is gone nobody can hold
// both jokers, so four jacks may go alone.
TEST(RegularTest, PlaysAsEveryoneAtTheTableWould) {
    const struct {
        const char* why;
        Situation situation;
        std::string play;
    } cases[] = {
        {"a pair cannot be beaten by who has one card", {"44K", "A", "56789"}, "44"},
        {"his partner has one card, and the landlord cannot stop it", {"99JJ", "3TTKK", "A", 1}, "3"},
        {"two plays win twice as much as four cards with two", {"JJJJQQ", "33456", "55789", 0, {}, "KA2x"}, "JJJJ"},
        {"but not where somebody may have all jokers", {"JJJJQQ", "33456", "55789", 0, {}, "KA2"}, "JJJJQQ"},
        {"the landlord is out with his next card", {"K", "5AA22", "333347", 1, "6"}, "2"},
    };
    for (const auto& [why, situation, play] : cases)
        EXPECT_EQ(choose(situation), play) << why;
}

} // namespace
