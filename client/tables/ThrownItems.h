// How emotes, thrown things and red packets look over a table. Each takes itself away.
//
// The pictures and animations are those of MainUtil::playFrameAnimation, by the message's code.
#pragma once

#include "engine/core/Geometry.h"
#include "tables/TableGame.h"

#include <optional>

namespace engine {
class Node;
}

namespace tables {

// An animation for the whole table, in place of the one that is playing on that stage.
void showAnimation(engine::Node* stage, engine::Vec2 place, int code);

struct Way {
    engine::Vec2 from;
    std::optional<engine::Vec2> to; // nothing: the other player has left, or it is for everybody
    bool isForMe = false;           // a red packet that the player may open
};
// An emote stays with its sender; a thing flies to the other player, a red packet to its taker.
void showItem(engine::Node* layer, const TableMessage& message, const Way& way);
// At the end of a round the faces themselves tell how they feel.
void removeEmotes(engine::Node* layer);

} // namespace tables
