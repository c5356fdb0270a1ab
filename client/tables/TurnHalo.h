// A soft golden light behind the figure of whoever is to act. It breathes, and goes with his clock.
#pragma once

#include "engine/scene/Node.h"

namespace tables {

// Around that place of `parent`, at a z below the figure's.
void lightUp(engine::Node* parent, engine::Vec2 middle, int z, engine::Node* clock);

} // namespace tables
