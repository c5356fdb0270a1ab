// The games that this client knows, a row for each. Who brings a new game adds its row here, with the pictures and the
// texts that the row names; no screen has a list of its own.
#pragma once

#include <array>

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
    const char* title = "";      // the letter that the font of the tables' titles draws as its name
    int rules = 0;               // 1: they are "layout/poker_rule_1.qel"; 0 for none
    const char* rulesTitle = ""; // a text of the poker tables
    int article = 0;             // the post that tells more than the rules, where the table's server names none

    // How many cards there are of each rank: ace, two, 3 .. king, small joker, big joker. Empty where the table counts
    // for itself.
    using Deck = std::array<int, 15>;
    Deck deck{};
};

// A row without a code for a number that no game has.
const GameType& gameOfType(int type);
