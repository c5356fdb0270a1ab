// How much one player may do in a while, of all that costs the hall or other players something.
//
// A row of hall/Routes.h names its limit, and the hall counts each request that has done something. What counts in
// another measure, such as the coins of a gift, is taken where it is known:
//
//     if (!hall.limits.take(player, {"phone numbers", 5, 60 * 60})) return refused("tip:...");
//
// What is counted is in the store, so nobody gets more by starting the hall again.
#pragma once

#include "hall/Store.h"

#include <cstdint>
#include <ctime>
#include <functional>

namespace hall {

inline constexpr std::time_t OneDay = 24 * 60 * 60; // ends at midnight: who is told "tomorrow" can rely on it

struct Limit {
    enum Unit { Requests, Bytes }; // of a row; all accounts of a day share the bytes of one
    const char* what = "";         // limits of the same name count together
    std::int64_t most = 0;
    std::time_t span = 0; // seconds, from the first one on
    Unit unit = Requests;
};

class Limits {
public:
    Limits(Store& store, const std::function<std::time_t()>& now)
        : store_(store)
        , now_(now) {}

    // `who` is a player, or the session of somebody who is none yet. Returns the seconds until he may; 0 when he may
    // now.
    std::time_t secondsToWait(const Value& who, const Limit& limit, std::int64_t amount = 1) const;
    void count(const Value& who, const Limit& limit, std::int64_t amount = 1);
    // Counts it if he may. False when he has to wait.
    bool take(const Value& who, const Limit& limit, std::int64_t amount = 1);

private:
    struct Span {
        std::time_t since;
        std::time_t until;
        std::int64_t taken = 0;
    };
    Span currentSpan(const Value& who, const Limit& limit) const;

    Store& store_;
    const std::function<std::time_t()>& now_;
};

} // namespace hall
