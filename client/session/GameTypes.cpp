/*
 * Keeps one constant table of games and looks a row up by its type number. gameOfType falls back
 * on a row of defaults, so callers get a usable reference for unknown numbers too. tileOfGame goes
 * through that lookup to let one game borrow the tile of another, while letteringOfGame turns its
 * number straight into a file name.
 */
#include "session/GameTypes.h"

#include <algorithm>
#include <iterator>

namespace {

// 13 ranks of 4 and two jokers: 54 cards.
constexpr GameType::Deck oneDeck{4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 1, 1};
// Everything doubled: 13 * 8 + 4 = 108 cards.
constexpr GameType::Deck twoDecks{8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 2, 2};
// No 3s and 4s: 11 * 4 + 2 = 46 cards.
constexpr GameType::Deck fromTheFives{4, 4, 0, 0, 4, 4, 4, 4, 4, 4, 4, 4, 4, 1, 1};
// Three aces, one two and no jokers: 3 + 1 + 11 * 4 = 48 cards.
constexpr GameType::Deck fastDeck{3, 1, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 0, 0};

constexpr GameType gameTypes[] = {
    {.type = 1, .code = "ddz", .title = "a", .rules = 1, .rulesTitle = "game_type_3p", .article = 11, .tile = 21},
    {.type = 2, .code = "ddz", .title = "b", .rules = 1, .rulesTitle = "game_type_3p_lz", .article = 13, .tile = 22},
    {.type = 3, .code = "dzpk"},
    {.type = 4, .code = "zjh"},
    {.type = 5, .code = "popstar"},
    {.type = 6, .code = "bydr"},
    {.type = 7, .code = "mj", .table = "xz", .language = "sc"},
    {.type = 8, .code = "mj", .table = "xl", .language = "sc"},
    {.type = 9, .code = "mj"},
    {.type = 10, .code = "mj", .table = "sh", .language = "sh"},
    {.type = THREE_PLAYERS,
     .code = "poker",
     .table = "3p",
     .title = "a",
     .rules = 1,
     .rulesTitle = "game_type_3p",
     .lettering = 1,
     .deck = oneDeck},
    {.type = THREE_PLAYERS_WILD,
     .code = "poker",
     .table = "3p",
     .title = "b",
     .rules = 1,
     .rulesTitle = "game_type_3p_lz",
     .lettering = 2,
     .deck = oneDeck},
    {.type = THREE_PLAYERS_TWICE_WILD,
     .code = "poker",
     .table = "3p",
     .title = "e",
     .rules = 1,
     .rulesTitle = "game_type_3p_tdlz",
     .deck = oneDeck},
    {.type = TWO_PLAYERS, .code = "poker", .table = "2p", .title = "c", .rules = 1, .deck = fromTheFives},
    {.type = FOUR_PLAYERS, .code = "poker", .table = "4p", .title = "d", .rules = 2, .deck = twoDecks},
    {.type = PDK, .code = "poker", .table = "pdk", .rules = 3, .deck = fastDeck},
};

} // namespace

const GameType& gameOfType(int type) {
    // Static, because a reference to it leaves the function.
    static constexpr GameType unknown;
    const auto* game = std::ranges::find(gameTypes, type, &GameType::type);
    return game == std::end(gameTypes) ? unknown : *game;
}

std::string tileOfGame(int type) {
    const int shared = gameOfType(type).tile;
    // Type 1 has tile 21 and gives "btn_game_type_21.png"; type 24 has none and gives
    // "btn_game_type_24.png".
    return "btn_game_type_" + std::to_string(shared ? shared : type) + ".png";
}

std::string letteringOfGame(int type) { return "title_game_type_" + std::to_string(type) + ".png"; }
