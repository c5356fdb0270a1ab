/*
 * Sets the position of each listed child anew before every visit, so a position given to it
 * elsewhere lasts only until then.
 */
#include "engine/draw/ParallaxNode.h"

namespace engine {

void ParallaxNode::addParallaxChild(Node* child, int z, Vec2 ratio, Vec2 offset) {
    if (!child || child->parent()) return;
    layers_.push_back({child, ratio, offset});
    addChild(child, z);
}

void ParallaxNode::removeChild(Node* child, bool cleanUp) {
    std::erase_if(layers_, [child](const Layer& layer) { return layer.child == child; });
    Node::removeChild(child, cleanUp);
}

void ParallaxNode::removeAllChildren(bool cleanUp) {
    layers_.clear();
    Node::removeAllChildren(cleanUp);
}

void ParallaxNode::visit(Renderer& renderer) {
    const Vec2 own = position();
    // The own position is taken off because the child already moves with this node: at x 100,
    // ratio 0.5 and offset 10 give -40, which shows at 60.
    for (const Layer& layer : layers_)
        layer.child->setPosition(Vec2(own.x * layer.ratio.x, own.y * layer.ratio.y) - own + layer.offset);
    Node::visit(renderer);
}

} // namespace engine
