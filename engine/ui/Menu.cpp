/*
 * Handles the touches for all items of a menu with one listener. The touch begins on an item,
 * presses whichever item it slides over and activates the one beneath it when it ends. The pressed
 * item is the only state between these events, and it changes in press() alone, which keeps
 * select() and unselect() paired.
 */
#include "engine/ui/Menu.h"

namespace engine {

Menu::Menu(const std::vector<MenuItem*>& items) {
    for (MenuItem* item : items)
        addChild(item);
}

// --- Touch

void Menu::onEnter() {
    // While a finger is down, the item beneath it is pressed; it may slide on to the next one.
    if (!listener_)
        listener_ =
            input().addListener(this, TouchListener{
                                          .onBegan =
                                              [this](const Touch& touch) {
                                                  // A second finger is refused while an item is
                                                  // pressed.
                                                  if (pressed_) return false;
                                                  press(itemAt(touch.location));
                                                  return bool(pressed_);
                                              },
                                          .onMoved = [this](const Touch& touch) { press(itemAt(touch.location)); },
                                          .onEnded =
                                              [this](const Touch& touch) {
                                                  // The strong reference keeps the item alive through
                                                  // press(nullptr), which clears pressed_, and through
                                                  // a handler that removes it.
                                                  const Ref<MenuItem> item = pressed_.get();
                                                  press(nullptr);
                                                  // One that was taken away under the finger says nothing more.
                                                  if (item && item->parent() == this) item->activate();
                                              },
                                          .onCancelled = [this](const Touch&) { press(nullptr); },
                                          .swallows = true,
                                      });
    Layer::onEnter();
}

void Menu::onExit() {
    // Off the stage no item stays pressed.
    press(nullptr);
    Layer::onExit();
}

void Menu::cleanUp() {
    // Clean-up ends the node's listeners.
    Layer::cleanUp();
    // With the handle at zero, the next onEnter() registers a listener again; an exit without
    // clean-up keeps the old one.
    listener_ = 0;
}

std::vector<MenuItem*> Menu::items() const {
    std::vector<MenuItem*> items;
    for (const Ref<Node>& child : children())
        if (auto* item = as<MenuItem>(child)) items.push_back(item);
    return items;
}

MenuItem* Menu::itemAt(Vec2 world) const {
    if (!enabled_) return nullptr;
    const std::vector<MenuItem*> all = items();
    // Runs from the last child to the first, so that the later of two overlapping items gets the
    // touch.
    for (auto item = all.rbegin(); item != all.rend(); ++item)
        if ((*item)->isVisible() && (*item)->isEnabled() &&
            Rect({}, (*item)->contentSize()).contains((*item)->toNodeSpace(world)) && !input().isTooNew(*item, world))
            return *item;
    return nullptr;
}

void Menu::press(MenuItem* item) {
    // Moving about within one item does not select it again.
    if (pressed_.get() == item) return;
    if (pressed_) pressed_->unselect();
    pressed_ = item;
    if (item) item->select();
}

} // namespace engine
