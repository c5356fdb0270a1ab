// What the hall offers: games, zones, notices, gifts, products, activities. The files in hall/world/ say it in words;
// the wire has short keys for them, which World.cpp lists. Zones that name no game are there for every game that says
// from which number on its own are counted.
#pragma once

#include <boost/json/value.hpp>

#include <filesystem>
#include <string>
#include <string_view>

namespace hall {

// The kind of a zone where friends play in rooms of their own. Those of matches have a kind below 0 as well.
inline constexpr int ZoneOfFriends = -1;

class World {
public:
    World(); // reads the files; a broken one, or a game that lacks something, ends the program with a line about it

    // Where they lie, beside the other resources of the program.
    static std::filesystem::path folder();

    // The game data, as every sign-in and every new day loads it, but for what depends on the player.
    boost::json::object gameData() const;
    // A list under the keys of the wire: "zones", "products", "activities", ...
    boost::json::array list(std::string_view name) const;
    boost::json::array zonesOf(int gameType) const;
    // A list under the words of its file.
    const boost::json::array& records(std::string_view name) const;
    // A record of a list by its id, or null.
    const boost::json::object* find(std::string_view name, int id) const;
    // The same under the keys of the wire.
    static boost::json::object toWire(std::string_view name, const boost::json::object& record);
    // A file that is one record: "config", which the client keeps, "wheel".
    const boost::json::object& record(std::string_view name) const;

    // The hall listens at this address ("ws://127.0.0.1:8080"). A game that names its room is played at
    // "<address>/room/<room>", and below that at the number of its zone when the room's name ends with "/".
    void openRooms(const std::string& address);
    // So many players are in the zone now. The rooms tell, and every list of zones shows it.
    void setOnline(int zone, int players);

private:
    boost::json::object files_; // by name
};

} // namespace hall
