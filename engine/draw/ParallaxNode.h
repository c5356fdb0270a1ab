// Moves its children by a share of its own position, each by its own ratio, beside a fixed offset.
#pragma once

#include "engine/scene/Node.h"

namespace engine {

class ParallaxNode : public Node {
public:
    static ParallaxNode* create() { return make<ParallaxNode>(); }
    void addParallaxChild(Node* child, int z, Vec2 ratio, Vec2 offset);
    void removeChild(Node* child, bool cleanUp = true) override;
    void removeAllChildren(bool cleanUp = true) override;
    void visit(Renderer& renderer) override;
    struct Layer {
        Node* child;
        Vec2 ratio;
        Vec2 offset;
    };
    const std::vector<Layer>& layers() const { return layers_; }

private:
    std::vector<Layer> layers_;
};

} // namespace engine
