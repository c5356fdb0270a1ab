/*
 * Bends a time by a table of gentle-starting curves: bend() reads from the enum value which curve
 * and which variant to use, and mirrors the curve for out and in-out. easePower() and easeBezier()
 * work without the table.
 */
#include "engine/scene/Easing.h"

#include <cmath>
#include <iterator>
#include <numbers>

namespace engine {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

float sine(float t) { return 1 - std::cos(t * Pi / 2); }
template <int Power>
float power(float t) {
    float result = t;
    for (int i = 1; i < Power; ++i)
        result *= t;
    return result;
}
// The formula gives 2^-10 at 0, not 0, hence the case of its own.
float exponential(float t) { return t <= 0 ? 0 : std::exp2(10 * (t - 1)); }
float circular(float t) { return 1 - std::sqrt(std::fmax(0.f, 1 - t * t)); }
float back(float t) {
    // Makes the curve dip to about -0.1 near t = 0.42 before it rises to 1.
    constexpr float Overshoot = 1.70158f;
    return t * t * ((Overshoot + 1) * t - Overshoot);
}
float bounceOut(float t) {
    // Four arcs, each lower and shorter than the one before.
    constexpr struct {
        float end, middle, height;
    } Arcs[] = {{1 / 2.75f, 0, 0},
                {2 / 2.75f, 1.5f / 2.75f, 0.75f},
                {2.5f / 2.75f, 2.25f / 2.75f, 0.9375f},
                {2, 2.625f / 2.75f, 0.984375f}};
    const auto* arc = Arcs;
    // The last arc takes whatever is left, so the search cannot run off the table.
    while (t >= arc->end && arc != std::end(Arcs) - 1)
        ++arc;
    return 7.5625f * (t - arc->middle) * (t - arc->middle) + arc->height;
}
float bounce(float t) { return 1 - bounceOut(1 - t); }

// The curves that begin gently, in the order of Ease; "out" and "in-out" are made of them.
constexpr float (*Curves[])(float) = {sine,        power<2>, power<3>, power<4>, power<5>,
                                      exponential, circular, nullptr,  back,     bounce};

float bend(Ease kind, float time) {
    if (kind == Ease::Linear || time == 0 || time == 1) return time;
    // Three variants follow Linear for each curve: QuadOut is 5, so (5 - 1) / 3 = 1 is power<2>
    // and (5 - 1) % 3 = 1 is out.
    const int curve = (int(kind) - 1) / 3;
    const auto in = [&](float t) {
        if (Curves[curve]) return Curves[curve](t);
        constexpr float Period = 0.3f; // of the elastic curves
        return -std::exp2(10 * (t - 1)) * std::sin((t - 1 - Period / 4) * 2 * Pi / Period);
    };
    switch ((int(kind) - 1) % 3) {
    case 0:
        return in(time);
    case 1:
        return 1 - in(1 - time);
    default:
        // QuadInOut at 0.75 takes 1 - in(0.5) / 2 = 0.875.
        return time < 0.5f ? in(2 * time) / 2 : 1 - in(2 - 2 * time) / 2;
    }
}

} // namespace

static_assert(int(Ease::BounceInOut) == 3 * std::size(Curves));

float ease(Ease kind, float time) { return bend(kind, time); }

float easePower(PowerEase kind, float time, float rate) {
    switch (kind) {
    case PowerEase::In:
        return std::pow(time, rate);
    case PowerEase::Out:
        // The inverse of In, not its mirror: with rate 2, 0.25 becomes 0.5.
        return std::pow(time, 1 / rate);
    default:
        return time < 0.5f ? std::pow(2 * time, rate) / 2 : 1 - std::pow(2 - 2 * time, rate) / 2;
    }
}

float easeBezier(float time, float p0, float p1, float p2, float p3) {
    const float left = 1 - time;
    return left * left * left * p0 + 3 * time * left * left * p1 + 3 * time * time * left * p2 +
           time * time * time * p3;
}

} // namespace engine
