// New messages, blocked chats, and the ads between them.
#include "hall/Routes.h"

namespace hall {

namespace json = boost::json;

namespace {

// One message waits for everybody who has not seen it.
Reply newMessage(Call& call) {
    // With b = 0 the client gets the message, numbered 1; once it sends b = 1 it gets only b = 0,
    // without any text.
    constexpr int newest = 1;
    if (call.request.number("b") >= newest) return reply({{"b", 0}});
    return reply({{"b", newest}, {"x", "客服小灯"}, {"y", "欢迎来到牌厅，祝您好运！"}, {"g", "u:10"}});
}

Reply isBlocked(Call& call) { return reply({{"k", call.account->blocked.contains(call.id)}}); }

// Changes only the caller's own account, so the chat stays as it was for others; isBlocked() reads
// the same set.
Reply block(Call& call) {
    call.account->blocked.insert(call.id);
    return reply({{"r", 0}, {"s", ""}});
}

Reply unblock(Call& call) {
    call.account->blocked.erase(call.id);
    return reply({{"r", 0}, {"s", ""}});
}

// Serves both ad routes and ignores the call, so the answer does not depend on the ad.
Reply ad(Call&) { return reply({{"f", 0}, {"g", ""}}); }

// Three routes share one path, where the method alone decides between asking, blocking and
// unblocking.
constexpr Route routes[] = {
    {"GET", "/rest/message2/new", "b", true, newMessage},
    {"GET", "/rest/message2/chat/session/{id}/block", "", true, isBlocked},
    {"POST", "/rest/message2/chat/session/{id}/block", "", true, block},
    {"DELETE", "/rest/message2/chat/session/{id}/block", "", true, unblock},
    {"POST", "/rest/ad2/click", "b c d", true, ad},
    {"GET", "/rest/ad2/item/{id}/action", "", true, ad},
};

} // namespace

// The span points into the table, which has static storage and so outlives every caller.
std::span<const Route> friendRoutes() { return routes; }

} // namespace hall
