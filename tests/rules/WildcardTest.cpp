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
        if (reading.type < best.type.type || (reading.type == best.type.type && reading.point <= best.type.point))
            return;
        best = {reading, codes};
        return;
    }
    for (int rank = 1; rank <= 13; ++rank) {
        codes.push_back(rank + 13 * wildcard);
        tryAllRanks(codes, wildcards, wildcard + 1, best);
        codes.pop_back();
    }
}

TEST(WildcardRules, AgreeWithTryingEverything) {
    std::mt19937 random(4);
    int combinations = 0;
    for (int round = 0; round < 600; ++round) {
        const int wildcards = round % 50 == 0 ? 4 : 1 + round % 3;
        const int lowest = std::uniform_int_distribution(3, 11)(random);
        std::vector<int> codes;
        const int size = std::uniform_int_distribution(1, 12)(random);
        while (static_cast<int>(codes.size()) < size) {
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

TEST(WildcardHints, ComeOnceForEveryRankThatHelps) {
    const std::vector<int> k{13}, w{7};
    const struct {
        std::vector<int> hand, last;
        Hints hints;
    } cases[] = {
        {{7, 3}, {10}, {w, w, w, w, w}},
        {{7, 3, 13}, {10}, {k, w, k, w, k, k, k, k, k, k, k, k, w, k, w, k}},
        {{7, 3, 53, 54}, {4, 17, 30, 43}, {w}},
        {{5, 18, 31, 44, 7, 3}, {4, 17, 30, 43}, {w, {5, 5, 5, 5}}},
        {{7, 20}, {6}, {w, w}},
        {{7, 3}, {53, 54}, {}},
        // Over a soft bomb of fives: no soft bomb of fours, but natural fours, or soft sixes.
        {{7, 4, 17, 30, 53, 54}, {20, 5, 18, 31}, {{16, 17}}},
        {{4, 17, 30, 43}, {20, 5, 18, 31}, {{4, 4, 4, 4}}},
        {{7, 6, 19, 32}, {20, 5, 18, 31}, {{6, 6, 6, 7}}},
        {{7, 46, 31, 44}, {20, 33, 5, 18}, {{5, 5, 7, 7}}}, // an equal soft bomb will do
    };
    for (const auto& [hand, last, hints] : cases) {
        EXPECT_EQ(allHints(hand, last), hints) << testing::PrintToString(hand);
    }
}

TEST(WildcardHints, PassOverWildcardsThatAreTooLowAlone) {
    const auto press = [](const std::vector<int>& codes, const std::vector<int>& last, int times) {
        const auto hand = handOf(codes);
        std::vector<int> hint;
        while (times-- > 0) {
            LaiziCardPhase::getOverCards(hand.data(), last, hint, WILD);
        }
        return pointsOf(hand, hint);
    };
    const struct {
        std::vector<int> hand, last;
        int presses;
        std::vector<int> shown;
        int position;
    } cases[] = {
        {{7, 3}, {10}, 1, {7}, 5}, // nothing else is there
        {{7, 3}, {5}, 1, {7}, 0},
        {{7, 3, 13}, {10}, 2, {13}, 2},
        {{7, 3, 13}, {10}, 4, {13}, 5},
        {{7, 3, 13}, {33}, 2, {13}, 2}, // a seven does not beat a seven
        {{5, 18, 31, 44, 7, 3}, {4, 17, 30, 43}, 1, {5, 5, 5, 5}, 1},
        {{7, 20, 3}, {5, 18}, 1, {7, 7}, 0},
        {{7, 20, 3}, {9, 22}, 1, {7, 7}, 6},
    };
    for (const auto& [hand, last, presses, shown, position] : cases) {
        LaiziCardPhase::cycle = {};
        EXPECT_EQ(press(hand, last, presses), shown) << testing::PrintToString(hand);
        EXPECT_EQ(LaiziCardPhase::cycle.position, position) << testing::PrintToString(hand);
    }
}

// The table never has the whole list written down; what it gets must still be what the list holds.
TEST(WildcardHints, AreFoundWhereTheWrittenListHasThem) {
    const std::vector<std::vector<int>> lasts{
        codesOf({3}),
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
    for (int round = 0; round < 400; ++round) {
        const std::vector<int>& last = lasts[round % lasts.size()];
        std::vector<int> deck;
        const int wildcards = std::uniform_int_distribution(0, 3)(random);
        for (int code = 1; code <= 54; ++code) {
            if (CardUtils::getCardCaclPoint(code) != 7) deck.push_back(code);
        }
        std::shuffle(deck.begin(), deck.end(), random);
        deck.resize(std::uniform_int_distribution(1, 14)(random));
        for (int wildcard = 0; wildcard < wildcards; ++wildcard) {
            deck.push_back(WILD + 13 * wildcard);
        }
        std::shuffle(deck.begin(), deck.end(), random);
        const auto hand = handOf(deck);
        Hints list;
        LaiziCardPhase::getAllOverCards(hand.data(), last, list, WILD);

        const std::vector<int> raised{deck[0]};
        std::vector<int> hint;
        bool canFollow = false;
        const bool found = LaiziCardPhase::getTipOverCards(hand.data(), last, raised, hint, canFollow, WILD);
        const auto withRaised =
            std::find_if(list.begin(), list.end(), [](const auto& slots) { return CardUtils::contain(slots, 0); });
        EXPECT_EQ(canFollow, !list.empty());
        ASSERT_EQ(found, withRaised != list.end());
        EXPECT_EQ(hint, found ? *withRaised : std::vector<int>{});

        if (list.empty()) continue;
        const int start = std::uniform_int_distribution<int>(0, list.size())(random);
        LaiziCardPhase::cycle = {start - 1, last};
        LaiziCardPhase::getOverCards(hand.data(), last, hint, WILD);
        const int position = LaiziCardPhase::cycle.position;
        EXPECT_EQ(hint, list[std::min<std::size_t>(position, list.size() - 1)]);

        std::vector<int> play;
        for (const int slot : hint) {
            play.push_back(hand[slot]);
        }
        const bool onlyWildcards = pointsOf(hand, hint) == std::vector<int>(hint.size(), 7);
        EXPECT_TRUE(onlyWildcards || LaiziCardRules::canDayu(last, play, WILD)) << testing::PrintToString(play);

        // Only wildcards that are too low by themselves are passed over.
        const SPaiType lastReading = read(last).type;
        for (int skipped = start % list.size(); skipped < position; ++skipped) {
            for (const int slot : list[skipped]) {
                EXPECT_EQ(CardUtils::getCardCaclPoint(hand[slot]), 7);
            }
            EXPECT_TRUE(list[skipped].size() != last.size() || lastReading.point >= 7);
        }
    }
}

} // namespace
