/*
 * Hands out codes for phone numbers and checks them. create draws or repeats a code for a phone
 * and a program, and take gives the phone back when the code is right. codes_ stays in the order
 * of sending, so take and find search from the back for the newest. backlogs_ limits how fast new
 * codes are drawn.
 */
#include "hall/PhoneCodes.h"

#include "hall/Accounts.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <ranges>
#include <utility>

namespace hall {

namespace {

constexpr std::time_t Lifetime = 600;
constexpr std::time_t TimeToRepeat = 120; // what was right
constexpr int Tries = 5;
constexpr std::time_t LongestBacklog = 1000;
constexpr std::time_t SentEachSecond = 10;

// Of six digits; of ten once the phone was sent more codes than its owner can have wanted.
std::string drawCode(std::ptrdiff_t sentBefore) {
    constexpr std::ptrdiff_t Wanted = 5;
    // With five codes for the phone still in the list, the sixth is the first of ten digits.
    // Starting at 100000 with 900000 values to draw gives 100000 to 999999, so no code begins with
    // a zero.
    const std::uint64_t first = sentBefore < Wanted ? 100'000 : 1'000'000'000;
    const std::uint64_t drawn = std::strtoull(Accounts::newToken().substr(0, 16).c_str(), nullptr, 16);
    return std::to_string(first + drawn % (9 * first));
}

bool consistsOfDigits(const std::string& text) { return text.find_first_not_of("0123456789") == text.npos; }

std::string digitsOf(const std::string& phone) { return phone.substr(phone.find('-') + 1); }

} // namespace

std::string PhoneCodes::readPhone(const std::string& text) {
    const std::string digits = digitsOf(text);
    if (digits.size() < 8 || digits.size() > 15 || !consistsOfDigits(digits)) return "";
    if (digits.size() == text.size()) return digits;
    std::string country = text.substr(0, text.size() - digits.size() - 1);
    // So "0044-12345678" becomes "44-12345678", while 86 falls away altogether; a country of zeros
    // alone ends up empty and is refused.
    country.erase(0, country.find_first_not_of('0')); // as some dial it
    if (country.empty() || country.size() > 4 || !consistsOfDigits(country)) return "";
    return country == "86" ? digits : country + '-' + digits;
}

bool PhoneCodes::isSent(const std::string& phone, const std::string& program, std::time_t now) const {
    return std::ranges::any_of(codes_, [&](const Code& code) {
        return code.program == program && code.phone == phone && code.tries > 0 && code.end > now;
    });
}

std::string PhoneCodes::create(const std::string& phone, const std::string& program, std::time_t now, Asker asker) {
    std::erase_if(codes_, [&](const Code& code) { return code.end <= now; });
    const auto before = std::ranges::find_if(
        codes_, [&](const Code& code) { return code.program == program && code.phone == phone && code.tries > 0; });
    Code sent;
    if (before != codes_.end()) {
        // The same code goes out again with the tries it has left, so asking anew wins no fresh
        // guesses. Moved to the back, it is the newest again.
        sent = *before;
        codes_.erase(before);
    } else {
        Backlog& backlog = backlogs_[asker == Asker::Stranger ? "" : phone];
        const std::time_t passed = std::max<std::time_t>(0, now - std::exchange(backlog.lastSent, now));
        // Drains by 10 a second: 1000 becomes 970 after 3 seconds. A clock set back drains
        // nothing.
        backlog.codes = std::max<std::time_t>(0, backlog.codes - SentEachSecond * passed);
        if (backlog.codes >= LongestBacklog && asker != Asker::Player) return "";
        ++backlog.codes;
        sent = {phone, program, drawCode(std::ranges::count(codes_, phone, &Code::phone)), 0, Tries};
    }
    sent.end = now + Lifetime;
    codes_.push_back(sent);
    return sent.code;
}

// Of the codes that the program asked for, the last one for this number counts.
std::string PhoneCodes::take(const std::string& number, const std::string& program, const std::string& code,
                             std::time_t now) {
    const auto isFor = [&](const Code& each) {
        return each.program == program && (each.phone == number || digitsOf(each.phone) == number);
    };
    const auto latest = std::ranges::find_if(codes_ | std::views::reverse, isFor);
    if (latest == codes_.rend() || latest->end <= now || latest->tries == 0) return "";
    if (latest->code != code) {
        --latest->tries;
        return "";
    }
    // A right code stays for at most 2 more minutes, so that the same request can come twice;
    // min() keeps this from lengthening its life.
    latest->end = std::min(latest->end, now + TimeToRepeat);
    return latest->phone;
}

std::string PhoneCodes::find(const std::string& phone) const {
    // Neither end nor tries nor program matter here, unlike in take.
    const auto latest = std::ranges::find(codes_ | std::views::reverse, phone, &Code::phone);
    return latest == codes_.rend() ? "" : latest->code;
}

} // namespace hall
