// Days and times as players read them. The hall serves one machine and goes by its time zone, so that its words agree
// with the clock on the screen.
//
// A day has a number, and begins at midnight; when the clocks change it has 23 or 25 hours. What is given or allowed
// once a day goes by that number. A stored one may lie a day ahead: it was written in a zone further east.
#pragma once

#include <ctime>
#include <string>

namespace hall {

int dayNumber(std::time_t time);
std::time_t midnight(int day); // its first moment
// Whether something that was last done on day `last` has been done today.
bool isDoneToday(int last, int today);

std::string clockText(std::time_t time); // "20:15"
std::string timeText(std::time_t time);  // "12-23 20:15"
std::string dayText(std::time_t time);   // "2026-12-23"
// As briefly as one needs it: "20:15", "昨天", "12-23".
std::string shortTime(std::time_t time, std::time_t now);

} // namespace hall
