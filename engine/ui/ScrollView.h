// Shows a part of an inner container, which the finger moves. Children go into the inner container, and are looked up
// there. The inner size is never smaller than the view. Its position y is view height minus inner height at the top and
// 0 at the bottom; dragged beyond that, the way is readable until the finger lifts. When the inner size changes, what
// stands at the top left stays where it is.
//
// The view hears of every touch inside it, also of one that a button in it takes. A drag that begins on a button
// scrolls, and ends the press.
#pragma once

#include "engine/ui/Layout.h"

namespace engine {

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

} // namespace engine
