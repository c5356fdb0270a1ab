#include "engine/draw/Canvas.h"

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/draw/Fonts.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/Headless.h"
#include "engine/draw/RenderTarget.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/draw/Window.h"
#include "engine/scene/Director.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Screen.h"
#include "engine/store/Files.h"

#include <cmath>

namespace engine {

namespace {

struct Capture {
    std::string path;
    std::function<void(bool saved, const std::string& path)> done;
};

void answer(Capture capture, bool saved) {
    if (capture.done) post([capture = std::move(capture), saved] { capture.done(saved, capture.path); });
}

int sessions = 0;

// Without a window the driver keeps what it was given until somebody wants to see it, and frames would pile up there.
// After so many it is waited for: to wait for each of them would cost more than drawing them.
constexpr int MostUnseenFrames = 16;

// The chip keeps the alpha multiplied into the colours, a picture does not.
void divide(Image& image) {
    for (std::size_t i = 0; i + 3 < image.pixels.size(); i += 4) {
        const unsigned alpha = image.pixels[i + 3];
        if (alpha == 0 || alpha == 255) continue;
        for (std::size_t channel = 0; channel < 3; ++channel)
            image.pixels[i + channel] =
                std::uint8_t(std::min(255u, (image.pixels[i + channel] * 255u + alpha / 2) / alpha));
    }
}

Image read(const RenderTarget& target) {
    const int width = target.width();
    const int height = target.height();
    Image image{width, height, std::vector<std::uint8_t>(std::size_t(width) * std::size_t(height) * 4)};
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer());
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    divide(image);
    return image;
}

} // namespace

struct Canvas::State {
    // The later ones need the earlier ones, and go first.
    std::unique_ptr<Window> window;
    std::unique_ptr<Headless> headless;
    std::unique_ptr<RenderTarget> target; // keeps what is shown: a window forgets it
    std::unique_ptr<Renderer> renderer;
    std::vector<Capture> captures;
    int unseenFrames = 0; // drawn without a window since somebody looked

    bool makeTarget(Size pixels);
    void followWindow();
    void showInWindow(bool hasLostPicture);
};

bool Canvas::State::makeTarget(Size pixels) {
    auto made = RenderTarget::create(int(pixels.width), int(pixels.height));
    if (!made) return false;
    made->texture()->setSmooth(false); // it is copied pixel for pixel
    target = std::move(made);
    return true;
}

void Canvas::State::followWindow() {
    const Size pixels = window->pixels();
    if (int(pixels.width) != target->width() || int(pixels.height) != target->height()) makeTarget(pixels);
}

// A driver in software has one picture for the window and keeps it; a chip takes turns with several.
void Canvas::State::showInWindow(bool hasLostPicture) {
    const Rect area({}, window->pixels());
    const bool isKept = renderer->isSoftware() && !hasLostPicture;
    renderer->copy(target->texture(), {0, area, area, false}, isKept ? Renderer::Copy::Changes : Renderer::Copy::Whole);
    window->show();
}

Canvas& canvas() {
    static Canvas& canvas = *new Canvas;
    return canvas;
}

int graphicsSession() { return canvas().isOpen() ? sessions : 0; }

Canvas::Canvas()
    : state_(std::make_unique<State>()) {}
Canvas::~Canvas() = default;

bool Canvas::isOpen() const { return state_->window || state_->headless; }
bool Canvas::isWindow() const { return state_->window != nullptr; }
bool Canvas::isHidden() const { return state_->window && state_->window->isHidden(); }
Renderer& Canvas::renderer() { return *state_->renderer; }

bool Canvas::openWindow(const std::string& title, Size pixels) {
    close();
    ++sessions;
    state_->window = Window::open(title, pixels);
    if (!state_->window) return false;
    screen().setFrameSize(state_->window->pixels());
    state_->renderer = std::make_unique<Renderer>();
    if (!state_->makeTarget(state_->window->pixels())) close();
    return isOpen();
}

bool Canvas::openOffscreen(Size pixels) {
    if (isWindow()) close();
    if (!state_->headless) {
        close();
        ++sessions;
        state_->headless = Headless::open();
        if (!state_->headless) return false;
        state_->renderer = std::make_unique<Renderer>();
    }
    if (!state_->makeTarget(pixels)) close();
    return isOpen();
}

void Canvas::close() {
    // What was loaded without graphics, or into those that go now, has no picture: it is loaded anew when it is needed.
    fonts().forgetGlyphs();
    spriteFrames().removeAll();
    textures().removeAll();
    state_->captures.clear();
    state_->renderer.reset();
    state_->target.reset();
    state_->headless.reset();
    state_->window.reset();
}

bool Canvas::pollEvents() { return !state_->window || state_->window->pollEvents(); }

void Canvas::beginFrame() {
    if (state_->window) state_->followWindow();
    state_->renderer->beginFrame(
        {state_->target->framebuffer(), screen().viewport(), {{}, screen().windowSize()}, true});
}

void Canvas::endFrame() {
    const bool isNew = state_->renderer->finishFrame(state_->window && state_->captures.empty());
    fonts().endFrame();
    if (!state_->captures.empty()) {
        const Image image = readPixels();
        for (Capture& capture : std::exchange(state_->captures, {})) {
            const bool saved = image.save(capture.path);
            answer(std::move(capture), saved);
        }
    }
    if (state_->window) {
        const bool hasLostPicture = state_->window->hasLostPicture();
        if (hasLostPicture || isNew) state_->showInWindow(hasLostPicture);
    } else if (isNew && ++state_->unseenFrames == MostUnseenFrames) {
        glFinish();
        state_->unseenFrames = 0;
    }
}

Image Canvas::readPixels() {
    if (!isOpen()) return {};
    state_->renderer->flush();
    state_->unseenFrames = 0;
    return read(*state_->target);
}

bool Canvas::validate() {
    const Image shown = readPixels();
    return !state_->renderer->repeatFrame() || readPixels().pixels == shown.pixels;
}

Image Canvas::drawNode(Node* node) {
    if (!isOpen() || !node) return {};
    // Where it is going to be drawn: in its parent as that was drawn last.
    const Affine above = node->parent() ? node->parent()->worldTransform() : Affine();
    const Rect area = (above * node->nodeToParent()).apply(Rect({}, node->contentSize()));
    const auto target = RenderTarget::create(int(std::ceil(area.width)), int(std::ceil(area.height)));
    if (!target) return {};
    const Size size = target->texture()->size();
    Renderer& renderer = *state_->renderer;
    const Renderer::View before = renderer.setView({target->framebuffer(), {{}, size}, {area.origin(), size}, true});
    renderer.clear({0, 0, 0, 0});
    node->visit(renderer);
    renderer.setView(before);
    return read(*target);
}

Image Canvas::drawScene() { return drawNode(director().runningScene()); }

void Canvas::capture(const std::string& file, std::function<void(bool saved, const std::string& path)> done) {
    const bool plain = file.find('/') == std::string::npos;
    Capture capture{plain ? files().writablePath() + file : file, std::move(done)};
    if (isOpen())
        state_->captures.push_back(std::move(capture));
    else
        answer(std::move(capture), false);
}

} // namespace engine
