/*
 * Derives who invited whom from the friends table, and keeps what inviters earn. A purchase enters
 * through count(), which finds the inviter and the rate, records the order and adds the coins to
 * the open statement of the day. The lists read those rows back, newest first; settle() closes a
 * statement and leaves crediting the coins to its caller.
 */
#include "hall/Earnings.h"

#include "hall/Calendar.h"
#include "hall/HousePlayers.h"

namespace hall {

// Players of the house have the highest numbers, and invite nobody.
std::optional<int> Earnings::inviterOf(int player) const {
    // If player 50 befriended 70, 20 and 10 in this order, the answer is 20: 70 has the higher
    // number, and 10 came later.
    const std::vector<Row> first =
        store_.run("SELECT friend FROM friends WHERE player = ? AND friend < player ORDER BY rowid LIMIT 1", player);
    return first.empty() ? std::nullopt : std::optional(int(first.front().number(0)));
}

// The inner query repeats the rule of inviterOf(), so both must change together. The bound on
// player relies on the first house player having the lowest number of them.
std::vector<int> Earnings::invitedBy(int player, int start, int size) const {
    std::vector<int> invited;
    for (const Row& row :
         store_.run("SELECT player FROM friends AS theirs WHERE friend = ? AND player > friend AND rowid = "
                    "(SELECT min(rowid) FROM friends WHERE player = theirs.player AND friend < player) "
                    "AND player < ? ORDER BY rowid DESC LIMIT ? OFFSET ?",
                    player, housePlayers().front().id, size, start))
        invited.push_back(int(row.number(0)));
    return invited;
}

// Looked up at each call, but count() stores the product, so a changed membership leaves earlier
// earnings as they were.
std::int64_t Earnings::coinsForOne(int player) const {
    return memberships_.has(player, Memberships::Agent) ? 1000 : 500;
}

// A price of 3 brings an agent 3000 coins and others 1500. Without an inviter, or below 1, nothing
// is written and the share names player 0.
Earnings::Share Earnings::count(int buyer, const std::string& product, std::int64_t price) {
    const std::optional<int> inviter = inviterOf(buyer);
    if (!inviter || price < 1) return {};
    const std::int64_t earned = price * coinsForOne(*inviter);
    store_.run("INSERT INTO earnings(account, time, buyer, product, amount) VALUES(?, ?, ?, ?, ?)", *inviter, now_(),
               buyer, product, earned);
    // An open statement has paid = 0, so purchases earning 1500 and 500 on one day end in one row
    // of 2000.
    store_.run("INSERT INTO statements(account, day, amount, paid) VALUES(?, ?, ?, 0) "
               "ON CONFLICT(account, day, paid) DO UPDATE SET amount = amount + excluded.amount",
               *inviter, dayNumber(now_()), earned);
    return {*inviter, earned};
}

std::vector<Earnings::Order> Earnings::orders(int player, int start, int size) const {
    std::vector<Order> orders;
    for (const Row& row : store_.run("SELECT time, buyer, product, amount FROM earnings WHERE account = ? "
                                     "ORDER BY id DESC LIMIT ? OFFSET ?",
                                     player, size, start))
        orders.push_back({row.number(0), int(row.number(1)), row.text(2), row.number(3)});
    return orders;
}

std::vector<Earnings::Statement> Earnings::statements(int player, int start, int size) const {
    std::vector<Statement> statements;
    for (const Row& row : store_.run("SELECT id, amount, day, paid FROM statements WHERE account = ? "
                                     "ORDER BY id DESC LIMIT ? OFFSET ?",
                                     player, size, start))
        statements.push_back({int(row.number(0)), row.number(1), midnight(int(row.number(2))), row.number(3) != 0});
    return statements;
}

// A later purchase of the same day begins a new one.
std::optional<std::int64_t> Earnings::settle(int player, int statement) {
    const std::vector<Row> open =
        store_.run("SELECT amount FROM statements WHERE id = ? AND account = ? AND paid = 0", statement, player);
    if (open.empty()) return std::nullopt;
    // The id serves as the mark because account, day and paid must be unique together: statements
    // 7 and 9 of one day can both be paid, while 0 is free again for the next.
    store_.run("UPDATE statements SET paid = id WHERE id = ?", statement);
    return open.front().number(0);
}

} // namespace hall
