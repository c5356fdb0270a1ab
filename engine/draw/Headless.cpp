/*
 * Opens an EGL display without a window system, makes an OpenGL ES 2 context current on the
 * calling thread, and undoes both when the object goes.
 */
#include "engine/draw/Headless.h"

#include "engine/core/Log.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>

namespace engine {

std::unique_ptr<Headless> Headless::open() {
    std::unique_ptr<Headless> headless(new Headless);
    const EGLDisplay display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    // Without EGL_DONT_CARE only configurations that can draw to windows would match.
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES2_BIT, EGL_SURFACE_TYPE, EGL_DONT_CARE, EGL_NONE};
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 2, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    if (display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr)) {
        // Kept only after a successful start, so that the destructor ends no display that never
        // started.
        headless->display_ = display;
        if (eglBindAPI(EGL_OPENGL_ES_API) && eglChooseConfig(display, wanted, &config, 1, &count) && count > 0)
            headless->context_ = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
    }
    if (headless->context_ && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, headless->context_))
        return headless;
    // The error is read before the destructor runs, whose own EGL calls would replace it.
    log("there is no graphics driver (EGL error %x)", unsigned(eglGetError()));
    return nullptr;
}

Headless::~Headless() {
    if (!display_) return;
    eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    if (context_) eglDestroyContext(display_, context_);
    eglTerminate(display_);
}

} // namespace engine
