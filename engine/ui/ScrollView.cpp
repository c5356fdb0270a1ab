/*
 * Scrolls content by moving one inner container that holds the children which are not fixed. A
 * touch stops whatever moves and becomes a drag once it has gone far enough and takeDrag agrees;
 * the end of the drag leaves a speed, and update carries that on, or a timed journey, frame by
 * frame. The state is shared through one Scrolling object. Positions are those of the container:
 * they run from view size minus inner size up to 0, and the top of the content is at the lowest y.
 * Changes of size move the grip and the journey along with the content.
 */
#include "engine/ui/ScrollView.h"
#include "engine/draw/DrawNode.h"
#include "engine/scene/Director.h"
#include "engine/scene/Easing.h"

#include "engine/ui/Momentum.h"

#include <deque>
#include <optional>

namespace engine {

namespace {

// How it feels, in design units and seconds.
constexpr float DragBegins = 10;        // a finger that moves less still presses
constexpr float OverscrollShare = 0.5f; // beyond an edge the content follows half the way
// Holds for each axis. With Momentum's friction the longest glide is 6000 / 2.2, about 2727 units.
constexpr float FastestGlide = 6000;
constexpr float CatchingSpeed = 200; // a touch that stops faster content presses nothing
constexpr double SpeedMemory = 0.1;  // the speed is that of the finger's last moment
constexpr float WheelSeconds = 0.2f;
// Counted from the last movement; after it the bars fade out during BarFades.
constexpr float BarStays = 0.6f;
constexpr float BarFades = 0.3f;
constexpr float BarRadius = 3;
constexpr float ShortestBar = 36;

// Multiplies the way beyond the edges.
float stretch(float position, float low, float high, float share) {
    // Between the edges nothing changes. With edges -100 and 0 a position of 40 becomes 20 at a
    // share of 0.5, a share of 2 turns 20 back into 40, and a share of 0 stops at the edge.
    const float edge = std::clamp(position, low, high);
    return edge + (position - edge) * share;
}

Vec2 clamp(Vec2 point, Vec2 low, Vec2 high) {
    return {std::clamp(point.x, low.x, high.x), std::clamp(point.y, low.y, high.y)};
}

// The rounded thumb of a scroll bar.
struct Bar {
    Ref<DrawNode> node;
    // As last drawn; the segment is drawn again only when this changes, otherwise the node just
    // moves.
    float length = 0;

    // `start` and `end` are the shares of the track that the thumb covers.
    void show(bool vertical, Size view, float start, float end) {
        const float track = vertical ? view.height : view.width;
        // On a track of 400, content of 1000 gives a thumb of 160; content of 8000 would give 20
        // and gets 36.
        const float wanted = std::max(ShortestBar, (end - start) * track);
        if (wanted != length) {
            length = wanted;
            node->clear();
            // The ends stand in by the radius, so that the round caps reach exactly from 0 to the
            // length.
            const Vec2 last = vertical ? Vec2(0, length - BarRadius) : Vec2(length - BarRadius, 0);
            node->drawSegment(vertical ? Vec2(0, BarRadius) : Vec2(BarRadius, 0), last, BarRadius,
                              {0.5f, 0.47f, 0.42f, 0.75f});
        }
        // Keeps the thumb on the track when the content is overscrolled or the thumb was
        // lengthened. The inner max keeps the range valid on a track shorter than the thumb.
        const float place = std::clamp(start * track, 0.f, std::max(0.f, track - length));
        node->setPosition(vertical ? Vec2(view.width - 2 * BarRadius, place) : Vec2(place, 2 * BarRadius));
    }
};

} // namespace

// Holds what scrolls, and tells the view about it.
class ScrollView::InnerContainer : public Node {
public:
    explicit InnerContainer(ScrollView* view)
        : view(view) {}

    void onChildAdded(Node* child) override {
        if (view) view->onContentAdded(child);
    }
    void onChildRemoved(Node* child) override {
        if (view) view->onContentRemoved(child);
    }

