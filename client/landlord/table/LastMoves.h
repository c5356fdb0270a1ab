// What each seat has done last, as it lies before it on the table: the cards of a play, and the words for everything
// else, such as a bid or a pass.
#pragma once

#include "engine/core/Geometry.h"
#include "landlord/table/Round.h"

#include <map>
#include <string>
#include <vector>

namespace engine {
class Node;
}

class LastMoves {
public:
    static constexpr int UnderTheCards = 840; // there an effect hides none

    // Both outlive it.
    LastMoves(engine::Node& table, const Round& round)
        : table_(table)
        , round_(round) {}

    // `frame` is a picture of the words. They take the place of what the seat has said before, and name its cards if
    // some lie there.
    void say(int seat, const std::string& frame);
    void name(int seat, const std::string& frame); // the same for a moment: what kind of play his cards are
    void silence(int seat);
    void silenceAll();

    void layDown(int seat, const Round::Play& play); // it lies there
    // It comes from his hand. Where its cards stood is known of the own one.
    void play(int seat, const Round::Play& play, const std::map<int, engine::Rect>& hand = {});
    // What a seat still held when the round was over.
    void layOpen(int seat, const Round::Play& rest, bool hasEnded = false);
    void keepLast(int seat); // he held nothing: his last play lies there, with a golden rim
    void takeAway(int seat);
    void takeAwayPlays();
    void takeAwayRests();

private:
    engine::Node& table_;
    const Round& round_;
};
