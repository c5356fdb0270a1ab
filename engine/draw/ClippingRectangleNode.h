// Draws its children only inside a rectangle of its own space.
#pragma once

#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

class ClippingRectangleNode : public Node {
public:
    static ClippingRectangleNode* create(Rect area = {}) { return make<ClippingRectangleNode>(area); }
    explicit ClippingRectangleNode(Rect area)
        : area_(area) {}
    void setArea(Rect area) { area_ = area; }
    void visit(Renderer& renderer) override;
    bool clipsTouches(Vec2 world) const override;

private:
    Rect area_;
};

} // namespace engine
