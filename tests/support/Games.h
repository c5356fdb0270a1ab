// Every card game that the hall can play, so that no broad test leaves out a new one.
#pragma once

#include "hall/landlord/Table.h"
#include "hall/poker/Game.h"

#include <vector>

inline std::vector<int> cardGames() {
    std::vector<int> games = hall::poker::gameTypes();
    games.insert(games.begin(), {hall::landlord::NormalGame, hall::landlord::WildcardGame});
    return games;
}

inline int seatsOf(int game) {
    const hall::poker::Game* ofPoker = hall::poker::findGame(game);
    return ofPoker ? ofPoker->seats : hall::landlord::Seats;
}
