// The keyboard focus of widgets: one for the whole program.
#include "engine/core/Loop.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Layout.h"

#include <array>
#include <vector>

namespace engine {

namespace {

struct FocusListener {
    Weak<Node> owner;
    std::function<void(Widget* lost, Widget* gained)> call;
};

struct Focus {
    Weak<Widget> widget;
    std::vector<Weak<Widget>> earlier; // who had it before, the last one at the end
    bool directional = false;
    std::vector<FocusListener> listeners;
};

Focus& focus() {
    static Focus focus;
    return focus;
}

struct FocusKey {
    KeyCode key;
    FocusDirection direction;
};
constexpr std::array FocusKeys{
    FocusKey{KeyCode::Left, FocusDirection::Left},   FocusKey{KeyCode::DpadLeft, FocusDirection::Left},
    FocusKey{KeyCode::Right, FocusDirection::Right}, FocusKey{KeyCode::DpadRight, FocusDirection::Right},
    FocusKey{KeyCode::Up, FocusDirection::Up},       FocusKey{KeyCode::DpadUp, FocusDirection::Up},
    FocusKey{KeyCode::Down, FocusDirection::Down},   FocusKey{KeyCode::DpadDown, FocusDirection::Down},
};

// Whether a finger could reach the widget. Below a popup it cannot, and neither shall the keys.
bool isOnTop(const Widget* widget) {
    return widget->isRunning() && widget->isVisibleInTree() &&
           !input().isCovered(widget, widget->toWorldSpace(Vec2(widget->contentSize()) / 2));
}

Widget* firstOnTop(Node* node) {
    auto* widget = as<Widget>(node);
    if (widget && widget->isFocusEnabled() && !as<Layout>(node) && isOnTop(widget)) return widget;
    for (const Ref<Node>& child : node->children())
        if (Widget* found = child->isVisible() ? firstOnTop(child) : nullptr) return found;
    return nullptr;
}

void moveFocus(Widget* gained) {
    Widget* lost = focus().widget.get();
    if (lost == gained) return;
    auto& earlier = focus().earlier;
    std::erase_if(earlier, [&](const Weak<Widget>& widget) { return !widget || widget.get() == lost; });
    if (lost) earlier.push_back(lost);
    focus().widget = gained;
    std::erase_if(focus().listeners, [](const FocusListener& listener) { return !listener.owner; });
    const std::vector<FocusListener> listeners = focus().listeners;
    for (const FocusListener& listener : listeners)
        if (listener.owner) listener.call(lost, gained);
}

// To the last one that had it and can be reached, else to the first that can take it.
void bringFocusBack() {
    const auto& earlier = focus().earlier;
    const auto last = std::find_if(earlier.rbegin(), earlier.rend(),
                                   [](const Weak<Widget>& widget) { return widget && isOnTop(widget.get()); });
    if (last != earlier.rend()) return moveFocus(last->get());
    if (Scene* scene = director().runningScene())
        if (Widget* first = firstOnTop(scene)) moveFocus(first);
}

void pressKey(KeyCode key) {
    const auto step =
        std::find_if(FocusKeys.begin(), FocusKeys.end(), [&](const FocusKey& row) { return row.key == key; });
    const bool presses = key == KeyCode::Enter || key == KeyCode::KeypadEnter || key == KeyCode::DpadCenter;
    if (!focus().directional || (!presses && step == FocusKeys.end())) return;

    // The first key only shows where the focus is now.
    Widget* widget = focus().widget.get();
    if (!widget || !isOnTop(widget)) return bringFocusBack();
    if (presses) return widget->click();
    Widget* next = widget->nextFocus(step->direction);
    if (next && isOnTop(next)) next->requestFocus();
}

} // namespace

bool Widget::isFocused() const { return focus().widget.get() == this; }

void Widget::requestFocus() {
    if (focusEnabled_) moveFocus(this);
}

void Widget::giveFocusBack() {
    if (!isFocused()) return;
    moveFocus(nullptr);
    // Once the whole screen has gone that the widget belongs to.
    if (focus().directional)
        post([] {
            if (!focus().widget) bringFocusBack();
        });
}

Widget* Widget::nextFocus(FocusDirection direction) { return nextFocus_ ? nextFocus_(direction) : nullptr; }

Widget* Widget::focused() { return focus().widget.get(); }

void Widget::setDirectionalNavigation(bool enabled) {
    focus().directional = enabled;
    // Screens hear of these keys all the same, after the focus has moved.
    input().setKeyHook([](KeyCode key) {
        pressKey(key);
        return false;
    });
}

void Widget::addFocusListener(Node* owner, std::function<void(Widget* lost, Widget* gained)> listener) {
    focus().listeners.push_back({owner, std::move(listener)});
}

} // namespace engine
