// Touches and keys. Everything that can be touched stands in one order: what is drawn on top is asked first. Hidden
// nodes take no touches and hear no keys; transparent ones do.
//
// A listener hears of each finger by itself; two fingers are two touches with ids of their own. onBegan claims a touch
// by returning true; a claimed touch brings its later steps to the same listener, to its end or its cancellation. With
// `swallows` nobody below sees a touch that was claimed. A node that leaves the screen loses its touches: the next step
// reaches it as a cancellation. No touch begins while one scene gives way to another.
//
// A touch counts for what its player saw. Popups take none while they come; and the second tap of a double tap reaches
// neither what has appeared since the first one, nor what lay beneath a popup that the first one sent away.
#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Object.h"
#include "engine/scene/KeyCode.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class Node;

struct Touch {
    int id = 0;
    Vec2 start; // in the window's design units
    Vec2 previous;
    Vec2 location;
};

struct TouchListener {
    std::function<bool(const Touch&)> onBegan;
    std::function<void(const Touch&)> onMoved;
    std::function<void(const Touch&)> onEnded;
    std::function<void(const Touch&)> onCancelled;
    bool swallows = false;
};

// For the few that follow several fingers: hears of every touch that nobody swallowed, without claiming it. Each step
// brings all touches that took it at the same moment.
struct AllTouchesListener {
    std::function<void(const std::vector<Touch>&)> onBegan;
    std::function<void(const std::vector<Touch>&)> onMoved;
    std::function<void(const std::vector<Touch>&)> onEnded;
    std::function<void(const std::vector<Touch>&)> onCancelled;
};

// For what scrolls under the mouse. `way` is how far the content is to move, in design units; false leaves the wheel to
// who stands below. The wheel reaches what a touch at the same place would reach.
struct WheelListener {
    std::function<bool(Vec2 way)> onTurned;
};

struct KeyEvent {
    KeyCode key = KeyCode::None;
    bool stopped = false;
    // Listeners below hear nothing of this key.
    void stop() { stopped = true; }
};

struct KeyListener {
    std::function<void(KeyEvent&)> onPressed;
    std::function<void(KeyEvent&)> onReleased;
};

class Input {
public:
    using Handle = std::uint64_t;

    // The listener belongs to `node`: it sleeps while the node is off screen and ends with its clean-up.
    Handle addListener(Node* node, TouchListener listener);
    Handle addListener(Node* node, AllTouchesListener listener);
    Handle addListener(Node* node, WheelListener listener);
    Handle addListener(Node* node, KeyListener listener);
    // Asked before the listeners of nodes when `priority` is negative, after them when it is positive.
    Handle addListener(int priority, TouchListener listener);
    Handle addListener(int priority, AllTouchesListener listener);
    Handle addListener(int priority, KeyListener listener);
    void removeListener(Handle handle);
    void removeListeners(const Node* node);
    // Leaves it the wheel, the keys, and what follows several fingers.
    void removeTouchListeners(const Node* node);
    void setSwallows(Handle handle, bool swallows);
    // Whether a touch at that point of the window would end above the node, as it does under a popup.
    bool isCovered(const Node* node, Vec2 point) const;
    // The node has just been put over others, which it hides from touches where it takes them itself.
    void addPopup(Node* popup);
    // Whether a touch there cannot mean the node yet. For nodes that take no touches by themselves.
    bool isTooNew(const Node* node, Vec2 point) const;
    // No touch that begins within so many seconds counts: the screen has changed by itself.
    void ignoreTouches(double seconds);
    // Sees each key press before all listeners, which hear neither the press nor the release of a key that it returns
    // true for. The keyboard focus of widgets works this way.
    void setKeyHook(std::function<bool(KeyCode key)> hook);

    // What the platform reports, and what tests do instead of a finger. Points in design units; delivered at once.
    void touchBegan(int id, Vec2 point);
    void touchMoved(int id, Vec2 point);
    void touchEnded(int id, Vec2 point);
    void touchCancelled(int id, Vec2 point);
    void wheelTurned(Vec2 point, Vec2 way);
    void keyPressed(KeyCode key);
    void keyReleased(KeyCode key);
    // Text typed, by an input method too: the edit box that is being edited takes it.
    void textEntered(const std::string& utf8);
    // A composition of the input method that is not confirmed yet.
    void textComposing(const std::string& utf8);

    // Who takes the text that is typed; null ends it. The platform shows its keyboard meanwhile. The backspace and
    // return keys go to the target as well, and so do all others when it has an onKey; nobody else hears of them.
    struct TextTarget {
        std::function<void(const std::string& utf8)> onText;
        std::function<void(const std::string& utf8)> onComposing;
        std::function<void()> onDeleteBackward;
        std::function<void()> onReturn;
        std::function<void(KeyCode)> onKey; // arrows, the back key, ...
        Rect area;                          // in design units, so that the platform can put its candidates beside it
    };
    void setTextTarget(std::shared_ptr<TextTarget> target);
    const std::shared_ptr<TextTarget>& textTarget() const;

private:
    friend Input& input();
    Input();
    ~Input();
    struct State;
    std::unique_ptr<State> state_;
};

Input& input();

} // namespace engine
