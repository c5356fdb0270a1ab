/*
 * Breaks each shape into coloured triangles when it is asked for and keeps them in the node's own
 * space, so that a later move, tint or fade needs no new shapes. Outlines come down to drawLine(),
 * dots and round ends to sector(); both edge a solid core with strips that fade to nothing. draw()
 * hands the triangles to the renderer with the transform, colour and opacity of that moment.
 */
#include "engine/draw/DrawNode.h"

#include <cmath>
#include <numbers>

namespace engine {

namespace {

// Lines and rims fade out over this width, so that they look smooth.
constexpr float Softness = 1;
constexpr float Turn = 2 * std::numbers::pi_v<float>;

Color4 bytes(ColorF color) {
    // Clamped first, so that shares outside 0 to 1 do not leave the byte range; 0.5 becomes 128.
    const auto byte = [](float share) { return int(std::lround(std::clamp(share, 0.f, 1.f) * 255)); };
    return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

Vec2 along(float angle, float length) { return {std::cos(angle) * length, std::sin(angle) * length}; }

// Enough for a circle whose corners cannot be seen.
int segmentsFor(float radius) { return std::clamp(int(std::sqrt(radius) * 8), 12, 128); }

} // namespace

DrawNode::DrawNode(float lineWidth)
    : lineWidth_(lineWidth) {}

void DrawNode::triangle(Vec2 a, Vec2 b, Vec2 c, ColorF color) {
    for (Vec2 corner : {a, b, c})
        vertices_.push_back({corner, 0, 0, bytes(color)});
}

// A strip that begins with the colour between the two points and fades out along `way`.
void DrawNode::fadingEdge(Vec2 from, Vec2 to, Vec2 way, ColorF color) {
    const Color4 full = bytes(color);
    // The colour stays and only the alpha goes to 0: a fade to transparent black would darken the
    // edge.
    const Color4 none = bytes({color.r, color.g, color.b, 0});
    for (const auto& [point, shade] :
         {std::pair{from, full}, {to, full}, {from + way, none}, {from + way, none}, {to, full}, {to + way, none}})
        vertices_.push_back({point, 0, 0, shade});
}

// The part of a disc between two angles.
void DrawNode::sector(Vec2 center, float radius, float from, float to, ColorF color) {
    // The fade straddles the radius: a disc of radius 10 is solid to 9.5 and gone at about 10.5.
    const float solid = std::max(radius - Softness / 2, 0.f);
    const int segments = std::max(4, int(float(segmentsFor(radius)) * (to - from) / Turn));
    const float step = (to - from) / float(segments);
    for (int i = 0; i < segments; ++i) {
        const Vec2 first = along(from + step * float(i), 1);
        const Vec2 second = along(from + step * float(i + 1), 1);
        triangle(center, center + first * solid, center + second * solid, color);
        fadingEdge(center + first * solid, center + second * solid, (first + second) * (Softness / 2), color);
    }
}

void DrawNode::drawLine(Vec2 from, Vec2 to, ColorF color) {
    const float length = from.distance(to);
    if (length <= 0) return;
    const Vec2 side = Vec2(from.y - to.y, to.x - from.x) / length;
    // What is thinner than its soft edges gets paler instead.
    color.a *= std::min(lineWidth_ / Softness, 1.f);
    // With width 3 the solid core reaches 1 to each side and the fade goes on to 2, half gone at
    // 1.5; at width 1 or less only the two fades are left.
    const Vec2 solid = side * std::max((lineWidth_ - Softness) / 2, 0.f);
    triangle(from + solid, from - solid, to + solid, color);
    triangle(to + solid, from - solid, to - solid, color);
    fadingEdge(from + solid, to + solid, side * Softness, color);
    fadingEdge(from - solid, to - solid, -side * Softness, color);
}

void DrawNode::drawRect(Vec2 from, Vec2 to, ColorF color) {
    // The lines reach over the corners by half their width.
    const float half = lineWidth_ / 2;
    const Vec2 low(std::min(from.x, to.x), std::min(from.y, to.y));
    const Vec2 high(std::max(from.x, to.x), std::max(from.y, to.y));
    drawLine({low.x - half, low.y}, {high.x + half, low.y}, color);
    drawLine({low.x - half, high.y}, {high.x + half, high.y}, color);
    // The upright lines stop where the level ones begin, so that a see-through colour does not lie
    // twice on the corners.
    drawLine({low.x, low.y + half}, {low.x, high.y - half}, color);
    drawLine({high.x, low.y + half}, {high.x, high.y - half}, color);
}

void DrawNode::drawSolidRect(Vec2 from, Vec2 to, ColorF color) {
    triangle(from, {to.x, from.y}, {from.x, to.y}, color);
    triangle({from.x, to.y}, {to.x, from.y}, to, color);
}

void DrawNode::drawSegment(Vec2 from, Vec2 to, float radius, ColorF color) {
    // drawLine() takes its width from the member, which is lent for this one call and must be put
    // back.
    const float width = std::exchange(lineWidth_, radius * 2);
    drawLine(from, to, color);
    lineWidth_ = width;
    // Each end is rounded by the half circle that looks away from the other.
    const float angle = std::atan2(to.y - from.y, to.x - from.x);
    // With both ends in one place the line is skipped and the angle is 0, so the two halves still
    // make a whole dot.
    sector(to, radius, angle - Turn / 4, angle + Turn / 4, color);
    sector(from, radius, angle + Turn / 4, angle + Turn * 3 / 4, color);
}

void DrawNode::drawPoint(Vec2 position, float size, ColorF color) {
    const Vec2 half(size / 2, size / 2);
    drawSolidRect(position - half, position + half, color);
}

void DrawNode::drawDot(Vec2 position, float radius, ColorF color) { sector(position, radius, 0, Turn, color); }

void DrawNode::drawCircle(Vec2 center, float radius, float angle, int segments, bool lineToCenter, float scaleX,
                          float scaleY, ColorF color) {
    if (segments <= 0) return;
    // The stretch comes after the turn, so it follows the node's axes whatever the angle: radius
    // 10 with scaleX 2 reaches 20 sideways.
    const auto at = [&](int i) {
        const Vec2 point = along(angle + Turn * float(i) / float(segments), radius);
        return center + Vec2(point.x * scaleX, point.y * scaleY);
    };
    for (int i = 0; i < segments; ++i)
        drawLine(at(i), at(i + 1), color);
    if (lineToCenter) drawLine(at(0), center, color);
}

void DrawNode::drawPolygon(const std::vector<Vec2>& points, ColorF fill, float borderWidth, ColorF border) {
    if (points.size() < 3) return;
    // A fan around the first point, as fits convex outlines: five points give three triangles.
    for (std::size_t i = 1; i + 1 < points.size() && fill.a > 0; ++i)
        triangle(points[0], points[i], points[i + 1], fill);
    if (borderWidth <= 0) return;
    for (std::size_t i = 0; i < points.size(); ++i)
        drawSegment(points[i], points[(i + 1) % points.size()], borderWidth / 2, border);
}

void DrawNode::clear() { vertices_.clear(); }

void DrawNode::draw(Renderer& renderer) {
    if (vertices_.empty() || displayedOpacity() == 0) return;
    const Affine& world = worldTransform();
    const Color3 tint = displayedColor();
    const int opacity = displayedOpacity();
    // The renderer wants quads, so each triangle becomes one with its last corner given twice,
    // which leaves the second half without area. The loop must fill exactly four vertices for
    // each.
    Vertex* out = renderer.quads(nullptr, Blend::Normal, vertices_.size() / 3).data();
    for (std::size_t i = 0; i < vertices_.size(); i += 3)
        for (std::size_t corner : {0, 1, 2, 2}) {
            const Vertex& vertex = vertices_[i + corner];
            const Color4 color(vertex.color.r * tint.r / 255, vertex.color.g * tint.g / 255,
                               vertex.color.b * tint.b / 255, vertex.color.a * opacity / 255);
            *out++ = {world.apply(vertex.position), 0, 0, color};
        }
}

} // namespace engine
