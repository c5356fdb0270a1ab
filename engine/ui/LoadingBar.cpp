/*
 * Stretches the picture over the whole bar and cuts it with a clipping rectangle as wide as the
 * percentage, so that the picture keeps its shape while the bar fills. A new picture, percentage,
 * direction or size leads to onSizeChanged(), which sets the area and the picture anew.
 */
#include "engine/ui/LoadingBar.h"

namespace engine {

LoadingBar::LoadingBar()
    : filled_(ClippingRectangleNode::create()) {
    picture_.setNineSlice(true, {});
    filled_->setPassesColor(true);
    filled_->setPassesOpacity(true);
    addPart(filled_, -1);
}

void LoadingBar::setPicture(const std::string& name, PictureSource source) {
    picture_.setFrame(findPicture(name, source));
    if (picture_ && !picture_.node()->parent()) filled_->addChild(picture_.node());
    followContent();
    onSizeChanged();
}

void LoadingBar::setPercent(float percent) {
    percent = std::clamp(percent, 0.f, 100.f);
    if (percent_ == percent) return;
    percent_ = percent;
    onSizeChanged();
}

void LoadingBar::setDirection(Direction direction) {
    if (direction_ == direction) return;
    direction_ = direction;
    onSizeChanged();
}

void LoadingBar::onSizeChanged() {
    const Size size = contentSize();
    const float width = size.width * percent_ / 100;
    // Filling from the right moves the start: 25 percent of 200 is an area 50 wide that begins at
    // 150.
    filled_->setArea({direction_ == Direction::Left ? 0 : size.width - width, 0, width, size.height});
    if (!picture_) return;
    picture_.node()->setPosition(Vec2(size) / 2);
    picture_.node()->setContentSize(size);
}

} // namespace engine
