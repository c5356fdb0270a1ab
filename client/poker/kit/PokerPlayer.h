// Somebody who sits at a poker table.
//
// PokerPlayerManager holds the players of the table. Who keeps one beyond a message holds it in a Ref, or watches it
// through a Weak: a player may leave at any moment.
#pragma once

#include "engine/core/Object.h"
#include "engine/scene/Node.h"
#include "poker/kit/PokerSeat.h"
#include "session/User.h"

#include <string>

class PokerPlayerController;

// Of the fields of `User` the table fills the id, the level, the gender, the avatar and the score.
struct PokerPlayer : engine::Object, User {
    static PokerPlayer* create() { return engine::make<PokerPlayer>(); }

    int position = 0; // at the server, from 1
    PokerSeat seat = SEAT_ME;
    int extra = 0;
    std::string nickname;

    // The seat view, null until it has been created. It lives as long as the player, though it may have left the table.
    engine::Ref<engine::Node> view;
    PokerPlayerController* controller = nullptr;

    bool left = false;     // his seat is cleared when the hand is
    bool roleFlag = false; // he is shown as landlord or peasant, whose face can move
};
