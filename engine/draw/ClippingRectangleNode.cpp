#include "engine/draw/ClippingRectangleNode.h"

namespace engine {

void ClippingRectangleNode::visit(Renderer& renderer) {
    if (!isVisible()) return;
    updateDisplay();
    const Affine& world = worldTransform();
    // The chip clips along its own axes only; a turned rectangle is a stencil.
    const bool upright = world.b == 0 && world.c == 0;
    if (upright) {
        renderer.pushClip(world.apply(area_));
        Node::visit(renderer);
        renderer.popClip();
        return;
    }
    renderer.beginStencil(1);
    renderer.rectangle(world, area_, {});
    renderer.useStencil(false);
    Node::visit(renderer);
    renderer.endStencil();
}

bool ClippingRectangleNode::clipsTouches(Vec2 world) const { return !area_.contains(toNodeSpace(world)); }

} // namespace engine
