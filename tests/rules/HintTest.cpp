/*
 * Checks which plays CardPhase offers over a last play, from fixed tables and from random deals.
 * Points are turned into a hand of codes, CardPhase answers with slots of that hand, and the slots
 * are turned back into points for comparing. The random test works out by brute force whether a
 * hand can follow and holds that against the hints, using CardRules as the judge. Asking for one
 * hint after another moves through a cycle that CardPhase keeps between calls, so the calls in
 * that test depend on their order.
 */
#include "Cards.h"
#include "landlord/rules/CardPhase.h"
#include "landlord/rules/CardRules.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

using Plays = std::vector<std::vector<int>>; // as card points, each sorted

Plays hintsFor(const std::vector<int>& handPoints, const std::vector<int>& lastPoints) {
    const auto hand = handOf(codesOf(handPoints));
    Plays hints;
    std::vector<std::vector<int>> slots;
    CardPhase::getAllOverCards(hand.data(), codesOf(lastPoints, 1), slots);
    for (const auto& hint : slots) {
        hints.push_back(pointsOf(hand, hint));
    }
    return hints;
}

TEST(Hints, ComeInTheOrderOfTheTable) {
    // Over a 4 the lone jokers are offered and no pair or triple is broken up; the row with 5, 5,
    // 9, 9 has no lone card and does break its pairs. The rocket is expected only in rows where
    // nothing else can be offered, so over two tens these cards yield just the four nines.
    const std::vector<int> mixed{3, 5, 5, 7, 7, 7, 9, 9, 9, 9, 16, 17};
    // A single carried card counts by slot: over 4, 4, 4, 6 the triple of sevens can take either
    // five or one of four nines, six hints with equal points repeated. The nines also give six,
    // the last with their own fourth card, which makes it a bomb.
    const std::vector<int> carriers{5, 5, 7, 7, 7, 9, 9, 9, 9};
    const struct {
        std::vector<int> hand, last;
        Plays hints;
    } cases[] = {
        {mixed, {4}, {{16}, {17}}},
        {mixed, {4, 4}, {{5, 5}, {7, 7}, {9, 9}}},
        {mixed, {4, 4, 4}, {{7, 7, 7}, {9, 9, 9}}},
        {mixed, {3, 3, 3, 3}, {{9, 9, 9, 9}}},
        {mixed, {10, 10}, {{9, 9, 9, 9}}},
        {mixed, {16, 17}, {}},
        {mixed, {3, 9}, {}},
        {{5, 5, 9, 9}, {4}, {{5}, {5}, {9}, {9}}},
        {{4, 4, 4, 4, 5, 5, 5, 6, 6, 6}, {3, 3, 3, 4, 4, 4}, {{5, 5, 5, 6, 6, 6}}},
        {carriers,
         {4, 4, 4, 6},
         {{5, 7, 7, 7},
          {5, 7, 7, 7},
          {7, 7, 7, 9},
          {7, 7, 7, 9},
          {7, 7, 7, 9},
          {7, 7, 7, 9},
          {5, 9, 9, 9},
          {5, 9, 9, 9},
          {7, 9, 9, 9},
          {7, 9, 9, 9},
          {7, 9, 9, 9},
          {9, 9, 9, 9}}},
        {{3, 5, 5, 7, 7, 7, 9, 9, 9, 9},
         {4, 4, 4, 6, 6},
         {{5, 5, 7, 7, 7}, {7, 7, 7, 9, 9}, {5, 5, 9, 9, 9}, {7, 7, 9, 9, 9}}},
        {{3, 5, 5, 6, 6, 6, 7, 7, 7}, {3, 3, 3, 4, 4, 4, 8, 9}, {{3, 5, 6, 6, 6, 7, 7, 7}}},
        {{3, 5, 7, 7, 16, 17}, {3, 4, 4, 4, 4, 5}, {{16, 17}}},
        {{5, 5, 7, 7, 7, 7, 9}, {3, 4, 4, 4, 4, 5}, {{5, 5, 7, 7, 7, 7}}},
        {{7, 7, 7, 7, 9}, {3, 4, 4, 4, 4, 5}, {{7, 7, 7, 7}}},
        {{3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17}, {10, 11, 12, 13, 14}, {{16, 17}}},
        // Three nines as wings would turn the plane into one of four triples, which beats nothing here.
        {{6, 6, 6, 7, 7, 7, 8, 8, 8, 9, 9, 9, 13, 13, 13, 14, 14, 14, 16},
         {3, 3, 3, 4, 4, 4, 5, 5, 5, 5, 12, 15},
         {{6, 6, 6, 7, 7, 7, 8, 8, 8, 9, 9, 13}, {6, 6, 7, 7, 7, 8, 8, 8, 9, 9, 9, 13}}},
        {{6, 6, 6, 7, 7, 7, 8, 8, 8, 9, 9, 9}, {3, 3, 3, 4, 4, 4, 5, 5, 5, 5, 12, 15}, {}},
    };
    for (const auto& [hand, last, hints] : cases) {
        EXPECT_EQ(hintsFor(hand, last), hints)
            << testing::PrintToString(hand) << " on " << testing::PrintToString(last);
    }
}

