// Containers: a layout that places its children, and the views that scroll.
#pragma once

#include "engine/ui/Widget.h"

namespace engine {

// Places its children one below or beside the other, or leaves them where they are. Each child takes the room of its
// content size, hidden ones too. Children outside are drawn and can be touched unless clipping is on.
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

// Shows a part of an inner container, which the finger moves. Children go into the inner container, and are looked up
// there. The inner size is never smaller than the view. Its position y is view height minus inner height at the top and
// 0 at the bottom; dragged beyond that, the way is readable until the finger lifts. When the inner size changes, what
// stands at the top left stays where it is.
//
// The view hears of every touch inside it, also of one that a button in it takes. A drag that begins on a button
// scrolls, and ends the press.
class ScrollView : public Layout {
public:
    enum class Direction { None, Vertical, Horizontal, Both };
    enum class Event { Scrolling, Ended, BounceTop, BounceBottom, BounceLeft, BounceRight };

    static ScrollView* create() { return make<ScrollView>(); }
    ScrollView();
    ~ScrollView() override;

    Direction direction() const;
    virtual void setDirection(Direction direction);
    // On, unless it is switched off; so is the scroll bar.
    void setBounceEnabled(bool enabled);
    void setScrollBarEnabled(bool enabled);
    Node* innerContainer() const;
    Size innerSize() const;
    virtual void setInnerSize(Size size);
    Vec2 innerPosition() const;
    void setInnerPosition(Vec2 position);
    // Moves the content under a finger or on its way, which goes on: for content that has grown where nobody looks.
    void shiftContent(Vec2 way);
    void setOnScroll(std::function<void(ScrollView* sender, Event event)> handler);

    void jumpToTop();
    void jumpToBottom();
    void jumpToPercent(Vec2 percent); // 0 to 100, from the top left
    void scrollToPercent(Vec2 percent, float seconds);

    using Node::addChild;
    void addChild(Node* child, int z) override;
    void removeChild(Node* child, bool cleanUp = true) override;
    void removeAllChildren(bool cleanUp = true) override;
    void update(float seconds) override;
    void onEnter() override;
    void onExit() override;
    void visit(Renderer& renderer) override;

protected:
    void onSizeChanged() override;
    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    void onTouchInside(const Touch& touch) override;
    std::vector<Node*> placedChildren() const override;
    const Node* innerNode() const override;
    // A node came into the inner container, or left it.
    virtual void onContentAdded(Node* child) { requestLayout(); }
    virtual void onContentRemoved(Node* child) { requestLayout(); }
    // Where the content would glide to if nothing stopped it.
    Vec2 glideTarget() const;
    // Moves there within the seconds.
    void scrollTo(Vec2 innerPosition, float seconds);
    void onClicked() override;
    // The mouse's wheel moves the content; false when it cannot go on that way.
    virtual bool onWheel(Vec2 way);

private:
    friend class Layout;
    class InnerContainer;
    struct Scrolling;
    // A child that was just marked as fixed leaves the inner container for the view's own frame.
    static void moveIntoFrame(Node* child);
    void startDrag(const Touch& touch);
    void endDrag();
    void stop();
    void place(Vec2 innerPosition);
    void fitInnerSize();
    void advance(float seconds);
    void updateBars(float seconds);
    void callEvent(Event event);
    Vec2 positionAt(Vec2 percent) const;
    std::unique_ptr<Scrolling> scrolling_;
};

// A scroll view whose children are items, one after the other. Any node can be an item.
class ListView : public ScrollView {
public:
    enum class Gravity { Left, Right, CenterHorizontal, Top, Bottom, CenterVertical };

    static ListView* create() { return make<ListView>(); }
    ListView();
    void pushBackItem(Node* item) { addChild(item); }
    void insertItem(Node* item, std::size_t index);
    void removeItem(std::size_t index);
    void removeAllItems() { removeAllChildren(); }
    std::size_t itemCount() const { return items_.size(); }
    Node* item(std::size_t index) const { return index < items_.size() ? items_[index] : nullptr; }
    std::vector<Node*> items() const { return items_; }
    std::size_t indexOf(const Node* item) const; // itemCount() when it is none
    // Across the axis. A gravity along it leaves the items at the left, or at the top.
    void setGravity(Gravity gravity);
    // Recomputes positions and the inner size from all items, now.
    void layOut() override;

protected:
    void onContentAdded(Node* child) override;
    void onContentRemoved(Node* child) override;

private:
    std::vector<Node*> items_; // the inner container holds them
    std::size_t insertAt_ = std::size_t(-1);
    Gravity gravity_ = Gravity::CenterHorizontal;
};

// Children are pages as large as the view; a drag turns them, one at a time.
class PageView : public ListView {
public:
    static PageView* create() { return make<PageView>(); }
    PageView();
    std::size_t pageCount() const { return itemCount(); }
    std::size_t currentPage() const { return current_; }
    void scrollToPage(std::size_t index);
    void layOut() override;

protected:
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    bool onWheel(Vec2 way) override;

private:
    Vec2 positionOf(std::size_t page) const;
    void turn();
    std::size_t current_ = 0;
};

} // namespace engine
