// Runs from one colour to another along a direction: (0, -1) is from top to bottom.
#pragma once

#include "engine/draw/ColorLayer.h"

namespace engine {

class GradientLayer : public ColorLayer {
public:
    static GradientLayer* create(Color4 start = {}, Color4 end = {}, Vec2 direction = {0, -1}) {
        return make<GradientLayer>(start, end, direction);
    }
    GradientLayer(Color4 start, Color4 end, Vec2 direction);
    void setStartColor(Color3 color);
    void setEndColor(Color3 color);
    void setDirection(Vec2 direction);
    Vec2 direction() const { return direction_; }
    void draw(Renderer& renderer) override;

private:
    Color4 start_;
    Color4 end_;
    Vec2 direction_;
};

} // namespace engine
