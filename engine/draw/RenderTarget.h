// Pixels in memory that can be drawn on: a canvas without a window, a picture of a node, a scene on its way out.
// The rows stand as in any other texture, the top one first.
#pragma once

#include "engine/draw/Texture.h"

#include <GLES2/gl2.h>

#include <memory>

namespace engine {

class RenderTarget {
public:
    // Null, with a log line, when the chip refuses that size.
    static std::unique_ptr<RenderTarget> create(int width, int height);
    ~RenderTarget();
    RenderTarget(const RenderTarget&) = delete;

    GLuint framebuffer() const { return framebuffer_; }
    Texture* texture() const { return texture_; }
    int width() const { return texture_->pixelWidth(); }
    int height() const { return texture_->pixelHeight(); }

private:
    RenderTarget() = default;
    GLuint framebuffer_ = 0;
    GLuint stencil_ = 0;
    Ref<Texture> texture_;
};

} // namespace engine
