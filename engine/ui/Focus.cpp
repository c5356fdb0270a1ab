// The keyboard focus of widgets: one for the whole program.
#include "engine/ui/Widget.h"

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

void pressKey(KeyCode key) {
    Widget* widget = focus().widget.get();
    if (!focus().directional || !widget) return;
    if (key == KeyCode::Enter || key == KeyCode::KeypadEnter || key == KeyCode::DpadCenter) return widget->click();
    for (const FocusKey& focusKey : FocusKeys)
        if (focusKey.key == key)
            if (Widget* next = widget->nextFocus(focusKey.direction)) next->requestFocus();
}

void moveFocus(Widget* gained) {
    Widget* lost = focus().widget.get();
    if (lost == gained) return;
    focus().widget = gained;
    std::erase_if(focus().listeners, [](const FocusListener& listener) { return !listener.owner; });
    const std::vector<FocusListener> listeners = focus().listeners;
    for (const FocusListener& listener : listeners)
        if (listener.owner) listener.call(lost, gained);
}

} // namespace

void Widget::setFocused(bool focused) {
    if (focused)
        moveFocus(this);
    else if (isFocused())
        moveFocus(nullptr);
}

bool Widget::isFocused() const { return focus().widget.get() == this; }

void Widget::requestFocus() {
    if (focusEnabled_) moveFocus(this);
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

bool Widget::isDirectionalNavigation() { return focus().directional; }

void Widget::addFocusListener(Node* owner, std::function<void(Widget* lost, Widget* gained)> listener) {
    focus().listeners.push_back({owner, std::move(listener)});
}

} // namespace engine
