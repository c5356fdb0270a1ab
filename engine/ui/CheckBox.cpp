/*
 * Shows a background and, while selected, a mark over it, each with variants for some looks.
 * Pictures, selection and look all meet in showLook, which decides the visibility of every part
 * anew. The plain background gives the natural size, and onSizeChanged scales all parts by the
 * ratio of the actual size to it.
 */
#include "engine/ui/CheckBox.h"

namespace engine {

namespace {

constexpr int BackgroundZ = -2;
constexpr int MarkZ = -1;

} // namespace

CheckBox::CheckBox() { setTouchEnabled(true); }

void CheckBox::setPicture(Part part, const std::string& name, PictureSource source) {
    Picture& changed = picture(part);
    changed.setFrame(findPicture(name, source));
    const bool isMark = part == Part::Mark || part == Part::MarkDisabled;
    if (changed && !changed.node()->parent()) addPart(changed.node(), isMark ? MarkZ : BackgroundZ);
    if (part == Part::Background) followContent();
    onSizeChanged();
    showLook(look());
}

void CheckBox::setSelected(bool selected) {
    if (selected_ == selected) return;
    selected_ = selected;
    showLook(look());
}

void CheckBox::showLook(Look look) {
    // A variant without a picture gives way to the plain part, so Background and Mark alone are
    // enough.
    const auto orElse = [this](Part wanted, Part otherwise) { return picture(wanted) ? wanted : otherwise; };
    const Part background = look == Look::Disabled  ? orElse(Part::BackgroundDisabled, Part::Background)
                            : look == Look::Pressed ? orElse(Part::BackgroundPressed, Part::Background)
                                                    : Part::Background;
    const Part mark = look == Look::Disabled ? orElse(Part::MarkDisabled, Part::Mark) : Part::Mark;
    for (std::size_t i = 0; i < pictures_.size(); ++i)
        if (pictures_[i]) pictures_[i].node()->setVisible(Part(i) == background || (Part(i) == mark && selected_));
}

Size CheckBox::naturalSize() const { return pictures_[std::size_t(Part::Background)].size(); }

void CheckBox::onSizeChanged() {
    // The parts keep their sizes to each other: a mark may be smaller than its box, or stand out of it.
    const Size natural = naturalSize();
    // Without a background there is nothing to divide by, and the scale stays 1. A 40 by 40
    // background in an 80 by 40 box scales every part by 2 and 1.
    const Vec2 scale = natural.width > 0 && natural.height > 0
                           ? Vec2(contentSize().width / natural.width, contentSize().height / natural.height)
                           : Vec2(1, 1);
    for (Picture& picture : pictures_) {
        if (!picture) continue;
        picture.node()->setPosition(Vec2(contentSize()) / 2);
        picture.node()->setScale(scale.x, scale.y);
    }
}

void CheckBox::onClicked() {
    setSelected(!selected_);
    // The handler runs on a copy, so it may replace itself through setOnChange. setSelected alone
    // does not call it.
    if (const auto handler = onChange_) handler(this, selected_);
    Widget::onClicked();
}

} // namespace engine
