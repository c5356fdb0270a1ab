/*
 * Checks reading, comparing and hinting when sevens may stand for other ranks. LaiziCardRules
 * gives a play both a reading and the codes its wildcards stand for; LaiziCardPhase offers hints
 * over a last play. Tables pin down the delicate cases, and two seeded random tests compare with
 * exhaustive search: one gives the wildcards every rank, the other tries the choices of cards that
 * could follow. The position in the cycle of hints is static and outlives a test, so a test that
 * counts on a known start has to reset it first.
 */
#include "Cards.h"
#include "landlord/rules/CardRules.h"
#include "landlord/rules/LaiziCardPhase.h"
#include "landlord/rules/LaiziCardRules.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr int WILD = 7; // the code of a seven: sevens are wild throughout

struct TrueReading {
    SPaiType type;
    std::vector<int> trueCards;

    bool operator==(const TrueReading&) const = default;
};

// Both out parameters are filled by one call. A preferred type asks for that reading where the
// cards allow it; -1 leaves the strongest.
TrueReading read(const std::vector<int>& codes, int preferred = -1) {
    TrueReading reading;
    LaiziCardRules::getType(codes, WILD, reading.type, reading.trueCards, preferred);
    return reading;
}

TEST(WildcardRules, ReadAPlayAsTheStrongestItCanBe) {
    const int W = 7, W2 = 20, W3 = 33, W4 = 46;
    const struct {
        std::vector<int> codes;
        TrueReading reading;
    } cases[] = {
        {{W2}, {{PAI_SINGLE, 7, 1, 0}, {7}}},
        {{W3, W2}, {{PAI_PAIR, 7, 1, 0}, {7, 20}}},
        {{W, W2, W3, W4}, {{PAI_LAIZI_BOMB, 7, 1, 0}, {7, 20, 33, 46}}},
        {{W, 5}, {{PAI_PAIR, 5, 1, 0}, {5, 5}}},
        {{W, 5, 18, 31}, {{PAI_SOFT_BOMB, 5, 1, 0}, {5, 18, 31, 5}}},
        {{W, W2, W3, 5}, {{PAI_SOFT_BOMB, 5, 1, 0}, {5, 5, 18, 31}}},
        {{W, W2, 3, 4, 5}, {{PAI_STRAIGHT, 7, 5, 0}, {3, 4, 5, 6, 20}}},
        {{W, 10, 11, 12, 13}, {{PAI_STRAIGHT, 14, 5, 0}, {10, 11, 12, 13, 1}}},
        {{W, 9, 22, 35, 10}, {{PAI_THREE_AND_PAIR, 9, 1, 2}, {9, 22, 35, 10, 10}}},
        {{5, 18, 31, 44, W}, {{PAI_THREE_AND_PAIR, 5, 1, 2}, {5, 18, 31, 44, 5}}},
        {{5, 18, 31, 44}, {{PAI_BOMB, 5, 1, 0}, {5, 18, 31, 44}}},
        {{W, 53}, {}}, // a wildcard never stands for a joker
        {{W, 53, 54}, {}},
        {{W, W2, W3, W4, W, 5}, {}},
    };
    for (const auto& [codes, reading] : cases) {
        const TrueReading actual = read(codes);
        EXPECT_EQ(actual.type, reading.type) << testing::PrintToString(codes);
        EXPECT_EQ(actual.trueCards, reading.trueCards) << testing::PrintToString(codes);
    }
    // Two wildcards make either a fourth five, with the other one carried, or two more sixes.
    // Without a wish the four with two wins; asking for a plane gives 5, 5, 5, 6, 6, 6.
    EXPECT_EQ(read({W, W2, 5, 18, 31, 6}).type.type, PAI_FOUR_AND_ONE);
    EXPECT_EQ(read({W, W2, 5, 18, 31, 6}, PAI_PLANE).type, (SPaiType{PAI_PLANE, 6, 2, 0}));

    EXPECT_TRUE(LaiziCardRules::canDayu({W, 5, 18, 31}, {W2, W3, 5, 18}, WILD));
    EXPECT_FALSE(LaiziCardRules::canDayu({3, 16, 29, 42}, {W, 5, 18, 31}, WILD));
    // Fives and sixes with a wildcard are four with two, but also the plane that is asked for.
    EXPECT_TRUE(LaiziCardRules::canDayu({3, 16, 29, 4, 17, 30}, {5, 18, 31, 6, 19, W}, WILD));
    EXPECT_FALSE(LaiziCardRules::canDayu({8, 21, 34, 9, 22, 35}, {5, 18, 31, 6, 19, W}, WILD));
    EXPECT_FALSE(LaiziCardRules::canChu({}, WILD));
}

