/*
 * Ties an event of a node, widget or animation to a list of actions. handleNodeEvent picks the
 * kind of listener by the event's name, and the listener later calls handleActions, which starts
 * the actions in their order. The object and the event name are stored first, because the listen
 * methods read the name and handleActions takes the sender from the object. An unknown event, or
 * an object of the wrong type for it, leaves nothing listening.
 */
#include "framework/QELEventHandler.h"

#include "engine/ui/Widget.h"
#include "framework/KeyNames.h"
#include "framework/animation/QELAnimation.h"

#include <unordered_map>

namespace qel {

namespace {

using engine::as;

// The text that an animation reports for an event.
const std::unordered_map<std::string_view, std::string_view> AnimationEvents{
    {"onAnimationStart", "Start"},
    {"onAnimationEnd", "End"},
    {"onAnimationStop", "Stop"},
};

// The touch is converted to the node's own coordinates, so the rectangle starts at zero wherever
// the node stands. For a node of 100 by 40, the local point (50, 20) is inside and (50, 60) is
// not.
bool isInside(const engine::Node* node, const engine::Touch& touch) {
    return engine::Rect({}, node->contentSize()).contains(node->toNodeSpace(touch.location));
}

} // namespace

void QELEventHandler::handleNodeEvent(engine::Object* object, const std::string& event) {
    node = object;
    eventName = event;
    if (event == "onTouch") {
        listenToTouch(as<engine::Node>(object));
    } else if (event == "onKeyPressed" || event == "onKeyReleased") {
        listenToKeys(as<engine::Node>(object));
    } else if (event == "onWidgetClick") {
        listenToClick(as<engine::Widget>(object));
    } else if (event == "onWidgetTouch" || event == "onWidgetTouchBegin" || event == "onWidgetTouchEnd") {
        listenToWidgetTouch(as<engine::Widget>(object));
    } else if (AnimationEvents.contains(event)) {
        listenToAnimation(as<QELAnimation>(object));
    }
}

void QELEventHandler::handleActions() {
    const engine::Ref<engine::Object> sender = node.get(); // one of the actions may remove it
    // An index, with the size read anew each turn, stays within bounds if an action changes the
    // list. An action with a delay only starts its timer here and does not hold up the next.
    for (std::size_t i = 0; i < actions.size(); ++i)
        actions[i]->doDelayAction(sender);
}

// What is listened to may outlive the layout: it watches the handler instead of holding it.

void QELEventHandler::listenToTouch(engine::Node* target) {
    if (!target) return;
    const engine::Weak<QELEventHandler> self = this;
    engine::TouchListener listener;
    listener.swallows = true;
    // A touch must both begin and end on the node: a finger that slides off before it lifts
    // triggers nothing. Visibility is asked only at the beginning.
    listener.onBegan = [target](const engine::Touch& touch) { return target->isVisible() && isInside(target, touch); };
    listener.onEnded = [self, target](const engine::Touch& touch) {
        if (self && isInside(target, touch)) self->handleActions();
    };
    engine::input().addListener(target, std::move(listener));
}

void QELEventHandler::listenToKeys(engine::Node* target) {
    if (!target) return;
    // `keyName` is looked up when a key comes, not when listening starts, so a name set later
    // still counts.
    const auto onKey = [self = engine::Weak<QELEventHandler>(this)](engine::KeyEvent& event) {
        if (self && getKeyCode(self->keyName) == event.key) self->handleActions();
        event.stop(); // whatever the key was: what lies below this node does not react to keys
    };
    // One function serves both events; the name decides which slot gets it, and the other stays
    // empty.
    engine::KeyListener listener;
    (eventName == "onKeyPressed" ? listener.onPressed : listener.onReleased) = onKey;
    engine::input().addListener(target, std::move(listener));
}

void QELEventHandler::listenToClick(engine::Widget* widget) {
    if (!widget) return;
    widget->setOnClick([self = engine::Weak<QELEventHandler>(this)](engine::Widget*) {
        if (self) self->handleActions();
    });
}

void QELEventHandler::listenToWidgetTouch(engine::Widget* widget) {
    if (!widget) return;
    // Plain "onWidgetTouch" leaves both flags true, so its actions run twice for a full touch, at
    // its beginning and at its end. "onWidgetTouchBegin" gives true and false, "onWidgetTouchEnd"
    // false and true.
    const bool atBegin = eventName != "onWidgetTouchEnd";
    const bool atEnd = eventName != "onWidgetTouchBegin";
    widget->setTouchEnabled(true);
    widget->setOnTouch([=, self = engine::Weak<QELEventHandler>(this)](engine::Widget*, engine::TouchPhase phase) {
        const bool isWanted =
            (atBegin && phase == engine::TouchPhase::Began) || (atEnd && phase == engine::TouchPhase::Ended);
        if (self && isWanted) self->handleActions();
    });
}

void QELEventHandler::listenToAnimation(QELAnimation* animation) {
    if (!animation) return;
    // For "onAnimationEnd", `wanted` is "End", and other reports are ignored. `at` finds its entry
    // because handleNodeEvent has checked the name, and the view stays good because it points to a
    // literal in the table.
    animation->setCallback([self = engine::Weak<QELEventHandler>(this),
                            wanted = AnimationEvents.at(eventName)](engine::Object*, const std::string& event) {
        if (self && event == wanted) self->handleActions();
    });
}

} // namespace qel
