// The rooms that friends open for each other: the form that describes one, and who comes and goes. The form stands in
// hall/world/rooms.json.
#include "hall/RoomPlaces.h"
#include "hall/Routes.h"
#include "hall/poker/Game.h"
#include "wire/game2/rooms.h"

#include <algorithm>
#include <cstdlib>

namespace hall {

namespace json = boost::json;

namespace {

Reply refused(int code, const std::string& command) { return reply({{game2::Code, code}, {game2::Message, command}}); }

// Where friends play that game, or null.
const json::object* friendZone(const World& world, int gameType) {
    // If a game has several such zones, the first in the records counts. The pointer leads into
    // the world's own record.
    for (const json::value& zone : world.records("zones"))
        if (zone.at("game") == gameType && zone.at("kind") == ZoneOfFriends) return &zone.as_object();
    return nullptr;
}

int seatsOf(const json::object& zone) {
    // A game that poker does not know gets the common number of seats. open() divides the fee by
    // this and join() fills the room up to it, so both must use the same number.
    const poker::Game* game = poker::findGame(zone.at("game").to_number<int>());
    return game ? game->seats : FriendRooms::Seats;
}

std::string joinLines(const json::array& lines) {
    std::string text;
    // The break goes before each further line, so the text has none at its end: "a" and "b" give
    // "a\nb", and no lines give an empty text.
    for (const json::value& line : lines)
        text += (text.empty() ? "" : "\n") + std::string(line.as_string());
    return text;
}

// --- The form

Reply types(Call& call) {
    json::array types;
    // A game is offered just when friends have a zone for it, the same test that fields() and
    // open() make when the player has chosen.
    for (const json::value& game : call.hall.world.records("games"))
        if (const int type = game.at("type").to_number<int>(); friendZone(call.hall.world, type))
            types.push_back({{game2::game::Type, type}, {game2::game::Name, game.at("name")}});
    return reply({{game2::Code, 0}, {game2::Message, ""}, {game2::room::Games, types}});
}

Reply fields(Call& call) {
    enum { Grid = 0, Flow = 1 }; // a text begins beside its name in a grid, below it in a flow
    if (!friendZone(call.hall.world, call.request.number(game2::room::Form)))
        return refused(3, "tip:这个游戏还不能开房间");
    json::array fields;
    for (const json::value& field : call.hall.world.records("rooms")) {
        json::array options;
        // Each option becomes one line of value and text, such as "8=eight rounds". The value
        // before the sign is what comes back in the form and what choice() looks up.
        for (const json::value& option : field.at("options").as_array())
            options.push_back(json::string(std::string(option.at("value").as_string()) + "=" +
                                           std::string(option.at("text").as_string())));
        fields.push_back({{game2::field::Kind, field.at("kind")},
                          {game2::field::Key, field.at("key")},
                          {game2::field::Name, field.at("name")},
                          {game2::field::Chosen, joinLines(field.at("chosen").as_array())},
                          {game2::field::Options, joinLines(options)},
                          {game2::field::IsRequired, field.at("required").as_bool() ? 1 : 0},
                          {game2::field::Layout, field.at("kind").as_string() == "label" ? Grid : Flow}});
    }
    return reply({{game2::Code, 0}, {game2::Message, ""}, {game2::field::List, fields}});
}

// What was chosen of a field that has one value: the option's record, or null for a value that is not offered. Who
// sends no form at all gets what the form begins with.
const json::object* choice(const Call& call, std::string_view key, bool isForm) {
    for (const json::value& field : call.hall.world.records("rooms")) {
        if (field.at("key").as_string() != key) continue;
        const json::array& begin = field.at("chosen").as_array();
        // Without a form the first of the chosen values counts, so that list must not be empty
        // then. This value, too, has to be among the options below.
        const std::string value = isForm ? call.request.text(std::string(key)) : std::string(begin.front().as_string());
        for (const json::value& option : field.at("options").as_array())
            if (option.at("value").as_string() == value) return &option.as_object();
    }
    return nullptr;
}

// The number comes from the hall's own option, not from the request, so a player cannot bring in a
// stake or a count that is not offered. atoi() gives 0 for a value without digits.
int valueOf(const json::object& option) { return std::atoi(option.at("value").as_string().c_str()); }

// --- Rooms

Reply open(Call& call) {
    const World& world = call.hall.world;
    const bool isForm = call.request.has(game2::room::Form);
    // With a form the number names a game, without one it names a zone. A zone found by its number
    // may be of any kind, so the kind is tested below for both.
    const json::object* zone = isForm ? friendZone(world, call.request.number(game2::room::Form))
                                      : world.find("zones", call.request.number(game2::room::Zone));
    if (!zone || zone->at("kind") != ZoneOfFriends) return refused(3, "tip:这个游戏还不能开房间");
    const json::object* rounds = choice(call, "rounds", isForm);
    const json::object* stake = choice(call, "stake", isForm);
    const json::object* payer = choice(call, "payer", isForm);
    if (!rounds || !stake || !payer) return refused(3, "tip:请选好局数、底分和房费");

    FriendRoom room;
    room.owner = call.account->id;
    room.zone = zone->at("id").to_number<int>();
    room.rounds = valueOf(*rounds);
    room.stake = valueOf(*stake);
    room.isFeeShared = payer->at("value").as_string() == "all";
    // A shared fee is kept as the part of one player: 100 for 4 seats is 25 each. Whole numbers
    // drop the rest, so 50 for 4 gives 12. When the owner pays, this is the whole fee.
    room.fee = rounds->at("fee").to_number<int>() / (room.isFeeShared ? seatsOf(*zone) : 1);
    // Here the value itself does not matter: house players come if it is one that the field
    // offers, and a form without it means none.
    room.hasHousePlayers = choice(call, "house", isForm) != nullptr;
    // This is asked before the room is opened, so that nobody gets a room whose fee he lacks. The
    // reply names the fee, not the difference.
    if (call.account->score < room.fee)
        return reply({{game2::Code, 1}, {game2::Message, ""}, {game2::Needed, room.fee}});
    // Without a number no room was opened, and the client gets a status instead of a body.
    const std::optional<int> number = call.hall.rooms.open(room);
    return number ? reply({{game2::Code, 0}, {game2::Message, ""}, {game2::Id, *number}}) : refuse(427);
}

// What it costs, and whose it is. The name has a line of its own, so that nothing else is read into it.
std::string describe(const FriendRoom& room, const Account* owner) {
    // Once a round is played the fee counts as paid, whoever owed it. Before that, a shared fee is
    // named per player in the first line, and an owner who pays is named as such in the second.
    const bool ownerPays = room.played == 0 && !room.isFeeShared;
    std::string text = "底分 " + std::to_string(room.stake);
    if (!ownerPays) text += room.played > 0 ? " · 房费已付" : " · 房费每人 " + std::to_string(room.fee);
    return text + "\n房主" + (owner ? "“" + owner->name + "”" : "") + (ownerPays ? "付房费" : "");
}

// The rooms that the player is in or has opened; of one zone if he names it.
Reply rooms(Call& call) {
    json::array rooms;
    for (const FriendRoom& room : call.hall.rooms.roomsOf(call.account->id)) {
        if (call.request.has(game2::room::Zone) && room.zone != call.request.number(game2::room::Zone)) continue;
        const json::object* zone = call.hall.world.find("zones", room.zone);
        // A room whose zone has gone from the world is passed over, as its game could not be told.
        if (!zone) continue;
        rooms.push_back({{game2::Id, room.number},
                         {game2::room::Owner, room.owner},
                         {game2::room::Value21, 0},
                         {game2::room::Zone, room.zone},
                         {game2::room::Game, zone->at("game")},
                         {game2::room::PlayedInList, room.played},
                         {game2::room::Rounds, room.rounds},
                         {game2::room::Detail, describe(room, call.hall.accounts.byId(room.owner))}});
    }
    return reply(rooms);
}

// Friends tell each other the number of their room, and nobody finds one by trying them all.
constexpr Limit WrongNumbers{"wrong room numbers", 20, 10 * 60};

// Whoever has used up his wrong numbers can still reach a room he is in: his own number is no
// guess.
bool mayTryNumbers(const Call& call) {
    return call.hall.limits.secondsToWait(call.account->id, WrongNumbers) == 0 ||
           call.hall.rooms.isIn(call.account->id, call.number());
}

std::optional<FriendRoom> tryNumber(Call& call) {
    if (!mayTryNumbers(call)) return {};
    std::optional<FriendRoom> room = call.hall.rooms.find(call.number());
    // Just the misses count, so looking at a room again and again uses up nothing.
    if (!room) call.hall.limits.count(call.account->id, WrongNumbers);
    return room;
}

Reply room(Call& call) {
    const std::optional<FriendRoom> room = tryNumber(call);
    const json::object* zone = room ? call.hall.world.find("zones", room->zone) : nullptr;
    // A wrong number, too many wrong ones and a zone that is gone all get the same 404.
    if (!zone) return refuse(404);
    return reply(
        {{game2::room::Game, zone->at("game")},
         {game2::room::Number, std::to_string(room->number)},
         {game2::room::Cap, room->cap()},
         {game2::room::Stake, room->stake},
         {game2::room::Detail, describe(*room, call.hall.accounts.byId(room->owner))},
         {game2::room::Played, room->played},
         {game2::room::Rounds, room->isOpen ? room->rounds : room->played}}); // one that was ended early has no more
}

Reply join(Call& call) {
    // tryNumber() asks this as well, but gives the same empty answer as for a wrong number. Asking
    // here first lets the player hear that he has to wait.
    if (!mayTryNumbers(call)) return refused(2, "tip:房间号输错太多次了，过几分钟再试吧");
    const std::optional<FriendRoom> room = tryNumber(call);
    const json::object* zone = room ? call.hall.world.find("zones", room->zone) : nullptr;
    if (!zone) return refused(2, "tip:房间不存在，请核对房间号");
    if (!room->isOpen) return refused(3, "tip:这个房间已经结束了");
    // The seats come from the zone's game, as a room has no number of its own. If all are taken
    // and kept, code 1 goes out without words.
    if (!takePlace(call.hall, call.account->id, room->number, seatsOf(*zone))) return refused(1, "");
    // A copy, so that the stake and the cap of this room do not get into the zone that all rooms
    // of the game share.
    json::object agreed = *zone;
    agreed["base"] = room->stake;
    agreed["cap"] = room->cap();
    return reply({{game2::Code, 0},
                  {game2::Message, ""},
                  {game2::Id, room->number},
                  {game2::room::Value7, 1},
                  {game2::room::Fee, room->feeOf(call.account->id)},
                  {game2::room::IsFeeShared, room->isFeeShared ? 1 : 0},
                  {game2::room::OwnZone, World::toWire("zones", agreed)}});
}

// The owner ends his room, whether he has a place in it or not. Others leave it.
Reply leave(Call& call) {
    FriendRooms& rooms = call.hall.rooms;
    // This does not go through tryNumber(), so a wrong number is not counted. It gets the same
    // words as a room the player is not in, and tells him nothing new.
    const std::optional<FriendRoom> room = rooms.find(call.number());
    if (room && room->owner == call.account->id) {
        rooms.end(room->number);
        returnGifts(call.hall);
    } else if (room && std::ranges::count(rooms.roomsOf(call.account->id), room->number, &FriendRoom::number) > 0)
        rooms.leave(call.account->id, room->number);
    else
        return refused(2, "tip:您不在这个房间里");
    return reply({{game2::Code, 0}, {game2::Message, ""}});
}

// The fields have their names in the form.
constexpr RequestKeys NewRoom{maybe(game2::room::Zone), maybe(game2::room::Form), maybe("rounds"),
                              maybe("stake"),           maybe("payer"),           maybe("house")};

// The method decides what a number in the path does: GET shows the room, POST takes a place in it
// and DELETE leaves or ends it.
constexpr Route routes[] = {
    {"GET", "/rest/game2/room_types", {}, true, types},
    {"GET", "/rest/game2/room_fields", {game2::room::Form}, true, fields},
    {"GET", "/rest/game2/rooms", {maybe(game2::room::Zone)}, true, rooms},
    {"POST", "/rest/game2/room", NewRoom, true, open},
    {"GET", "/rest/game2/room/{id}", {}, true, room},
    {"POST", "/rest/game2/room/{id}", {}, true, join},
    {"DELETE", "/rest/game2/room/{id}", {}, true, leave},
};

} // namespace

std::span<const Route> roomRoutes() { return routes; }

} // namespace hall
