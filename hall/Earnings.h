// The programme that rewards invitations. Of those who were there before a new player, his first friend has invited
// him, and earns a share of what he buys. The earnings of a day make one statement, which is paid when the player asks
// for it.
#pragma once

#include "hall/Memberships.h"
#include "hall/Store.h"

#include <cstdint>
#include <ctime>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace hall {

class Earnings {
public:
    Earnings(Store& store, const Memberships& memberships, const std::function<std::time_t()>& now)
        : store_(store)
        , memberships_(memberships)
        , now_(now) {}

    std::optional<int> inviterOf(int player) const;
    std::vector<int> invitedBy(int player, int start, int size) const;

    // What a player earns by each unit of money that is paid.
    std::int64_t coinsForOne(int player) const;
    struct Share {
        int player = 0; // 0: nobody earns anything
        std::int64_t amount = 0;
    };
    // A purchase for so much money. Returns what the inviter has earned by it.
    Share count(int buyer, const std::string& product, std::int64_t price);

    struct Order {
        std::time_t time = 0;
        int buyer = 0;
        std::string product;
        std::int64_t earned = 0;
    };
    std::vector<Order> orders(int player, int start, int size) const;

    struct Statement {
        int id = 0;
        std::int64_t amount = 0;
        std::time_t day = 0;
        bool isPaid = false;
    };
    std::vector<Statement> statements(int player, int start, int size) const;
    // The coins of an open statement, which is closed then; none when it is not the player's, or paid already.
    std::optional<std::int64_t> settle(int player, int statement);

private:
    Store& store_;
    const Memberships& memberships_;
    const std::function<std::time_t()>& now_;
};

} // namespace hall
