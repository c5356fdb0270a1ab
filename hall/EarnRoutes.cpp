// The earnings by invitations.
#include "hall/Routes.h"
#include "wire/earn2.h"

#include <algorithm>

namespace hall {

namespace json = boost::json;

namespace {

// The part of a list that the client asks for.
struct Page {
    // Start counts rows to skip, not pages, and a negative one becomes 0. Count is held within 1
    // to 100, so 0 gives one row and 500 gives 100: no request can make a list query return more
    // than that.
    explicit Page(const Request& request)
        : start(std::max(0, request.number(earn2::Start)))
        , size(std::clamp(request.number(earn2::Count), 1, 100)) {}
    int start;
    int size;
};

// An empty name stands for a player who is not found, so callers can send the result without a
// check of their own.
std::string nameOf(Call& call, int player) {
    const Account* account = call.hall.findPlayer(player);
    return account ? account->name : "";
}

// The rate in the text is the player's own as an inviter, so it differs between agents and others.
// Only those who are not agents get a command to send.
Reply invitation(Call& call) {
    const int id = call.account->id;
    // Without an inviter this is 0, and the client then gets an empty name beside the number 0.
    const int inviter = call.hall.earnings.inviterOf(id).value_or(0);
    const bool isAgent = call.hall.memberships.has(id, Memberships::Agent);
    return reply(
        {{earn2::Link, call.hall.address + "/mobile/open.jsp?action=requestFriend&actionArg=" + std::to_string(id)},
         {earn2::Text, "朋友每充 1 元，您得 " + std::to_string(call.hall.earnings.coinsForOne(id)) +
                           " 金币\n朋友要比您晚注册，而且在比他早来的人里最先和您成为好友，才算您邀请的。"
                           "请他来您身边，在这台电脑上一起玩。"},
         {earn2::Inviter, inviter > 0 ? nameOf(call, inviter) : ""},
         {earn2::InviterNumber, inviter},
         {earn2::AgentCommand, isAgent ? "" : "showMarket"}});
}

Reply invitees(Call& call) {
    const Page page(call.request);
    json::array list;
    // Players without an account are left out after the page was cut, so a list shorter than Count
    // doesn't prove that it is the last one.
    for (const int player : call.hall.earnings.invitedBy(call.account->id, page.start, page.size))
        if (const Account* account = call.hall.findPlayer(player))
            list.push_back({{earn2::Number, player},
                            {earn2::Name, account->name},
                            {earn2::LevelName, account->levelName},
                            {earn2::Rounds, std::to_string(account->played) + " 局"},
                            {earn2::Avatar, account->avatar},
                            {earn2::Gender, account->gender},
                            {earn2::Level, account->level}});
    return reply(list);
}

// Unlike invitees(), this keeps the row when the buyer is not found and sends an empty name, as
// the coins were earned all the same.
Reply orders(Call& call) {
    const Page page(call.request);
    json::array list;
    for (const Earnings::Order& order : call.hall.earnings.orders(call.account->id, page.start, page.size))
        list.push_back({{earn2::Time, timeText(order.time)},
                        {earn2::Earned, std::to_string(order.earned) + " 金币"},
                        {earn2::Relation, "好友"},
                        {earn2::Buyer, nameOf(call, order.buyer)},
                        {earn2::Product, order.product}});
    return reply(list);
}

Reply statements(Call& call) {
    constexpr int Open = 0;
    constexpr int Settled = 2;
    const Page page(call.request);
    json::array list;
    // The id sent as Number is what settle() looks up when the client returns it as Statement.
    for (const Earnings::Statement& statement : call.hall.earnings.statements(call.account->id, page.start, page.size))
        list.push_back({{earn2::Number, statement.id},
                        {earn2::Amount, std::to_string(statement.amount) + " 金币"},
                        {earn2::Day, dayText(statement.day)},
                        {earn2::State, statement.isPaid ? Settled : Open}});
    return reply(list);
}

// The client names only the statement; the amount comes from the store. An unknown number, a
// statement of another player and a paid one all get Code 1.
Reply settle(Call& call) {
    const std::optional<std::int64_t> amount =
        call.hall.earnings.settle(call.account->id, call.request.number(earn2::Statement));
    if (!amount) return reply({{earn2::Code, 1}, {earn2::Message, "tip:这一笔已经结算过了"}});
    // Reached only after the statement was closed, so asking twice for the same one credits its
    // coins once.
    call.account->earn(*amount, "邀请收益");
    return reply({{earn2::Code, 0}, {earn2::Message, "user:refresh score"}});
}

// Both keys that Page reads, shared by the three routes that build one.
constexpr RequestKeys PartOfAList{earn2::Start, earn2::Count};

// These handlers all dereference call.account without a check, so none can run for a call that has
// no account.
constexpr Route routes[] = {
    {"GET", "/rest/earn2/invite", {}, true, invitation},
    {"GET", "/rest/earn2/invitees", PartOfAList, true, invitees},
    {"GET", "/rest/earn2/orders", PartOfAList, true, orders},
    {"GET", "/rest/earn2/statements", PartOfAList, true, statements},
    {"POST", "/rest/earn2/settlement", {earn2::Statement}, true, settle},
};

} // namespace

std::span<const Route> earnRoutes() { return routes; }

} // namespace hall
