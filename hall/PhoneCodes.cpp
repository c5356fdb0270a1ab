#include "hall/PhoneCodes.h"

#include "hall/Accounts.h"

#include <algorithm>
#include <cstdio>

namespace hall {

namespace {

constexpr std::time_t Lifetime = 600;
constexpr int Tries = 5;
constexpr std::size_t MostCodes = 10000; // that are open at a time

bool consistsOfDigits(const std::string& text) { return text.find_first_not_of("0123456789") == text.npos; }

std::string digitsOf(const std::string& phone) { return phone.substr(phone.find('-') + 1); }

} // namespace

std::string PhoneCodes::readPhone(const std::string& text) {
    const std::string digits = digitsOf(text);
    if (digits.size() < 8 || digits.size() > 15 || !consistsOfDigits(digits)) return "";
    if (digits.size() == text.size()) return digits;
    std::string country = text.substr(0, text.size() - digits.size() - 1);
    country.erase(0, country.find_first_not_of('0')); // as some dial it
    if (country.empty() || country.size() > 4 || !consistsOfDigits(country)) return "";
    return country == "86" ? digits : country + '-' + digits;
}

std::string PhoneCodes::create(const std::string& phone, std::time_t now) {
    std::erase_if(codes_, [&](const auto& entry) { return entry.second.end <= now; });
    if (codes_.size() >= MostCodes)
        codes_.erase(std::ranges::min_element(codes_, {}, [](const auto& entry) { return entry.second.end; }));
    // A new code brings no new tries: else it could be guessed by asking for many.
    Code& sent = codes_.try_emplace(digitsOf(phone), Code{"", "", 0, Tries}).first->second;
    if (sent.tries == 0) return "";
    unsigned value = 0;
    std::sscanf(Accounts::newToken().c_str(), "%6x", &value);
    sent.phone = phone;
    sent.code = std::to_string(1000 + value % 9000);
    sent.end = now + Lifetime;
    return sent.code;
}

std::string PhoneCodes::take(const std::string& number, const std::string& code, std::time_t now) {
    const std::string digits = digitsOf(number);
    const auto sent = codes_.find(digits);
    if (sent == codes_.end() || sent->second.end <= now || sent->second.tries == 0) return "";
    const std::string phone = sent->second.phone;
    if (sent->second.code != code || (number != digits && number != phone)) {
        --sent->second.tries;
        return "";
    }
    codes_.erase(sent);
    return phone;
}

std::string PhoneCodes::find(const std::string& phone) const {
    const auto sent = codes_.find(digitsOf(phone));
    return sent == codes_.end() || sent->second.phone != phone ? "" : sent->second.code;
}

} // namespace hall
