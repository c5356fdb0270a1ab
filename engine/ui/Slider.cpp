/*
 * Keeps a percentage and shows it as a ball on a bar, with a progress picture clipped at the ball.
 * A touch runs through dragTo(), which turns its place into a percentage and hands it to
 * setPercent(); onSizeChanged() then lays out the pictures from the widget's size and percent_.
 * Only dragTo() calls the change handler, so a value set by code is not reported.
 */
#include "engine/ui/Slider.h"

namespace engine {

namespace {

constexpr int BarZ = -3;
constexpr int ProgressZ = -2;
constexpr int BallZ = -1;

} // namespace

Slider::Slider()
    : progress_(ClippingRectangleNode::create()) {
    for (Part part : {Part::Bar, Part::Progress})
        picture(part).setNineSlice(true, {});
    progress_->setPassesColor(true);
    progress_->setPassesOpacity(true);
    addPart(progress_, ProgressZ);
    setTouchEnabled(true);
}

void Slider::setPicture(Part part, const std::string& name, PictureSource source) {
    Picture& changed = picture(part);
    changed.setFrame(findPicture(name, source));
    // A node is added just once; later calls for the same part only exchange its frame.
    if (changed && !changed.node()->parent()) {
        if (part == Part::Progress)
            progress_->addChild(changed.node());
        else
            addPart(changed.node(), part == Part::Bar ? BarZ : BallZ);
    }
    if (part == Part::Bar) followContent();
    onSizeChanged();
    // A new ball picture has to be hidden or shown for the present look, or two balls could be
    // seen at once.
    showLook(look());
}

void Slider::setPercent(int percent) {
    percent = std::clamp(percent, 0, 100);
    if (percent_ == percent) return;
    percent_ = percent;
    onSizeChanged();
}

void Slider::showLook(Look look) {
    const Part wanted = look == Look::Disabled  ? Part::BallDisabled
                        : look == Look::Pressed ? Part::BallPressed
                                                : Part::Ball;
    // A look without a picture of its own falls back to the plain ball.
    const Part shown = picture(wanted) ? wanted : Part::Ball;
    for (Part part : {Part::Ball, Part::BallPressed, Part::BallDisabled})
        if (picture(part)) picture(part).node()->setVisible(part == shown);
}

Size Slider::naturalSize() const { return picture(Part::Bar).size(); }

void Slider::onSizeChanged() {
    const Size size = contentSize();
    // With a width of 200 and 25 percent this is 50: the left 50 of the progress picture show, and
    // the ball's middle stands at 50.
    const float way = size.width * float(percent_) / 100;
    for (Part part : {Part::Bar, Part::Progress}) {
        if (!picture(part)) continue;
        picture(part).node()->setPosition(Vec2(size) / 2);
        picture(part).node()->setContentSize(size);
    }
    progress_->setArea({0, 0, way, size.height});
    for (Part part : {Part::Ball, Part::BallPressed, Part::BallDisabled})
        if (picture(part)) picture(part).node()->setPosition({way, size.height / 2});
}

bool Slider::hitTest(Vec2 world) const {
    if (Widget::hitTest(world)) return true;
    const Size ball = picture(Part::Ball).size();
    const Vec2 center{contentSize().width * float(percent_) / 100, contentSize().height / 2};
    return Rect(center - Vec2(ball) / 2, ball).contains(toNodeSpace(world));
}

bool Slider::onTouchBegan(const Touch& touch) {
    // The ball follows the finger also where it lies in a list that scrolls.
    takeDrag(touch);
    Widget::onTouchBegan(touch);
    dragTo(touch.location);
    return true;
}

void Slider::onTouchMoved(const Touch& touch) {
    Widget::onTouchMoved(touch);
    dragTo(touch.location);
}

void Slider::dragTo(Vec2 world) {
    if (!isEnabled() || contentSize().width <= 0) return;
    const int before = percent_;
    // At 100 of a width of 300 this gives 33. A finger beyond the ends gives less than 0 or more
    // than 100, which setPercent() clamps.
    setPercent(int(std::lround(toNodeSpace(world).x / contentSize().width * 100)));
    if (percent_ == before) return;
    if (const auto handler = onChange_) handler(this, percent_);
}

} // namespace engine
