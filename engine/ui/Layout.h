// Places its children one below or beside the other, or leaves them where they are. Each child takes the room of its
// content size, hidden ones too. Children outside are drawn and can be touched unless clipping is on.
#pragma once

#include "engine/ui/Widget.h"

namespace engine {

class Layout : public Widget {
public:
    enum class Kind { Absolute, Vertical, Horizontal };
    enum class Clipping { Stencil, Scissor };

    static Layout* create() { return make<Layout>(); }
    Layout();
    void setKind(Kind kind);
    Kind kind() const { return kind_; }
    void setClippingEnabled(bool enabled) { clips_ = enabled; }
    bool isClippingEnabled() const { return clips_; }
    void setClipping(Clipping clipping) { clipping_ = clipping; }
    Clipping clipping() const { return clipping_; }
    // A plain colour behind the children; an alpha of 0 takes it away.
    void setBackgroundColor(Color4 color);

    // Places the children now; otherwise it happens before the next drawing.
    virtual void layOut();
    void requestLayout() { layoutWanted_ = true; }

    // A child marked as fixed is neither an item, a page nor scrolled content: it stands in the view's own frame, is
    // found among the view's children, and no "remove all" takes it when `survives` is set. A layout's clean-up node is
    // marked so; waiting overlays are marked without `survives` and go when the view is emptied. The mark can be set
    // before or after the child is added.
    static void markFixed(Node* child, bool survives = false);
    static bool isFixed(const Node* child);

    // All but those marked as surviving.
    void removeAllChildren(bool cleanUp = true) override;
    void visit(Renderer& renderer) override;
    bool clipsTouches(Vec2 world) const override { return clips_ && !hitTest(world); }

protected:
    void onSizeChanged() override;
    void onChildAdded(Node* child) override { requestLayout(); }
    void onChildRemoved(Node* child) override { requestLayout(); }
    // What is placed, in order.
    virtual std::vector<Node*> placedChildren() const;
    void layOutIfWanted();

private:
    Kind kind_ = Kind::Absolute;
    bool layoutWanted_ = true;
    bool clips_ = false;
    Clipping clipping_ = Clipping::Stencil;
    Ref<Node> backgroundColor_;
};

} // namespace engine
