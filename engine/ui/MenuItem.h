// What stands in a menu: labels, pictures, and what has several looks.
#pragma once

#include "engine/draw/Label.h"

namespace engine {

class MenuItem : public Node {
public:
    using Handler = std::function<void(MenuItem* sender)>;
    static MenuItem* create(Handler handler = {}) { return make<MenuItem>(std::move(handler)); }
    explicit MenuItem(Handler handler);
    bool isEnabled() const { return enabled_; }
    virtual void setEnabled(bool enabled) { enabled_ = enabled; }
    bool isSelected() const { return selected_; }
    // The finger came onto the item, or left it.
    virtual void select() { selected_ = true; }
    virtual void unselect() { selected_ = false; }
    virtual void activate();

protected:
    // The item's looks stand in its middle, and give it their size.
    void showPart(Node* part);
    void onSizeChanged() override;

private:
    Handler handler_;
    bool enabled_ = true;
    bool selected_ = false;
};

// An item around a label; it grows a little while it is pressed.
class MenuItemLabel : public MenuItem {
public:
    static MenuItemLabel* create(Label* label, Handler handler = {}) {
        return make<MenuItemLabel>(label, std::move(handler));
    }
    MenuItemLabel(Label* label, Handler handler);
    Label* label() const { return label_; }
    void setLabel(Label* label);
    void setEnabled(bool enabled) override;
    void select() override;
    void unselect() override;

private:
    Ref<Label> label_;
};

// An item around plain text in a system font.
class MenuItemFont : public MenuItemLabel {
public:
    static constexpr float DefaultSize = 32;
    static MenuItemFont* create(const std::string& text, Handler handler = {}) {
        return make<MenuItemFont>(text, std::move(handler));
    }
    MenuItemFont(const std::string& text, Handler handler);
    void setFontName(const std::string& name);
    void setFontSize(float size);
};

// An item of up to three pictures; without one for a state the normal one stays.
class MenuItemSprite : public MenuItem {
public:
    static MenuItemSprite* create(Node* normal = nullptr, Node* selected = nullptr, Node* disabled = nullptr,
                                  Handler handler = {}) {
        return make<MenuItemSprite>(normal, selected, disabled, std::move(handler));
    }
    MenuItemSprite(Node* normal, Node* selected, Node* disabled, Handler handler);
    void setNormal(Node* node);
    void setSelectedPicture(Node* node);
    void setDisabledPicture(Node* node);
    Node* normal() const { return pictures_[0]; }
    void setEnabled(bool enabled) override;
    void select() override;
    void unselect() override;

private:
    void setPicture(int index, Node* node);
    void show();
    Ref<Node> pictures_[3];
};

// Shows one of its items and goes on to the next each time it is pressed.
class MenuItemToggle : public MenuItem {
public:
    static MenuItemToggle* create(Handler handler = {}) { return make<MenuItemToggle>(std::move(handler)); }
    explicit MenuItemToggle(Handler handler);
    void addItem(MenuItem* item);
    const std::vector<Ref<MenuItem>>& items() const { return items_; }
    std::size_t selectedIndex() const { return index_; }
    void setSelectedIndex(std::size_t index);
    void setEnabled(bool enabled) override;
    void select() override;
    void unselect() override;
    void activate() override;

private:
    std::vector<Ref<MenuItem>> items_;
    std::size_t index_ = 0;
};

} // namespace engine
