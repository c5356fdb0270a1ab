/*
 * Answers questions about the machine through SDL, the environment and the standard library, and
 * draws random numbers. The functions can be called in any order, but some share state. clipboard
 * and setClipboard fall back on one string while SDL's video part is not running, and randomInt
 * and randomFloat draw from the generator that seedRandom sets.
 */
#include "engine/device/Device.h"

#include "engine/core/Log.h"

#include <SDL.h>
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <memory>
#include <random>
#include <string_view>
#include <unistd.h>

namespace engine {

namespace {

// What was copied while there is no window, and so no clipboard of the system.
std::string& ownClipboard() {
    static std::string text;
    return text;
}

bool isOnPath(const std::string& program) {
    const char* path = std::getenv("PATH");
    std::string_view folders = path ? path : "";
    while (!folders.empty()) {
        const std::string_view folder = folders.substr(0, folders.find(':'));
        if (::access((std::string(folder) + '/' + program).c_str(), X_OK) == 0) return true;
        // The last folder has no colon behind it, so the step is cut to what is left: "/bin:/usr"
        // loses 5 characters, then 4.
        folders.remove_prefix(std::min(folder.size() + 1, folders.size()));
    }
    return false;
}

std::mt19937& generator() {
    static std::mt19937 generator{std::random_device{}()};
    return generator;
}

} // namespace

namespace device {

void vibrate(double seconds) {
    if (SDL_InitSubSystem(SDL_INIT_HAPTIC) != 0) return;
    // Opened on the first call that gets here; a failure stays null, and later calls then do
    // nothing.
    static SDL_Haptic* const motor = [] {
        SDL_Haptic* haptic = SDL_HapticOpen(0);
        if (haptic) SDL_HapticRumbleInit(haptic);
        return haptic;
    }();
    if (motor) SDL_HapticRumblePlay(motor, 1, Uint32(seconds * 1000));
}

std::string clipboard() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return ownClipboard();
    // SDL allocates the text, so it must go back through SDL_free.
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void setClipboard(const std::string& text) {
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetClipboardText(text.c_str());
    else
        ownClipboard() = text;
}

bool openAddress(const std::string& text) {
    const std::string url = text.starts_with("www.") ? "http://" + text : text;
    if (!url.starts_with("http://") && !url.starts_with("https://")) return false;
#if defined(__linux__) && !defined(__ANDROID__)
    if (!isOnPath("xdg-open")) { // the library reports success without it
        log("Nothing here opens web pages");
        return false;
    }
#endif
    return SDL_OpenURL(url.c_str()) == 0;
}

std::string version() { return PROGRAM_VERSION; }

std::string language() {
    const std::unique_ptr<SDL_Locale, void (*)(void*)> locales(SDL_GetPreferredLocales(), SDL_free);
    // The list is in order of preference, so its first entry counts; without one the answer is
    // "en".
    return locales && locales->language ? locales->language : "en";
}

std::tm localTime() {
    const std::time_t now = std::time(nullptr);
    std::tm time{};
    ::localtime_r(&now, &time);
    return time;
}

std::int64_t milliseconds() {
    using namespace std::chrono;
    return duration_cast<std::chrono::milliseconds>(system_clock::now().time_since_epoch()).count();
}

} // namespace device

void seedRandom(std::uint32_t seed) { generator().seed(seed); }

int randomInt(int low, int high) {
    // The distribution requires low <= high, so (6, 1) is drawn as (1, 6).
    if (high < low) std::swap(low, high);
    return std::uniform_int_distribution(low, high)(generator());
}

float randomFloat(float low, float high) { return std::uniform_real_distribution(low, high)(generator()); }

} // namespace engine