TEST(Hints, GoRoundAndStartAgainWithAnotherPlay) {
    const auto hand = handOf(codesOf({5, 5, 7, 7, 9, 9}));
    const auto next = [&](const std::vector<int>& last) {
        // Starts empty on every call, so the place in the cycle cannot come from here; CardPhase
        // remembers it.
        std::vector<int> hint;
        CardPhase::getOverCards(hand.data(), codesOf(last, 1), hint);
        return hint.empty() ? 0 : CardUtils::getCardCaclPoint(hand[hint[0]]);
    };
    std::vector<int> shown;
    for (int press = 0; press < 5; ++press) {
        shown.push_back(next({4, 4}));
    }
    EXPECT_EQ(shown, (std::vector<int>{5, 7, 9, 5, 7}));
    // A new last play starts with its first hint: over sixes the hints are the sevens and the
    // nines, and the nines follow two calls later.
    EXPECT_EQ(next({6, 6}), 7);
    EXPECT_EQ(next({10, 10}), 0);
    EXPECT_EQ(next({6, 6}), 9); // a play that nothing beats does not disturb the cycle
}

TEST(Hints, TakeUpTheRaisedCards) {
    const auto hand = handOf(codesOf({3, 5, 5, 7, 7}));
    // Takes raised cards as codes, while the hint comes back as slots. canFollow tells whether the
    // hand can beat the last play at all, with or without the raised cards.
    const auto tip = [&](const std::vector<int>& last, const std::vector<int>& raised, bool& canFollow) {
        std::vector<int> hint;
        const bool found = CardPhase::getTipOverCards(hand.data(), last, raised, hint, canFollow);
        EXPECT_EQ(found, !hint.empty());
        return pointsOf(hand, hint);
    };
    bool canFollow = false;
    EXPECT_EQ(tip({}, {hand[3]}, canFollow), std::vector<int>{}); // leading needs no hint
    EXPECT_TRUE(canFollow);
    EXPECT_EQ(tip(codesOf({4, 4}), {hand[3]}, canFollow), (std::vector<int>{7, 7}));
    // The raised 3 is in no pair, so there is no hint, yet the fives and sevens could follow.
    EXPECT_EQ(tip(codesOf({4, 4}), {hand[0]}, canFollow), std::vector<int>{});
    EXPECT_TRUE(canFollow);
    EXPECT_EQ(tip(codesOf({8, 8}), {hand[3]}, canFollow), std::vector<int>{});
    EXPECT_FALSE(canFollow);
}

TEST(Hints, FindTheSequenceInSweptCards) {
    // A surplus card is dropped, such as the third 4 among 3, 3, 4, 4, 4, 5, 5. Four ranks in a
    // row are too few for a straight, so 3, 4, 5, 6, 8 finds nothing.
    const struct {
        std::vector<int> swept, found;
    } cases[] = {
        {{3, 3, 3, 4, 4, 4, 9}, {3, 3, 3, 4, 4, 4}},
        {{3, 3, 4, 4, 4, 5, 5}, {3, 3, 4, 4, 5, 5}},
        {{3, 4, 4, 5, 6, 7, 15}, {3, 4, 5, 6, 7}},
        {{3, 4, 5, 6, 8}, {}},
    };
    for (const auto& [swept, found] : cases) {
        const auto hand = handOf(codesOf(swept));
        std::vector<int> slots;
        EXPECT_EQ(CardPhase::getFirstTipCards(hand.data(), codesOf(swept), slots), !found.empty());
        EXPECT_EQ(pointsOf(hand, slots), found);
    }
}

// Calls use(play) for every combination that a hand holds, as sorted card points.
template <class Use>
void forEachCombination(const std::map<int, int>& held, std::map<int, int>::const_iterator next, std::vector<int>& play,
                        const Use& use) {
    if (next == held.end()) {
        if (const SPaiType reading = CardRules::checkCards(play); reading.type != PAI_NONE) use(play, reading);
        return;
    }
    const auto [point, count] = *next++;
    for (int taken = 0; taken <= count; ++taken) {
        forEachCombination(held, next, play, use);
        play.push_back(point);
    }
    // The loop pushes once more than the choices need, so count + 1 points go. For two fives it
    // has tried none, one and two and then pushed a third; play must leave as it came, since the
    // caller goes on using it.
    play.resize(play.size() - count - 1);
}