// Reads a play by trying every rank for every wildcard, one after the other.
void tryAllRanks(std::vector<int>& codes, int wildcards, int wildcard, TrueReading& best) {
    if (wildcard == wildcards) {
        SPaiType reading = CardRules::getType(codes);
        if (reading.type == PAI_BOMB) reading.type = PAI_SOFT_BOMB;
        // Relies on the type numbers rising with strength. A tie keeps the earlier find, and as
        // ranks are tried from 1 upwards, this also settles which of several equal readings
        // supplies the codes.
        if (reading.type < best.type.type || (reading.type == best.type.type && reading.point <= best.type.point))
            return;
        best = {reading, codes};
        return;
    }
    for (int rank = 1; rank <= 13; ++rank) {
        // The suit follows the wildcard's turn, as in the codes that getType() returns; the
        // comparison includes them.
        codes.push_back(rank + 13 * wildcard);
        tryAllRanks(codes, wildcards, wildcard + 1, best);
        codes.pop_back();
    }
}

TEST(WildcardRules, AgreeWithTryingEverything) {
    std::mt19937 random(4);
    int combinations = 0;
    for (int round = 0; round < 600; ++round) {
        // Four wildcards mean 13^4 = 28561 tries, so just 12 of the 600 rounds have them; the
        // others have one to three.
        const int wildcards = round % 50 == 0 ? 4 : 1 + round % 3;
        const int lowest = std::uniform_int_distribution(3, 11)(random);
        std::vector<int> codes;
        const int size = std::uniform_int_distribution(1, 12)(random);
        // At least four ranks other than seven lie in the window, 16 cards or more, so up to 12
        // different ones can be found and the loop ends.
        while (int(codes.size()) < size) {
            const int code = std::uniform_int_distribution(1, 54)(random);
            const int point = CardUtils::getCardCaclPoint(code);
            if (point >= lowest && point < lowest + 5 && point != 7 && !CardUtils::contain(codes, code)) {
                codes.push_back(code);
            }
        }
        TrueReading expected;
        tryAllRanks(codes, wildcards, 0, expected);
        for (int wildcard = 0; wildcard < wildcards; ++wildcard) {
            codes.push_back(WILD + 13 * wildcard);
        }
        ASSERT_EQ(read(codes), expected) << testing::PrintToString(codes);
        combinations += expected.type.type != PAI_NONE;
    }
    EXPECT_GT(combinations, 100);
}

using Hints = std::vector<std::vector<int>>; // as card points

Hints allHints(const std::vector<int>& codes, const std::vector<int>& last) {
    const auto hand = handOf(codes);
    Hints slots, hints;
    LaiziCardPhase::getAllOverCards(hand.data(), last, slots, WILD);
    for (const auto& hint : slots) {
        hints.push_back(pointsOf(hand, hint));
    }
    return hints;
}

TEST(WildcardHints, ComeOnceAndBombsLast) {
    // Equal points appear again for natural cards in other slots, as {9} does three times, but two
    // wildcards give {7} once. Alone, a wildcard is just a seven: it follows a 6 but not a 10.
    const struct {
        std::vector<int> hand, last;
        Hints hints;
    } cases[] = {
        {{7, 3}, {10}, {}},
        {{7, 3}, {5}, {{7}}},
        {{7, 3}, {33}, {}}, // a seven does not beat a seven
        {{7, 3, 13}, {10}, {{13}}},
        {{7, 20}, {6}, {{7}}},
        {{7, 20, 3}, {5, 18}, {{7, 7}}},
        {{7, 20, 3}, {9, 22}, {}},
        {{7, 9, 22, 35, 11, 24, 12, 25}, {8}, {{9}, {9}, {9}, {11}, {11}, {12}, {12}, {7, 9, 9, 9}}},
        {{7, 3, 53, 54}, {4, 17, 30, 43}, {{16, 17}}},
        {{5, 18, 31, 44, 7, 3}, {4, 17, 30, 43}, {{5, 5, 5, 5}}},
        {{7, 20, 33, 46, 3}, {4, 17, 30, 43}, {{7, 7, 7, 7}}},
        {{7, 3}, {53, 54}, {}},
        {{5, 18, 31, 7}, {4, 17, 30, 8}, {{5, 5, 5, 7}}}, // as a bomb, however it was meant
        // Over a soft bomb of fives: no soft bomb of fours, but natural fours, or soft sixes.
        {{7, 4, 17, 30, 53, 54}, {20, 5, 18, 31}, {{16, 17}}},
        {{4, 17, 30, 43}, {20, 5, 18, 31}, {{4, 4, 4, 4}}},
        {{7, 6, 19, 32}, {20, 5, 18, 31}, {{6, 6, 6, 7}}},
        {{7, 46, 31, 44}, {20, 33, 5, 18}, {{5, 5, 7, 7}}}, // an equal soft bomb will do
    };
    for (const auto& [hand, last, hints] : cases) {
        EXPECT_EQ(allHints(hand, last), hints)
            << testing::PrintToString(hand) << " on " << testing::PrintToString(last);
    }
}

