// A ball on a bar, which the finger moves. A touch anywhere on the bar brings the ball there.
#pragma once

#include "engine/draw/ClippingRectangleNode.h"
#include "engine/ui/Picture.h"

#include <array>

namespace engine {

class Slider : public Widget {
public:
    static Slider* create() { return make<Slider>(); }
    Slider();
    enum class Part { Bar, Progress, Ball, BallPressed, BallDisabled };
    void setPicture(Part part, const std::string& name, PictureSource source = PictureSource::File);
    int percent() const { return percent_; }
    void setPercent(int percent); // 0 to 100
    // Called while the user drags.
    void setOnChange(std::function<void(Slider* sender, int percent)> handler) { onChange_ = std::move(handler); }

    // The ball stands out of the bar, and can be touched all the same.
    bool hitTest(Vec2 world) const override;

protected:
    void showLook(Look look) override;
    Size naturalSize() const override;
    void onSizeChanged() override;
    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    bool holds(const Touch& touch) const override { return true; }

private:
    Picture& picture(Part part) { return pictures_[std::size_t(part)]; }
    const Picture& picture(Part part) const { return pictures_[std::size_t(part)]; }
    void dragTo(Vec2 world);

    std::array<Picture, 5> pictures_; // by Part
    Ref<ClippingRectangleNode> progress_;
    int percent_ = 0;
    std::function<void(Slider*, int)> onChange_;
};

} // namespace engine
