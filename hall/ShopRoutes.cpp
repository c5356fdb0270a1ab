// What is bought: items and backgrounds for coins, products for money. What is paid is owned.
#include "hall/Routes.h"
#include "wire/game2/shop.h"

#include <boost/json/serialize.hpp>

#include <algorithm>

namespace hall {

namespace json = boost::json;

namespace {

// A refusal is a normal return and no exception, so State::visit() commits whatever was changed
// before it. That is why the services below make their checks before they change anything.
Reply refused(int code, const std::string& command) { return reply({{game2::Code, code}, {game2::Message, command}}); }

// A missing key, or a value that is no string, gives "", so a record may leave out what it does
// not need.
std::string textOf(const json::object& record, const char* word) {
    const json::value* value = record.if_contains(word);
    return value && value->is_string() ? std::string(value->as_string()) : "";
}

// Gives 0 for a missing key and for a value that is not held as a signed integer: a price written
// as 5.0 is parsed as a double and counts as 0. Callers take 0 as "not for sale" or "not
// exchangeable".
std::int64_t numberOf(const json::object& record, const char* word) {
    const json::value* value = record.if_contains(word);
    return value && value->is_int64() ? value->as_int64() : 0;
}

// --- Items

Reply ownedItems(Call& call) {
    // Goes through the items of the world and not through what the player holds, so the list has
    // the world's order, and something he holds that has no record there is not shown.
    json::array items;
    for (const json::value& record : call.hall.world.records("properties")) {
        const json::object& item = record.as_object();
        const std::int64_t number = call.hall.items.count(call.account->id, numberOf(item, "id"));
        if (number < 1) continue;
        // Of the last two fields the first tells whether there is an exchange and the second for
        // what. An item with "credit" gives 1 and 1, one with just "coins" gives 1 and 0, one with
        // neither gives 0 and 0.
        items.push_back({{game2::item::Name, textOf(item, "name")},
                         {game2::item::Detail, textOf(item, "detail")},
                         {game2::Icon, textOf(item, "icon")},
                         {game2::item::Quantity, number},
                         {game2::item::Type, numberOf(item, "id")},
                         {game2::item::CanExchange, int(item.contains("coins") || item.contains("credit"))},
                         {game2::item::ExchangeKind, int(item.contains("credit"))}});
    }
    return reply(items);
}

Reply itemOffers(Call& call) {
    json::array offers;
    for (const json::value& record : call.hall.world.records("offers")) {
        const json::object* item = call.hall.world.find("properties", int(record.at("item").as_int64()));
        // An offer whose item has no record is left out, while one without the key "item" makes
        // at() throw, which fails the whole request with 500. The price listed below is that of a
        // single piece; buyItems() multiplies it by the count.
        if (!item) continue;
        offers.push_back({{game2::Id, record.at("id")},
                          {game2::item::Count, record.at("count")},
                          {game2::Tag, numberOf(record.as_object(), "tag")},
                          {game2::item::Name, textOf(*item, "name")},
                          {game2::item::Detail, textOf(*item, "detail")},
                          {game2::Icon, textOf(*item, "icon")},
                          {game2::item::Price, numberOf(*item, "price")}});
    }
    return reply(offers);
}

// An offer of the shop, or a single item from a table.
Reply buyItems(Call& call) {
    // The number in the path is looked up among the offers first and among the items after that,
    // so where both have the same number the offer wins. Without an offer one piece is bought.
    const json::object* offer = call.hall.world.find("offers", call.number());
    const std::int64_t count = offer ? numberOf(*offer, "count") : 1;
    const json::object* item =
        call.hall.world.find("properties", offer ? int(numberOf(*offer, "item")) : call.number());
    // With an offer of 5 pieces at 200 each, this is 1000.
    const std::int64_t price = item ? numberOf(*item, "price") * count : 0;
    // An unknown item has the price 0 and is refused by the first test, so item is not null in the
    // second one and below. An item marked "gift" can be had through an offer but not singly.
    if (price < 1 || (!offer && item->contains("gift"))) return refused(1, "tip:这件道具买不到");
    // Payment comes first: when pay() refuses, no items have been added.
    if (!call.account->pay(price, "购买" + textOf(*item, "name"))) return refused(3, whyUnpaid(*call.account, price));
    call.hall.items.add(call.account->id, numberOf(*item, "id"), count, "购买");
    return reply({{game2::Code, 0}, {game2::Message, ""}, {game2::Coins, call.account->score}});
}

// For coins, or for credit on the phone of that number.
Reply exchangeItem(Call& call) {
    const json::object* item = call.hall.world.find("properties", call.number());
    const std::int64_t coins = item ? numberOf(*item, "coins") : 0;
    const std::int64_t credit = item ? numberOf(*item, "credit") : 0;
    // The value of this field is a form in itself, and the number stands in it under "mobileNum".
    // The route marks the field as optional, because an exchange for coins does without it.
    const std::string phone = readForm(call.request.text(game2::item::Phone))["mobileNum"];
    if (coins < 1 && credit < 1) return refused(1, "tip:这件道具不能兑换");
    // Exactly 11 ASCII digits, with no spaces or country prefix. It is checked before the item is
    // taken, since a refusal would not bring the item back.
    if (credit > 0 && (phone.size() != 11 || phone.find_first_not_of("0123456789") != phone.npos))
        return refused(1, "tip:手机号码有误，请核对");
    // Takes one piece away. It has to succeed before anything is given for it, or a player without
    // the item would be paid too.
    if (!call.hall.items.add(call.account->id, numberOf(*item, "id"), -1, "兑换")) return refused(1, "tip:道具不够了");
    // Credit goes before coins: an item that has both gives credit alone. The credit is just
    // written down in phone_credits.
    if (credit > 0) {
        call.hall.store.run("INSERT INTO phone_credits(account, time, phone, amount) VALUES(?, ?, ?, ?)",
                            call.account->id, call.hall.now(), phone, credit);
        return reply(
            {{game2::Code, 0}, {game2::Message, "tip:已登记 " + std::to_string(credit) + " 元话费，这里不会真的充值"}});
    }
    call.account->earn(coins, "兑换" + textOf(*item, "name"));
    return reply({{game2::Code, 0}, {game2::Message, "tip:已换成 " + std::to_string(coins) + " 金币"}});
}

// Newest first by row id, which also orders changes made within the same second, and no more than
// 100 of them.
Reply itemHistory(Call& call) {
    json::array changes;
    for (const Row& row : call.hall.store.run("SELECT time, reason, amount FROM item_changes WHERE account = ? AND "
                                              "item = ? ORDER BY id DESC LIMIT 100",
                                              call.account->id, call.number()))
        changes.push_back({{game2::item::Time, timeText(row.number(0))},
                           {game2::item::Reason, row.text(1)},
                           {game2::item::Change, row.number(2)}});
    return reply({{game2::item::Changes, std::move(changes)}});
}

// --- Backgrounds

bool ownsStyle(const Call& call, int style) {
    // A row in styles means that this account has the background; buyStyle() writes it after
    // payment.
    return !call.hall.store.run("SELECT 1 FROM styles WHERE account = ? AND style = ?", call.account->id, style)
                .empty();
}

Reply styles(Call& call) {
    json::array styles;
    for (const json::value& record : call.hall.world.records("styles")) {
        const json::object& style = record.as_object();
        const std::int64_t price = numberOf(style, "price");
        // For a background without a price the store is not asked. One that is free or already
        // owned is sent with an empty price.
        const bool isFree = price < 1 || ownsStyle(call, int(numberOf(style, "id")));
        styles.push_back({{game2::Id, style.at("id")},
                          {game2::style::Name, style.at("name")},
                          {game2::Icon, style.at("icon")},
                          {game2::style::Settings, "bg=" + textOf(style, "background")},
                          {game2::style::Price, isFree ? "" : std::to_string(price) + " 金币"}});
    }
    return reply(styles);
}

// Who has paid once does not pay again.
Reply buyStyle(Call& call) {
    const json::object* style = call.hall.world.find("styles", call.number());
    if (!style) return refused(1, "tip:这个背景已经下架了");
    const std::int64_t price = numberOf(*style, "price");
    // Asking again for an owned background skips payment and gets the same successful reply, so a
    // client that missed the first answer may repeat its request.
    if (!ownsStyle(call, call.number())) {
        if (!call.account->pay(price, "背景" + textOf(*style, "name")))
            return refused(3, whyUnpaid(*call.account, price));
        // Payment and ownership belong to the same visit(): if this statement throws, the payment
        // is not kept either.
        call.hall.store.run("INSERT INTO styles VALUES(?, ?)", call.account->id, call.number());
    }
    return reply({{game2::Code, 0}, {game2::Message, ""}, {game2::Coins, call.account->score}});
}

// --- Products

Reply products(Call& call) { return reply(call.hall.world.list("products")); }

Reply productDetail(Call& call) {
    const json::object* product = call.hall.world.find("products", call.number());
    // An unknown product gets an empty description and no refusal.
    return reply({{game2::product::Description, product ? textOf(*product, "more") : ""}});
}

// The payment module is told the order, what is bought and for how much, and reports the order when it is paid.
Reply pay(Call& call) {
    const int product = call.request.number(game2::payment::Product);
    const json::object* record = call.hall.world.find("products", product);
    if (!record) return refused(1, "tip:商品已下架");
    // The key alone counts, whatever its value is.
    const bool isOnce = record->contains("once");
    if (isOnce &&
        !call.hall.store
             .run("SELECT 1 FROM orders WHERE account = ? AND product = ? AND paid", call.account->id, product)
             .empty())
        return refused(1, "tip:这件商品每人只能买一次");
    // The order for a thing that is sold once waits for the next try, so that nobody has two of it. Any other may be
    // paid already, though the hall has not heard of it yet.
    const std::vector<Row> open =
        call.hall.store.run("SELECT id FROM orders WHERE account = ? AND product = ? AND NOT paid AND ?",
                            call.account->id, product, isOnce);
    // The last condition of the query is isOnce itself. For other products it is false, no row is
    // found, and each request gets an order of its own. For a product sold once, the unpaid order
    // is found and its id is used again.
    const std::string order = open.empty() ? Accounts::newToken() : open.front().text(0);
    // A new order starts with paid = 0, which payResult() turns to 1. A reused one keeps its row
    // and its first time.
    if (open.empty())
        call.hall.store.run("INSERT INTO orders VALUES(?, ?, ?, ?, 0)", order, call.account->id, product,
                            call.hall.now());
    // The order text has the word "order", the id and the title on its first line and the price on
    // the second: id abc, title Coins and price 6 give "order abc Coins", then "¥6".
    return reply({{game2::Code, 0},
                  {game2::Message, call.request.text(game2::payment::Module)},
                  {game2::payment::Order, "order " + order + ' ' + textOf(*record, "title") + "\n¥" +
                                              std::to_string(numberOf(*record, "price"))}});
}

// Once a day: all that comes after it stands in the same list.
void tellInviter(Call& call, const Earnings::Share& share) {
    // The test for player 0 has to come first, because take() uses up the one message of the day.
    // The message names the amount of the share that caused it; later shares of that day send
    // none.
    if (share.player == 0 || !call.hall.limits.take(share.player, {"news of earnings", 1, OneDay})) return;
    call.hall.inhabitants.inform(share.player,
                                 "您邀请的" + call.account->name + "充值了，给您带来 " + std::to_string(share.amount) +
                                     " 金币，点这里去领",
                                 "show:earnstatement");
}

// Hands out what a paid order contains: coins, items and membership days, of which a product may
// have any mixture. payResult() calls it at most once for an order.
void deliver(Call& call, const json::object& product) {
    const std::string title = textOf(product, "title");
    const int account = call.account->id;
    call.account->earn(numberOf(product, "coins"), "充值 " + title);
    // A record without "item" or "count" makes at() throw. The whole visit() is then undone, with
    // the mark that the order is paid, so that the payment can be reported again.
    if (const json::value* items = product.if_contains("items"))
        for (const json::value& item : items->as_array())
            call.hall.items.add(account, item.at("item").as_int64(), item.at("count").as_int64(), title);
    if (const json::value* service = product.if_contains("service"))
        call.hall.memberships.extend(account, int(service->at("type").as_int64()), int(service->at("days").as_int64()));
    // The share is counted from the price in money and not from the coins received.
    tellInviter(call, call.hall.earnings.count(account, title, numberOf(product, "price")));
}

// An order pays once. Who tells of his again has not heard the answer, and hears it now.
Reply payResult(Call& call) {
    Store& store = call.hall.store;
    const std::string order = call.request.text(game2::payment::Receipt);
    // The account is part of the condition, so an order of somebody else is answered like one that
    // does not exist.
    const std::vector<Row> found =
        store.run("SELECT product, paid FROM orders WHERE id = ? AND account = ?", order, call.account->id);
    if (found.empty()) return refused(1, "tip:未找到订单");
    // NOT paid makes this the guard against a second delivery: the first report changes one row, a
    // repeated one changes none.
    store.run("UPDATE orders SET paid = 1 WHERE id = ? AND NOT paid", order);
    const json::object* product = call.hall.world.find("products", int(found.front().number(0)));
    // changes() refers to the UPDATE above, so no other write to the store may come between them.
    // A repeated report skips delivery and still gets code 0.
    if (store.changes() > 0 && product) deliver(call, *product);
    return reply({{game2::Code, 0}, {game2::Message, ""}});
}

// Each row has needsUser set to true, so State::route() answers 403 where nobody is signed in, and
// the services above use call.account without a test. A row added with false would need one. Keys
// that are missing from a request are complained of but do not stop it, so a service must cope
// without them.
constexpr Route routes[] = {
    {"GET", "/rest/game2/properties", {}, true, ownedItems},
    {"GET", "/rest/game2/properties/buy", {}, true, itemOffers},
    {"POST", "/rest/game2/property/buy/{id}", {}, true, buyItems},
    {"POST", "/rest/game2/property/exchange/{id}", {maybe(game2::item::Phone)}, true, exchangeItem},
    {"GET", "/rest/game2/property/history/{id}", {}, true, itemHistory},
    {"GET", "/rest/game2/styles", {}, true, styles},
    {"POST", "/rest/game2/style/{id}", {}, true, buyStyle},
    {"GET", "/rest/game2/products", {}, true, products},
    {"GET", "/rest/game2/product/{id}/detail", {}, true, productDetail},
    limited(
        {"POST", "/rest/game2/pay", {game2::payment::Product, game2::payment::Kind, game2::payment::Module}, true, pay},
        {"orders", 200, OneDay}, [](const char* command) { return refused(1, command); },
        "tip:您今天的订单太多了，明天再来吧"),
    {"POST", "/rest/game2/pay_result", {game2::payment::Receipt, game2::payment::Signature}, true, payResult},
};

} // namespace

// The span points into the constant array above, which lasts as long as the program, so callers
// may keep pointers to its rows, as findRoute() returns them.
std::span<const Route> shopRoutes() { return routes; }

} // namespace hall
