// A small canvas on which one design unit is one pixel, and ways to look at what was drawn.
#pragma once

#include "engine/core/Color.h"
#include "engine/draw/Sprite.h"
#include "support/EngineTest.h"

#include <cstdlib>
#include <fstream>
#include <ostream>

namespace engine {

// GoogleTest prints colours through this in failure messages and finds it by the namespace of
// Color4. Without int() the channels would be written as characters.
inline std::ostream& operator<<(std::ostream& out, const Color4& color) {
    return out << "(" << int(color.r) << ", " << int(color.g) << ", " << int(color.b) << ", " << int(color.a) << ")";
}

} // namespace engine

class PixelTest : public EngineTest {
protected:
    void SetUp() override {
        open({120, 100});
        engine::spriteFrames().removeAll();
        engine::textures().removeAll();
    }

    // The design resolution equals the canvas size, which is what makes a unit a pixel. It
    // replaces scene, so a pointer taken before a second call is outdated.
    void open(engine::Size size) {
        openCanvas(size);
        engine::screen().setDesignResolution(size, engine::ResolutionPolicy::ExactFit);
        scene = runScene();
    }

    engine::Scene* scene = nullptr;

    // What the next frame shows.
    engine::Image draw() {
        frame();
        return engine::canvas().readPixels();
    }

    // The colour at a point of the scene, y upwards.
    static engine::Color4 at(const engine::Image& image, int x, int y) {
        // Rows are stored from the top: in an image 100 high, y = 0 reads row 99. The point must
        // lie inside the image.
        const std::uint8_t* pixel = image.at(x, image.height - 1 - y);
        return {pixel[0], pixel[1], pixel[2], pixel[3]};
    }

    static engine::Image filled(int width, int height, engine::Color4 color) {
        engine::Image image{width, height, {}};
        for (int i = 0; i < width * height; ++i)
            image.pixels.insert(image.pixels.end(), {color.r, color.g, color.b, color.a});
        return image;
    }
    // Counts top from the upper edge, unlike at(). It overwrites alpha instead of blending and
    // does not clip, so the rectangle must lie inside the image.
    static void fill(engine::Image& image, int left, int top, int width, int height, engine::Color4 color) {
        for (int y = top; y < top + height; ++y)
            for (int x = left; x < left + width; ++x) {
                std::uint8_t* pixel = &image.pixels[std::size_t(y * image.width + x) * 4];
                pixel[0] = color.r, pixel[1] = color.g, pixel[2] = color.b, pixel[3] = color.a;
            }
    }

    // Writes a file that the engine finds under its name.
    void write(const std::string& name, const std::string& content) {
        // The stream is a temporary: it is flushed and closed at the end of this statement, so the
        // file is complete before anybody looks for it.
        std::ofstream(folder() / name, std::ios::binary) << content;
        engine::files().setSearchPaths({folder().string()});
    }
};

// Graphics chips round differently.
inline bool isNear(engine::Color4 a, engine::Color4 b, int tolerance = 3) {
    // The channels widen to int before the subtraction, so 250 - 253 is -3 and does not wrap.
    return std::abs(a.r - b.r) <= tolerance && std::abs(a.g - b.g) <= tolerance && std::abs(a.b - b.b) <= tolerance &&
           std::abs(a.a - b.a) <= tolerance;
}
// The lambda supplies the default tolerance, since EXPECT_PRED2 passes two arguments and isNear()
// takes three.
#define EXPECT_COLOR(actual, ...) EXPECT_PRED2([](auto a, auto b) { return isNear(a, b); }, actual, (__VA_ARGS__))

inline const engine::Color4 red{255, 0, 0};
inline const engine::Color4 green{0, 255, 0};
inline const engine::Color4 blue{0, 0, 255};
inline const engine::Color4 yellow{255, 255, 0};
inline const engine::Color4 white{255, 255, 255};
inline const engine::Color4 black{0, 0, 0};