    // What lies well outside the view is not drawn at all: a long list costs no more than a short one.
    void visit(Renderer& renderer) override {
        if (!view || !view->isClippingEnabled()) return Node::visit(renderer);
        // Node::visit is not called on this way, so visibility and display are dealt with here.
        if (!isVisible()) return;
        updateDisplay();
        // The view's area in the container's space: at y -800 a view 400 high shows 800 to 1200.
        const Rect shown(-position(), view->contentSize());
        for (const Ref<Node>& child : children()) {
            const Rect box = child->boundingBox();
            // Some content stands out of its box, and nodes without a size have theirs anywhere.
            const Rect reach(box.x - box.width, box.y - box.height, 3 * box.width, 3 * box.height);
            // The reach is the box tripled about its centre: a child 100 high is drawn until it is
            // more than 100 above or below the view.
            if (box.width == 0 || box.height == 0 || reach.intersects(shown)) child->visit(renderer);
        }
    }

    ScrollView* view; // null when the view is gone
};

struct ScrollView::Scrolling {
    Ref<InnerContainer> inner;
    Direction direction = Direction::Vertical;
    bool bounces = true;
    bool showsBars = true;
    std::function<void(ScrollView*, Event)> onScroll;

    Size view;        // as it was when the inner size was last fitted to it
    Size wantedInner; // as it was set

    // The finger. A touch that a child has claimed is followed by a listener of the view's own, so that the drag goes
    // on when that child goes away.
    struct Step {
        double time;
        Vec2 location;
    };
    std::deque<Step> trail; // in the view's space
    bool dragging = false;
    // The followed touch began on a child; the follower listener accepts touches only while this
    // is set.
    bool throughChild = false;
    Vec2 grip; // from the finger to where the content would be if it had no edges
    Input::Handle follower = 0;
    Input::Handle wheel = 0;

    // Moving without a finger: by momentum, or on a journey from one place to another.
    struct Journey {
        Vec2 from;
        Vec2 to;
        float seconds;
        float elapsed = 0;
    };
    // Goes before the speed: advance uses the speed only when there is no journey.
    std::optional<Journey> journey;
    Vec2 speed;

    Bar bars[2]; // horizontal, vertical
    // Seconds since the last movement. It starts past the fading, so the bars are hidden at first.
    float barAge = BarStays + BarFades;

    bool movesX() const { return direction == Direction::Horizontal || direction == Direction::Both; }
    bool movesY() const { return direction == Direction::Vertical || direction == Direction::Both; }
    // The inner container's position lies between these two while nothing is overscrolled.
    Vec2 lowest() const { return Vec2(view) - Vec2(inner->contentSize()); }
    Vec2 highest() const { return {}; }
    bool isBeyond() const { return inner->position() != clamp(inner->position(), lowest(), highest()); }
    // Overscrolled content counts as moving even at speed 0, because the spring still has to bring
    // it back.
    bool isMoving() const { return journey || speed != Vec2() || isBeyond(); }

    void remember(Vec2 location) {
        trail.push_back({director().time(), location});
        // The step just added is never too old, so the loop ends before the trail is empty.
        while (trail.front().time < trail.back().time - SpeedMemory)
            trail.pop_front();
    }

