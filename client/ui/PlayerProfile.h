// Who another player is. All cards of players show it alike: layout/player_profile.qel.
#pragma once

#include "engine/core/Geometry.h"
#include "framework/Owner.h"
#include "session/User.h"

#include <rapidjson/document.h>

namespace qel {
class QELReader;
}

namespace ui {

// As the hall describes him to others.
User readPlayer(const rapidjson::Value& reply);
// Fills the card's part. A picture that has to be loaded belongs to `owner`.
void showPlayer(qel::QELReader* card, const User& player, qel::Owner owner, engine::Size picture = {120, 120});

} // namespace ui
