// What a player finds at a table besides the cards: who the others are, and what he can throw at them.
#include "hall/Routes.h"
#include "wire/game2/shop.h"
#include "wire/user2.h"

#include <cstdlib>

namespace hall {

namespace json = boost::json;

namespace {

Reply refused(const std::string& command) { return reply({{game2::Code, 1}, {game2::Message, command}}); }

// The number of an item's animation says what it is.
bool isBetween(int least, int most, const json::object& item) {
    const int animation = std::atoi(item.at("icon").as_string().c_str());
    return animation >= least && animation <= most;
}

// Its coins go to whoever opens it, as the gift that the client sends next.
bool isRedPacket(const json::object& item) { return isBetween(-399, -300, item); }
bool isThrown(const json::object& item) { return isBetween(-299, -200, item); }
bool isForOnePlayer(const json::object& item) { return isThrown(item) || isRedPacket(item); }
// What has no animation is for other places.
bool isForTable(const json::object& item) { return isBetween(-999, -1, item) && !isThrown(item); }
bool isForChat(const json::object& item) { return !isRedPacket(item); }

// What a player can show and throw, with how many of each he has. `keys` says for which list of the wire.
json::array listItems(const Call& call, std::string_view keys, bool (*belongs)(const json::object& item)) {
    json::array items;
    for (const json::value& record : call.hall.world.records("properties")) {
        json::object item = record.as_object();
        if (!belongs(item)) continue;
        item["quantity"] = call.hall.items.count(call.account->id, item.at("id").as_int64());
        items.push_back(World::toWire(keys, item));
    }
    return items;
}

// A table shows emotes to everybody; what is thrown at one player is offered on his card. A chat takes all but red
// packets.
Reply items(Call& call) {
    const auto belongs = call.id == "game" ? isForTable : call.id == "sns" ? isForChat : isForOnePlayer;
    return reply(listItems(call, "properties", belongs));
}

// Another player as everybody may see him: the name that he signs in with is not among it.
Reply playerCard(Call& call) {
    const Account* player = call.hall.findPlayer(call.number());
    if (!player) return refuse(404);
    const json::object all = userRecord(*player, "");
    const Friends& friends = call.hall.friends;
    const int own = call.account->id;
    json::object card = {{user2::Relation, player == call.account                ? user2::Oneself
                                           : friends.areFriends(own, player->id) ? user2::Friend
                                           : friends.hasAsked(own, player->id)   ? user2::Asked
                                                                                 : user2::Stranger},
                         {user2::Throwables, listItems(call, "throwables", isForOnePlayer)}};
    for (const char* key :
         {user2::Number, user2::Kind, user2::Name, user2::Coins, user2::Avatar, user2::Gender, user2::Won,
          user2::RunAway, user2::Played, user2::LevelName, user2::Level, user2::Medals, user2::Medal})
        card[key] = all.at(key);
    return reply(card);
}

// Who has none pays for this one, unless it is for a chat where he cannot write.
Reply consume(Call& call) {
    const json::object* item = call.hall.world.find("properties", call.number());
    if (!item) return refused("tip:没有这件道具");
    const std::string chat = call.request.text(game2::item::Chat);
    if (call.request.has(game2::item::Chat) && !call.hall.chats.isIn(call.account->id, chat))
        return refused("tip:您不在这个聊天里");
    if (call.hall.chats.isUnanswered(call.account->id, ChatName::read(chat)))
        return refused("tip:对方还没有回复，先等一等吧");
    const std::int64_t price = item->at("price").as_int64();
    const bool hadOne = call.hall.items.add(call.account->id, item->at("id").as_int64(), -1, "使用");
    const bool isPaid =
        hadOne || (isRedPacket(*item) ? call.account->free() >= price
                                      : call.account->pay(price, std::string(item->at("name").as_string())));
    if (!isPaid) return refused(whyUnpaid(*call.account, price));
    if (!call.request.has(game2::item::Chat) && !isRedPacket(*item)) // which a table shows for the gift in it
        call.hall.items.sellToShow(call.account->id, std::string(item->at("icon").as_string()));
    return reply({{game2::Code, 0}, {game2::Message, ""}, {game2::Coins, call.account->score}});
}

constexpr Route routes[] = {
    {"GET",
     "/rest/user2/user/{id}",
     {maybe(user2::Place), maybe(user2::Screen), maybe(user2::Edition)},
     true,
     playerCard},
    {"GET", "/rest/game2/properties/{id}", {}, true, items},
    {"POST", "/rest/game2/property/consume/{id}", {maybe(game2::item::Chat)}, true, consume},
};

} // namespace

std::span<const Route> tableRoutes() { return routes; }

} // namespace hall
