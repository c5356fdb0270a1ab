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
    if (quantity < 0 || !world_.find("properties", int(item))) return false;
    store_.run("INSERT OR REPLACE INTO items VALUES(?, ?, ?)", account, item, quantity);
    store_.run("INSERT INTO item_changes(account, item, time, reason, amount) VALUES(?, ?, ?, ?, ?)", account, item,
               now_(), reason, number);
    return true;
}

} // namespace hall
