// Coins that players give to each other: to one of them, or in portions to whoever comes first. A gift is the only
// thing here that has an action: who opens it runs it by its id.
#include "hall/Routes.h"

#include <algorithm>
#include <charconv>
#include <random>

namespace hall {

namespace {

std::int64_t readNumber(const std::string& text) {
    std::int64_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

Reply tip(int code, const char* text) { return reply({{"D", code}, {"A", std::string("tip:") + text}}); }

// The client sends "x" as "score=500" or "score=500&random=true", "w" as the number of portions.
Reply give(Call& call) {
    std::map<std::string, std::string> gift = readForm(call.request.text("x"));
    const std::int64_t score = readNumber(gift["score"]);
    const std::int64_t portions = std::max<std::int64_t>(1, readNumber(call.request.text("w")));
    if (call.request.text("a") != "give_score" || score < portions) return tip(1, "无法赠送");
    if (score > call.account->score) return tip(2, "金币不足，无法赠送");
    const int to = call.request.number("v");
    Account* receiver = call.hall.accounts.byId(to);
    const bool isForOne = receiver || call.hall.opponents.contains(to);
    if (!isForOne && call.request.has("v")) return tip(3, "找不到这位玩家");

    // One player has the coins at once, whether or not he opens the gift; nothing waits in it any more.
    call.account->book(-score, "送出金币");
    if (receiver) receiver->book(score, "收到金币");
    call.hall.store.run("INSERT INTO gifts(giver, receiver, score, portions, random) VALUES(?, ?, ?, ?, ?)",
                        call.account->id, isForOne ? to : 0, isForOne ? 0 : score, isForOne ? 1 : portions,
                        gift["random"] == "true");
    return reply({{"D", 0}, {"b", call.hall.store.lastId()}, {"9", std::to_string(score) + " 金币"}});
}

// What the next one finds in a gift. Everybody after him finds something too.
std::int64_t nextPortion(std::int64_t score, std::int64_t portions, bool isRandom) {
    if (portions == 1 || !isRandom) return score / portions;
    static std::random_device device;
    const std::int64_t most = std::min(score - (portions - 1), score / portions * 2);
    return std::uniform_int_distribution<std::int64_t>(1, most)(device);
}

Reply open(Call& call) {
    Store& store = call.hall.store;
    const std::int64_t id = readNumber(call.id);
    const std::vector<Row> found = store.run("SELECT receiver, score, portions, random FROM gifts WHERE id = ?", id);
    if (found.empty()) return reply({{"A", ""}});
    const Row& gift = found.front();
    const std::int64_t receiver = gift.number(0);
    if (receiver != 0 && receiver != call.account->id) return reply({{"A", "tip:这个红包是送给别人的"}});
    const std::int64_t portions = gift.number(2);
    if (portions == 0) return reply({{"A", "tip:红包已经被领完了"}});
    store.run("INSERT OR IGNORE INTO gift_takers VALUES(?, ?)", id, call.account->id);
    if (store.changes() == 0) return reply({{"A", "tip:您已经领过这个红包了"}});
    const std::int64_t portion = nextPortion(gift.number(1), portions, gift.number(3) != 0);
    call.account->book(portion, "领取红包");
    store.run("UPDATE gifts SET score = score - ?, portions = portions - 1 WHERE id = ?", portion, id);
    return reply({{"A", "user:refresh score"}});
}

constexpr Route routes[] = {
    {"POST", "/rest/user2/action", "a? v? w? x?", true, give},
    {"POST", "/rest/user2/action/{id}", "", true, open},
};

} // namespace

std::span<const Route> giftRoutes() { return routes; }

} // namespace hall
