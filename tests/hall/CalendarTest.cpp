/*
 * Checks how points in time become clock texts, days and midnights in the zone of the machine.
 * MachineZone sets TZ for one scope and then restores it, so every case has its own zone and later
 * tests see the old one. Known instants are taken to their day number and back to its midnight.
 */
#include "hall/Calendar.h"

#include <cstdlib>
#include <optional>

namespace {

constexpr std::time_t Hour = 60 * 60;

// The time zone of the machine, written with its rules so that no list of zones has to be installed.
class MachineZone {
public:
    explicit MachineZone(const char* rules) {
        // Copied before setenv(), which may invalidate the pointer from getenv().
        if (const char* own = std::getenv("TZ")) own_ = own;
        setenv("TZ", rules, 1);
        tzset();
    }
    ~MachineZone() {
        // A TZ that was not set is removed again, which differs from leaving it empty.
        own_ ? setenv("TZ", own_->c_str(), 1) : unsetenv("TZ");
        tzset();
    }

private:
    std::optional<std::string> own_;
};

TEST(CalendarTest, GoesByTheClockOfTheMachine) {
    const std::time_t evening = 1'798'156'800 + 20 * Hour; // 2026-12-25, 20:00 in Greenwich
    // The sign in these rules counts westward: CST-8 is eight hours ahead of Greenwich, so 20:00
    // there is 04:00 on the next day.
    const struct {
        const char* zone;
        const char* clock;
        const char* day;
    } cases[] = {
        {"UTC0", "20:00", "2026-12-25"},
        {"CST-8", "04:00", "2026-12-26"},                  // Shanghai
        {"PST8PDT,M3.2.0,M11.1.0", "12:00", "2026-12-25"}, // Los Angeles
        {"<+14>-14", "10:00", "2026-12-26"},
        {"<-11>11", "09:00", "2026-12-25"},
    };
    for (const auto& test : cases) {
        const MachineZone zone(test.zone);
        EXPECT_EQ(hall::clockText(evening), test.clock) << test.zone;
        EXPECT_EQ(hall::dayText(evening), test.day) << test.zone;
        const int today = hall::dayNumber(evening);
        EXPECT_EQ(hall::dayText(hall::midnight(today)), test.day) << test.zone;
        EXPECT_EQ(hall::timeText(hall::midnight(today)), std::string(test.day + 5) + " 00:00") << test.zone;
        // The second before midnight must belong to the day before.
        EXPECT_EQ(hall::dayNumber(hall::midnight(today) - 1), today - 1) << test.zone;
    }
}

TEST(CalendarTest, KnowsDaysOnWhichTheClocksChange) {
    const struct {
        const char* zone;
        std::time_t noon; // of the day in that zone
        const char* begins;
        int hours;
    } cases[] = {
        {"CET-1CEST,M3.5.0,M10.5.0/3", 1'774'778'400, "03-29 00:00", 23}, // Berlin
        {"CET-1CEST,M3.5.0,M10.5.0/3", 1'792'926'000, "10-25 00:00", 25},
        {"CST5CDT,M3.2.0/0,M11.1.0/1", 1'772'985'600, "03-08 01:00", 23}, // Havana, where that midnight is left out
        {"CST5CDT,M3.2.0/0,M11.1.0/1", 1'793'552'400, "11-01 00:00", 25}, // and this one comes twice
    };
    for (const auto& test : cases) {
        const MachineZone zone(test.zone);
        ASSERT_EQ(hall::clockText(test.noon), "12:00") << test.begins;
        const int day = hall::dayNumber(test.noon);
        EXPECT_EQ(hall::timeText(hall::midnight(day)), test.begins);
        // These days last 23 or 25 hours, so the next midnight cannot be found by adding 24. Where
        // midnight comes twice, the first one counts, or that day would have only 24.
        EXPECT_EQ(hall::midnight(day + 1) - hall::midnight(day), test.hours * Hour) << test.begins;
    }
}

TEST(CalendarTest, TellsTheTimeBriefly) {
    const MachineZone zone("PST8PDT,M3.2.0,M11.1.0");
    const std::time_t noon = 1'798'156'800 + 20 * Hour;
    EXPECT_EQ(hall::shortTime(noon, noon + 60), "12:00");
    // Thirteen hours after noon it is 01:00 on the next day: the change of date decides, not a
    // full day gone by.
    EXPECT_EQ(hall::shortTime(noon, noon + 13 * Hour), "昨天");
    EXPECT_EQ(hall::shortTime(noon, noon + 72 * Hour), "12-25");
}

} // namespace