    Vec2 fingerSpeed() const {
        // A finger that rested for more than 0.05 s before it let go throws nothing.
        if (trail.empty() || director().time() - trail.back().time > SpeedMemory / 2) return {};
        const double time = trail.back().time - trail.front().time;
        // A single step, or several at the same time, gives no duration to divide by.
        if (time <= 0) return {};
        // The mean over the trail: 60 units in 0.1 s make 600 a second.
        const Vec2 speed = (trail.back().location - trail.front().location) / float(time);
        return clamp(Vec2(movesX() ? speed.x : 0, movesY() ? speed.y : 0), Vec2(-FastestGlide, -FastestGlide),
                     Vec2(FastestGlide, FastestGlide));
    }
};

ScrollView::ScrollView()
    : scrolling_(std::make_unique<Scrolling>()) {
    scrolling_->inner = make<InnerContainer>(this);
    // A child like the fixed ones, so that these can stand above it.
    markFixed(scrolling_->inner, true);
    Node::addChild(scrolling_->inner, 0);
    for (Bar& bar : scrolling_->bars) {
        bar.node = DrawNode::create();
        bar.node->setVisible(false);
        addPart(bar.node, 1);
    }
    setClippingEnabled(true);
    setClipping(Clipping::Scissor);
    setTouchEnabled(true);
}

ScrollView::~ScrollView() {
    // Another reference may keep the container alive longer than the view; without this its
    // callbacks would reach a view that is gone.
    scrolling_->inner->view = nullptr;
    // The listener's condition captures this view, so it must not outlive it.
    input().removeListener(scrolling_->follower);
}

// --- Settings

ScrollView::Direction ScrollView::direction() const { return scrolling_->direction; }

void ScrollView::setDirection(Direction direction) {
    if (scrolling_->direction == direction) return;
    scrolling_->direction = direction;
    requestLayout();
}

void ScrollView::setBounceEnabled(bool enabled) { scrolling_->bounces = enabled; }

void ScrollView::setScrollBarEnabled(bool enabled) { scrolling_->showsBars = enabled; }

void ScrollView::setOnScroll(std::function<void(ScrollView*, Event)> handler) {
    scrolling_->onScroll = std::move(handler);
}

void ScrollView::callEvent(Event event) {
    // Called through a copy, so a handler may replace or clear itself while it runs.
    if (const auto handler = scrolling_->onScroll) handler(this, event);
}

// --- Children

Node* ScrollView::innerContainer() const { return scrolling_->inner; }

void ScrollView::addChild(Node* child, int z) {
    // Fixed children stay with the view and do not scroll; the rest goes into the container.
    if (child && !isFixed(child))
        scrolling_->inner->addChild(child, z);
    else
        Layout::addChild(child, z);
}

void ScrollView::removeChild(Node* child, bool cleanUp) {
    if (child && child->parent() == scrolling_->inner)
        scrolling_->inner->removeChild(child, cleanUp);
    else
        Layout::removeChild(child, cleanUp);
}

void ScrollView::removeAllChildren(bool cleanUp) {
    scrolling_->inner->removeAllChildren(cleanUp);
    Layout::removeAllChildren(cleanUp);
}

const Node* ScrollView::innerNode() const { return scrolling_->inner; }

std::vector<Node*> ScrollView::placedChildren() const {
    // The layout arranges what is in the container, not the view's own children.
    const std::vector<Ref<Node>>& content = scrolling_->inner->children();
    return {content.begin(), content.end()};
}

void ScrollView::moveIntoFrame(Node* child) {
    auto* inner = as<InnerContainer>(child->parent());
    // Only a child that lies directly in the container of a living view is moved; it stops
    // scrolling from then on.
    if (!inner || !inner->view) return;
    child->moveToParent(inner->view);
}

// --- Size and position

Size ScrollView::innerSize() const { return scrolling_->inner->contentSize(); }

void ScrollView::setInnerSize(Size size) {
    scrolling_->wantedInner = size;
    fitInnerSize();
}

void ScrollView::onSizeChanged() {
    Layout::onSizeChanged();
    fitInnerSize();
}

void ScrollView::fitInnerSize() {
    Scrolling& s = *scrolling_;
    const Size view = contentSize();
    const Size before = s.inner->contentSize();
    // Never smaller than the view. This keeps lowest() at or below 0, as std::clamp needs its
    // bounds in order.
    const Size after{std::max(s.wantedInner.width, view.width), std::max(s.wantedInner.height, view.height)};
    if (view == s.view && after == before) return;

    // The upper edge of the content keeps its distance from that of the view, also under a finger or on a journey.
    const bool wasMoving = s.isMoving() || s.dragging;
    // A view that grows from 400 to 500 moves the content up by 100; content that grows from 1000
    // to 1200 moves it down by 200.
    const Vec2 shift(0, (view.height - s.view.height) - (after.height - before.height));
    // The old sizes have been read by now, for wasMoving too, and lowest() below needs both new
    // ones.
    s.view = view;
    s.inner->setContentSize(after);
    // Without this the next move of the finger would put the content back to where it was before
    // the change.
    s.grip += shift;
    if (s.journey) {
        s.journey->from += shift;
        s.journey->to = clamp(s.journey->to + shift, s.lowest(), s.highest());
    }
    const Vec2 place = s.inner->position() + shift;
    // Moving content may stay beyond an edge, since the spring or the finger takes care of it.
    // Content at rest has nothing to bring it back and is clamped.
    s.inner->setPosition(wasMoving ? place : clamp(place, s.lowest(), s.highest()));
}

Vec2 ScrollView::innerPosition() const { return scrolling_->inner->position(); }

void ScrollView::setInnerPosition(Vec2 position) {
    // Ends a glide or journey first, or the next frame would move the content away again.
    stop();
    place(clamp(position, scrolling_->lowest(), scrolling_->highest()));
}

void ScrollView::shiftContent(Vec2 way) {
    Scrolling& s = *scrolling_;
    const bool wasMoving = s.isMoving() || s.dragging;
    // Grip and journey shift by the same way, so a drag or journey goes on as if the content had
    // always been there.
    s.grip += way;
    if (s.journey) {
        s.journey->from += way;
        s.journey->to = clamp(s.journey->to + way, s.lowest(), s.highest());
    }
    const Vec2 shifted = innerPosition() + way;
    place(wasMoving ? shifted : clamp(shifted, s.lowest(), s.highest()));
}

void ScrollView::place(Vec2 innerPosition) { scrolling_->inner->setPosition(innerPosition); }

Vec2 ScrollView::positionAt(Vec2 percent) const {
    const Vec2 lowest = scrolling_->lowest();
    const Vec2 share = clamp(percent, {0, 0}, {100, 100}) / 100;
    // Vertical percents count from the top. With a view of 400 and content of 1000 the lowest y is
    // -600, and 25 percent gives -450.
    return {lowest.x * share.x, lowest.y * (1 - share.y)};
}

void ScrollView::jumpToTop() {
    // The edges depend on the inner size, so a pending layout has to be done before they are read.
    layOutIfWanted();
    setInnerPosition({innerPosition().x, scrolling_->lowest().y});
}

void ScrollView::jumpToBottom() {
    layOutIfWanted();
    setInnerPosition({innerPosition().x, 0});
}

void ScrollView::jumpToPercent(Vec2 percent) {
    layOutIfWanted();
    setInnerPosition(positionAt(percent));
}

void ScrollView::scrollToPercent(Vec2 percent, float seconds) {
    layOutIfWanted();
    scrollTo(positionAt(percent), seconds);
}

void ScrollView::scrollTo(Vec2 innerPosition, float seconds) {
    stop();
    // Also keeps a duration of 0 out of the division in advance.
    if (seconds <= 0) return setInnerPosition(innerPosition);
    // The goal is taken as given; advance clamps the position only when the journey ends.
    scrolling_->journey = {this->innerPosition(), innerPosition, seconds};
}

void ScrollView::stop() {
    // No event is sent: Ended comes only from movement that runs out in advance.
    scrolling_->journey.reset();
    scrolling_->speed = {};
}

// --- The finger

void ScrollView::onTouchInside(const Touch& touch) {
    // One touch at a time: a second finger is ignored while the first is followed.
    if (!isTouchEnabled() || !isEnabled() || followedTouch() != NoTouch) return;
    scrolling_->throughChild = true;
    followTouch(touch.id);
    onTouchBegan(touch);
}

bool ScrollView::onTouchBegan(const Touch& touch) {
    layOutIfWanted();
    // Read before stop() sets the speed to zero.
    const bool catches = scrolling_->speed.length() > CatchingSpeed;
    stop();
    scrolling_->trail.clear();
    scrolling_->remember(toNodeSpace(touch.location));
    Widget::onTouchBegan(touch);
    // Catching fast content starts the drag without waiting for DragBegins, and a touch that drags
    // is no click.
    if (catches && takeDrag(touch)) startDrag(touch);
    return true;
}

void ScrollView::startDrag(const Touch& touch) {
    Scrolling& s = *scrolling_;
    s.dragging = true;
    const Vec2 low = s.lowest();
    const Vec2 place = innerPosition();
    // Undoes the halving beyond the edges: content caught 20 beyond counts as 40, which the next
    // move halves to 20 again, so nothing jumps.
    const Vec2 free{stretch(place.x, low.x, 0, 1 / OverscrollShare), stretch(place.y, low.y, 0, 1 / OverscrollShare)};
    s.grip = free - toNodeSpace(touch.location);
}

void ScrollView::onTouchMoved(const Touch& touch) {
    Scrolling& s = *scrolling_;
    const Vec2 finger = toNodeSpace(touch.location);
    s.remember(finger);

    if (!s.dragging) {
        const Vec2 way = touch.location - touchBeganPosition();
        const float along = s.direction == Direction::Both ? way.length() : std::abs(s.movesX() ? way.x : way.y);
        const float across = s.direction == Direction::Both ? 0 : std::abs(s.movesX() ? way.y : way.x);
        // The way along the axis must be more than half of that across. In a vertical view a move
        // of 30 sideways and 12 up is no drag, as 12 is less than 15.
        const bool isMeant = s.direction != Direction::None && along > DragBegins && along > across / 2;
        if (isMeant && takeDrag(touch)) {
            // The content starts where the finger left its place, not where it first touched: nothing jumps.
            Touch start = touch;
            // The way is longer than DragBegins here, so the factor is below 1. After a first move
            // of 25 the content follows by 15.
            start.location = touchBeganPosition() + way * (DragBegins / way.length());
            startDrag(start);
        }
    }
    if (s.dragging) {
        const Vec2 free = finger + s.grip;
        const Vec2 low = s.lowest();
        // Without bouncing the share is 0, and the content stops at the edge while the finger goes
        // on.
        const float share = s.bounces ? OverscrollShare : 0;
        place({s.movesX() ? stretch(free.x, low.x, 0, share) : innerPosition().x,
               s.movesY() ? stretch(free.y, low.y, 0, share) : innerPosition().y});
        s.barAge = 0;
        callEvent(Event::Scrolling);
    }
    Widget::onTouchMoved(touch);
}

void ScrollView::onTouchEnded(const Touch& touch) {
    // The handlers still read how far the content is overscrolled.
    Widget::onTouchEnded(touch);
    // Comes last also because it clears the two flags that onClicked reads.
    endDrag();
}

void ScrollView::onTouchCancelled(const Touch& touch) {
    Widget::onTouchCancelled(touch);
    // A cancelled drag ends like any other: it may glide on, and it springs back from beyond an
    // edge.
    endDrag();
}

void ScrollView::onClicked() {
    // A touch that became a drag or began on a child does not click the view.
    if (!scrolling_->dragging && !scrolling_->throughChild) Widget::onClicked();
}

void ScrollView::endDrag() {
    Scrolling& s = *scrolling_;
    s.throughChild = false;
    // A touch that never dragged leaves no speed and sends no bounce event.
    if (!s.dragging) return;
    s.dragging = false;
    s.speed = s.fingerSpeed();

    const Vec2 place = innerPosition();
    const Vec2 low = s.lowest();
    // Below the lowest y the content's top has come away from the view's top.
    if (place.y < low.y) callEvent(Event::BounceTop);
    if (place.y > 0) callEvent(Event::BounceBottom);
    if (place.x > 0) callEvent(Event::BounceLeft);
    if (place.x < low.x) callEvent(Event::BounceRight);
}

bool ScrollView::onWheel(Vec2 way) {
    Scrolling& s = *scrolling_;
    if (followedTouch() != NoTouch) return false;
    layOutIfWanted();
    // An upright wheel also moves what only goes sideways.
    if (!s.movesY()) way = {way.x - way.y, 0};
    if (!s.movesX()) way.x = 0;
    // Counts from the goal of a running journey, so quick turns add up: heading for -300, a
    // further 40 leads to -260.
    const Vec2 from = s.journey ? s.journey->to : innerPosition();
    const Vec2 to = clamp(from + way, s.lowest(), s.highest());
    if (to != from) scrollTo(to, WheelSeconds);
    // False at an edge when nothing is under way; while a journey still runs, a turn that leads no
    // further gives true.
    return s.journey.has_value();
}

Vec2 ScrollView::glideTarget() const {
    const auto target = [](float position, float speed) { return Momentum{position, speed}.target(); };
    return {target(innerPosition().x, scrolling_->speed.x), target(innerPosition().y, scrolling_->speed.y)};
}

// --- The frame

void ScrollView::onEnter() {
    // Picks up only the touches that began on a child.
    scrolling_->follower = input().addListener(
        -1, follower([this](const Touch& touch) { return scrolling_->throughChild && touch.id == followedTouch(); }));
    scrolling_->wheel = input().addListener(this, WheelListener{.onTurned = [this](Vec2 way) { return onWheel(way); }});
    scheduleUpdate();
    Layout::onEnter();
}

void ScrollView::onExit() {
    input().removeListener(scrolling_->follower);
    input().removeListener(scrolling_->wheel);
    scrolling_->follower = scrolling_->wheel = 0;
    // The drag is dropped without endDrag, so it leaves no speed and sends no events.
    scrolling_->dragging = scrolling_->throughChild = false;
    // Stops where it is and pulls overscrolled content back to the edge, so the view is at rest
    // when it enters again.
    if (scrolling_->isMoving()) setInnerPosition(innerPosition());
    Layout::onExit();
}

void ScrollView::update(float seconds) {
    layOutIfWanted();
    // A followed finger holds back glide, spring and journey, even before it drags.
    if (followedTouch() == NoTouch && scrolling_->isMoving()) advance(seconds);
    updateBars(seconds);
}

void ScrollView::advance(float seconds) {
    Scrolling& s = *scrolling_;
    const Vec2 low = s.lowest();
    bool goesOn = false;
    if (s.journey) {
        s.journey->elapsed += seconds;
        // Capped at 1, so a long last frame still lands on the goal.
        const float time = std::min(1.f, s.journey->elapsed / s.journey->seconds);
        place(s.journey->from + (s.journey->to - s.journey->from) * ease(Ease::CubicOut, time));
        goesOn = time < 1;
        if (!goesOn) s.journey.reset();
    } else {
        Momentum x{innerPosition().x, s.speed.x};
        Momentum y{innerPosition().y, s.speed.y};
        // The operator |= evaluates both sides, so each axis advances even when the other still
        // moves.
        goesOn |= x.advance(seconds, low.x, 0, s.bounces);
        goesOn |= y.advance(seconds, low.y, 0, s.bounces);
        s.speed = {x.speed, y.speed};
        place({x.position, y.position});
    }
    s.barAge = 0;
    // Text that rests between two pixels is blurred.
    if (!goesOn) place(clamp({std::round(innerPosition().x), std::round(innerPosition().y)}, low, s.highest()));
    // The events come after all state is written: a handler that starts a new journey is not
    // overruled by this frame.
    callEvent(Event::Scrolling);
    if (!goesOn) callEvent(Event::Ended);
}

void ScrollView::updateBars(float seconds) {
    Scrolling& s = *scrolling_;
    s.barAge += seconds;
    // An age of 0.75 s is halfway through the fading and gives 0.5.
    const float fade = std::clamp(1 - (s.barAge - BarStays) / BarFades, 0.f, 1.f);
    const Size inner = innerSize();
    const Vec2 place = innerPosition();
    // A bar needs content longer than the view, which also keeps the length below from being 0.
    const bool shown[] = {s.movesX() && inner.width > s.view.width, s.movesY() && inner.height > s.view.height};
    for (int axis : {0, 1}) {
        Bar& bar = s.bars[axis];
        bar.node->setVisible(s.showsBars && shown[axis] && fade > 0);
        if (!bar.node->isVisible()) continue;
        bar.node->setOpacity(int(255 * fade));
        const float length = axis ? inner.height : inner.width;
        // At y -600 with content of 1000 and a view of 400 the thumb covers 0.6 to 1, the upper
        // end of the track.
        const float start = -(axis ? place.y : place.x) / length;
        bar.show(axis, s.view, start, start + (axis ? s.view.height : s.view.width) / length);
    }
}

void ScrollView::visit(Renderer& renderer) {
    // The container stands between the view and its content, so it takes over the view's settings
    // before each drawing.
    scrolling_->inner->setPassesColor(passesColor());
    scrolling_->inner->setPassesOpacity(passesOpacity());
    Layout::visit(renderer);
}

} // namespace engine
