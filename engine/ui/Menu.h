// Menus: items that are pressed like buttons, in one touch area. A menu stands over the whole window; its items have
// positions in it.
#pragma once

#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "engine/ui/MenuItem.h"

namespace engine {

class Menu : public Layer {
public:
    static Menu* create(const std::vector<MenuItem*>& items = {}) { return make<Menu>(items); }
    explicit Menu(const std::vector<MenuItem*>& items);
    bool isEnabled() const { return enabled_; }
    void setEnabled(bool enabled) { enabled_ = enabled; }

    void onEnter() override;
    void onExit() override;
    void cleanUp() override;
    bool covers(Vec2 world) const override { return itemAt(world); }

private:
    std::vector<MenuItem*> items() const;
    MenuItem* itemAt(Vec2 world) const;
    void press(MenuItem* item);
    Input::Handle listener_ = 0;
    bool enabled_ = true;
    Weak<MenuItem> pressed_;
};

} // namespace engine
