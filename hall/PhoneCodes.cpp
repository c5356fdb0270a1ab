#include "hall/PhoneCodes.h"

#include "hall/Accounts.h"

#include <cstdio>

namespace hall {

namespace {

constexpr std::time_t Lifetime = 600;
constexpr int Tries = 5;

} // namespace

std::string PhoneCodes::create(const std::string& number, std::time_t now) {
    std::erase_if(codes_, [&](const auto& entry) { return entry.second.end <= now; });
    // A new code brings no new tries: else it could be guessed by asking for many.
    Code& sent = codes_.try_emplace(number, Code{"", 0, Tries}).first->second;
    if (sent.tries == 0) return "";
    unsigned value = 0;
    std::sscanf(Accounts::newToken().c_str(), "%6x", &value);
    sent.code = std::to_string(1000 + value % 9000);
    sent.end = now + Lifetime;
    return sent.code;
}

bool PhoneCodes::take(const std::string& number, const std::string& code, std::time_t now) {
    for (auto sent = codes_.begin(); sent != codes_.end(); ++sent) {
        if (sent->first != number && !sent->first.ends_with('-' + number)) continue;
        if (sent->second.end <= now || sent->second.tries == 0) continue;
        if (sent->second.code == code) {
            codes_.erase(sent);
            return true;
        }
        --sent->second.tries;
    }
    return false;
}

std::string PhoneCodes::find(const std::string& number) const {
    const auto sent = codes_.find(number);
    return sent == codes_.end() ? "" : sent->second.code;
}

} // namespace hall
