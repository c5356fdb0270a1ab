// Where a table stands: in a zone, perhaps for a room that friends have opened, or for a match.
#pragma once

#include "session/GameData.h"

#include <optional>
#include <string>

namespace tables {

struct Place {
    // Reads the line that GameServices::joinGame() opens a table with: "<zone> <room> <address> <match>", of which the
    // last two may be missing. Where nobody knows the zone, the player hears so.
    static std::optional<Place> read(const std::string& line);

    Zone* zone = nullptr;
    int roomId = -1; // these are below 1 for none
    int matchId = -1;
    std::string address = {}; // of its server
};

} // namespace tables
