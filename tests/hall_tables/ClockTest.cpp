#include "hall/tables/Clock.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>

// A stopped program, or a sleeping machine: nobody could play meanwhile.
TEST(ClockTest, PassesNoTimeWhileTheProgramStandsStill) {
    std::atomic<int> looks = 0;
    std::promise<double> ticked;
    hall::tables::Clock clock(
        [&, isFirst = true](double seconds) mutable {
            if (std::exchange(isFirst, false)) ticked.set_value(seconds);
        },
        [&] { return hall::tables::Clock::Time(std::chrono::seconds(40 * ++looks)); });
    clock.start();
    EXPECT_LE(ticked.get_future().get(), 1);
}
