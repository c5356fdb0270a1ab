#include "hall/Calendar.h"

#include <algorithm>
#include <chrono>
#include <ranges>

namespace hall {

namespace {

std::tm localParts(std::time_t time) {
    std::tm parts{};
    localtime_r(&time, &parts);
    return parts;
}

std::string write(std::time_t time, const char* format) {
    const std::tm parts = localParts(time);
    char text[32];
    return {text, std::strftime(text, sizeof text, format, &parts)};
}

} // namespace

int dayNumber(std::time_t time) {
    using namespace std::chrono;
    const std::tm parts = localParts(time);
    const year_month_day date{year(parts.tm_year + 1900), month(unsigned(parts.tm_mon + 1)),
                              day(unsigned(parts.tm_mday))};
    return int(sys_days(date).time_since_epoch().count());
}

std::time_t midnight(int day) {
    constexpr std::time_t Hour = 60 * 60;
    constexpr std::time_t FurthestZone = 15 * Hour; // from the world's clock
    const std::time_t there = std::time_t(day) * 24 * Hour;
    const auto moments = std::views::iota(there - FurthestZone, there + FurthestZone);
    return *std::ranges::partition_point(moments, [day](std::time_t moment) { return dayNumber(moment) < day; });
}

bool isDoneToday(int last, int today) { return last == today || last == today + 1; }

std::string clockText(std::time_t time) { return write(time, "%H:%M"); }
std::string timeText(std::time_t time) { return write(time, "%m-%d %H:%M"); }
std::string dayText(std::time_t time) { return write(time, "%Y-%m-%d"); }

std::string shortTime(std::time_t time, std::time_t now) {
    const int daysAgo = dayNumber(now) - dayNumber(time);
    if (daysAgo == 1) return "昨天";
    return daysAgo == 0 ? clockText(time) : write(time, "%m-%d");
}

} // namespace hall
