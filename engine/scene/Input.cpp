/*
 * Delivers fingers, wheel turns and keys to listeners, topmost first. touchBegan() collects the
 * listeners that claim a finger and stores them under its id; touchMoved() and finish() bring
 * later steps to that list, and to the all-touches listeners when nobody on it swallows. inOrder()
 * sorts afresh for each event, because nodes move. Callbacks may add or remove listeners during
 * delivery: the loops run over copies of shared pointers, and a removed listener is marked as
 * gone. Popups remembers recent popups and the last tap, by the director's time, and can turn a
 * new touch away.
 */
#include "engine/scene/Input.h"

#include "engine/scene/Director.h"
#include "engine/scene/Node.h"

#include <algorithm>
#include <map>
#include <set>
#include <variant>

namespace engine {

namespace {

bool isInside(const Node* node, const Node* outer) {
    while (node && node != outer)
        node = node->parent();
    return node;
}

// Knows what came when, and what the last tap hit, so that no touch hits what its player has not seen.
class Popups {
public:
    void add(Node* popup) {
        // A popup added again counts as new again; this is also where entries of nodes that have
        // gone are dropped.
        std::erase_if(popups_, [&](const Popup& old) { return !old.node || old.node.get() == popup; });
        popups_.push_back({popup, director().time()});
    }
    // A finger was lifted that had touched the node, or nothing.
    void tapEnded(const Node* node, Vec2 place) {
        const Popup* popup = popupOf(node);
        // Whether a popup was hit is kept apart from the pointer, which may become null later:
        // null with the flag set means that the popup went.
        lastTap_ = {place, director().time(), Node::lastAppearance(), popup != nullptr, popup ? popup->node : nullptr};
    }
    bool isMeantForOneThatWent(Vec2 place) const {
        const bool isThere = lastTap_.popup && lastTap_.popup->isRunning() && lastTap_.popup->isVisibleInTree();
        return lastTap_.hitPopup && !isThere && isSecondTap(place);
    }
    bool isTooNew(const Node* node, Vec2 place) const {
        const Popup* popup = popupOf(node);
        if (popup && director().time() - popup->came < SecondsToCome) return true;
        if (!isSecondTap(place)) return false;
        // An ancestor that appeared after the last tap makes the node new too, even when the node
        // itself is older.
        while (node && node->appearance() <= lastTap_.appearance)
            node = node->parent();
        return node;
    }

private:
    static constexpr double SecondsToCome = 0.2;
    static constexpr double SecondsOfDoubleTap = 0.3; // between the taps
    static constexpr float WidthOfDoubleTap = 100;

    struct Popup {
        Weak<Node> node;
        double came;
    };
    struct Tap {
        Vec2 place;
        // Director time starts at 0, so at least a second seems to have passed and the very first
        // touch is no second tap.
        double time = -1;
        std::uint64_t appearance = 0; // of the newest node that its player can have seen
        bool hitPopup = false;
        Weak<Node> popup;
    };

    // Finds the nearest popup at or above the node in the tree. The pointer is good until the next
    // add(), which may move the entries.
    const Popup* popupOf(const Node* node) const {
        for (; node && !popups_.empty(); node = node->parent())
            for (const Popup& popup : popups_)
                if (popup.node.get() == node) return &popup;
        return nullptr;
    }
    // Counted from the lifting of the last finger: lifted at 5.0, a touch at 5.2 and 60 units away
    // is a second tap, one at 5.4 is not.
    bool isSecondTap(Vec2 place) const {
        return director().time() - lastTap_.time < SecondsOfDoubleTap &&
               (place - lastTap_.place).length() < WidthOfDoubleTap;
    }

    std::vector<Popup> popups_;
    Tap lastTap_;
};

} // namespace

struct Input::State {
    struct Listener {
        Handle handle;
        // Not owned: the node's listeners have to be removed before it is destroyed.
        Node* node; // null for those with a priority
        int priority;
        std::variant<TouchListener, AllTouchesListener, WheelListener, KeyListener> calls;
        bool gone = false;

        // The order matters: a listener that is gone may have a node that no longer exists.
        bool isAwake() const { return !gone && (!node || node->isRunning()); }
    };
    using Listeners = std::vector<std::shared_ptr<Listener>>;
    struct Finger {
        Touch touch;
        Listeners claimedBy;
    };

