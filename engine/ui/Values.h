// Widgets that show a picture or a value: image view, loading bar, slider.
#pragma once

#include "engine/draw/Effects.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Widget.h"

namespace engine {

class ImageView : public Widget {
public:
    static ImageView* create() { return make<ImageView>(); }
    static ImageView* create(const std::string& name, PictureSource source = PictureSource::File);
    ImageView();
    void setPicture(const std::string& name, PictureSource source = PictureSource::File);
    void setSpriteFrame(SpriteFrame* frame);
    void setNineSlice(bool enabled, Rect capInsets = {});

protected:
    void onSizeChanged() override;

private:
    Ref<SpriteFrame> frame_;
    Ref<Sprite> plain_;
    Ref<NineSliceSprite> sliced_;
    bool nineSlice_ = false;
    Rect capInsets_;
    void rebuild();
};

class LoadingBar : public Widget {
public:
    enum class Direction { Left, Right }; // the side it fills from
    static LoadingBar* create() { return make<LoadingBar>(); }
    LoadingBar();
    void setPicture(const std::string& name, PictureSource source = PictureSource::File);
    float percent() const;
    void setPercent(float percent); // 0 to 100
    void setDirection(Direction direction);
    Direction direction() const { return direction_; }

protected:
    void onSizeChanged() override;

private:
    Ref<ProgressTimer> bar_;
    Direction direction_ = Direction::Left;
};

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

protected:
    void showLook(Look look) override;
    void onSizeChanged() override;
    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;

private:
    void dragTo(Vec2 world);
    void arrange();
    Ref<Sprite> parts_[5];
    Ref<ProgressTimer> progress_;
    int percent_ = 0;
    std::function<void(Slider*, int)> onChange_;
};

} // namespace engine
