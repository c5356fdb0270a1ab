// The own player's figure at the lower left: as his level has it before a round, and as landlord or peasant once the
// roles are known. A tap on it opens his profile, unless a card of the hand lies there.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Input.h"
#include "tables/AvatarAnimate.h"

#include <optional>

class SelfSprite : public engine::Sprite {
public:
    static SelfSprite* create() { return engine::make<SelfSprite>(std::nullopt); }
    static SelfSprite* create(const Character& who) { return engine::make<SelfSprite>(who); }
    // Without a role the figure is that of the signed-in user's level.
    explicit SelfSprite(const std::optional<Character>& who);

    // Only a figure with a role takes this from the caller.
    void updateGender(bool isMale);
    bool hasRole() const { return role_.has_value(); }

private:
    void touchEnded(const engine::Touch& touch);
    std::optional<Character> role_;
};
