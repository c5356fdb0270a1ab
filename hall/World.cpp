#include "hall/World.h"

#include "engine/store/ResourceFolder.h"

#include <boost/json/parse.hpp>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

namespace hall {

namespace json = boost::json;

namespace {

using Keys = std::map<std::string_view, std::string_view>;

// For each list: the word in the file, and the key on the wire.
const std::map<std::string_view, Keys>& wireKeys() {
    static const std::map<std::string_view, Keys> keys = {
        {"games", {{"type", "24"}, {"name", "W"}, {"address", "42"}}},
        {"zones",
         {{"id", "24"},
          {"game", "40"},
          {"kind", "r"},
          {"minimum", "t"},
          {"maximum", "u"},
          {"online", "41"},
          {"base", "7"},
          {"cap", "8"},
          {"offset", "s"},
          {"address", "42"},
          {"more", "Y"}}},
        {"notices", {{"id", "24"}, {"kind", "40"}, {"text", "p"}, {"command", "K"}, {"argument", "q"}}},
        {"gifts", {{"amount", "Z"}, {"title", "W"}, {"kind", "40"}}},
        {"payments", {{"module", "13"}, {"name", "W"}, {"settings", "Y"}}},
        {"ads", {{"module", "13"}, {"place", "40"}, {"coolDown", "y"}, {"weight", "x"}, {"settings", "Y"}}},
        {"banners",
         {{"id", "24"}, {"title", "W"}, {"command", "K"}, {"label", "15"}, {"image", "J"}, {"placement", "I"}}},
        {"version", {{"name", "13"}, {"code", "Z"}, {"mode", "40"}, {"command", "E"}}},
        {"products",
         {{"id", "24"},
          {"kind", "40"},
          {"title", "W"},
          {"icon", "14"},
          {"detail", "11"},
          {"tag", "P"},
          {"buys", "R"},
          {"price", "35"}}},
        {"activities",
         {{"id", "24"},
          {"command", "K"},
          {"name", "W"},
          {"image", "14"},
          {"tag", "P"},
          {"button", "13"},
          {"note", "11"}}},
        {"throwables", {{"id", "b"}, {"quantity", "6"}, {"icon", "4"}, {"price", "8"}, {"tag", "5"}}},
        {"properties", {{"id", "24"}, {"name", "W"}, {"tag", "P"}, {"quantity", "35"}, {"icon", "14"}, {"price", "e"}}},
    };
    return keys;
}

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

} // namespace

std::filesystem::path World::folder() { return engine::resourceFolder() / "hall"; }

World::World() {
    for (const auto& file : std::filesystem::directory_iterator(folder()))
        if (file.path().extension() == ".json") files_[file.path().stem().string()] = readFile(file.path());
}

json::object World::toWire(std::string_view name, const json::object& record) {
    json::object wire;
    const Keys& keys = wireKeys().at(name);
    for (const auto& [word, value] : record)
        if (const auto key = keys.find(word); key != keys.end()) wire[key->second] = value;
    return wire;
}

json::array World::list(std::string_view name) const {
    json::array records;
    if (const json::value* list = files_.if_contains(name))
        for (const json::value& record : list->as_array())
            records.push_back(toWire(name, record.as_object()));
    return records;
}

const json::array& World::records(std::string_view name) const { return files_.at(name).as_array(); }

void World::openRooms(const std::string& address) {
    for (const json::value& game : records("games"))
        if (const json::value* room = game.as_object().if_contains("room"))
            for (json::value& zone : files_.at("zones").as_array())
                if (zone.at("game") == game.at("type")) {
                    const std::string name(room->as_string());
                    const std::string place = name.ends_with('/') ? std::to_string(zone.at("id").as_int64()) : "";
                    zone.as_object()["address"] = address + "/room/" + name + place;
                }
}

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

const json::object* World::find(std::string_view name, int id) const {
    for (const json::value& record : files_.at(name).as_array())
        if (record.at("id") == id) return &record.as_object();
    return nullptr;
}

const json::object& World::record(std::string_view name) const { return files_.at(name).as_object(); }

json::object World::gameData() const {
    const json::object& hall = files_.at("hall").as_object();
    json::object data = {{"50", list("zones")},  {"U", list("games")},     {"w", list("payments")},
                         {"C", list("notices")}, {"B", list("gifts")},     {"A", list("ads")},
                         {"H", list("banners")}, {"D", hall.at("marquee")}};
    // Only while there is a newer one than the players have.
    if (const json::value* version = hall.if_contains("version")) data["G"] = toWire("version", version->as_object());
    return data;
}

} // namespace hall
