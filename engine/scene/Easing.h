// The curves that bend the time of an action. They are plain functions, for whatever moves without an action too.
#pragma once

namespace engine {

enum class Ease {
    Linear,
    SineIn,
    SineOut,
    SineInOut,
    QuadIn,
    QuadOut,
    QuadInOut,
    CubicIn,
    CubicOut,
    CubicInOut,
    QuartIn,
    QuartOut,
    QuartInOut,
    QuintIn,
    QuintOut,
    QuintInOut,
    ExpoIn,
    ExpoOut,
    ExpoInOut,
    CircIn,
    CircOut,
    CircInOut,
    ElasticIn,
    ElasticOut,
    ElasticInOut,
    BackIn,
    BackOut,
    BackInOut,
    BounceIn,
    BounceOut,
    BounceInOut,
};

enum class PowerEase { In, Out, InOut };

// The bent time for a time from 0 to 1. All curves go through (0, 0) and (1, 1).
float ease(Ease kind, float time);
float easePower(PowerEase kind, float time, float rate);
// The curve of four control values; it begins at the first and ends at the last.
float easeBezier(float time, float p0, float p1, float p2, float p3);

} // namespace engine
