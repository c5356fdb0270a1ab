/*
 * Goes through the game records of the hall and checks that the client has what it needs for each
 * real game: a row in its table, a tile, a lettering and a card for zones, and for poker games
 * also a table and a deck of the right size. It looks only for frames and files and opens no
 * layout.
 */
#include "session/GameTypes.h"
#include "engine/draw/SpriteFrame.h"
#include "hall/World.h"
#include "hall/poker/Game.h"
#include "support/ScreenTest.h"
#include "ui/MainUtil.h"

#include <numeric>

namespace {

using GameTypesTest = ScreenTest;

bool hasLayout(const std::string& name) { return engine::files().exists("layout/" + name + ".qel"); }

// Aces and twos are numbers of cards in one deck, counted apart from the ranks lowest to King. One
// deck from 3 upwards with four aces, four twos and jokers has 4 * 11 + 4 + 4 + 2 = 54.
int cardsOf(const hall::poker::Game& game) {
    constexpr int King = 13, Suits = 4;
    const int jokers = game.hasJokers ? 2 : 0;
    return game.decks * (Suits * (King + 1 - game.lowest) + game.aces + game.twos + jokers);
}

// Without one of these a player would meet a hole in the strip of games, an empty list, or a table that doesn't open.
TEST_F(GameTypesTest, HaveAllThatAGameOfTheHallNeeds) {
    openWindow();
    engine::spriteFrames().addSheet("ui/games.plist");
    engine::spriteFrames().addSheet("ui/titles.plist");
    const hall::World world;
    for (const auto& record : world.records("games")) {
        const int type = record.at("type").to_number<int>();
        if (type < 1) continue; // a screen of the hall
        SCOPED_TRACE("game " + std::to_string(type) + ", " + std::string(record.at("name").as_string()));
        const GameType& game = gameOfType(type);
        // Type 0 marks the row that stands for "not found"; its other fields say nothing about
        // this game.
        if (game.type == 0) {
            ADD_FAILURE() << "client/session/GameTypes.cpp has no row for it";
            continue;
        }
        EXPECT_TRUE(engine::spriteFrames().find(tileOfGame(type))) << "resources/art/games/families.py draws no tile";
        EXPECT_TRUE(engine::spriteFrames().find(letteringOfGame(type))) << letteringOfGame(type);
        EXPECT_TRUE(hasLayout(std::string(game.code) + "_zone_item")) << "no card for its zones";
        EXPECT_TRUE(game.rules == 0 || hasLayout("poker_rule_" + std::to_string(game.rules))) << "no rules to read";
        if (const hall::poker::Game* rules = hall::poker::findGame(type)) {
            EXPECT_TRUE(hasLayout(std::string("poker_table_") + game.table)) << "no table";
            EXPECT_EQ(std::accumulate(game.deck.begin(), game.deck.end(), 0), cardsOf(*rules))
                << "the deck in client/session/GameTypes.cpp is not that of hall/poker/Game.h";
        }
    }
}

} // namespace
