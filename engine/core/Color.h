// Colours: three bytes, four bytes with alpha, four floats with alpha.
#pragma once

#include <cstdint>

namespace engine {

struct Color3 {
    std::uint8_t r = 255;
    std::uint8_t g = 255;
    std::uint8_t b = 255;
    bool operator==(const Color3&) const = default;
};

struct Color4 {
    std::uint8_t r = 255;
    std::uint8_t g = 255;
    std::uint8_t b = 255;
    std::uint8_t a = 255;
    Color4() = default;
    // Each value keeps its low eight bits: 256 becomes 0 and -1 becomes 255. Staying within 0 to
    // 255 is up to the caller.
    Color4(int r, int g, int b, int a = 255)
        : r(std::uint8_t(r))
        , g(std::uint8_t(g))
        , b(std::uint8_t(b))
        , a(std::uint8_t(a)) {}
    // Explicit, because it adds an alpha that the colour did not have: opaque unless told
    // otherwise.
    explicit Color4(Color3 color, int a = 255)
        : r(color.r)
        , g(color.g)
        , b(color.b)
        , a(std::uint8_t(a)) {}
    bool operator==(const Color4&) const = default;
};

struct ColorF {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;
    ColorF() = default;
    ColorF(float r, float g, float b, float a = 1)
        : r(r)
        , g(g)
        , b(b)
        , a(a) {}
    // Maps 0 to 255 onto 0 to 1, so 51 becomes 0.2. Dividing by a float keeps the fraction.
    explicit ColorF(Color4 color)
        : r(color.r / 255.f)
        , g(color.g / 255.f)
        , b(color.b / 255.f)
        , a(color.a / 255.f) {}
    bool operator==(const ColorF&) const = default;
};

} // namespace engine
