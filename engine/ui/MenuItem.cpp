/*
 * Implements the items of a menu: a base that holds the handler and the states, and variants that
 * show a label, pictures or other items. Their looks are parts centred in the item, and showPart()
 * gives the item the size of the one shown. The variants call the base for each change of state
 * and then bring their parts into line.
 */
#include "engine/ui/MenuItem.h"

namespace engine {

namespace {

constexpr float PressedScale = 1.2f;
constexpr int DisabledOpacity = 110;

} // namespace

// --- The plain item

MenuItem::MenuItem(Handler handler)
    : handler_(std::move(handler)) {
    setAnchorPoint({0.5f, 0.5f});
}

void MenuItem::activate() {
    if (!enabled_) return;
    // Calls a copy, since the handler may take this item, and handler_ with it, away while it
    // runs.
    if (const Handler handler = handler_) handler(this);
}

// A part that already has a parent is not added again; then only the size is taken over.
void MenuItem::showPart(Node* part) {
    if (!part->parent()) {
        part->setAnchorPoint({0.5f, 0.5f});
        addPart(part, -1);
    }
    setContentSize(part->contentSize());
    // Centres a new part even when it has the same size as the one before.
    MenuItem::onSizeChanged();
}

void MenuItem::onSizeChanged() {
    for (const Ref<Node>& part : parts())
        part->setPosition(Vec2(contentSize()) / 2);
}

// --- Around a label

MenuItemLabel::MenuItemLabel(Label* label, Handler handler)
    : MenuItem(std::move(handler)) {
    setLabel(label);
}

void MenuItemLabel::setLabel(Label* label) {
    if (label_ == label) return;
    // The old label must go before label_ is overwritten, as nothing else here remembers it.
    removePart(label_);
    label_ = label;
    if (label_) showPart(label_);
}

void MenuItemLabel::setEnabled(bool enabled) {
    MenuItem::setEnabled(enabled);
    if (label_) label_->setOpacity(enabled ? 255 : DisabledOpacity);
}

void MenuItemLabel::select() {
    MenuItem::select();
    if (label_) label_->setScale(PressedScale);
}

void MenuItemLabel::unselect() {
    MenuItem::unselect();
    if (label_) label_->setScale(1);
}

MenuItemFont::MenuItemFont(const std::string& text, Handler handler)
    : MenuItemLabel(Label::create(text, {}, DefaultSize), std::move(handler)) {}

void MenuItemFont::setFontName(const std::string& name) {
    label()->setFontName(name);
    // Another font changes the size of the label, and the item has to take it over.
    showPart(label());
}

void MenuItemFont::setFontSize(float size) {
    label()->setFontSize(size);
    showPart(label());
}

// --- Pictures

MenuItemSprite::MenuItemSprite(Node* normal, Node* selected, Node* disabled, Handler handler)
    : MenuItem(std::move(handler)) {
    setNormal(normal);
    setSelectedPicture(selected);
    setDisabledPicture(disabled);
}

void MenuItemSprite::setNormal(Node* node) {
    setPicture(0, node);
    // Only the normal picture sets the size of the item; the other two are centred in it. Passing
    // the same node again still refreshes the size.
    if (node) showPart(node);
}

void MenuItemSprite::setSelectedPicture(Node* node) { setPicture(1, node); }

void MenuItemSprite::setDisabledPicture(Node* node) { setPicture(2, node); }

void MenuItemSprite::setPicture(int index, Node* node) {
    if (pictures_[index] == node) return;
    removePart(pictures_[index]);
    pictures_[index] = node;
    if (node) {
        node->setAnchorPoint({0.5f, 0.5f});
        addPart(node, -1);
        onSizeChanged();
    }
    show();
}

void MenuItemSprite::setEnabled(bool enabled) {
    MenuItem::setEnabled(enabled);
    show();
}

void MenuItemSprite::select() {
    MenuItem::select();
    show();
}

void MenuItemSprite::unselect() {
    MenuItem::unselect();
    show();
}

void MenuItemSprite::show() {
    // Disabled goes before selected. An item that is disabled but has no picture for it falls back
    // to the normal one, even while it is selected.
    const int wanted = !isEnabled() ? 2 : isSelected() ? 1 : 0;
    const int shown = pictures_[wanted] ? wanted : 0;
    for (int i = 0; i < 3; ++i)
        if (pictures_[i]) pictures_[i]->setVisible(i == shown);
}

// --- One of several

MenuItemToggle::MenuItemToggle(Handler handler)
    : MenuItem(std::move(handler)) {}

void MenuItemToggle::addItem(MenuItem* item) {
    items_.push_back(item);
    addPart(item, -1);
    // Choosing the current index again hides the newcomer, or, for the first item, shows it and
    // takes its size.
    setSelectedIndex(index_);
}

void MenuItemToggle::setSelectedIndex(std::size_t index) {
    // An index out of range changes nothing.
    if (index >= items_.size()) return;
    index_ = index;
    for (std::size_t i = 0; i < items_.size(); ++i)
        items_[i]->setVisible(i == index_);
    showPart(items_[index_]);
}

void MenuItemToggle::setEnabled(bool enabled) {
    MenuItem::setEnabled(enabled);
    for (const Ref<MenuItem>& item : items_)
        item->setEnabled(enabled);
}

void MenuItemToggle::select() {
    MenuItem::select();
    // The press is passed on so that the shown item displays its own pressed look.
    if (!items_.empty()) items_[index_]->select();
}

void MenuItemToggle::unselect() {
    MenuItem::unselect();
    if (!items_.empty()) items_[index_]->unselect();
}

void MenuItemToggle::activate() {
    // The check in the base would come too late, after the step to the next item.
    if (!isEnabled()) return;
    // Goes on before the handler runs, which thus sees the new index; with three items, 2 is
    // followed by 0. The handler of the inner item is not called.
    if (!items_.empty()) setSelectedIndex((index_ + 1) % items_.size());
    MenuItem::activate();
}

} // namespace engine