// Can any choice of these cards be played on the last play?
bool canFollowWith(const std::vector<int>& cards, const std::vector<int>& last) {
    // Each bit of choice stands for one card, and counting from 1 leaves out the empty play.
    // Eleven cards, the most dealt below, give 2047 choices.
    for (unsigned choice = 1; choice < 1u << cards.size(); ++choice) {
        const auto size = static_cast<std::size_t>(std::popcount(choice));
        // A play of another size can win only as a rocket, two cards, or as a bomb, four.
        if (size != last.size() && size != 2 && size != 4) continue;
        std::vector<int> play;
        for (std::size_t i = 0; i < cards.size(); ++i) {
            if (choice >> i & 1) play.push_back(cards[i]);
        }
        if (LaiziCardRules::canDayu(last, play, WILD)) return true;
    }
    return false;
}

TEST(WildcardHints, CanBePlayedAndMissNoWayToFollow) {
    const std::vector<std::vector<int>> lasts{
        codesOf({3}),
        codesOf({12}),
        codesOf({8, 8}),
        codesOf({9, 9, 9}),
        codesOf({3, 3, 3, 8}),
        codesOf({3, 3, 3, 8, 8}),
        codesOf({3, 4, 5, 6, 8, 9}),
        codesOf({3, 3, 4, 4, 5, 5}),
        codesOf({3, 3, 3, 4, 4, 4}),
        codesOf({3, 3, 3, 4, 4, 4, 8, 9}),
        codesOf({3, 3, 3, 3, 8, 9}),
        codesOf({3, 3, 3, 3}),
        {8, 21, 34, 7},
    };
    std::mt19937 random(7);
    int followed = 0, passed = 0;
    for (int round = 0; round < 1500; ++round) {
        const std::vector<int>& last = lasts[round % lasts.size()];
        const int lowest = std::uniform_int_distribution(3, 12)(random);
        std::vector<int> deck;
        for (int code = 1; code <= 54; ++code) {
            const int point = CardUtils::getCardCaclPoint(code);
            // Jokers enter the window when lowest is 11, and both of them, so a rocket, only when
            // it is 12.
            if (point != 7 && point >= lowest && point < lowest + 6) deck.push_back(code);
        }
        std::shuffle(deck.begin(), deck.end(), random);
        deck.resize(std::uniform_int_distribution(1, 8)(random));
        const int wildcards = std::uniform_int_distribution(0, 3)(random);
        for (int wildcard = 0; wildcard < wildcards; ++wildcard) {
            deck.push_back(WILD + 13 * wildcard);
        }
        // Mixes the wildcards in, so that the first card, raised below, can be one of them.
        std::shuffle(deck.begin(), deck.end(), random);
        const auto hand = handOf(deck);

        Hints hints;
        LaiziCardPhase::getAllOverCards(hand.data(), last, hints, WILD);
        for (const auto& hint : hints) {
            std::vector<int> play;
            for (const int slot : hint) {
                play.push_back(hand[slot]);
            }
            ASSERT_TRUE(LaiziCardRules::canDayu(last, play, WILD))
                << testing::PrintToString(play) << " on " << testing::PrintToString(last);
            // Compares slots, so equal points from different slots are no repetition.
            ASSERT_EQ(std::ranges::count(hints, hint), 1) << testing::PrintToString(play);
        }

        std::vector<int> tip;
        bool canFollow = false;
        const bool found = LaiziCardPhase::getTipOverCards(hand.data(), last, {deck[0]}, tip, canFollow, WILD);
        ASSERT_EQ(canFollow, canFollowWith(deck, last))
            << testing::PrintToString(deck) << " on " << testing::PrintToString(last);
        ASSERT_EQ(found, CardUtils::contain(tip, 0)); // the raised card is in it
        ++(canFollow ? followed : passed);
    }
    EXPECT_GT(followed, 300);
    EXPECT_GT(passed, 300);
}

TEST(WildcardHints, RaiseOtherCardsWithEveryPress) {
    const auto hand = handOf({7, 20, 33, 9, 22, 11, 13, 1, 3, 4});
    const std::vector<int> last = codesOf({8, 8});
    LaiziCardPhase::cycle = {};
    std::vector<int> before, hint;
    for (int press = 0; press < 20; ++press) {
        LaiziCardPhase::getOverCards(hand.data(), last, hint, WILD);
        // As before starts empty, the first press must give a hint too; after that a cycle of a
        // single hint would fail, because it repeats itself.
        EXPECT_NE(hint, before);
        before = hint;
    }
}

} // namespace
