/*
 * Moves a position by its speed: within the range the speed fades exponentially, outside it a
 * spring pulls back to the nearer limit. Both use exact solutions over the time step instead of
 * adding small forces. The result tells whether the movement goes on.
 */
#include "engine/ui/Momentum.h"

#include <algorithm>
#include <cmath>

namespace engine {

bool Momentum::advance(float seconds, float low, float high, bool bounces) {
    const float edge = std::clamp(position, low, high);
    if (position == edge) {
        const float left = std::exp(-Friction * seconds);
        position += speed * (1 - left) / Friction;
        speed *= left;
        // Must look before the next line clamps the position, which would hide that the limit was
        // passed.
        if (!bounces && position != std::clamp(position, low, high)) speed = 0;
        if (!bounces) position = std::clamp(position, low, high);
        if (std::abs(speed) < RestingSpeed) speed = 0;
        return speed != 0 || position != std::clamp(position, low, high);
    }

    // A critically damped spring: the fastest way back that does not swing.
    const float away = position - edge;
    const float pull = speed + Stiffness * away;
    const float left = std::exp(-Stiffness * seconds);
    position = edge + (away + pull * seconds) * left;
    speed = (speed - Stiffness * pull * seconds) * left;
    // Near and slow enough, it snaps to the limit, since the curve alone only approaches it.
    if (std::abs(position - edge) > 0.5f || std::abs(speed) > RestingSpeed) return true;
    position = edge;
    speed = 0;
    return false;
}

} // namespace engine
