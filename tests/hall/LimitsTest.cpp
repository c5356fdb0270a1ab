// How much one player may do, and how often.
#include "hall/Limits.h"
#include "hall/Calendar.h"

#include <gtest/gtest.h>

namespace {

constexpr int An = 100201;
constexpr int Bo = 100202;

class LimitsTest : public testing::Test {
protected:
    hall::Store store;
    // Reads now at each call, so a test moves time by changing the field; limits comes last
    // because it is built from store and clock.
    std::function<std::time_t()> clock = [this] { return now; };
    std::time_t now = hall::midnight(20'000) + 20 * 60 * 60;
    hall::Limits limits{store, clock};
};

TEST_F(LimitsTest, CountsForEachPlayerAndEachThing) {
    constexpr hall::Limit Cakes{"cakes", 3, 60};
    EXPECT_TRUE(limits.take(An, Cakes, 2));
    now += 50;
    // 2 taken and 2 more would make 4 of 3; the single one below just fits, and 60 - 50 leaves 10
    // seconds to wait.
    EXPECT_FALSE(limits.take(An, Cakes, 2));
    EXPECT_TRUE(limits.take(An, Cakes)) << "what was refused does not count";
    EXPECT_EQ(limits.secondsToWait(An, Cakes), 10);
    EXPECT_TRUE(limits.take(Bo, Cakes));
    EXPECT_TRUE(limits.take("a session", Cakes));
    EXPECT_TRUE(limits.take(An, {"songs", 1, 60}));
    // At second 110 what began at 0 and at 50 is over, so only the row of the next take is left.
    now += 60;
    EXPECT_TRUE(limits.take(An, Cakes));
    EXPECT_EQ(store.run("SELECT 1 FROM limits").size(), 1u) << "what is over is forgotten";
}

TEST_F(LimitsTest, ADayEndsAtMidnight) {
    constexpr hall::Limit Reports{"reports", 1, hall::OneDay};
    EXPECT_TRUE(limits.take(An, Reports));
    EXPECT_EQ(limits.secondsToWait(An, Reports), 4 * 60 * 60);
    now += 4 * 60 * 60;
    EXPECT_TRUE(limits.take(An, Reports));
}

TEST_F(LimitsTest, NobodyWaitsLongerWhenTheClockIsSetBack) {
    constexpr hall::Limit Cakes{"cakes", 1, 60};
    EXPECT_TRUE(limits.take(An, Cakes));
    // Counted from here the first minute would end in 3660 seconds; the expected wait is 60.
    now -= 60 * 60;
    EXPECT_TRUE(limits.take(An, Cakes));
    EXPECT_EQ(limits.secondsToWait(An, Cakes), 60);
}

} // namespace
