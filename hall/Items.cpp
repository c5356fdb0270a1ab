/*
 * Keeps the number of each item that an account owns, and what it may still show at a table.
 * Without a row of its own, an account has the quantity in the world's record; the first booking
 * writes a row that counts from then on. Each booking stores the new total together with the
 * change that led to it.
 */
#include "hall/Items.h"

namespace hall {

std::int64_t Items::count(int account, std::int64_t item) const {
    const std::vector<Row> owned =
        store_.run("SELECT quantity FROM items WHERE account = ? AND item = ?", account, item);
    if (!owned.empty()) return owned.front().number(0);
    const boost::json::object* record = world_.find("properties", int(item));
    return record ? record->at("quantity").as_int64() : 0;
}

bool Items::add(int account, std::int64_t item, std::int64_t number, const std::string& reason) {
    const std::int64_t quantity = count(account, item) + number;
    // Refuses before anything is written. With 3 owned, -3 leaves a row of 0, and -4 changes
    // nothing.
    if (quantity < 0 || !world_.find("properties", int(item))) return false;
    book(account, item, quantity, number, reason);
    return true;
}

void Items::sellToShow(int account, const std::string& thing) {
    store_.run("INSERT INTO things_to_show VALUES(?, ?, 1) ON CONFLICT DO UPDATE SET count = count + 1", account,
               thing);
}

bool Items::takeToShow(int account, const std::string& thing) {
    store_.run("UPDATE things_to_show SET count = count - 1 WHERE account = ? AND thing = ?", account, thing);
    // Read before the DELETE below, which would replace the number of changed rows.
    const bool wasThere = store_.changes() > 0;
    // Without this a used-up row would match the UPDATE again and go below zero.
    store_.run("DELETE FROM things_to_show WHERE account = ? AND thing = ? AND count = 0", account, thing);
    return wasThere;
}

void Items::welcome(int account) {
    for (const boost::json::value& record : world_.records("properties"))
        if (const std::int64_t quantity = record.at("quantity").as_int64(); quantity > 0)
            book(account, record.at("id").as_int64(), quantity, quantity, "新人礼物");
}

void Items::book(int account, std::int64_t item, std::int64_t quantity, std::int64_t change,
                 const std::string& reason) {
    store_.run("INSERT OR REPLACE INTO items VALUES(?, ?, ?)", account, item, quantity);
    store_.run("INSERT INTO item_changes(account, item, time, reason, amount) VALUES(?, ?, ?, ?, ?)", account, item,
               now_(), reason, change);
}

} // namespace hall
