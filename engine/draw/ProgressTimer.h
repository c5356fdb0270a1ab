// Shows a share of a sprite: a bar that grows from the midpoint along the change rate, or a sector around the midpoint,
// clockwise from the top unless reversed. The sprite is no child: it lends its picture, colour and flips.
#pragma once

#include "engine/draw/Sprite.h"

namespace engine {

class ProgressTimer : public Node {
public:
    enum class Kind { Radial, Bar };
    static ProgressTimer* create(Sprite* sprite = nullptr) { return make<ProgressTimer>(sprite); }
    explicit ProgressTimer(Sprite* sprite);
    Sprite* sprite() const { return sprite_; }
    void setSprite(Sprite* sprite);
    Kind kind() const { return kind_; }
    void setKind(Kind kind) { kind_ = kind; }
    float percentage() const { return percentage_; }
    void setPercentage(float percentage); // 0 to 100
    void setReversed(bool reversed) { reversed_ = reversed; }
    Vec2 midpoint() const { return midpoint_; }
    void setMidpoint(Vec2 midpoint) { midpoint_ = midpoint; }
    Vec2 barChangeRate() const { return barChangeRate_; }
    void setBarChangeRate(Vec2 rate) { barChangeRate_ = rate; }
    void draw(Renderer& renderer) override;

private:
    Ref<Sprite> sprite_;
    Kind kind_ = Kind::Radial;
    float percentage_ = 0;
    bool reversed_ = false;
    Vec2 midpoint_{0.5f, 0.5f};
    Vec2 barChangeRate_{1, 1};
};

} // namespace engine
