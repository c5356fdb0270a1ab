// Holds up who guesses a password. After five tries that went wrong the next ones of that account wait, each longer
// than the last, at most half a minute. Only the account counts: many players share one address.
#pragma once

#include <algorithm>
#include <ctime>
#include <map>

namespace hall {

class PasswordTries {
public:
    // Counts a try, as long as nobody says that it was right. Returns the seconds that it came too early; 0 when the
    // password may be looked at.
    int begin(int account, std::time_t now) {
        constexpr int Free = 5;
        constexpr int LongestWait = 30;
        constexpr std::time_t Forgotten = 60 * 60;
        std::erase_if(tries_, [&](const auto& each) { return each.second.next + Forgotten < now; });
        Tries& tries = tries_.try_emplace(account, Tries{0, now}).first->second;
        if (now < tries.next) return int(tries.next - now);
        const int wait = ++tries.count < Free ? 0 : std::min(LongestWait, 1 << std::min(tries.count - Free, 5));
        tries.next = now + wait;
        return 0;
    }
    void succeed(int account) { tries_.erase(account); }

private:
    struct Tries {
        int count;
        std::time_t next;
    };
    std::map<int, Tries> tries_; // by account
};

} // namespace hall
