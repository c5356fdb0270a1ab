// All that decides what a frame looks like, but for the view and the pictures themselves. The renderer collects it,
// sends it to the graphics chip, and compares it with the frame before.
#pragma once

#include "engine/draw/Places.h"
#include "engine/draw/Renderer.h"

#include <GLES2/gl2.h>
#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <vector>

namespace engine {

constexpr int TextureUnits = 8; // every chip has them at least

// What a vertex needs beside the public part. It stands in a stream of its own, so that those who fill vertices in
// place see only what concerns them.
struct Mark {
    std::uint8_t unit = 0;
    std::uint8_t opaqueness = 255; // 0 adds the colour to what is there instead of covering it
    std::uint8_t unused[2] = {};
};

// What the stencil buffer does while a batch is drawn.
struct StencilUse {
    std::uint8_t tested = 0;   // bits that count
    std::uint8_t expected = 0; // and what they must be
    std::uint8_t formed = 0;   // the bit that drawing sets instead of colours
    float threshold = -1;      // below 0: every pixel counts
    bool operator==(const StencilUse&) const = default;
};

// Neighbours in drawing order that one call draws.
struct Batch {
    std::size_t first = 0; // quads
    std::size_t count = 0;
    std::array<GLuint, TextureUnits> textures{};
    int textureCount = 0;
    Blend blend = Blend::Normal;
    bool clipped = false;
    Rect clip;
    StencilUse stencil;
    std::uint8_t cleared = 0; // stencil bits to forget first
    bool operator==(const Batch&) const = default;
};

// Grows and never shrinks, and does not touch what it holds.
template <class T>
class Stream {
public:
    T* extend(std::size_t count) {
        if (size_ + count > capacity_) {
            capacity_ = std::max(size_ + count, capacity_ * 2);
            std::unique_ptr<T[]> larger(new T[capacity_]);
            std::copy_n(data_.get(), size_, larger.get());
            data_ = std::move(larger);
        }
        size_ += count;
        return data_.get() + size_ - count;
    }
    void clear() { size_ = 0; }
    void upload(GLuint buffer) const {
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(size_ * sizeof(T)), data_.get(), GL_STREAM_DRAW);
    }
    std::size_t size() const { return size_; }
    const T* at(std::size_t index) const { return data_.get() + index; }
    // Whether so many are the same here and there.
    bool agrees(const Stream& other, std::size_t first, std::size_t count) const {
        return count == 0 || std::memcmp(at(first), other.at(first), count * sizeof(T)) == 0;
    }

private:
    std::unique_ptr<T[]> data_;
    std::size_t size_ = 0;
    std::size_t capacity_ = 0;
};

struct FrameShapes {
    Stream<Vertex> vertices;
    Stream<Mark> marks;
    std::vector<Batch> batches;

    void clear() {
        vertices.clear();
        marks.clear();
        batches.clear();
    }
    Bounds boundsOf(std::size_t first, std::size_t count) const {
        Bounds bounds;
        for (std::size_t vertex = first * 4; vertex < (first + count) * 4; ++vertex)
            bounds.add(vertices.at(vertex)->position);
        return bounds;
    }
    // Whether so many quads are the same here and there.
    bool agrees(const FrameShapes& other, std::size_t first, std::size_t count) const {
        return vertices.agrees(other.vertices, first * 4, count * 4) && marks.agrees(other.marks, first * 4, count * 4);
    }
    // Whether all is the same but for what has moved by so little, or is a trace brighter or darker.
    bool resembles(const FrameShapes& other, float way) const {
        if (batches != other.batches || !marks.agrees(other.marks, 0, marks.size())) return false;
        constexpr int Trace = 4; // of 255
        const auto isNear = [](int one, int another) { return std::abs(one - another) <= Trace; };
        for (std::size_t i = 0; i < vertices.size(); ++i) {
            const Vertex& now = *vertices.at(i);
            const Vertex& then = *other.vertices.at(i);
            if (now.u != then.u || now.v != then.v || now.position.distance(then.position) > way) return false;
            const Color4& light = now.color;
            const Color4& before = then.color;
            if (!isNear(light.r, before.r) || !isNear(light.g, before.g) || !isNear(light.b, before.b) ||
                !isNear(light.a, before.a))
                return false;
        }
        return true;
    }
};

} // namespace engine
