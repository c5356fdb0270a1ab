// Memberships that a player has for some time: what they are worth stands where it is given.
#pragma once

#include "hall/Store.h"

#include <boost/json/value.hpp>

#include <ctime>
#include <functional>

namespace hall {

class Memberships {
public:
    static constexpr int Vip = 1;   // twice the daily gift
    static constexpr int Agent = 3; // twice the earnings by invitations

    Memberships(Store& store, const std::function<std::time_t()>& now)
        : store_(store)
        , now_(now) {}

    void extend(int account, int type, int days);
    bool has(int account, int type) const;
    // As the client reads them with the user.
    boost::json::array list(int account) const;

private:
    Store& store_;
    const std::function<std::time_t()>& now_;
};

} // namespace hall
