// What players own besides coins: flowers to throw, vouchers to exchange. Everybody begins with what the hall's files
// say, and each change is written down for him.
#pragma once

#include "hall/Store.h"
#include "hall/World.h"

#include <ctime>
#include <functional>
#include <string>

namespace hall {

class Items {
public:
    Items(Store& store, const World& world, const std::function<std::time_t()>& now)
        : store_(store)
        , world_(world)
        , now_(now) {}

    std::int64_t count(int account, std::int64_t item) const;
    // A negative number takes some away. False when the account has not as many, or there is no such item.
    bool add(int account, std::int64_t item, std::int64_t number, const std::string& reason);
    // What he may show at a table, once, and at any time from now on: an animation, by its number, or a red packet, by
    // the command that opens it. False when he may not.
    void sellToShow(int account, const std::string& thing);
    bool takeToShow(int account, const std::string& thing);
    // Writes down what a newcomer begins with.
    void welcome(int account);

private:
    void book(int account, std::int64_t item, std::int64_t quantity, std::int64_t change, const std::string& reason);

    Store& store_;
    const World& world_;
    const std::function<std::time_t()>& now_;
};

} // namespace hall
