// What this server offers, as the game data tells it after sign-in. The records stay valid until the process ends, so
// a screen may keep a pointer to one while the lists are read again.
#pragma once

#include "engine/core/Geometry.h"

#include <cstdint>
#include <map>
#include <string>

// A place to play a game type in.
struct Zone {
    static constexpr int MatchKind = -2;
    static constexpr int FriendRoomKind = -1;

    int id = 0;
    int minScore = 0;
    int maxScore = 0; // 0: whoever has enough may play
    int onlineCount = 0;
    int baseScore = 0;
    std::string textV;
    std::string text11;
    int gameType = 0;
    int kind = 0;
    int capScore = 0; // the most that one opponent takes or loses in a round
    std::string text13;
    std::string address; // empty: the game's base address, "/" and the zone's id
    int valueS = 0;      // added to every change of score that the table shows
    int valueN = 0;
    std::map<std::string, std::string> params;
};

struct Game {
    int type = 0;
    std::string name;
    int valueP = 0;
    int valueL = 0;
    std::string address; // base address of the game's servers
};

// A friend room that the user joined.
struct Room {
    int id = 0;
    int value7 = 0;
    int value8 = 0;       // the fee that is still due for the room: it is taken with the first round
    int value10 = 0;      // not 0 when all who play there share the fee
    Zone* zone = nullptr; // the room's own, not one of the zone list
};

// A way to pay; its type is also the name of the payment module on the bus.
struct Payment {
    std::string type;
    std::string name;
};

// An ad network; its name is also the name of its module on the bus.
struct AdType {
    static constexpr int InterstitialPlace = 1;
    static constexpr int VideoPlace = 3;

    std::string name;
    int place = 0;
    int valueZ = 0;
    int coolDown = 0; // seconds without its ads after a click
    int weight = 1;   // its share in the rotation
};

// A notice of the server.
struct Message {
    static constexpr int BoardKind = 1;
    static constexpr int PopupKind = 5;
    static constexpr int ChatKind = 6;

    int id = 0;
    int kind = BoardKind;
    std::string textO;
    std::string content;
    std::string action; // bus function that a tap calls; empty: none
    std::string actionArg;
};

// A daily gift.
struct Reward {
    int amount = 0;
    std::string title;
    std::string kind;
};

// A banner, and how the screen that shows it wants it shown.
struct AdItem {
    int id = 0;
    std::string title;
    std::string command; // bus line that a tap runs
    std::string labelText;
    std::string imageUrl;
    std::string type;
    std::string placement;
    bool closed = false;
    engine::Size size;
    bool showLabel = false;
    bool showImage = false;
};

struct AppVersion {
    std::string versionName;
    std::string command;
    std::string textF;
    int versionCode = 0;
    int upgradeMode = 0; // 1 a confirmation, 2 a tip, 3 a forced message
};

struct Product {
    int id = 0;
    int value35 = 0;
    int valueQ = 0;
    int value43 = 0;
    int tag = 0;
    int showButton = 0;
    std::string kind;
    std::string title;
    std::string icon;
    std::string detail;
};

struct ScoreRank {
    std::int64_t score = 0;
    std::string text1;
    std::string text2;
    std::string text3;
};
