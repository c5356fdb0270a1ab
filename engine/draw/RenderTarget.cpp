/*
 * Builds a framebuffer that draws into a texture, with a stencil buffer of the same size beside
 * it. create checks the size and returns the target once the framebuffer is complete; the
 * destructor deletes framebuffer and stencil buffer, while the texture is held through a Ref.
 */
#include "engine/draw/RenderTarget.h"

#include "engine/core/Log.h"
#include "engine/draw/Graphics.h"

#include <algorithm>

namespace engine {

std::unique_ptr<RenderTarget> RenderTarget::create(int width, int height) {
    GLint largest = 0;
    glGetIntegerv(GL_MAX_RENDERBUFFER_SIZE, &largest);
    if (width < 1 || height < 1 || std::max(width, height) > largest) {
        log("cannot draw into a picture of %d x %d", width, height);
        return nullptr;
    }
    std::unique_ptr<RenderTarget> target(new RenderTarget);
    Texture* texture = new Texture(width, height);
    ReleasePool::add(texture);
    target->texture_ = texture;

    glGenRenderbuffers(1, &target->stencil_);
    glBindRenderbuffer(GL_RENDERBUFFER, target->stencil_);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_STENCIL_INDEX8, width, height);

    glGenFramebuffers(1, &target->framebuffer_);
    // It stays bound on return; the renderer binds the framebuffer of its view before it draws.
    glBindFramebuffer(GL_FRAMEBUFFER, target->framebuffer_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture->handle(), 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, target->stencil_);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) return target;
    log("cannot draw into a picture of %d x %d", width, height);
    // The target goes out of scope here, and its destructor runs for what was made so far.
    return nullptr;
}

RenderTarget::~RenderTarget() {
    if (!graphicsSession()) return;
    glDeleteFramebuffers(1, &framebuffer_);
    glDeleteRenderbuffers(1, &stencil_);
}

} // namespace engine
