/*
 * Stacks children in a column or a row, and can paint a background colour and clip what it draws.
 * Changes only request a new layout; visit carries it out just before drawing, so many changes
 * cost one pass. Children marked as fixed are left out of the placing, and the mark is a component
 * on the child itself, so it needs no list here.
 */
#include "engine/ui/Layout.h"

#include "engine/ui/ScrollView.h"

#include "engine/draw/ColorLayer.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Component.h"

namespace engine {

namespace {

constexpr int ColorZ = -3;

// What markFixed leaves on a child.
class FixedMark : public Component {
public:
    static constexpr auto Name = "fixed in its view";
    FixedMark() { setName(Name); }
    bool survives = false;
};

FixedMark* fixedMark(const Node* child) { return as<FixedMark>(child->component(FixedMark::Name)); }

} // namespace

Layout::Layout() { setAnchorPoint({0, 0}); }

// --- Fixed children

void Layout::markFixed(Node* child, bool survives) {
    // A child carries one mark at most; marking it again only changes whether it survives.
    FixedMark* mark = fixedMark(child);
    if (!mark) child->addComponent(mark = make<FixedMark>());
    mark->survives = survives;
    if (auto* layout = as<Layout>(child->parent())) layout->requestLayout();
    ScrollView::moveIntoFrame(child);
}

bool Layout::isFixed(const Node* child) { return fixedMark(child) != nullptr; }

void Layout::removeAllChildren(bool cleanUp) {
    // Works on a copy that holds references, since removing changes the list. The parent is
    // checked again because removing one child may already have moved another away.
    const std::vector<Ref<Node>> all = children();
    for (const Ref<Node>& child : all) {
        const FixedMark* mark = fixedMark(child);
        if (!(mark && mark->survives) && child->parent() == this) removeChild(child, cleanUp);
    }
}

// --- Placing

void Layout::setKind(Kind kind) {
    if (kind_ == kind) return;
    kind_ = kind;
    requestLayout();
}

std::vector<Node*> Layout::placedChildren() const {
    std::vector<Node*> placed;
    for (const Ref<Node>& child : children())
        if (!isFixed(child)) placed.push_back(child);
    return placed;
}

void Layout::layOut() {
    layoutWanted_ = false;
    if (kind_ == Kind::Absolute) return;
    Vec2 corner;
    for (Node* child : placedChildren()) {
        const Size size = child->contentSize();
        const float top = child->parent()->contentSize().height;
        const Vec2 anchor{child->anchorPoint().x * size.width, child->anchorPoint().y * size.height};
        // The corner counts down from the top left while y grows upwards, and the anchor offset
        // turns a lower left corner into a position. In a parent 300 high, two children 100 high
        // with their anchors in the middle land at y 250 and 150.
        child->setPosition(Vec2(corner.x, top - corner.y - size.height) + anchor);
        if (kind_ == Kind::Vertical)
            corner.y += size.height;
        else
            corner.x += size.width;
    }
}

void Layout::layOutIfWanted() {
    if (layoutWanted_) layOut();
}

void Layout::onSizeChanged() {
    requestLayout();
    if (backgroundColor_) backgroundColor_->setContentSize(contentSize());
}

// --- Background

void Layout::setBackgroundColor(Color4 color) {
    removePart(backgroundColor_);
    backgroundColor_ = nullptr;
    // A fully transparent colour leaves no layer at all.
    if (color.a == 0) return;
    backgroundColor_ = ColorLayer::create(color, contentSize());
    addPart(backgroundColor_, ColorZ);
}

// --- Drawing

void Layout::visit(Renderer& renderer) {
    if (!isVisible()) return;
    layOutIfWanted();
    if (!clips_) return Widget::visit(renderer);

    updateDisplay();
    // A scissor cuts along an upright rectangle of the screen. The stencil instead takes the shape
    // of the rectangle drawn below, which follows the layout's transform, so a rotated layout
    // clips along its own edges.
    if (clipping_ == Clipping::Scissor) {
        renderer.pushClip(worldTransform().apply(Rect({}, contentSize())));
        Widget::visit(renderer);
        renderer.popClip();
    } else {
        renderer.beginStencil(1);
        renderer.rectangle(worldTransform(), Rect({}, contentSize()), {});
        renderer.useStencil(false);
        Widget::visit(renderer);
        renderer.endStencil();
    }
}

} // namespace engine
