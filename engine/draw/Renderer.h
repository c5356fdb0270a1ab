// Collects what a frame draws and sends it to the graphics chip in as few calls as the order allows. Neighbours in
// drawing order go together while they share clip, stencil and blending (normal and additive count as one) and need
// only a few textures between them; so the sprites of a sheet and the texts among them are one call.
//
// Points are in the window's design units, already transformed.
#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/draw/Texture.h"

#include <memory>
#include <span>

namespace engine {

enum class Blend { Normal, Additive, Multiply, Screen, None };

struct Vertex {
    Vec2 position;
    float u = 0; // in the texture, 0 to 1, from its upper left corner
    float v = 0;
    Color4 color;
};

class Renderer {
public:
    struct Statistics {
        int drawCalls = 0;
        int vertices = 0;
    };

    // What is drawn on: a framebuffer, the part of it in pixels from the lower left, and the design units that this
    // part shows.
    struct View {
        unsigned framebuffer = 0;
        Rect pixels;
        Rect units;
        // Pictures in memory have their top row first, a window its bottom row.
        bool topRowFirst = false;
        bool operator==(const View&) const = default;
    };

    // Needs an open canvas, which owns the one renderer.
    Renderer();
    ~Renderer();

    // As many as a chip takes, 8. A rasteriser in software starts with 1: it reads all textures of a call for every
    // pixel, while its calls cost next to nothing.
    void setTexturesPerCall(int count);

    // Four corners: lower left, lower right, upper left, upper right. A null texture draws plain colour.
    void quad(Texture* texture, Blend blend, const Vertex (&corners)[4]);
    // Room for `count` quads to fill in place, for those who draw many. Valid until the next call.
    std::span<Vertex> quads(Texture* texture, Blend blend, std::size_t count);
    // A rectangle of a node's space in plain colour.
    void rectangle(const Affine& world, const Rect& area, Color4 color, Blend blend = Blend::Normal);

    // Draws only inside the rectangle, and inside those pushed before.
    void pushClip(const Rect& rect);
    void popClip();
    // Between beginStencil and useStencil everything drawn forms the stencil; between useStencil and endStencil only
    // what lies inside it (outside when inverted) is drawn. Pixels with an alpha up to the threshold do not count.
    void beginStencil(float alphaThreshold);
    void useStencil(bool inverted);
    void endStencil();

    // Pixels a design unit: texts are rasterised for it.
    float pixelScale() const;
    // The nearest point that lies on a corner of pixels: what is placed there looks crisp.
    Vec2 onPixel(Vec2 point) const;

    // Sends what has been collected.
    void flush();
    // Of the last frame that was sent.
    const Statistics& statistics() const;

    // Sends what has been collected and draws on `view` from here on, without clips and stencils, until the view that
    // was there before is restored the same way.
    View setView(const View& view);
    // Fills the view with one colour, alpha multiplied in, and forgets its stencils.
    void clear(ColorF color);

    // Draws a frame on `view`, which is black at first and keeps what it shows. Only where the frame differs from
    // the last one, in a few rectangles, it is drawn: a still screen costs the walk through its nodes and no more.
    // True when anything was new.
    //
    // Sparks, a swaying lantern: what hardly moves looks the same when it does so less often. Where the processor draws
    // and the frame `mayWait`, such a frame is left out, up to two in a row.
    void beginFrame(const View& view);
    bool finishFrame(bool mayWait = false);
    // How many had something new so far.
    int sentFrames() const;
    // Draws all of the last frame once more, to be compared with what its parts have left on the view. False when
    // pictures have changed since, or something else was drawn over it.
    bool repeatFrame();

    // Fills another view with a picture, pixel for pixel. Between frames only. Of a picture that the last frame was
    // drawn on it takes only what that frame has changed, for a view that still shows the one before.
    enum class Copy { Whole, Changes };
    void copy(Texture* picture, const View& view, Copy what = Copy::Whole);
    // No chip draws, but the processor, for whom each pixel counts.
    bool isSoftware() const;

private:
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace engine
