/*
 * Marks the stencil's pixels between beginStencil and useStencil, then draws the children until
 * endStencil, so these calls must keep their order.
 */
#include "engine/draw/ClippingNode.h"

namespace engine {

ClippingNode::ClippingNode(Node* stencil) { setStencil(stencil); }

void ClippingNode::setStencil(Node* stencil) {
    if (stencil == stencil_) return;
    // The old stencil is taken out while stencil_ still holds it.
    if (stencil_) removePart(stencil_);
    stencil_ = stencil;
    if (stencil_) addPart(stencil_, 0);
}

void ClippingNode::visit(Renderer& renderer) {
    if (!isVisible()) return;
    updateDisplay();
    renderer.beginStencil(alphaThreshold_);
    if (stencil_) stencil_->visit(renderer);
    renderer.useStencil(inverted_);
    for (const Ref<Node>& child : children())
        child->visit(renderer);
    renderer.endStencil();
}

} // namespace engine
