// Points, sizes, rectangles and the 2D transform. y grows upwards; units are those of the design resolution.
#pragma once

#include <algorithm>
#include <cmath>

namespace engine {

struct Size {
    float width = 0;
    float height = 0;
    bool operator==(const Size&) const = default;
    Size operator*(float factor) const { return {width * factor, height * factor}; }
};

struct Vec2 {
    float x = 0;
    float y = 0;
    Vec2() = default;
    Vec2(float x, float y)
        : x(x)
        , y(y) {}
    explicit Vec2(Size size)
        : x(size.width)
        , y(size.height) {}
    bool operator==(const Vec2&) const = default;
    Vec2 operator+(Vec2 other) const { return {x + other.x, y + other.y}; }
    Vec2 operator-(Vec2 other) const { return {x - other.x, y - other.y}; }
    Vec2 operator-() const { return {-x, -y}; }
    Vec2 operator*(float factor) const { return {x * factor, y * factor}; }
    Vec2 operator/(float divisor) const { return {x / divisor, y / divisor}; }
    Vec2& operator+=(Vec2 other) { return *this = *this + other; }
    Vec2& operator-=(Vec2 other) { return *this = *this - other; }
    float length() const { return std::hypot(x, y); }
    float distance(Vec2 other) const { return (*this - other).length(); }
};

struct Rect {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;
    Rect() = default;
    Rect(float x, float y, float width, float height)
        : x(x)
        , y(y)
        , width(width)
        , height(height) {}
    Rect(Vec2 origin, Size size)
        : x(origin.x)
        , y(origin.y)
        , width(size.width)
        , height(size.height) {}
    bool operator==(const Rect&) const = default;
    Vec2 origin() const { return {x, y}; }
    Size size() const { return {width, height}; }
    float maxX() const { return x + width; }
    float maxY() const { return y + height; }
    Vec2 center() const { return {x + width / 2, y + height / 2}; }
    // The edges belong to the rectangle.
    bool contains(Vec2 point) const { return point.x >= x && point.x <= maxX() && point.y >= y && point.y <= maxY(); }
    bool intersects(const Rect& other) const {
        return x <= other.maxX() && other.x <= maxX() && y <= other.maxY() && other.y <= maxY();
    }
};

// x' = a x + c y + tx,  y' = b x + d y + ty
struct Affine {
    float a = 1;
    float b = 0;
    float c = 0;
    float d = 1;
    float tx = 0;
    float ty = 0;
    bool operator==(const Affine&) const = default;

    Vec2 apply(Vec2 point) const { return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty}; }
    // The smallest upright rectangle around the transformed one.
    Rect apply(const Rect& rect) const {
        const Vec2 p[4] = {apply({rect.x, rect.y}), apply({rect.maxX(), rect.y}), apply({rect.x, rect.maxY()}),
                           apply({rect.maxX(), rect.maxY()})};
        const auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
        const auto [bottom, top] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
        return {left, bottom, right - left, top - bottom};
    }
    // First `inner`, then this one: the world transform of a child is parent * child.
    Affine operator*(const Affine& inner) const {
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
                b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
    }
    // A transform that flattens everything has no way back; its inverse is the identity.
    Affine inverse() const {
        const float determinant = a * d - b * c;
        if (determinant == 0) return {};
        const float f = 1 / determinant;
        return {d * f, -b * f, -c * f, a * f, (c * ty - d * tx) * f, (b * tx - a * ty) * f};
    }
};

} // namespace engine
