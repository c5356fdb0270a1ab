// Draws its children only where its stencil has pixels (or has none, when inverted). The stencil is a node tree of its
// own. Pixels with an alpha up to the threshold do not count; at 1, the default, every drawn pixel counts.
#pragma once

#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

class ClippingNode : public Node {
public:
    static ClippingNode* create(Node* stencil = nullptr) { return make<ClippingNode>(stencil); }
    explicit ClippingNode(Node* stencil);
    Node* stencil() const { return stencil_; }
    void setStencil(Node* stencil);
    float alphaThreshold() const { return alphaThreshold_; }
    void setAlphaThreshold(float threshold) { alphaThreshold_ = threshold; }
    bool isInverted() const { return inverted_; }
    void setInverted(bool inverted) { inverted_ = inverted; }
    void visit(Renderer& renderer) override;

private:
    Ref<Node> stencil_;
    float alphaThreshold_ = 1;
    bool inverted_ = false;
};

} // namespace engine
