// A soft golden light behind the figure of whoever is to act. It breathes, and goes with his clock.
#pragma once

#include "engine/scene/Node.h"

namespace tables {

// Behind what `seat` shows, around that place in it.
void lightUp(engine::Node* seat, engine::Vec2 middle, engine::Node* clock);

} // namespace tables
