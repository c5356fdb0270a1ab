/*
 * Follows the edge of the rectangle from the top in the hand's direction: first the point at the
 * top, then the corners passed, in order of angle, and last the point where the hand is.
 */
#include "engine/draw/Sector.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

std::vector<Vec2> sectorOutline(const Rect& rect, Vec2 center, float share, bool clockwise) {
    // Where the hand meets the edge. Angles count from the top in the hand's direction.
    const auto edge = [&](float angle) {
        const Vec2 hand(std::sin(angle) * (clockwise ? 1.f : -1.f), std::cos(angle));
        const float wayX = hand.x > 0 ? rect.maxX() - center.x : center.x - rect.x;
        const float wayY = hand.y > 0 ? rect.maxY() - center.y : center.y - rect.y;
        // The side that the hand meets first counts. Along an axis it never meets the sides
        // parallel to it, and 1e9 leaves the choice to the other reach.
        const float reachX = std::abs(hand.x) > 1e-6f ? wayX / std::abs(hand.x) : 1e9f;
        const float reachY = std::abs(hand.y) > 1e-6f ? wayY / std::abs(hand.y) : 1e9f;
        return center + hand * std::min(reachX, reachY);
    };
    constexpr float Turn = 6.2831853f;
    const float end = std::clamp(share, 0.f, 1.f) * Turn;
    std::vector<Vec2> outline{edge(0)};
    std::vector<std::pair<float, Vec2>> corners;
    for (Vec2 corner :
         {Vec2(rect.x, rect.y), Vec2(rect.maxX(), rect.y), Vec2(rect.x, rect.maxY()), Vec2(rect.maxX(), rect.maxY())}) {
        const Vec2 way = corner - center;
        const float angle = std::atan2(clockwise ? way.x : -way.x, way.y);
        corners.emplace_back(angle < 0 ? angle + Turn : angle, corner);
    }
    std::sort(corners.begin(), corners.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    // A corner exactly at the start or the end is left out, as edge() gives that point already. In
    // a square, a quarter clockwise around the middle yields three points: top, upper right
    // corner, right.
    for (const auto& [angle, corner] : corners)
        if (angle > 0 && angle < end) outline.push_back(corner);
    outline.push_back(edge(end));
    return outline;
}

} // namespace engine
