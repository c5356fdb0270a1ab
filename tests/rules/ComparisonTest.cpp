/*
 * Checks the ordering of plays at three levels: chosen pairs of readings, then a full grid of
 * readings compared pair by pair, and finally raw card codes that have to be read first. The table
 * fixes how the kinds of bombs and the rocket rank among one another, while the grid covers the
 * types where a play wins only against its own type and shape. CardRules takes the last play first
 * and the challenger second.
 */
#include "Cards.h"
#include "landlord/rules/CardRules.h"

#include <gtest/gtest.h>

namespace {

TEST(Comparison, KnowsWhatBeatsWhat) {
    // The fields are type, point, length and carried cards, so {PAI_STRAIGHT, 7, 5, 0} is 3 to 7.
    // Two equal soft bombs are the exception to strictness: the later one wins.
    const struct {
        SPaiType last, mine;
        bool beats;
    } cases[] = {
        {{PAI_SINGLE, 5, 1, 0}, {PAI_SINGLE, 5, 1, 0}, false},
        {{PAI_SINGLE, 5, 1, 0}, {PAI_SINGLE, 6, 1, 0}, true},
        {{PAI_SINGLE, 5, 1, 0}, {PAI_PAIR, 6, 1, 0}, false},
        {{PAI_STRAIGHT, 7, 5, 0}, {PAI_STRAIGHT, 8, 5, 0}, true},
        {{PAI_STRAIGHT, 7, 5, 0}, {PAI_STRAIGHT, 9, 6, 0}, false},
        {{PAI_PLANE_AND_WINGS, 4, 2, 1}, {PAI_PLANE_AND_WINGS, 9, 2, 2}, false},
        {{PAI_PLANE_AND_WINGS, 4, 2, 1}, {PAI_PLANE_AND_WINGS, 5, 2, 1}, true},
        {{PAI_STRAIGHT, 14, 5, 0}, {PAI_SOFT_BOMB, 3, 1, 0}, true},
        {{PAI_SOFT_BOMB, 5, 1, 0}, {PAI_SOFT_BOMB, 5, 1, 0}, true},
        {{PAI_SOFT_BOMB, 5, 1, 0}, {PAI_SOFT_BOMB, 4, 1, 0}, false},
        {{PAI_SOFT_BOMB, 5, 1, 0}, {PAI_BOMB, 3, 1, 0}, true},
        {{PAI_BOMB, 3, 1, 0}, {PAI_SOFT_BOMB, 9, 1, 0}, false},
        {{PAI_BOMB, 5, 1, 0}, {PAI_BOMB, 4, 1, 0}, false},
        {{PAI_BOMB, 5, 1, 0}, {PAI_LAIZI_BOMB, 4, 1, 0}, true},
        {{PAI_LAIZI_BOMB, 7, 1, 0}, {PAI_BOMB, 15, 1, 0}, false},
        {{PAI_LAIZI_BOMB, 7, 1, 0}, {PAI_ROCKET, 16, 1, 0}, true},
        {{PAI_ROCKET, 16, 1, 0}, {PAI_LAIZI_BOMB, 7, 1, 0}, false},
        {{PAI_ROCKET, 16, 1, 0}, {PAI_BOMB, 15, 1, 0}, false},
        {{}, {PAI_BOMB, 15, 1, 0}, false}, // what cannot be read cannot be beaten
        {{}, {PAI_ROCKET, 16, 1, 0}, true},
        {{PAI_SINGLE, 3, 1, 0}, {}, false},
    };
    for (const auto& [last, mine, beats] : cases) {
        EXPECT_EQ(CardRules::isBigType(last, mine), beats)
            << "type " << mine.type << " of " << mine.point << " on type " << last.type << " of " << last.point;
    }
}

TEST(Comparison, OrdersEveryCategoryStrictly) {
    std::vector<SPaiType> readings;
    // Bombs and the rocket must stay outside this range, because they beat other types and the
    // assertion below allows a win within one type only.
    for (int type = PAI_SINGLE; type <= PAI_FOUR_AND_PAIR; ++type) {
        for (int point = 3; point <= 17; ++point) {
            for (int length = 1; length <= 5; ++length) {
                for (int with = 0; with <= 2; ++with) {
                    readings.push_back({type, point, length, with});
                }
            }
        }
    }
    const auto beats = [](const SPaiType& mine, const SPaiType& last) { return CardRules::isBigType(last, mine); };
    for (const SPaiType& a : readings) {
        ASSERT_FALSE(beats(a, a));
        for (const SPaiType& b : readings) {
            const bool comparable = a.type == b.type && a.length == b.length && a.with == b.with;
            // Of two plays that can meet exactly one wins, unless they are equal; by point, so there are no circles.
            ASSERT_EQ(beats(a, b), comparable && a.point > b.point);
        }
    }
}

TEST(Comparison, OfCardsNeedsSomethingToPlay) {
    // Over an empty last play even 3 and 9 pass, though together they are no combination; here
    // canDayu does not test that.
    EXPECT_TRUE(CardRules::canDayu({}, codesOf({3, 9})));
    EXPECT_FALSE(CardRules::canDayu(codesOf({3}), {}));
    EXPECT_TRUE(CardRules::canDayu(codesOf({3, 4, 5, 6, 7}), codesOf({8, 4, 6, 5, 7}, 1)));
    EXPECT_FALSE(CardRules::canDayu(codesOf({3, 4, 5, 6, 7}), codesOf({3, 4, 5, 6, 7}, 1)));
    EXPECT_FALSE(CardRules::canChu({}));
}

} // namespace
