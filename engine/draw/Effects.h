// Nodes that change how others are drawn: clipping, progress timers, parallax.
#pragma once

#include "engine/draw/Sprite.h"

namespace engine {

// Draws its children only where its stencil has pixels (or has none, when inverted). The stencil is a node tree of its
// own. Pixels with an alpha up to the threshold do not count; at 1, the default, every drawn pixel counts.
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

// Draws its children only inside a rectangle of its own space.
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

// Shows a share of a sprite: a bar that grows from the midpoint along the change rate, or a sector around the midpoint,
// clockwise from the top unless reversed. The sprite is no child: it lends its picture, colour and flips.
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

// Moves its children by a share of its own position, each by its own ratio, beside a fixed offset.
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