    Listeners listeners; // in the order in which they were added
    std::map<int, Finger> fingers;
    Popups popups;
    std::set<KeyCode> takenKeys; // pressed, and kept from the listeners
    std::function<bool(KeyCode)> keyHook;
    std::shared_ptr<TextTarget> textTarget;
    Handle lastHandle = 0;
    double ignoresUntil = 0; // by the director's time

    template <class Calls>
    Handle add(Node* node, int priority, Calls calls) {
        listeners.push_back(std::make_shared<Listener>(Listener{++lastHandle, node, priority, std::move(calls)}));
        return lastHandle;
    }

    template <class Test>
    void removeIf(Test test) {
        std::erase_if(listeners, [&](const std::shared_ptr<Listener>& listener) {
            if (!test(*listener)) return false;
            // Erasing drops this list's reference alone; a finger or a running loop may have
            // another and learns of the removal from the flag.
            return listener->gone = true;
        });
    }

    // Those of one kind that can hear something now, in the order in which they are asked.
    template <class Calls>
    Listeners inOrder() const {
        // A copy, so that callbacks can change the list. Whoever walks it has to ask isAwake()
        // again, because an earlier callback may have put a later listener to sleep.
        Listeners found;
        for (const auto& listener : listeners)
            if (std::holds_alternative<Calls>(listener->calls) && listener->isAwake()) found.push_back(listener);
        // Negative priorities, then nodes, then the rest; a priority of 0 without a node thus
        // comes after the nodes.
        const auto group = [](const Listener& listener) { return listener.node ? 1 : listener.priority < 0 ? 0 : 2; };
        std::stable_sort(found.begin(), found.end(), [&](const auto& a, const auto& b) {
            if (group(*a) != group(*b)) return group(*a) < group(*b);
            return a->node ? a->node->isAbove(b->node) : a->priority < b->priority;
        });
        return found;
    }

    static bool canTouch(const Listener& listener, Vec2 point) {
        if (!listener.isAwake()) return false;
        if (!listener.node) return true;
        if (!listener.node->isVisibleInTree()) return false;
        // Clipping is asked of the ancestors alone. Whether the point is on the node itself is
        // left to the caller or the listener.
        for (const Node* node = listener.node->parent(); node; node = node->parent())
            if (node->clipsTouches(point)) return false;
        return true;
    }

    // Whether a touch there would end above the node. What stands inside it hides nothing: it scrolls along.
    bool isCovered(const Node* node, Vec2 point) const {
        for (const auto& listener : inOrder<TouchListener>()) {
            const Node* above = listener->node;
            if (!above || above->contentSize() == Size{} || !std::get<TouchListener>(listener->calls).swallows)
                continue;
            // The list runs from the top down, so from here on nothing can be above the node.
            if (!above->isAbove(node)) return false;
            if (canTouch(*listener, point) && above->covers(point) && !isInside(above, node)) return true;
        }
        return false;
    }

    void tellAll(std::function<void(const std::vector<Touch>&)> AllTouchesListener::*step, const Touch& touch) {
        for (const auto& listener : inOrder<AllTouchesListener>()) {
            if (!canTouch(*listener, touch.location)) continue;
            if (const auto& call = std::get<AllTouchesListener>(listener->calls).*step) call({touch});
        }
    }

    static void tell(const Listener& listener, std::function<void(const Touch&)> TouchListener::*step,
                     const Touch& touch) {
        if (const auto& call = std::get<TouchListener>(listener.calls).*step) call(touch);
    }

    // The finger is up, or the system took it away.
    void finish(int id, Vec2 point, std::function<void(const Touch&)> TouchListener::*step,
                std::function<void(const std::vector<Touch>&)> AllTouchesListener::*allStep) {
        const auto found = fingers.find(id);
        if (found == fingers.end()) return;
        Finger finger = std::move(found->second);
        // Out of the map before anyone is told: a callback may then start a touch with the same
        // id, and a second end finds nothing.
        fingers.erase(found);
        finger.touch.previous = finger.touch.location;
        finger.touch.location = point;
        // What the finger was on may have gone meanwhile.
        const bool isThere = !finger.claimedBy.empty() && !finger.claimedBy.back()->gone;
        // Before the listeners are told, so that whatever they open counts as newer than this tap.
        // The last in the list is taken, which is the one that ended the search if the touch was
        // swallowed.
        popups.tapEnded(isThere ? finger.claimedBy.back()->node : nullptr, point);
        bool swallowed = false;
        for (const auto& listener : finger.claimedBy) {
            swallowed |= std::get<TouchListener>(listener->calls).swallows;
            if (!listener->gone)
                tell(*listener, listener->isAwake() ? step : &TouchListener::onCancelled, finger.touch);
        }
        if (!swallowed) tellAll(allStep, finger.touch);
    }

