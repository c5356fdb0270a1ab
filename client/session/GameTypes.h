// The games that this client knows, a row for each. No screen has a list of its own.
//
// A new game of the poker family takes four rows, each in a table of such rows:
//
//     hall/world/games.json              its type, its name, and the number that its zones begin with
//     hall/poker/Game.h                  its rules
//     GameTypes.cpp                      its table, and what is in the deck
//     resources/art/games/families.py    the picture on its tile
//
// Whatever else shows its name takes it from the first one; the oldest games are named in resource.qel too. Where a row
// is missing the build, the hall or the test GameTypesTest says which. More is needed only for what no game has had
// before: a table of its own (layout/poker_table_<table>.qel), or rules to read (layout/poker_rule_<rules>.qel).
#pragma once

#include <array>
#include <string>

// What the poker family plays, as zones and tables number it.
enum PokerGameType {
    THREE_PLAYERS = 21,
    THREE_PLAYERS_WILD = 22,       // one rank is wild
    THREE_PLAYERS_TWICE_WILD = 23, // two ranks are
    TWO_PLAYERS = 24,
    FOUR_PLAYERS = 25,
    PDK = 26, // the fast game: no landlord, whoever is rid of the cards first wins
};

struct GameType {
    int type = 0;
    const char* code = "";       // "ddz": its launcher is "game_ddz", and the layouts of its zones begin with it
    const char* table = "dz";    // "2p": its table is "layout/poker_table_2p.qel"
    const char* language = "dz"; // a word in the names of what is said there
    const char* title = "";      // the letter that the font of the tables' titles draws as its name, if it has one
    int rules = 0;               // 1: they are "layout/poker_rule_1.qel"; 0 for none
    const char* rulesTitle = ""; // a text of the poker tables; without one it is the game's name
    int article = 0;             // the post that tells more than the rules, where the table's server names none
    int tile = 0;                // the game whose tile it shares; 0: it has its own
    int lettering = 0;           // the same for its name in the form for a new room

    // How many cards there are of each rank: ace, two, 3 .. king, small joker, big joker. Empty where the table counts
    // for itself.
    using Deck = std::array<int, 15>;
    Deck deck{};
};

// A row without a code for a number that no game has.
const GameType& gameOfType(int type);
// The picture that a tap on the game goes to. Tiles that lead to a screen of the hall have types below 1.
std::string tileOfGame(int type);
// Its name as a picture, for titles and rows.
std::string letteringOfGame(int type);