template <class Use>
void forEachCombination(const std::vector<int>& codes, const Use& use) {
    std::map<int, int> held;
    for (const int code : codes) {
        ++held[CardUtils::getCardCaclPoint(code)];
    }
    std::vector<int> play;
    forEachCombination(held, held.begin(), play, use);
}

// A hand from a few neighbouring ranks, the twos and the jokers, sometimes without one suit: that makes long
// combinations common. Two such hands may hold the same cards, which matters only for two equal bombs.
std::vector<int> dealHand(std::mt19937& random, int cards) {
    const int lowest = std::uniform_int_distribution(3, 8)(random);
    const int highest = lowest + std::uniform_int_distribution(5, 7)(random);
    const int suits = std::uniform_int_distribution(3, 4)(random);
    std::vector<int> deck;
    for (int code = 1; code <= 54; ++code) {
        const int point = CardUtils::getCardCaclPoint(code);
        if (code > 52 || (code <= 13 * suits && (point == 15 || (point >= lowest && point < highest)))) {
            deck.push_back(code);
        }
    }
    std::shuffle(deck.begin(), deck.end(), random);
    // The smallest deck has six ranks in three suits and two jokers, 20 cards, so requests of up
    // to 20 are met in full; beyond the deck's size the minimum keeps resize from adding zeros.
    deck.resize(std::min<std::size_t>(deck.size(), cards));
    return deck;
}

TEST(Hints, AreLegalAndMissNoWayToFollow) {
    std::mt19937 random(20);
    std::map<int, int> followed, passed; // by type of the last play
    for (int round = 0; round < 500; ++round) {
        const std::vector<int> theirs = dealHand(random, 20);
        const std::vector<int> mine = dealHand(random, std::uniform_int_distribution(1, 20)(random));
        const auto hand = handOf(mine);
        std::set<SPaiType> myPlays;
        forEachCombination(mine, [&](const std::vector<int>&, const SPaiType& reading) { myPlays.insert(reading); });

        // One of their plays for each kind of combination, each equally likely.
        std::map<std::array<int, 3>, std::pair<int, std::vector<int>>> theirPlays;
        forEachCombination(theirs, [&](const std::vector<int>& play, const SPaiType& reading) {
            auto& [seen, chosen] = theirPlays[{reading.type, reading.length, reading.with}];
            // The first play seen is taken for certain, the second replaces it with chance 1/2,
            // the third with 1/3, so no list of candidates is needed.
            if (std::uniform_int_distribution(0, seen++)(random) == 0) chosen = play;
        });

        for (const auto& [kind, chosen] : theirPlays) {
            const std::vector<int> last = codesOf(chosen.second);
            const SPaiType lastReading = CardRules::getType(last);
            std::vector<std::vector<int>> hints;
            CardPhase::getAllOverCards(hand.data(), last, hints);
            for (const auto& hint : hints) {
                EXPECT_TRUE(CardRules::isBigType(lastReading, CardRules::checkCards(pointsOf(hand, hint))))
                    << testing::PrintToString(pointsOf(hand, hint)) << " on " << testing::PrintToString(chosen.second);
            }

            bool canFollow = false;
            std::vector<int> unused;
            CardPhase::getTipOverCards(hand.data(), last, {}, unused, canFollow);
            const bool beaten = std::any_of(myPlays.begin(), myPlays.end(), [&](const SPaiType& reading) {
                // A hand may hold the very reading that was played, and an equal play is not a way
                // to follow here; nothing follows a rocket.
                return reading != lastReading && lastReading.type != PAI_ROCKET &&
                       CardRules::isBigType(lastReading, reading);
            });
            EXPECT_EQ(canFollow, beaten) << testing::PrintToString(mine) << " on " << testing::PrintToString(last);
            ++(beaten ? followed : passed)[lastReading.type];
        }
    }
    // The deals must have brought up every kind of play, both beaten and not.
    for (int type = PAI_SINGLE; type <= PAI_BOMB; ++type) {
        // Without wildcards no soft bomb can come up, so its counts would stay at 0.
        if (type == PAI_SOFT_BOMB) continue;
        EXPECT_GT(followed[type], 0) << "type " << type;
        EXPECT_GT(passed[type], 0) << "type " << type;
    }
}

} // namespace
