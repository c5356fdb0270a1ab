// What a round has brought each seat. An amount comes into view where the round is told. When the table is cleared it
// goes aside, to its player's name, and stays there until the player goes on.
#pragma once

#include "engine/core/Geometry.h"

#include <string>

namespace engine {
class Label;
class Node;
} // namespace engine

class Amounts {
public:
    static constexpr const char* Amount = "amount"; // the name of each, a child of the table
    static constexpr const char* Player = "player"; // that of the label with his name, a child of the amount

    explicit Amounts(engine::Node& table)
        : table_(table) {}

    // Where it goes: the place of its outer end, which is the right one at the right side.
    struct Aside {
        engine::Vec2 end;
        bool isAtRight;
        float scale;
        float widest;
    };
    // `player` comes over it then. Without one a name is there already.
    void show(engine::Label* amount, const std::string& player, const Aside& aside);
    void makeRoom();
    void remove();
    void removeBeside(bool isAtRight); // somebody else sits down there

private:
    engine::Node& table_;
};
