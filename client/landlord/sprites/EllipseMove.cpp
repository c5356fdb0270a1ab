/*
 * Works out the angle and the eighth of a circle for a node's place around a centre.
 */
#include "landlord/sprites/EllipseMove.h"

#include "engine/scene/Node.h"
#include "landlord/table/GameConfig.h"

#include <cmath>

// The node's y gives just the side; the height follows from x with a_ as radius: a_ 5 and across 3
// give 4.
double EllipseMove::caclDegree(const engine::Node* node) const {
    const double across = node->position().x - centre_.x;
    const double up = std::sqrt(double(a_) * a_ - across * across);
    return std::atan2(node->position().y < centre_.y ? -up : up, across);
}

int EllipseMove::caclXiangxian(double angle) {
    constexpr double pi = GameConfig::g_fPi;
    if (angle >= 0) {
        if (angle <= pi / 4) return 1;
        if (angle < pi / 2) return 2;
        if (angle <= pi * 3 / 4) return 3;
        return angle < pi ? 4 : 6;
    }
    if (angle < -pi * 3 / 4) return 5;
    if (angle < -pi / 2) return 6;
    return angle <= -pi / 4 ? 7 : 8;
}
