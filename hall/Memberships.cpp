/*
 * Stores until when an account holds each type of membership; one counts while its end lies after
 * now.
 */
#include "hall/Memberships.h"

#include "hall/Calendar.h"
#include "wire/user2.h"

namespace hall {

void Memberships::extend(int account, int type, int days) {
    constexpr int Day = 24 * 3600;
    // New days go behind those left: with 5 days to go, 30 more give 35. One that has run out
    // starts from now, since excluded.until minus the days is just now.
    store_.run("INSERT INTO services VALUES(?, ?, ?) "
               "ON CONFLICT DO UPDATE SET until = max(until, excluded.until - ?) + ?",
               account, type, now_() + days * Day, days * Day, days * Day);
}

bool Memberships::has(int account, int type) const {
    return !store_.run("SELECT 1 FROM services WHERE account = ? AND type = ? AND until > ?", account, type, now_())
                .empty();
}

boost::json::array Memberships::list(int account) const {
    boost::json::array services;
    for (const Row& row : store_.run("SELECT type, until FROM services WHERE account = ? AND until > ? ORDER BY type",
                                     account, now_())) {
        const char* name = row.number(0) == Vip ? "贵宾，到 " : "代理，到 ";
        services.push_back(
            {{user2::Number, 1}, {user2::Kind, row.number(0)}, {user2::Text, name + dayText(row.number(1))}});
    }
    return services;
}

} // namespace hall
