// Widgets that show a picture or a value: image view, loading bar, slider.
#pragma once

#include "engine/draw/Effects.h"
#include "engine/ui/Picture.h"

#include <array>

namespace engine {

class ImageView : public Widget {
public:
    static ImageView* create() { return make<ImageView>(); }
    ImageView();
    void setPicture(const std::string& name, PictureSource source = PictureSource::File);
    void setSpriteFrame(SpriteFrame* frame);
    SpriteFrame* spriteFrame() const { return picture_.frame(); }
    unsigned pictureChanges() const { return pictureChanges_; } // as a sprite's

protected:
    Size naturalSize() const override { return picture_.size(); }
    void onSizeChanged() override;

private:
    void showPicture();
    Picture picture_;
    unsigned pictureChanges_ = 0;
};

// A bar that fills from one side. Its picture stretches by its middle, so that rounded ends stay round.
class LoadingBar : public Widget {
public:
    enum class Direction { Left, Right }; // the side it fills from
    static LoadingBar* create() { return make<LoadingBar>(); }
    LoadingBar();
    void setPicture(const std::string& name, PictureSource source = PictureSource::File);
    float percent() const { return percent_; }
    void setPercent(float percent); // 0 to 100
    void setDirection(Direction direction);
    Direction direction() const { return direction_; }

protected:
    Size naturalSize() const override { return picture_.size(); }
    void onSizeChanged() override;

private:
    Picture picture_;
    Ref<ClippingRectangleNode> filled_;
    float percent_ = 100;
    Direction direction_ = Direction::Left;
};

// A ball on a bar, which the finger moves. A touch anywhere on the bar brings the ball there.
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
