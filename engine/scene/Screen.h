// The window and the design resolution that all positions refer to.
//
// frameSize() is in pixels. The design size and its policy decide how many design units the window shows: windowSize()
// is what scenes and percentages refer to, visibleSize() and visibleOrigin() the part of it that can be seen.
#pragma once

#include "engine/core/Geometry.h"

namespace engine {

enum class ResolutionPolicy {
    ExactFit,    // the whole design size, stretched
    NoBorder,    // fills the window, cut off on one axis
    ShowAll,     // all of the design size, with borders
    FixedHeight, // the design height fills the window, the width follows
    FixedWidth,  // the design width fills the window, the height follows
    Unknown,     // changes nothing
};

class Screen {
public:
    Size frameSize() const { return frameSize_; }
    void setFrameSize(Size pixels);
    // The frame changes while scenes stand in it. They were laid out for the window's size, so that stays: all of it is
    // shown from here on, with borders where the shapes differ.
    void resizeFrame(Size pixels);
    void setDesignResolution(Size size, ResolutionPolicy policy);
    Size designSize() const { return designSize_; }
    ResolutionPolicy policy() const { return policy_; }

    Size windowSize() const { return windowSize_; }
    Size visibleSize() const { return visibleSize_; }
    Vec2 visibleOrigin() const { return visibleOrigin_; }
    // Pixels a design unit.
    float scaleX() const { return scaleX_; }
    float scaleY() const { return scaleY_; }
    // Where windowSize() lies in the frame, in pixels from the lower left. It reaches beyond the frame where the policy
    // cuts something off.
    Rect viewport() const { return viewport_; }
    // A point of the frame in pixels from the upper left, as mice and fingers give it, in design units.
    Vec2 fromFrame(Vec2 pixels) const;
    Vec2 toFrame(Vec2 point) const;

private:
    void layOut();

    Size frameSize_{1334, 750};
    Size designSize_{1334, 750};
    ResolutionPolicy policy_ = ResolutionPolicy::ShowAll;
    Size windowSize_{1334, 750};
    Size visibleSize_{1334, 750};
    Vec2 visibleOrigin_;
    float scaleX_ = 1;
    float scaleY_ = 1;
    Rect viewport_{0, 0, 1334, 750};
};

Screen& screen();

} // namespace engine
