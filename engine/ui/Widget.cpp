/*
 * Turns the touches of the input into highlights, touch phases and clicks. listen() registers one
 * listener for the widget; claim() decides whether a new touch belongs to it and notes the finger
 * in followedTouch_, and the later steps are passed on for that finger alone. drags() is shared by
 * all widgets and tells who moves with a finger; another widget that follows it ends in
 * "cancelled". An override of the end or cancel step has to call the one here, which frees
 * followedTouch_: while that is set, no other finger can begin a touch.
 */
#include "engine/ui/Widget.h"

#include <map>

namespace engine {

namespace {

// Who moves with which finger. An entry stays until the next touch of that finger: those who hear of its end later
// still have to know.
std::map<int, Weak<Widget>>& drags() {
    static std::map<int, Weak<Widget>> drags;
    return drags;
}

// A node flattened by a scale of 0 shows nothing that could be touched.
bool isFlat(const Affine& transform) { return transform.a * transform.d == transform.b * transform.c; }

} // namespace

Widget::Widget() { setAnchorPoint({0.5f, 0.5f}); }

Widget::~Widget() {
    // The listener calls back through a plain pointer to this widget, so it must not outlive it.
    if (listener_) input().removeListener(listener_);
}

// --- Touch

void Widget::setTouchEnabled(bool enabled) {
    if (touchEnabled_ == enabled) return;
    touchEnabled_ = enabled;
    // Outside the running scene nothing is registered yet; onEnter() does it later. Switching
    // touch off leaves the listener in place, and claim() turns new touches away.
    if (enabled && isRunning()) listen();
}

void Widget::setSwallowsTouches(bool swallows) {
    if (swallowsTouches_ == swallows) return;
    swallowsTouches_ = swallows;
    if (listener_) input().setSwallows(listener_, swallows);
}

void Widget::listen() {
    if (listener_) return;
    // The finger is looked up at every event, so one listener serves one touch after another.
    TouchListener listener = follower([this](const Touch& touch) { return touch.id == followedTouch_; });
    listener.onBegan = [this](const Touch& touch) { return claim(touch); };
    listener.swallows = swallowsTouches_;
    listener_ = input().addListener(this, std::move(listener));
}

TouchListener Widget::follower(std::function<bool(const Touch&)> follows) {
    const auto tell = [&](void (Widget::*heard)(const Touch&)) {
        // The inner function takes copies, because follows and heard are gone when it is called.
        // The call through the member pointer is virtual and reaches the overrides of derived
        // widgets.
        return [this, follows, heard](const Touch& touch) {
            if (follows(touch)) (this->*heard)(touch);
        };
    };
    return {.onBegan = [](const Touch&) { return true; },
            .onMoved = tell(&Widget::onTouchMoved),
            .onEnded = tell(&Widget::onTouchEnded),
            .onCancelled = tell(&Widget::onTouchCancelled)};
}

bool Widget::claim(const Touch& touch) {
    if (!touchEnabled_ || !enabled_ || !hitTest(touch.location)) return false;
    // A second finger on the same widget changes nothing, and does not reach what lies below either.
    if (followedTouch_ != NoTouch) return true;

    // An old drag of this finger is forgotten by the first who hears of the new touch.
    const auto drag = drags().find(touch.id);
    // An entry goes when its widget is gone or no longer follows this finger. If an inner widget
    // has claimed the same new touch just before and taken the drag, it does follow the finger,
    // and its entry must stay.
    if (drag != drags().end() && (!drag->second || drag->second->followedTouch_ != touch.id)) drags().erase(drag);
    // Set before onTouchBegan(), so that code called from there already finds the finger, and
    // taken back when the touch is refused.
    followedTouch_ = touch.id;
    if (!onTouchBegan(touch)) {
        followedTouch_ = NoTouch;
        return false;
    }
    // A swallowed touch does not reach the widgets around this one, so they are told here, from
    // the nearest outwards.
    if (swallowsTouches_)
        for (Node* node = parent(); node; node = node->parent())
            if (auto* widget = as<Widget>(node)) widget->onTouchInside(touch);
    return true;
}

bool Widget::hitTest(Vec2 world) const {
    const Affine transform = nodeToWorld();
    // The flat case has to be tested first, since such a transform has no inverse. The point is
    // moved into the widget's own space, so rotation and scale need no further care.
    return !isFlat(transform) && Rect({}, contentSize()).contains(transform.inverse().apply(world));
}

bool Widget::holds(const Touch& touch) const {
    // hitTest() knows the widget's own area only. A row scrolled half out of its list is not held
    // by a finger on the hidden half.
    for (const Node* node = parent(); node; node = node->parent())
        if (node->clipsTouches(touch.location)) return false;
    return isVisibleInTree() && hitTest(touch.location);
}

bool Widget::onTouchBegan(const Touch& touch) {
    touchBegan_ = touch.location;
    setHighlighted(true);
    callTouchHandler(TouchPhase::Began);
    return true;
}

void Widget::onTouchMoved(const Touch& touch) {
    // The highlight goes when the finger leaves and comes back when it returns, unless another
    // widget has taken the drag.
    setHighlighted(!isDragTakenElsewhere(touch) && holds(touch));
    callTouchHandler(TouchPhase::Moved);
}

void Widget::onTouchEnded(const Touch& touch) {
    // A widget that was disabled or hidden during the press ends in "cancelled" too, and there is
    // no click.
    if (!enabled_ || !touchEnabled_ || isDragTakenElsewhere(touch) || !holds(touch)) return onTouchCancelled(touch);
    touchEnded_ = touch.location;
    // Cleared before the handlers run, so that they find the widget free for the next touch.
    followedTouch_ = NoTouch;
    setHighlighted(false);
    callTouchHandler(TouchPhase::Ended);
    onClicked();
}

void Widget::onTouchCancelled(const Touch& touch) {
    touchEnded_ = touch.location;
    followedTouch_ = NoTouch;
    setHighlighted(false);
    callTouchHandler(TouchPhase::Cancelled);
}

bool Widget::takeDrag(const Touch& touch) {
    // The first to take the drag keeps it. Asking again from the same widget succeeds.
    if (isDragTakenElsewhere(touch)) return false;
    drags()[touch.id] = this;
    return true;
}

bool Widget::isDragTakenElsewhere(const Touch& touch) const {
    const auto drag = drags().find(touch.id);
    // An entry whose widget is gone counts as nobody's.
    return drag != drags().end() && drag->second && drag->second.get() != this;
}

void Widget::callTouchHandler(TouchPhase phase) {
    // A handler may replace itself.
    if (const TouchHandler handler = onTouch_) handler(this, phase);
}

void Widget::onClicked() {
    if (const ClickHandler handler = onClick_) handler(this);
}

void Widget::click() {
    if (!enabled_ || !touchEnabled_ || !isVisibleInTree()) return;
    // Both positions are set to the middle, so handlers that ask for them get a point inside. The
    // highlight and followedTouch_ stay untouched.
    touchBegan_ = touchEnded_ = toWorldSpace(Vec2(contentSize()) / 2);
    callTouchHandler(TouchPhase::Began);
    callTouchHandler(TouchPhase::Ended);
    onClicked();
}

// --- Looks

void Widget::setEnabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    updateLook();
}

