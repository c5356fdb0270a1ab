/*
 * Loads the JSON files of one folder into memory, checks them, and serves their records either as
 * they are or with their words renamed for the wire. The constructor does this in a fixed order:
 * it reads all files, then replaces the zones by the full list for each game, then checks the
 * result. Later only openRooms and setOnline change anything, both within the zones, and the lists
 * made after that carry their changes. Mistakes in the files end the program at the start with a
 * message.
 */
#include "hall/World.h"

#include "engine/store/ResourceFolder.h"
#include "hall/poker/Game.h"
#include "wire/game2/rewards.h"
#include "wire/game2/shop.h"
#include "wire/user2.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

namespace hall {

namespace json = boost::json;

namespace {

using Keys = std::map<std::string_view, std::string_view>;

// For each list: the word in the file, and the key on the wire.
const std::map<std::string_view, Keys>& wireKeys() {
    // A word that is missing here stays within the hall, as "room" and "zones" of a game do. One
    // file may serve two lists: the items in "properties" also go out as "throwables", with other
    // keys and without their name.
    static const std::map<std::string_view, Keys> keys = {
        {"games", {{"type", game2::game::Type}, {"name", game2::game::Name}, {"address", game2::game::Address}}},
        {"zones",
         {{"id", game2::Id},
          {"game", game2::zone::Game},
          {"kind", game2::zone::Kind},
          {"minimum", game2::zone::Minimum},
          {"maximum", game2::zone::Maximum},
          {"online", game2::zone::Online},
          {"base", game2::zone::Stake},
          {"cap", game2::zone::Cap},
          {"offset", game2::zone::Offset},
          {"address", game2::zone::Address},
          {"more", game2::zone::Settings}}},
        {"notices",
         {{"id", game2::Id},
          {"kind", game2::notice::Kind},
          {"text", game2::Text},
          {"command", game2::notice::Command},
          {"argument", game2::notice::Argument}}},
        {"gifts", {{"amount", game2::gift::Amount}, {"title", game2::gift::Title}, {"kind", game2::gift::Kind}}},
        {"payments",
         {{"module", game2::provider::Name},
          {"name", game2::provider::Title},
          {"settings", game2::provider::Settings}}},
        {"ads",
         {{"module", game2::provider::Name},
          {"place", game2::provider::Place},
          {"coolDown", game2::provider::CoolDown},
          {"weight", game2::provider::Weight},
          {"settings", game2::provider::Settings}}},
        {"banners",
         {{"id", game2::Id},
          {"title", game2::banner::Title},
          {"command", game2::banner::Command},
          {"label", game2::banner::Label},
          {"image", game2::banner::Picture},
          {"placement", game2::banner::Place}}},
        {"version",
         {{"name", game2::version::Name},
          {"code", game2::version::Number},
          {"mode", game2::version::Mode},
          {"command", game2::version::Command}}},
        {"products",
         {{"id", game2::Id},
          {"kind", game2::product::Kind},
          {"title", game2::product::Title},
          {"icon", game2::Icon},
          {"detail", game2::product::Detail},
          {"tag", game2::Tag},
          {"buys", game2::product::HasDescription},
          {"price", game2::product::Price}}},
        {"activities",
         {{"id", game2::Id},
          {"command", game2::activity::Module},
          {"name", game2::activity::Name},
          {"image", game2::Icon},
          {"tag", game2::Tag},
          {"button", game2::activity::Button},
          {"note", game2::activity::Note}}},
        {"throwables",
         {{"id", user2::Number},
          {"quantity", user2::Owned},
          {"icon", user2::Animation},
          {"price", user2::Price},
          {"tag", user2::Tag}}},
        {"properties",
         {{"id", game2::Id},
          {"name", game2::property::Name},
          {"tag", game2::Tag},
          {"quantity", game2::property::Quantity},
          {"icon", game2::Icon},
          {"price", game2::property::Price}}},
    };
    return keys;
}

// A file that cannot be opened gives an empty text, which is no JSON either, so it ends the
// program in the same way as a broken one.
json::value readFile(const std::filesystem::path& path) {
    std::stringstream text;
    text << std::ifstream(path).rdbuf();
    boost::system::error_code broken;
    json::value content = json::parse(text.str(), broken);
    if (broken) {
        std::fprintf(stderr, "%s: %s\n", path.c_str(), broken.message().c_str());
        std::exit(1);
    }
    return content;
}

[[noreturn]] void complain(const std::string& what) {
    std::fprintf(stderr, "%s\n", what.c_str());
    std::exit(1);
}

// Zones that name no game are there for each game that says from which number on its own are counted.
json::array openZones(const json::array& games, const json::array& listed) {
    // Zones with a game of their own are taken over unchanged and come first; the others serve as
    // patterns and do not appear themselves.
    json::array zones;
    for (const json::value& zone : listed)
        if (zone.as_object().contains("game")) zones.push_back(zone);
    for (const json::value& game : games) {
        const json::value* first = game.as_object().if_contains("zones");
        if (!first) continue;
        // A copy for each game, since its number and game are changed below and the pattern is
        // needed again for the next one.
        for (json::value zone : listed) {
            if (zone.as_object().contains("game")) continue;
            // A game that counts from 100 turns the pattern with id 3 into zone 103.
            zone.at("id") = first->as_int64() + zone.at("id").as_int64();
            zone.as_object()["game"] = game.at("type");
            zones.push_back(std::move(zone));
        }
    }
    return zones;
}

// What whoever brings a new game may have forgotten.
void checkGames(const json::array& games, const json::array& zones) {
    std::set<std::int64_t> numbers;
    std::set<int> played;
    for (const json::value& zone : zones) {
        // Ranges of two games may overlap without sharing a start: with patterns 1 to 5, games
        // counted from 100 and from 103 both get a zone 104. setOnline and find go by this number
        // alone, so it has to be unique.
        if (!numbers.insert(zone.at("id").as_int64()).second)
            complain("hall/world: there are two zones " + json::serialize(zone.at("id")) +
                     "; each game counts its own from another number");
        played.insert(zone.at("game").to_number<int>());
    }
    for (const json::value& game : games) {
        const int type = game.at("type").to_number<int>();
        const std::string name = "game " + std::to_string(type) + ", " + std::string(game.at("name").as_string());
        const json::value* room = game.as_object().if_contains("room");
        // Games with a type of zero or less may do without zones and room. A zone that names its
        // game itself is enough here, even if the game has no "zones".
        if (type > 0 && !played.contains(type))
            complain("hall/world/games.json: " + name + ", has no \"zones\", the number that they are counted from");
        if (type > 0 && !room) complain("hall/world/games.json: " + name + ", has no \"room\" in which it is played");
        // This holds for any type: a game sent to the poker room needs an entry that findGame
        // knows.
        if (room && room->as_string() == "poker/" && !poker::findGame(type))
            complain("hall/poker/Game.h: no rules for " + name);
    }
}

} // namespace

std::filesystem::path World::folder() { return engine::resourceFolder() / "hall"; }

World::World() {
    // The name without its extension becomes the key, so hall.json is found as "hall". Folders
    // below this one are not searched.
    for (const auto& file : std::filesystem::directory_iterator(folder()))
        if (file.path().extension() == ".json") files_[file.path().stem().string()] = readFile(file.path());
    // The new array is complete before it replaces the list that it is made from. From here on
    // each zone has a "game" and its final id, which openRooms and zonesOf rely on, as at() throws
    // for a missing key.
    files_["zones"] = openZones(records("games"), records("zones"));
    checkGames(records("games"), records("zones"));
}

// Picks the keys by the name of the list and leaves out words that have none. A name that wireKeys
// does not list throws; a word that the record lacks is simply absent from the result.
json::object World::toWire(std::string_view name, const json::object& record) {
    json::object wire;
    const Keys& keys = wireKeys().at(name);
    for (const auto& [word, value] : record)
        if (const auto key = keys.find(word); key != keys.end()) wire[key->second] = value;
    return wire;
}

// A list without a file comes out empty, whereas records and find throw for it.
json::array World::list(std::string_view name) const {
    json::array records;
    if (const json::value* list = files_.if_contains(name))
        for (const json::value& record : list->as_array())
            records.push_back(toWire(name, record.as_object()));
    return records;
}

const json::array& World::records(std::string_view name) const { return files_.at(name).as_array(); }

// Has to run before the zones are sent if they are to carry these addresses. Running it again
// overwrites them, and zones of games without a room keep what the file says.
void World::openRooms(const std::string& address) {
    for (const json::value& game : records("games"))
        if (const json::value* room = game.as_object().if_contains("room"))
            for (json::value& zone : files_.at("zones").as_array())
                if (zone.at("game") == game.at("type")) {
                    const std::string name(room->as_string());
                    // A room whose name ends in a slash has a place for each zone: "poker/" and
                    // zone 103 give /room/poker/103. Without the slash all zones of the game share
                    // one address.
                    const std::string place = name.ends_with('/') ? std::to_string(zone.at("id").as_int64()) : "";
                    zone.as_object()["address"] = address + "/room/" + name + place;
                }
}

// The number is kept in the zone itself, so the next zonesOf or gameData shows it. An unknown id
// changes nothing.
void World::setOnline(int id, int players) {
    for (json::value& zone : files_.at("zones").as_array())
        if (zone.at("id") == id) zone.as_object()["online"] = players;
}

json::array World::zonesOf(int gameType) const {
    json::array zones;
    for (const json::value& zone : files_.at("zones").as_array())
        if (zone.at("game") == gameType) zones.push_back(toWire("zones", zone.as_object()));
    return zones;
}

// The pointer leads into the loaded files, so it must not outlive this World. Null means that the
// list has no such id; records are compared one by one, and the first match counts.
const json::object* World::find(std::string_view name, int id) const {
    for (const json::value& record : files_.at(name).as_array())
        if (record.at("id") == id) return &record.as_object();
    return nullptr;
}

// For a file that holds a single object instead of a list; as_object throws for anything else.
const json::object& World::record(std::string_view name) const { return files_.at(name).as_object(); }

json::object World::gameData() const {
    // Unlike the lists, which may be missing, this file and its "marquee" have to be there, or
    // at() throws.
    const json::object& hall = files_.at("hall").as_object();
    json::object data = {{game2::data::Zones, list("zones")},       {game2::data::Games, list("games")},
                         {game2::data::Payments, list("payments")}, {game2::data::Notices, list("notices")},
                         {game2::data::Gifts, list("gifts")},       {game2::data::Ads, list("ads")},
                         {game2::data::Banners, list("banners")},   {game2::data::Marquee, hall.at("marquee")}};
    // Only while there is a newer one than the players have.
    if (const json::value* version = hall.if_contains("version"))
        data[game2::data::Version] = toWire("version", version->as_object());
    return data;
}

} // namespace hall
