/*
 * Works out how the design area is scaled and placed in the frame, and converts points between the
 * two. Each accepted change of frame, design size or policy ends in layOut(), which derives all
 * the other values; the conversions only read them. The setters turn away sizes that are not
 * positive, as layOut() divides by them.
 */
#include "engine/scene/Screen.h"

namespace engine {

void Screen::setFrameSize(Size pixels) {
    if (pixels == frameSize_ || pixels.width <= 0 || pixels.height <= 0) return;
    frameSize_ = pixels;
    layOut();
}

void Screen::resizeFrame(Size pixels) {
    if (pixels == frameSize_) return;
    // The present window size becomes the design size, since under FixedHeight or FixedWidth the
    // two can differ.
    setDesignResolution(windowSize_, ResolutionPolicy::ShowAll);
    setFrameSize(pixels);
}

void Screen::setDesignResolution(Size size, ResolutionPolicy policy) {
    if (policy == ResolutionPolicy::Unknown || size.width <= 0 || size.height <= 0) return;
    designSize_ = size;
    policy_ = policy;
    layOut();
}

void Screen::layOut() {
    const float fitX = frameSize_.width / designSize_.width;
    const float fitY = frameSize_.height / designSize_.height;
    scaleX_ = scaleY_ = 1;
    windowSize_ = designSize_;
    switch (policy_) {
    case ResolutionPolicy::ExactFit:
        scaleX_ = fitX;
        scaleY_ = fitY;
        break;
    case ResolutionPolicy::NoBorder:
        scaleX_ = scaleY_ = std::max(fitX, fitY);
        break;
    case ResolutionPolicy::ShowAll:
        scaleX_ = scaleY_ = std::min(fitX, fitY);
        break;
    case ResolutionPolicy::FixedHeight:
        scaleX_ = scaleY_ = fitY;
        // A design of 800 x 600 in a frame of 1500 x 900 has the scale 1.5, so the window becomes
        // 1000 wide.
        windowSize_.width = frameSize_.width / fitY;
        break;
    case ResolutionPolicy::FixedWidth:
        scaleX_ = scaleY_ = fitX;
        windowSize_.height = frameSize_.height / fitX;
        break;
    case ResolutionPolicy::Unknown:
        break;
    }

    const Size pixels{windowSize_.width * scaleX_, windowSize_.height * scaleY_};
    // With NoBorder, 800 x 600 in 1600 x 900 has the scale 2 and covers 1600 x 1200 pixels, so the
    // viewport starts at y = -150. Of the height 450 units are visible, from 75 on.
    viewport_ = {(frameSize_.width - pixels.width) / 2, (frameSize_.height - pixels.height) / 2, pixels.width,
                 pixels.height};
    visibleSize_ = {std::min(windowSize_.width, frameSize_.width / scaleX_),
                    std::min(windowSize_.height, frameSize_.height / scaleY_)};
    visibleOrigin_ = {(windowSize_.width - visibleSize_.width) / 2, (windowSize_.height - visibleSize_.height) / 2};
}

Vec2 Screen::fromFrame(Vec2 pixels) const {
    // The frame counts y downwards and the design upwards, hence the subtraction from the height.
    return {(pixels.x - viewport_.x) / scaleX_, (frameSize_.height - pixels.y - viewport_.y) / scaleY_};
}

Vec2 Screen::toFrame(Vec2 point) const {
    return {viewport_.x + point.x * scaleX_, frameSize_.height - viewport_.y - point.y * scaleY_};
}

Screen& screen() {
    static Screen instance;
    return instance;
}

} // namespace engine
