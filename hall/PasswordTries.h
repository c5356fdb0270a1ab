// Holds up who guesses a password. After five tries that went wrong the next ones of that account wait, each longer
// than the last, at most half a minute. Addresses do not count: many players share one. A program from which the player
// has signed out himself has tries of its own, so that no stranger keeps him out.
#pragma once

#include <algorithm>
#include <ctime>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace hall {

class PasswordTries {
public:
    // Counts a try, as long as nobody says that it was right. Returns the seconds that it came too early; 0 when the
    // password may be looked at.
    int begin(int account, const std::string& program, std::time_t now) {
        constexpr std::time_t Forgotten = 60 * 60;
        std::erase_if(tries_, [&](const auto& each) { return each.second.next + Forgotten < now; });
        Tries& tries = tries_.try_emplace(countedAs(account, program), Tries{0, now}).first->second;
        tries.next = std::min(tries.next, now + waitAfter(tries.count)); // the clock may have been set back
        if (now < tries.next) return int(tries.next - now);
        tries.next = now + waitAfter(++tries.count);
        return 0;
    }
    void succeed(int account, const std::string& program) { tries_.erase(countedAs(account, program)); }
    // The player has used that program, and leaves it.
    void know(int account, const std::string& program) {
        constexpr std::size_t Most = 8;
        std::vector<std::string>& known = known_[account];
        if (known.size() == Most) known.erase(known.begin());
        known.push_back(program);
    }

private:
    struct Tries {
        int count;
        std::time_t next;
    };
    using Key = std::pair<int, std::string>; // the account, and a program that is known there

    static int waitAfter(int tries) {
        constexpr int Free = 5;
        constexpr int LongestWait = 30;
        return tries < Free ? 0 : std::min(LongestWait, 1 << std::min(tries - Free, 5));
    }

    Key countedAs(int account, const std::string& program) const {
        const auto known = known_.find(account);
        const bool isKnown = known != known_.end() && std::ranges::count(known->second, program) > 0;
        return {account, isKnown ? program : ""};
    }

    std::map<Key, Tries> tries_;
    std::map<int, std::vector<std::string>> known_;
};

} // namespace hall
