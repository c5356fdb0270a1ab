// Holds up who guesses a password. After five tries that went wrong the next ones of that account wait, each longer
// than the last, at most half a minute. Addresses do not count: many players share one. A program from which the player
// has signed in before has tries of its own, so that no stranger keeps him out. For one that is new to him there can be
// no such promise: while somebody guesses without end, he has to wait there, and is served at once where he is known.
#pragma once

#include "hall/KnownPrograms.h"

#include <algorithm>
#include <ctime>
#include <map>
#include <string>
#include <utility>

namespace hall {

class PasswordTries {
public:
    explicit PasswordTries(const KnownPrograms& known)
        : known_(known) {}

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
        return {account, known_.isKnown(account, program) ? program : ""};
    }

    const KnownPrograms& known_;
    std::map<Key, Tries> tries_;
};

} // namespace hall