void Widget::setHighlighted(bool highlighted) {
    if (highlighted_ == highlighted) return;
    highlighted_ = highlighted;
    updateLook();
}

Widget::Look Widget::look() const {
    // Disabled wins over pressed; the highlight is kept and shows again once the widget is
    // enabled.
    if (!enabled_) return Look::Disabled;
    return highlighted_ ? Look::Pressed : Look::Normal;
}

void Widget::updateLook() { showLook(look()); }

void Widget::setSizeFollowsContent(bool follows) {
    if (sizeFollowsContent_ == follows) return;
    sizeFollowsContent_ = follows;
    followContent();
}

void Widget::followContent() {
    const Size size = naturalSize();
    // A size of 0 x 0 means that there is no picture or text yet, and the present size stays.
    if (sizeFollowsContent_ && size != Size{}) setContentSize(size);
}

// --- On and off the screen

void Widget::onEnter() {
    if (touchEnabled_) listen();
    Node::onEnter();
}

void Widget::onExit() {
    // A touch under way is dropped without a "cancelled" call: once the finger is forgotten, its
    // later steps no longer pass the listener's test.
    followedTouch_ = NoTouch;
    setHighlighted(false);
    giveFocusBack();
    Node::onExit();
}

void Widget::cleanUp() {
    // Clean-up ends the node's listeners; the widget asks for a new one when it enters again.
    Node::cleanUp();
    // With the old handle left in place, listen() would return early and the widget would stay
    // deaf after entering again.
    listener_ = 0;
}

} // namespace engine
