// What the machine offers beside the screen.
#pragma once

#include <cstdint>
#include <ctime>
#include <string>

namespace engine::device {

void vibrate(double seconds);
std::string clipboard();
void setClipboard(const std::string& text);
// http and https only, handed over without a shell; false when the address is none of them or nothing opens it.
bool openAddress(const std::string& url);
std::string version();  // of the program
std::string language(); // "zh", "en", ...
std::tm localTime();
std::int64_t milliseconds(); // since 1970

} // namespace engine::device

namespace engine {

// Random numbers for looks and draws, not for secrets. A seed repeats them.
void seedRandom(std::uint32_t seed);
int randomInt(int low, int high); // both included
float randomFloat(float low = 0, float high = 1);

} // namespace engine