    void tellKey(std::function<void(KeyEvent&)> KeyListener::*step, KeyCode key) {
        KeyEvent event{key};
        for (const auto& listener : inOrder<KeyListener>()) {
            if (event.stopped) return;
            if (!listener->isAwake() || (listener->node && !listener->node->isVisibleInTree())) continue;
            if (const auto& call = std::get<KeyListener>(listener->calls).*step) call(event);
        }
    }

    bool typesInto(KeyCode key) {
        // The copy keeps the target alive when its callback sets another one.
        const std::shared_ptr<TextTarget> target = textTarget;
        if (!target) return false;
        // Backspace and return count as taken even if the target has no callback for them. Other
        // keys are taken when there is an onKey, else they go on to the hook and the listeners.
        if (key == KeyCode::Backspace) {
            if (target->onDeleteBackward) target->onDeleteBackward();
        } else if (key == KeyCode::Enter || key == KeyCode::KeypadEnter) {
            if (target->onReturn) target->onReturn();
        } else if (target->onKey) {
            target->onKey(key);
        } else {
            return false;
        }
        return true;
    }
};

Input::Input()
    : state_(std::make_unique<State>()) {}
Input::~Input() = default;

Input::Handle Input::addListener(Node* node, TouchListener listener) {
    return state_->add(node, 0, std::move(listener));
}
Input::Handle Input::addListener(Node* node, AllTouchesListener listener) {
    return state_->add(node, 0, std::move(listener));
}
Input::Handle Input::addListener(Node* node, WheelListener listener) {
    return state_->add(node, 0, std::move(listener));
}
Input::Handle Input::addListener(Node* node, KeyListener listener) { return state_->add(node, 0, std::move(listener)); }
Input::Handle Input::addListener(int priority, TouchListener listener) {
    return state_->add(nullptr, priority, std::move(listener));
}
Input::Handle Input::addListener(int priority, AllTouchesListener listener) {
    return state_->add(nullptr, priority, std::move(listener));
}
Input::Handle Input::addListener(int priority, KeyListener listener) {
    return state_->add(nullptr, priority, std::move(listener));
}

void Input::removeListener(Handle handle) {
    state_->removeIf([&](const State::Listener& listener) { return listener.handle == handle; });
}

void Input::removeListeners(const Node* node) {
    state_->removeIf([&](const State::Listener& listener) { return listener.node == node; });
}

void Input::removeTouchListeners(const Node* node) {
    state_->removeIf([&](const State::Listener& listener) {
        return listener.node == node && std::holds_alternative<TouchListener>(listener.calls);
    });
}

void Input::setSwallows(Handle handle, bool swallows) {
    for (const auto& listener : state_->listeners)
        if (listener->handle == handle)
            if (auto* touch = std::get_if<TouchListener>(&listener->calls)) touch->swallows = swallows;
}

bool Input::isCovered(const Node* node, Vec2 point) const { return state_->isCovered(node, point); }
void Input::addPopup(Node* popup) { state_->popups.add(popup); }
bool Input::isTooNew(const Node* node, Vec2 point) const { return state_->popups.isTooNew(node, point); }
void Input::ignoreTouches(double seconds) { state_->ignoresUntil = director().time() + seconds; }

void Input::setKeyHook(std::function<bool(KeyCode key)> hook) { state_->keyHook = std::move(hook); }

void Input::touchBegan(int id, Vec2 point) {
    touchCancelled(id, point); // a finger whose end was never reported
    // The finger is not stored, so its moves and its end find nothing, and the last tap stays as
    // it was.
    if (director().time() < state_->ignoresUntil || state_->popups.isMeantForOneThatWent(point)) return;
    const Touch touch{id, point, point, point};
    State::Listeners claimedBy;
    bool swallowed = false;
    // During a transition nobody is asked, but the finger is stored, so its end still counts as
    // the last tap.
    if (!director().isInTransition()) {
        for (const auto& listener : state_->inOrder<TouchListener>()) {
            if (!State::canTouch(*listener, point)) continue;
            const auto& calls = std::get<TouchListener>(listener->calls);
            if (state_->popups.isTooNew(listener->node, point)) {
                // A new popup that swallows keeps the touch from what lies beneath; others are
                // passed over. The node is not null here, as isTooNew() is false without one.
                if (calls.swallows && listener->node->covers(point)) return;
                continue;
            }
            if (!calls.onBegan || !calls.onBegan(touch)) continue;
            claimedBy.push_back(listener);
            swallowed = calls.swallows;
            if (swallowed) break;
        }
        if (!swallowed) state_->tellAll(&AllTouchesListener::onBegan, touch);
    }
    state_->fingers[id] = {touch, std::move(claimedBy)};
}

void Input::touchMoved(int id, Vec2 point) {
    const auto found = state_->fingers.find(id);
    if (found == state_->fingers.end() || found->second.touch.location == point) return;
    Touch& moved = found->second.touch;
    moved.previous = moved.location;
    moved.location = point;
    // Copied, like the list below: a callback may end the finger, which would destroy both.
    const Touch touch = moved;
    bool swallowed = false;
    for (const auto& listener : State::Listeners(found->second.claimedBy)) {
        swallowed |= std::get<TouchListener>(listener->calls).swallows;
        if (listener->gone) continue;
        if (listener->isAwake()) {
            State::tell(*listener, &TouchListener::onMoved, touch);
            continue;
        }
        // Taken off the finger before it is told, so it is cancelled once and hears no more. The
        // finger is looked up again, since a callback may have removed it.
        if (const auto finger = state_->fingers.find(id); finger != state_->fingers.end())
            std::erase(finger->second.claimedBy, listener);
        State::tell(*listener, &TouchListener::onCancelled, touch);
    }
    if (!swallowed) state_->tellAll(&AllTouchesListener::onMoved, touch);
}

void Input::touchEnded(int id, Vec2 point) {
    state_->finish(id, point, &TouchListener::onEnded, &AllTouchesListener::onEnded);
}

void Input::touchCancelled(int id, Vec2 point) {
    state_->finish(id, point, &TouchListener::onCancelled, &AllTouchesListener::onCancelled);
}

void Input::wheelTurned(Vec2 point, Vec2 way) {
    for (const auto& listener : state_->inOrder<WheelListener>()) {
        // Wheel listeners have a node, as addListener() offers no priority for them. They have no
        // onBegan to judge the place, so the test is made here.
        if (!State::canTouch(*listener, point) || !listener->node->covers(point)) continue;
        if (state_->isCovered(listener->node, point)) return;
        if (std::get<WheelListener>(listener->calls).onTurned(way)) return;
    }
}

void Input::keyPressed(KeyCode key) {
    // The text target comes before the hook, which is not asked about keys that the target took.
    if (state_->typesInto(key) || (state_->keyHook && state_->keyHook(key))) {
        state_->takenKeys.insert(key);
        return;
    }
    state_->tellKey(&KeyListener::onPressed, key);
}

void Input::keyReleased(KeyCode key) {
    // Goes by what happened at the press: a release stays hidden even if the target or hook has
    // changed since.
    if (!state_->takenKeys.erase(key)) state_->tellKey(&KeyListener::onReleased, key);
}

void Input::textEntered(const std::string& utf8) {
    if (const auto target = state_->textTarget; target && target->onText) target->onText(utf8);
}

void Input::textComposing(const std::string& utf8) {
    if (const auto target = state_->textTarget; target && target->onComposing) target->onComposing(utf8);
}

void Input::setTextTarget(std::shared_ptr<TextTarget> target) { state_->textTarget = std::move(target); }
const std::shared_ptr<Input::TextTarget>& Input::textTarget() const { return state_->textTarget; }

Input& input() {
    static Input& instance = *new Input;
    return instance;
}

} // namespace engine
