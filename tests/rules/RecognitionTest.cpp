#include "landlord/rules/CardRules.h"
#include "landlord/rules/PointCounts.h"

#include <gtest/gtest.h>

#include <map>

namespace {

TEST(CardCodes, EveryCodeHasItsPointAndSoundNumber) {
    const int points[] = {14, 15, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13};
    const int sounds[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13};
    for (int code = 1; code <= 52; ++code) {
        EXPECT_EQ(CardUtils::getCardCaclPoint(code), points[(code - 1) % 13]) << code;
        EXPECT_EQ(CardUtils::getCardEffectPoint(code), sounds[(code - 1) % 13]) << code;
    }
    EXPECT_EQ(CardUtils::getCardCaclPoint(53), 16);
    EXPECT_EQ(CardUtils::getCardCaclPoint(54), 17);
    EXPECT_EQ(CardUtils::getCardEffectPoint(53), 14);
    EXPECT_EQ(CardUtils::getCardEffectPoint(54), 15);
}

TEST(CardCodes, SortIntoPointsThatShowAStraight) {
    const struct {
        std::vector<int> codes, points;
        bool straight;
    } cases[] = {
        {{1, 26, 12}, {12, 13, 14}, true},       {{2, 14, 13}, {13, 14, 15}, false}, // nothing goes beyond the ace
        {{54, 3, 5, 53}, {3, 5, 16, 17}, false}, {{3, 16, 4}, {3, 3, 4}, false},     {{}, {}, false},
    };
    for (const auto& [codes, expected, straight] : cases) {
        std::vector<int> points;
        CardRules::sortValueCards(codes, points);
        EXPECT_EQ(points, expected);
        EXPECT_EQ(CardRules::isShunzi(points), straight) << testing::PrintToString(points);
    }
}

struct Reading {
    std::vector<int> points;
    SPaiType type;
};

TEST(Recognition, ReadsThePlaysThatAreEasyToGetWrong) {
    const Reading readings[] = {
        {{}, {}},
        {{16}, {PAI_SINGLE, 16, 1, 0}},
        {{16, 17}, {PAI_ROCKET, 16, 1, 0}},
        {{15, 16}, {}},
        {{4, 5, 5, 5}, {PAI_THREE_AND_ONE, 5, 1, 1}},
        {{5, 5, 5, 16}, {PAI_THREE_AND_ONE, 5, 1, 1}},
        {{10, 11, 12, 13, 14}, {PAI_STRAIGHT, 14, 5, 0}},
        {{11, 12, 13, 14, 15}, {}},
        {{3, 3, 4, 4, 5, 5}, {PAI_PAIR_STRAIGHT, 5, 3, 0}},
        {{13, 13, 14, 14, 15, 15}, {}},
        {{3, 3, 3, 4, 4, 4}, {PAI_PLANE, 4, 2, 0}},
        {{3, 3, 3, 3, 4, 4}, {PAI_FOUR_AND_ONE, 3, 1, 1}},
        {{3, 3, 3, 3, 16, 17}, {PAI_FOUR_AND_ONE, 3, 1, 1}},
        {{3, 3, 3, 4, 4, 4, 15, 15}, {PAI_PLANE_AND_WINGS, 4, 2, 1}},
        {{3, 3, 3, 3, 4, 4, 4, 4}, {PAI_PLANE_AND_WINGS, 4, 2, 1}},
        {{3, 3, 3, 3, 5, 5, 5, 5}, {PAI_FOUR_AND_PAIR, 3, 1, 2}},
        {{3, 3, 3, 3, 15, 15, 15, 15}, {PAI_FOUR_AND_PAIR, 3, 1, 2}},
        {{14, 14, 14, 14, 15, 15, 15, 15}, {}},
        {{3, 3, 3, 4, 4, 4, 5, 5, 6, 6}, {PAI_PLANE_AND_WINGS, 4, 2, 2}},
        {{3, 3, 3, 4, 4, 4, 15, 15, 15, 15}, {PAI_PLANE_AND_WINGS, 4, 2, 2}},
        {{11, 11, 11, 12, 12, 12, 13, 13, 13, 14, 14, 14}, {PAI_PLANE, 14, 4, 0}},
        {{12, 12, 12, 13, 13, 13, 14, 14, 14, 15, 15, 15}, {PAI_PLANE_AND_WINGS, 14, 3, 1}},
        {{13, 13, 13, 14, 14, 14, 15, 15, 15, 15, 16, 17}, {}},
        {{3, 3, 3, 3, 4, 4, 4, 5, 5, 5, 9, 10}, {PAI_PLANE_AND_WINGS, 5, 3, 1}},
        {{3, 3, 3, 4, 4, 4, 4, 5, 5, 5, 9, 10}, {}},
        {{3, 3, 3, 4, 4, 4, 5, 5, 5, 9, 9, 9}, {PAI_PLANE_AND_WINGS, 5, 3, 1}},
        {{3, 3, 3, 5, 5, 5, 6, 6, 6, 7, 7, 7}, {PAI_PLANE_AND_WINGS, 7, 3, 1}},
        {{3, 3, 3, 4, 4, 4, 6, 6, 6, 7, 7, 7}, {}},
        {{3, 3, 3, 4, 4, 4, 5, 5, 5, 6, 6, 6, 7, 7, 7, 9}, {PAI_PLANE_AND_WINGS, 6, 4, 1}},
        {{3, 3, 3, 4, 4, 4, 5, 5, 5, 6, 6, 6, 7, 7, 7, 8, 8, 8, 9, 9}, {PAI_PLANE_AND_WINGS, 7, 5, 1}},
        {{5, 5, 7, 7, 10, 10, 10, 10, 11, 11, 11, 12, 12, 12, 13, 13, 13, 14, 14, 14}, {PAI_PLANE_AND_WINGS, 14, 4, 2}},
        {{5, 5, 5, 5, 5}, {PAI_THREE_AND_PAIR, 5, 1, 2}}, // four natural cards and a wildcard that stands for a fifth
        {std::vector<int>(21, 3), {}},
        {{0, 3, 99}, {}},
    };
    for (const Reading& reading : readings) {
        EXPECT_EQ(CardRules::checkCards(reading.points), reading.type) << testing::PrintToString(reading.points);
    }
}

// Calls use(cards) for every choice of that many cards out of one deck, suits aside.
template <class Use>
void forEachPlay(PointCounts& cards, int total, int point, const Use& use) {
    if (total == 0) return use(cards);
    const int left = point > TwoPoint ? BigJokerPoint + 1 - point : (TwoPoint + 1 - point) * 4 + 2;
    if (total > left) return;
    const int held = std::min(point > TwoPoint ? 1 : 4, total);
    forEachPlay(cards, total, point + 1, use);
    for (int count = 1; count <= held; ++count) {
        cards.add(point);
        forEachPlay(cards, total - count, point + 1, use);
    }
    for (int count = 1; count <= held; ++count) {
        cards.remove(point);
    }
}

// In how many ways can so many cards be chosen, when some points have one card each and the others four?
long choices(int cards, int pointsOfOne, int pointsOfFour) {
    if (cards == 0) return 1;
    if (pointsOfOne + pointsOfFour == 0) return 0;
    const int most = pointsOfFour > 0 ? 4 : 1;
    long ways = 0;
    for (int taken = 0; taken <= std::min(cards, most); ++taken) {
        ways += pointsOfFour > 0 ? choices(cards - taken, pointsOfOne, pointsOfFour - 1)
                                 : choices(cards - taken, pointsOfOne - 1, 0);
    }
    return ways;
}

// Triples in a row carrying a single card each, counted by their lowest run. Its two ends and the jokers have one card
// to spare, and the ranks outside it have four. One triple more below the run makes another run the lowest.
long singleWings(int triples) {
    const long withRun = choices(triples, 4, 13 - triples);
    const long withLongerRun = triples < 3 ? 0 : choices(triples - 3, 4, 12 - triples);
    return (13 - triples) * withRun - (12 - triples) * withLongerRun;
}

using Counts = std::map<int, long>; // by combination, those with wings as type * 10 + what they carry

// How many plays of each kind a deck holds, by size. Sequences of n units up to the ace can start at 13 - n points.
Counts expectedCounts(int total) {
    Counts counts;
    if (total >= 5 && total <= 12) counts[PAI_STRAIGHT] = 13 - total;
    if (total >= 6 && total % 2 == 0) counts[PAI_PAIR_STRAIGHT] = 13 - total / 2;
    if (total >= 6 && total % 3 == 0) counts[PAI_PLANE] = 13 - total / 3;
    switch (total) {
    case 1:
        counts = {{PAI_SINGLE, 15}};
        break;
    case 2:
        counts = {{PAI_PAIR, 13}, {PAI_ROCKET, 1}};
        break;
    case 3:
        counts = {{PAI_THREE, 13}};
        break;
    case 4:
        counts = {{PAI_BOMB, 13}, {PAI_THREE_AND_ONE, 13 * 14}};
        break;
    case 5:
        counts[PAI_THREE_AND_PAIR] = 13 * 12;
        break;
    case 6:
        counts[PAI_FOUR_AND_ONE] = 13 * choices(2, 2, 12);
        break;
    case 8:
        counts[PAI_PLANE_AND_WINGS * 10 + 1] = singleWings(2);
        counts[PAI_FOUR_AND_PAIR] = 13 * (12 * 11 / 2) + 13 * 12 / 2 - 12; // neighbouring fours read otherwise
        break;
    case 10:
        counts[PAI_PLANE_AND_WINGS * 10 + 2] = 11 * (11 * 10 / 2 + 11);
        break;
    case 12:
        counts[PAI_PLANE_AND_WINGS * 10 + 1] = singleWings(3) - 9;
        break; // nine are planes of four
    case 15:
        counts[PAI_PLANE_AND_WINGS * 10 + 2] = 10 * (10 * 9 * 8 / 6 + 10 * 9);
        break;
    case 16:
        counts[PAI_PLANE_AND_WINGS * 10 + 1] = singleWings(4) - choices(1, 5, 8);
        break;
    case 20:
        counts[PAI_PLANE_AND_WINGS * 10 + 2] = 9 * (9 * 8 * 7 * 6 / 24 + 9 * (8 * 7 / 2) + 9 * 8 / 2);
        // Four triples and a four next to them, with two pairs, carry pairs. Seven of those lie between two fours, and
        // two are among the plays that go on into the twos.
        counts[PAI_PLANE_AND_WINGS * 10 + 1] = singleWings(5) - choices(2, 5, 7) - (8 * 2 * (8 * 7 / 2 + 8) - 7 - 2);
        break;
    }
    return counts;
}

class EveryPlay : public testing::TestWithParam<int> {};

TEST_P(EveryPlay, IsReadAsOftenAsTheDeckAllows) {
    const int total = GetParam();
    Counts counts;
    PointCounts cards;
    forEachPlay(cards, total, LowestPoint, [&](const PointCounts& play) {
        const SPaiType reading = CardRules::checkCards(play);
        if (reading.type == PAI_NONE) return;
        // Players disagree about long runs of triples that go on into the twos; expectedCounts() leaves them out too.
        const PointSet aceAndTwo = pointBit(AcePoint) | pointBit(TwoPoint);
        if (total > 12 && reading.with == 1 && (aceAndTwo & ~play.atLeast(3)) == 0) return;
        ++counts[reading.type == PAI_PLANE_AND_WINGS ? reading.type * 10 + reading.with : reading.type];
    });
    EXPECT_EQ(counts, expectedCounts(total));
}

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr int MOST_CARDS = 12; // the longer ones take minutes there
#else
constexpr int MOST_CARDS = 20;
#endif
INSTANTIATE_TEST_SUITE_P(Cards, EveryPlay, testing::Range(1, MOST_CARDS + 1));

} // namespace
