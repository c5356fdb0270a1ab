// A bar that fills from one side. Its picture stretches by its middle, so that rounded ends stay round.
#pragma once

#include "engine/draw/ClippingRectangleNode.h"
#include "engine/ui/Picture.h"

namespace engine {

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

} // namespace engine
