// Binds an event of a node, a widget or an animation to the actions that a layout lists for it.
//
// "onTouch", "onKeyPressed" and "onKeyReleased" are events of nodes; "onWidgetClick", "onWidgetTouch",
// "onWidgetTouchBegin" and "onWidgetTouchEnd" of widgets; "onAnimationStart", "onAnimationEnd" and "onAnimationStop" of
// animations. "onEnter" and "onExit" are raised by the layout itself. Bound to an object of another kind, a handler
// waits in vain. Its reader holds it; what it listens to only watches it.
#pragma once

#include "engine/core/Object.h"
#include "framework/QELEventAction.h"

#include <string>
#include <vector>

namespace engine {
class Node;
class Widget;
} // namespace engine

namespace qel {

class QELAnimation;

class QELEventHandler : public engine::Object {
public:
    static QELEventHandler* create() { return engine::make<QELEventHandler>(); }

    // Bound a second time, it answers both events.
    void handleNodeEvent(engine::Object* object, const std::string& event);
    void handleActions();

    std::string eventName;
    std::string keyName; // for key events: "KEY_BACK"
    engine::Weak<engine::Object> node;
    std::vector<engine::Ref<QELEventAction>> actions;

private:
    void listenToTouch(engine::Node* target);
    void listenToKeys(engine::Node* target);
    void listenToClick(engine::Widget* widget);
    void listenToWidgetTouch(engine::Widget* widget);
    void listenToAnimation(QELAnimation* animation);
};

} // namespace qel
