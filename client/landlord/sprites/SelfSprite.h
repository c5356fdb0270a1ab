// The own player's figure at the lower left: as his level has it before a round, and as landlord or peasant once the
// roles are known. A tap on it opens his profile, unless a card of the hand lies there.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Input.h"

#include <optional>

class SelfSprite : public engine::Sprite {
public:
    static SelfSprite* create() { return engine::make<SelfSprite>(std::nullopt); }
    static SelfSprite* create(bool isMale, bool isLandlord) {
        SelfSprite* figure = engine::make<SelfSprite>(isLandlord);
        figure->updateGender(isMale);
        return figure;
    }
    // Without a role the figure is that of the signed-in user's level.
    explicit SelfSprite(std::optional<bool> isLandlord);

    // Only a figure with a role takes this from the caller.
    void updateGender(bool isMale);

private:
    void touchEnded(const engine::Touch& touch);
    const std::optional<bool> isLandlord_;
};
