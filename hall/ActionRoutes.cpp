// What messages and notices offer to whoever taps them, by its name: a way back to a table, or a gift.
#include "hall/Routes.h"
#include "hall/tables/News.h"

#include "wire/user2.h"

namespace hall {

namespace {

Reply run(Call& call) {
    const std::string way = tables::wayBack(call.hall, call.account->id, call.id);
    return way.empty() ? openGift(call) : reply({{user2::Message, way}});
}

constexpr Route routes[] = {
    {"POST", "/rest/user2/action/{id}", {}, true, run},
};

} // namespace

std::span<const Route> actionRoutes() { return routes; }

} // namespace hall
