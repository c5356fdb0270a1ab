// What a round can earn the player besides coins: a medal for a row of wins, or for the best multiple of his life. Each
// user of the phone has records of his own.
#pragma once

#include "engine/core/Geometry.h"

namespace engine {
class Sprite;
}

namespace tables {

struct Medal {
    enum Kind { None, WinStreak, BestMultiple }; // a fourth win in a row is only on its way to the fifth

    Kind kind = None;
    int number = 0; // of wins, or the multiple

    explicit operator bool() const { return kind != None; }
    // With turning rays. The phone trembles, where the player allows it.
    engine::Sprite* create(engine::Vec2 place) const;
};

// The names under which a family of tables keeps its records.
struct Records {
    const char* wins;
    const char* multiple;

    // Counts a round that the user has played, and tells what it has earned him.
    Medal count(bool hasWon, int multiple) const;
};

} // namespace tables
