// The earnings by invitations.
#include "hall/Routes.h"

#include <algorithm>

namespace hall {

namespace json = boost::json;

namespace {

// The part of a list that the client asks for.
struct Page {
    explicit Page(const Request& request)
        : start(std::max(0, request.number("f")))
        , size(std::clamp(request.number("g"), 1, 100)) {}
    int start;
    int size;
};

std::string nameOf(Call& call, int player) {
    const Account* account = call.hall.findPlayer(player);
    return account ? account->name : "";
}

Reply invitation(Call& call) {
    const int id = call.account->id;
    const int inviter = call.hall.earnings.inviterOf(id).value_or(0);
    const bool isAgent = call.hall.memberships.has(id, Memberships::Agent);
    return reply({{"u", call.hall.address + "/mobile/open.jsp?action=requestFriend&actionArg=" + std::to_string(id)},
                  {"v", "新朋友第一个加您为好友，就算您邀请的；他每次充值，您都能得到金币。这个牌厅开在这台电脑上，朋友"
                        "要在这里打开它。"},
                  {"b", inviter > 0 ? nameOf(call, inviter) : ""},
                  {"a", inviter},
                  {"c", isAgent ? "" : "showMarket"}});
}

Reply invitees(Call& call) {
    const Page page(call.request);
    json::array list;
    for (const int player : call.hall.earnings.invitedBy(call.account->id, page.start, page.size))
        if (const Account* account = call.hall.findPlayer(player))
            list.push_back({{"d", player},
                            {"k", account->name},
                            {"l", account->levelName},
                            {"e", std::to_string(account->played) + " 局"},
                            {"n", account->avatar},
                            {"w", account->gender},
                            {"m", account->level}});
    return reply(list);
}

Reply orders(Call& call) {
    const Page page(call.request);
    json::array list;
    for (const Earnings::Order& order : call.hall.earnings.orders(call.account->id, page.start, page.size))
        list.push_back({{"o", timeText(order.time)},
                        {"r", std::to_string(order.earned) + " 金币"},
                        {"k", "好友"},
                        {"q", nameOf(call, order.buyer)},
                        {"p", order.product}});
    return reply(list);
}

Reply statements(Call& call) {
    constexpr int Open = 0;
    constexpr int Settled = 2;
    const Page page(call.request);
    json::array list;
    for (const Earnings::Statement& statement : call.hall.earnings.statements(call.account->id, page.start, page.size))
        list.push_back({{"d", statement.id},
                        {"h", std::to_string(statement.amount) + " 金币"},
                        {"i", dayText(statement.day)},
                        {"s", statement.isPaid ? Settled : Open}});
    return reply(list);
}

Reply settle(Call& call) {
    const std::optional<std::int64_t> amount = call.hall.earnings.settle(call.account->id, call.request.number("t"));
    if (!amount) return reply({{"s", 1}, {"j", "tip:这一笔已经结算过了"}});
    call.account->earn(*amount, "邀请收益");
    return reply({{"s", 0}, {"j", "user:refresh score"}});
}

constexpr Route routes[] = {
    {"GET", "/rest/earn2/invite", "", true, invitation},   {"GET", "/rest/earn2/invitees", "f g", true, invitees},
    {"GET", "/rest/earn2/orders", "f g", true, orders},    {"GET", "/rest/earn2/statements", "f g", true, statements},
    {"POST", "/rest/earn2/settlement", "t", true, settle},
};

} // namespace

std::span<const Route> earnRoutes() { return routes; }

} // namespace hall
