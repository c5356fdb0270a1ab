#include "engine/ui/EditBox.h"

#include <string_view>

namespace engine {

namespace {

// Keeps the text off the rounded ends of the background.
constexpr float Padding = 24;

// What can be typed in a mode; all characters where there is no entry.
struct Characters {
    EditBox::InputMode mode;
    std::u32string_view allowed;
};
constexpr Characters Restrictions[] = {
    {EditBox::InputMode::Numeric, U"+-0123456789"},
    {EditBox::InputMode::Decimal, U"+-.0123456789"},
    {EditBox::InputMode::PhoneNumber, U"+-*#() 0123456789"},
};

} // namespace

EditBox::EditBox(Size size, SpriteFrame* background) {
    if (background) {
        background_ = NineSliceSprite::create(background);
        background_->setAnchorPoint({0, 0});
        addPart(background_, -2);
    }
    setContentSize(size);
}

bool EditBox::accepts(char32_t character) const {
    for (const Characters& restriction : Restrictions)
        if (restriction.mode == inputMode_) return restriction.allowed.find(character) != std::u32string_view::npos;
    return true;
}

void EditBox::onSizeChanged() {
    if (background_) background_->setPreferredSize(contentSize());
    TextInputWidget::onSizeChanged();
}

Rect EditBox::textArea() const {
    const Size size = contentSize();
    return {Padding, 0, std::max(0.f, size.width - 2 * Padding), size.height};
}

} // namespace engine
