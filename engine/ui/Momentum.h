// One axis of content that moves on its own: it glides on when a finger lets it go, and a spring brings it back from
// beyond its edges. The result does not depend on the length of the frames.
#pragma once

namespace engine {

struct Momentum {
    static constexpr float Friction = 2.2f;   // gliding loses speed by a factor of e in 1 / 2.2 s
    static constexpr float Stiffness = 20;    // the spring is done in about 0.3 s
    static constexpr float RestingSpeed = 12; // design units a second

    float position = 0;
    float speed = 0;

    // Where it would come to rest if there were no edges.
    float target() const { return position + speed / Friction; }
    // False once it rests between `low` and `high`.
    bool advance(float seconds, float low, float high, bool bounces);
};

} // namespace engine
