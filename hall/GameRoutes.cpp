// What is played and bought: game data, zones, activities, products.
#include "hall/Routes.h"

namespace hall {

namespace json = boost::json;

namespace {

int idOf(const Call& call) { return std::atoi(call.id.c_str()); }

Reply refused(int code, const char* command) { return reply({{"N", code}, {"K", command}}); }

Reply gameData(Call& call) { return reply(call.hall.world.gameData(*call.account)); }

Reply products(Call& call) { return reply(call.hall.world.list("products")); }

Reply productDetail(Call& call) {
    const json::object* product = call.hall.world.find("products", idOf(call));
    return reply({{"R", product ? product->at("detail") : json::value("")}});
}

Reply zones(Call& call) { return reply(call.hall.world.zonesOf(call.request.number("40"))); }

// All, or those at one place: 1 is the lobby, 2 a table between two rounds.
Reply activities(Call& call) {
    const bool isForAll = !call.request.has("40");
    const int place = call.request.number("40");
    json::array activities;
    for (const json::value& activity : call.hall.world.records("activities"))
        if (isForAll || activity.at("place") == place)
            activities.push_back(World::toWire("activities", activity.as_object()));
    return reply(activities);
}

// Mode 1: the gift is there at once.
Reply activity(Call& call) {
    const json::object* activity = call.hall.world.find("activities", idOf(call));
    if (!activity) return refuse(404);
    json::object answer = {{"h", 1}};
    for (const auto& [word, key] : {std::pair{"mode", "h"}, {"module", "K"}, {"argument", "q"}, {"question", "i"}})
        if (const json::value* value = activity->if_contains(word)) answer[key] = *value;
    return reply(answer);
}

Reply claimActivity(Call& call) {
    if (!call.hall.world.find("activities", idOf(call))) return refused(1, "tip:活动已经结束了");
    const int day = today(call.hall);
    int& lastReward = call.account->rewards[std::to_string(idOf(call))];
    if (lastReward == day) return refused(1, "tip:今天已经领取过了，明天再来吧");
    lastReward = day;
    call.account->book(2000, "活动奖励");
    return reply({{"N", 0}, {"K", "tip:已领取 2000 金币"}, {"49", false}, {"25", call.account->score}});
}

Reply pay(Call& call) {
    if (!call.hall.world.find("products", call.request.number("46"))) return refused(1, "tip:商品已下架");
    return reply({{"N", 0}, {"K", call.request.text("44")}, {"q", "order " + Accounts::newToken()}});
}

// A receipt pays once. Who tells of his again has not heard the answer, and hears it now.
Reply payResult(Call& call) {
    const std::string receipt = call.request.text("43");
    if (receipt.empty()) return refused(1, "tip:未找到订单");
    Store& store = call.hall.store;
    store.run("INSERT OR IGNORE INTO receipts VALUES(?, ?)", receipt, call.account->id);
    if (store.changes() > 0)
        call.account->book(60000, "充值");
    else if (store.run("SELECT account FROM receipts WHERE id = ?", receipt).front().number(0) != call.account->id)
        return refused(1, "tip:这张收据已经用过了");
    return reply({{"N", 0}, {"K", ""}});
}

Reply exchangeProperty(Call&) { return reply({{"N", 0}, {"K", ""}}); }

constexpr Route routes[] = {
    {"GET", "/rest/game2/data", "", true, gameData},
    {"GET", "/rest/game2/dailydata", "", true, gameData},
    {"GET", "/rest/game2/products", "", true, products},
    {"GET", "/rest/game2/product/{id}/detail", "", true, productDetail},
    {"GET", "/rest/game2/zones", "40", true, zones},
    {"GET", "/rest/game2/activities", "40?", true, activities},
    {"GET", "/rest/game2/activity/{id}", "40", true, activity},
    {"POST", "/rest/game2/activity/{id}", "", true, claimActivity},
    {"POST", "/rest/game2/pay", "46 45 44", true, pay},
    {"POST", "/rest/game2/pay_result", "43 47", true, payResult},
    {"POST", "/rest/game2/property/exchange/{id}", "36?", true, exchangeProperty},
};

} // namespace

std::span<const Route> gameRoutes() { return routes; }

} // namespace hall
