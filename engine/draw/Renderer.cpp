/*
 * Gathers quads into batches and sends them to OpenGL ES, leaving out what already stands on the
 * view. quads appends vertices and marks to State::shapes and has State::begin open a batch when
 * blending, clip, stencil or texture room calls for it. Within a frame, finishFrame compares these
 * shapes with the frame sent last, State::shown, and redraws just the rectangles that differ, each
 * through drawnArea. Outside a frame, or when flush is called in the middle of one, the shapes are
 * sent whole. Either way sendBatches sets up the view, and send applies clip, stencil, blending
 * and textures batch by batch.
 */
#include "engine/draw/Renderer.h"

#include "engine/core/Log.h"
#include "engine/draw/FrameShapes.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/Places.h"
#include "engine/draw/ShaderProgram.h"

#include <GLES2/gl2.h>
#include <cassert>
#include <cstddef>
#include <optional>

namespace engine {

namespace {

// As many quads as 16-bit indices reach.
constexpr std::size_t QuadsPerCall = 65536 / 4;
// Each nested stencil takes one bit of the stencil buffer.
constexpr std::size_t DeepestStencil = 8;

// Factors for glBlendFunc. send picks the row by the number of the Blend, so a new value there
// needs a row at the same place.
struct BlendWay {
    GLenum source;
    GLenum target;
};
// In the order of Blend. Additive pictures are told apart by their marks.
constexpr BlendWay blendWays[] = {{GL_ONE, GL_ONE_MINUS_SRC_ALPHA},
                                  {GL_ONE, GL_ONE_MINUS_SRC_ALPHA},
                                  {GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA},
                                  {GL_ONE, GL_ONE_MINUS_SRC_COLOR},
                                  {GL_ONE, GL_ZERO}};

// Whole pixels of a framebuffer, counted as the chip does.
struct PixelArea {
    int left = 0;
    int bottom = 0;
    int right = 0;
    int top = 0;

    // Areas that do not meet give edges in the wrong order, so isEmpty has to be asked before
    // apply: glScissor refuses a negative width or height.
    PixelArea within(const PixelArea& other) const {
        return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right),
                std::min(top, other.top)};
    }
    bool isEmpty() const { return left >= right || bottom >= top; }
    void apply() const { glScissor(left, bottom, right - left, top - bottom); }
};

} // namespace

struct Renderer::State {
    struct StencilLevel {
        float threshold = 1;
        bool forming = true;
        bool inverted = false;
    };

    View view;
    std::vector<Rect> clips;
    std::vector<StencilLevel> stencils;

    int units = TextureUnits;
    bool isSoftware = false;
    FrameShapes shapes;
    // The frame that was sent last, while nothing else has been drawn since.
    struct Shown {
        FrameShapes shapes;
        View view;
        int textureChanges = 0;
        bool isKnown = false;
    };
    Shown shown;
    int sentFrames = 0;
    int leftOut = 0;                                 // frames since then that hardly differed
    std::optional<std::vector<PixelArea>> sentAreas; // of the last frame; none when it was drawn whole
    std::optional<PixelArea> drawnArea;              // the only one that is drawn now; all of the view without one
    bool isFrameWhole = false;                       // a frame has begun, and nothing of it has been sent
    // Clip or stencil changed: the next quads begin a batch.
    bool changed = true;
    // Stencil bits that the next batch has to clear before it draws; begin hands them over and
    // sets this back to 0.
    std::uint8_t cleared = 0;
    Statistics counting;
    Statistics finished;

    GLuint vertexBuffer = 0;
    GLuint markBuffer = 0;
    GLuint indexBuffer = 0;
    GLuint white = 0;
    std::unique_ptr<ShaderProgram> programs[4][2]; // by textures (1, 2, 4, 8) and by whether pixels are cut away

    State();
    ~State();
    StencilUse stencilUse() const;
    Batch& begin(Blend blend);
    ShaderProgram& program(int textures, bool cuts);
    void applyView();
    bool applyClip(const Batch& batch);
    PixelArea pixelsOf(const Rect& area) const;
    bool reaches(const Batch& batch, const PixelArea& area) const;
    void applyStencil(const Batch& batch);
    void send(const Batch& batch);
    void sendShapes();
    void upload();
    void draw();
    void sendBatches();
    void fill(ColorF color);
    bool canWait();
    bool isComparable() const;
    bool sendDifference();
    std::optional<std::vector<PixelArea>> difference() const;
};

Renderer::State::State() {
    const auto* chip = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const std::string_view name = chip ? chip : "";
    for (const char* software : {"llvmpipe", "softpipe", "SwiftShader"})
        isSoftware = isSoftware || name.find(software) != name.npos;
    if (isSoftware) units = 1;

    glGenBuffers(1, &vertexBuffer);
    glGenBuffers(1, &markBuffer);
    glGenBuffers(1, &indexBuffer);
    std::vector<std::uint16_t> indices;
    indices.reserve(QuadsPerCall * 6);
    // Two triangles a quad, 0 1 2 and 2 1 3, so quad 1 gets 4 5 6 6 5 7. The last quad ends at
    // 16383 * 4 + 3 = 65535, the largest 16-bit index.
    for (std::size_t quad = 0; quad < QuadsPerCall; ++quad)
        for (int corner : {0, 1, 2, 2, 1, 3})
            indices.push_back(std::uint16_t(quad * 4 + corner));
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 2), indices.data(), GL_STATIC_DRAW);

    const std::uint8_t pixel[4] = {255, 255, 255, 255};
    glGenTextures(1, &white);
    glBindTexture(GL_TEXTURE_2D, white);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

Renderer::State::~State() {
    const GLuint buffers[] = {vertexBuffer, markBuffer, indexBuffer};
    glDeleteBuffers(3, buffers);
    glDeleteTextures(1, &white);
}

Renderer::Renderer()
    : state_(std::make_unique<State>()) {}
Renderer::~Renderer() = default;

// --- Collecting

Batch& Renderer::State::begin(Blend blend) {
    Batch& batch = shapes.batches.emplace_back();
    batch.first = shapes.vertices.size() / 4;
    batch.blend = blend;
    batch.clipped = !clips.empty();
    if (batch.clipped) batch.clip = clips.back();
    batch.stencil = stencilUse();
    // Handed over once: a later batch of the same stencil that cleared again would wipe what has
    // been formed.
    batch.cleared = std::exchange(cleared, 0);
    changed = false;
    return batch;
}

std::span<Vertex> Renderer::quads(Texture* texture, Blend blend, std::size_t count) {
    State& state = *state_;
    // Under the blending of Normal a source alpha of 0 leaves the target at full weight, which is
    // adding. The mark carries that 0 for the shader, so additive quads can stay in a batch with
    // normal ones.
    const Mark additive{0, std::uint8_t(blend == Blend::Additive ? 0 : 255)};
    if (blend == Blend::Additive) blend = Blend::Normal;
    const GLuint handle = texture && texture->handle() ? texture->handle() : state.white;

    Batch* batch = state.changed || state.shapes.batches.empty() ? nullptr : &state.shapes.batches.back();
    if (!batch || batch->blend != blend) batch = &state.begin(blend);
    int unit = 0;
    // Ends at the unit that holds the texture, or at textureCount when none does. With units at 2
    // and a batch of A and B, A gives 0 and joins; C gives 2 and begins a batch in which it takes
    // unit 0.
    while (unit < batch->textureCount && batch->textures[unit] != handle)
        ++unit;
    if (unit == state.units) {
        batch = &state.begin(blend);
        unit = 0;
    }
    if (unit == batch->textureCount) batch->textures[batch->textureCount++] = handle;
    batch->count += count;

    Mark mark = additive;
    mark.unit = std::uint8_t(unit);
    std::fill_n(state.shapes.marks.extend(count * 4), count * 4, mark);
    return {state.shapes.vertices.extend(count * 4), count * 4};
}

void Renderer::setTexturesPerCall(int count) { state_->units = std::clamp(count, 1, TextureUnits); }

void Renderer::quad(Texture* texture, Blend blend, const Vertex (&corners)[4]) {
    std::copy_n(corners, 4, quads(texture, blend, 1).begin());
}

void Renderer::rectangle(const Affine& world, const Rect& area, Color4 color, Blend blend) {
    const auto corner = [&](float x, float y) { return Vertex{world.apply(Vec2(x, y)), 0, 0, color}; };
    quad(nullptr, blend,
         {corner(area.x, area.y), corner(area.maxX(), area.y), corner(area.x, area.maxY()),
          corner(area.maxX(), area.maxY())});
}

// --- Clips and stencils

void Renderer::pushClip(const Rect& rect) {
    std::vector<Rect>& clips = state_->clips;
    Rect clip = rect;
    if (!clips.empty()) {
        const Rect& outer = clips.back();
        clip.x = std::max(rect.x, outer.x);
        clip.y = std::max(rect.y, outer.y);
        // With an outer clip from 0 to 10, a rectangle from 8 to 20 leaves x 8 and width 2. One
        // from 12 to 20 would leave -2 and gets 0, which applyClip takes as nothing to draw.
        clip.width = std::max(0.f, std::min(rect.maxX(), outer.maxX()) - clip.x);
        clip.height = std::max(0.f, std::min(rect.maxY(), outer.maxY()) - clip.y);
    }
    clips.push_back(clip);
    state_->changed = true;
}

void Renderer::popClip() {
    if (!state_->clips.empty()) state_->clips.pop_back();
    state_->changed = true;
}

void Renderer::beginStencil(float alphaThreshold) {
    if (state_->stencils.size() >= DeepestStencil)
        log("stencils are nested too deeply: one is left out");
    else
        state_->cleared |= std::uint8_t(1 << state_->stencils.size());
    // Also pushed when it is too deep, so that the matching endStencil removes this level and not
    // an outer one; stencilUse passes over levels without a bit.
    state_->stencils.push_back({alphaThreshold});
    state_->changed = true;
}

void Renderer::useStencil(bool inverted) {
    if (state_->stencils.empty()) return;
    state_->stencils.back().forming = false;
    state_->stencils.back().inverted = inverted;
    state_->changed = true;
}

void Renderer::endStencil() {
    if (!state_->stencils.empty()) state_->stencils.pop_back();
    state_->changed = true;
}

// Each level has a bit. Levels in use are tested, whether colours or another level's stencil are drawn; of the levels
// that are being formed the innermost gets the pixels.
StencilUse Renderer::State::stencilUse() const {
    StencilUse use;
    for (std::size_t level = 0; level < std::min(stencils.size(), DeepestStencil); ++level) {
        const std::uint8_t bit = std::uint8_t(1 << level);
        if (stencils[level].forming) {
            use.formed = bit;
            use.threshold = stencils[level].threshold < 1 ? stencils[level].threshold : -1;
        } else {
            use.tested |= bit;
            // Level 0 in use and level 1 in use inverted give tested 3 and expected 1: drawn where
            // bit 0 is set and bit 1 is not.
            if (!stencils[level].inverted) use.expected |= bit;
        }
    }
    return use;
}

// --- Where it goes

Renderer::View Renderer::setView(const View& view) {
    // First, while the old view still stands: what was collected belongs there.
    flush();
    state_->clips.clear();
    state_->stencils.clear();
    state_->changed = true;
    return std::exchange(state_->view, view);
}

void Renderer::clear(ColorF color) {
    flush();
    state_->shown.isKnown = false;
    state_->fill(color);
}

void Renderer::State::fill(ColorF color) {
    glBindFramebuffer(GL_FRAMEBUFFER, view.framebuffer);
    // glClear obeys the scissor and both masks, and applyStencil may have left colours or stencil
    // bits masked, so all of them are set before it.
    drawnArea ? glEnable(GL_SCISSOR_TEST) : glDisable(GL_SCISSOR_TEST);
    if (drawnArea) drawnArea->apply();
    glStencilMask(0xff);
    glClearStencil(0);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

float Renderer::pixelScale() const {
    const View& view = state_->view;
    return view.units.width > 0 && view.units.height > 0
               ? std::max(view.pixels.width / view.units.width, view.pixels.height / view.units.height)
               : 1;
}

Vec2 Renderer::onPixel(Vec2 point) const {
    const View& view = state_->view;
    if (view.units.width <= 0 || view.units.height <= 0) return point;
    const float x = view.pixels.width / view.units.width;
    const float y = view.pixels.height / view.units.height;
    // Rounded in pixels from the edge of the units: at 2 pixels a unit and units from 0, 10.3
    // becomes 20.6, then 21, then 10.5.
    return {view.units.x + std::round((point.x - view.units.x) * x) / x,
            view.units.y + std::round((point.y - view.units.y) * y) / y};
}

void Renderer::beginFrame(const View& view) {
    setView(view);
    // After setView, whose flush would take the mark away and fill the view at once.
    state_->isFrameWhole = true;
}

bool Renderer::finishFrame(bool mayWait) {
    State& state = *state_;
    assert(state.clips.empty() && state.stencils.empty() && "a node does not end the clip that it began");
    bool isNew = true;
    // Still set when no flush has come between, so all of the frame is in shapes and can be
    // compared. Otherwise its ground has been filled already, and the rest follows without a
    // comparison.
    if (std::exchange(state.isFrameWhole, false)) {
        isNew = !(mayWait && state.canWait()) && state.sendDifference();
    } else {
        flush(); // the rest of it
        state.sentAreas.reset();
    }
    // After a frame was sent these are the shapes of the one before, since sendDifference swaps
    // them. Of a frame left out they are its own, and shown stays as it was: small movements add
    // up against what is really on the view until they exceed the tolerance.
    state.shapes.clear();
    state.changed = true;
    if (!isNew) return false;
    state.leftOut = 0;
    state.finished = std::exchange(state.counting, {});
    ++state.sentFrames;
    return true;
}

int Renderer::sentFrames() const { return state_->sentFrames; }

// On black.
void Renderer::State::draw() {
    fill({0, 0, 0, 1});
    sendBatches();
}

// Counts the frame as left out when it can.
bool Renderer::State::canWait() {
    constexpr int MostLeftOut = 2;
    constexpr float Pixels = 2;
    // After two frames left out the next goes on to sendDifference, however little it differs.
    if (!isSoftware || leftOut == MostLeftOut || !isComparable()) return false;
    // The tolerance in units: where 200 pixels show 100 units, 2 pixels are 1 unit.
    if (!shapes.resembles(shown.shapes, Pixels * view.units.width / view.pixels.width)) return false;
    ++leftOut;
    return true;
}

bool Renderer::State::isComparable() const {
    return shown.isKnown && shown.view == view && shown.textureChanges == textureChanges();
}

// False when there is none.
bool Renderer::State::sendDifference() {
    std::optional<std::vector<PixelArea>> areas = difference();
    // An empty list means that nothing differs; no list at all means that everything has to be
    // drawn.
    if (areas && areas->empty()) return false;
    sentAreas = std::move(areas);
    // Once for all areas: they share the vertices and differ in the scissor alone.
    upload();
    if (!sentAreas) draw();
    for (const PixelArea& area : sentAreas.value_or(std::vector<PixelArea>())) {
        drawnArea = area;
        draw();
    }
    drawnArea.reset();
    std::swap(shown.shapes, shapes);
    shown.view = view;
    shown.textureChanges = textureChanges();
    shown.isKnown = true;
    return true;
}

// Where the frame differs from the one that is shown: around the quads that are not the same, as they were and as they
// are. None when it may differ everywhere.
std::optional<std::vector<PixelArea>> Renderer::State::difference() const {
    if (!isComparable()) return {};
    // The loop below reads both frames at the same first and count, which needs equal batches.
    if (shapes.batches != shown.shapes.batches) return {};
    Places places(view.units, isSoftware ? 40 : 4); // calls cost a processor little, and pixels much
    for (const Batch& batch : shapes.batches) {
        if (shapes.agrees(shown.shapes, batch.first, batch.count)) continue;
        for (std::size_t quad = batch.first; quad < batch.first + batch.count; ++quad) {
            if (shapes.agrees(shown.shapes, quad, 1)) continue;
            // A quad that moved has to vanish from its old place as well as appear at its new one.
            // What clip or view hides adds nothing, so a change out of sight may leave the list
            // empty and the frame unsent.
            for (const FrameShapes* frame : {&shapes, &shown.shapes}) {
                Bounds changed = frame->boundsOf(quad, 1);
                if (batch.clipped) changed.keepWithin(batch.clip);
                changed.keepWithin(view.units);
                if (!changed.isEmpty()) places.add(changed);
            }
        }
    }
    std::vector<PixelArea> areas;
    for (const Bounds& place : places.all()) {
        const PixelArea area = pixelsOf({place.left, place.bottom, place.right - place.left, place.top - place.bottom});
        // An edge between two pixels may touch the one beyond.
        areas.push_back({area.left - 1, area.bottom - 1, area.right + 1, area.top + 1});
    }
    return areas;
}

bool Renderer::repeatFrame() {
    State& state = *state_;
    if (!state.shown.isKnown || state.shown.textureChanges != textureChanges()) return false;
    const View before = std::exchange(state.view, state.shown.view);
    // The shown shapes are lent to draw and put back below, so that later frames can still be
    // compared with them.
    std::swap(state.shown.shapes, state.shapes);
    state.upload();
    state.draw();
    std::swap(state.shown.shapes, state.shapes);
    state.view = before;
    state.counting = {};
    return true;
}

bool Renderer::isSoftware() const { return state_->isSoftware; }

void Renderer::copy(Texture* picture, const View& view, Copy what) {
    // The view is exchanged by hand and the quad goes out through sendShapes: a flush would mark
    // the shown frame as unknown, and the next frame would be drawn whole. The shapes have to be
    // empty beforehand, or they would go to this view too.
    const View before = std::exchange(state_->view, view);
    const float top = view.topRowFirst ? 1 : 0;
    const Rect& area = view.units;
    quad(picture, Blend::None,
         {{{area.x, area.y}, 0, 1 - top, {}},
          {{area.maxX(), area.y}, 1, 1 - top, {}},
          {{area.x, area.maxY()}, 0, top, {}},
          {{area.maxX(), area.maxY()}, 1, top, {}}});
    const bool isWhole = what == Copy::Whole || !state_->sentAreas;
    if (isWhole) state_->sendShapes();
    const int rows = int(view.pixels.height);
    for (const PixelArea& area : isWhole ? std::vector<PixelArea>() : *state_->sentAreas) {
        state_->drawnArea = area;
        // The areas count rows from the top of the picture, a window from its bottom: of 100 rows,
        // 10 to 30 become 70 to 90.
        if (!view.topRowFirst) state_->drawnArea = {area.left, rows - area.top, area.right, rows - area.bottom};
        state_->sendShapes();
    }
    state_->drawnArea.reset();
    state_->shapes.clear();
    state_->changed = true;
    state_->view = before;
    state_->counting = {};
}

const Renderer::Statistics& Renderer::statistics() const { return state_->finished; }

// --- Sending

ShaderProgram& Renderer::State::program(int textures, bool cuts) {
    // 1 and 2 textures take places 0 and 1, 3 and 4 take 2, more take 3; so three textures run in
    // the shader for 1 << 2 = 4. At least one is needed, which quads provides for each batch.
    const int size = textures > 4 ? 3 : textures > 2 ? 2 : textures - 1;
    std::unique_ptr<ShaderProgram>& program = programs[size][cuts];
    if (!program) program = std::make_unique<ShaderProgram>(1 << size, cuts);
    return *program;
}

void Renderer::State::applyView() {
    glBindFramebuffer(GL_FRAMEBUFFER, view.framebuffer);
    // Sizes that were scaled there and back may end just below a whole pixel.
    const auto edge = [](float pixel) { return GLint(std::lround(pixel)); };
    // Both edges are rounded and the size is their difference, so views that share an edge meet
    // there without a gap or an overlap.
    const GLint left = edge(view.pixels.x);
    const GLint bottom = edge(view.pixels.y);
    glViewport(left, bottom, edge(view.pixels.maxX()) - left, edge(view.pixels.maxY()) - bottom);
    glEnable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
}

PixelArea Renderer::State::pixelsOf(const Rect& area) const {
    const float scaleX = view.pixels.width / view.units.width;
    const float scaleY = view.pixels.height / view.units.height;
    const auto column = [&](float x) { return int(std::lround(view.pixels.x + (x - view.units.x) * scaleX)); };
    const auto row = [&](float y) {
        const float up = (y - view.units.y) * scaleY;
        return int(std::lround(view.pixels.y + (view.topRowFirst ? view.pixels.height - up : up)));
    };
    // Counting rows from the top turns the order round: with 100 pixels for 50 units, y 10 and 20
    // give rows 80 and 60, so bottom is 60 and top 80.
    const auto [bottom, top] = std::minmax({row(area.y), row(area.maxY())});
    return {column(area.x), bottom, column(area.maxX()), top};
}

// Whether one of its pixels may lie there.
bool Renderer::State::reaches(const Batch& batch, const PixelArea& area) const {
    const Bounds all = shapes.boundsOf(batch.first, batch.count);
    const PixelArea drawn = pixelsOf({all.left, all.bottom, all.right - all.left, all.top - all.bottom});
    return !PixelArea{drawn.left - 1, drawn.bottom - 1, drawn.right + 1, drawn.top + 1}.within(area).isEmpty();
}

// False when nothing of the batch can be seen.
bool Renderer::State::applyClip(const Batch& batch) {
    if (!batch.clipped && !drawnArea) {
        glDisable(GL_SCISSOR_TEST);
        return true;
    }
    PixelArea area = batch.clipped ? pixelsOf(batch.clip) : *drawnArea;
    if (drawnArea) area = area.within(*drawnArea);
    // A batch with stencil bits to clear goes on even when its quads miss the drawn area, since
    // later batches may test those bits there.
    if (area.isEmpty() || (drawnArea && !batch.cleared && !reaches(batch, area))) return false;
    glEnable(GL_SCISSOR_TEST);
    area.apply();
    return true;
}

void Renderer::State::applyStencil(const Batch& batch) {
    if (batch.cleared) {
        // The mask spares the bits of outer levels, which may still be in use.
        glStencilMask(batch.cleared);
        glClearStencil(0);
        glClear(GL_STENCIL_BUFFER_BIT);
    }
    const StencilUse& use = batch.stencil;
    const GLboolean colors = !use.formed;
    glColorMask(colors, colors, colors, colors);
    if (!use.tested && !use.formed) {
        glDisable(GL_STENCIL_TEST);
        return;
    }
    glEnable(GL_STENCIL_TEST);
    glStencilMask(use.formed);
    // The reference serves both the test and the write. With level 0 forming and level 1 in use it
    // is 3: the test looks at bit 1 through the mask 2, and GL_REPLACE writes bit 0 alone through
    // the stencil mask 1.
    glStencilFunc(GL_EQUAL, use.expected | use.formed, use.tested);
    glStencilOp(GL_KEEP, GL_KEEP, use.formed ? GL_REPLACE : GL_KEEP);
}

void Renderer::State::send(const Batch& batch) {
    // Before applyStencil, since the scissor also bounds its glClear.
    if (!applyClip(batch)) return;
    applyStencil(batch);
    const BlendWay& way = blendWays[int(batch.blend)];
    glBlendFunc(way.source, way.target);
    for (int unit = 0; unit < batch.textureCount; ++unit) {
        glActiveTexture(GLenum(GL_TEXTURE0 + unit));
        glBindTexture(GL_TEXTURE_2D, batch.textures[unit]);
    }

    const ShaderProgram& shown = program(batch.textureCount, batch.stencil.threshold >= 0);
    glUseProgram(shown.handle);
    const float x = 2 / view.units.width;
    const float y = (view.topRowFirst ? -2 : 2) / view.units.height;
    // Takes units to the range -1 to 1: for x from 0 to 800 the factor is 0.0025 and the offset
    // -1, so 400 lands at 0. With the top row first, y is mirrored.
    glUniform4f(shown.view, x, y, -1 - view.units.x * x, (view.topRowFirst ? 1 : -1) - view.units.y * y);
    glUniform1f(shown.threshold, batch.stencil.threshold);

    for (std::size_t done = 0; done < batch.count; done += QuadsPerCall) {
        // The indices start at 0 in each call, so the attribute pointers move on instead. A batch
        // of 20000 quads takes two calls, of 16384 and 3616.
        const std::size_t vertex = (batch.first + done) * 4;
        const auto at = [](std::size_t bytes) { return reinterpret_cast<const void*>(bytes); };
        glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
        const std::size_t from = vertex * sizeof(Vertex);
        glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(from + offsetof(Vertex, position)));
        glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(from + offsetof(Vertex, u)));
        glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), at(from + offsetof(Vertex, color)));
        glBindBuffer(GL_ARRAY_BUFFER, markBuffer);
        glVertexAttribPointer(3, 2, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Mark), at(vertex * sizeof(Mark)));
        const std::size_t quads = std::min(QuadsPerCall, batch.count - done);
        glDrawElements(GL_TRIANGLES, GLsizei(quads * 6), GL_UNSIGNED_SHORT, nullptr);
        ++counting.drawCalls;
        counting.vertices += int(quads * 4);
    }
}

void Renderer::flush() {
    State& state = *state_;
    // A frame that is sent in parts gets its black ground before the first part.
    if (std::exchange(state.isFrameWhole, false)) state.fill({0, 0, 0, 1});
    if (state.shapes.batches.empty()) return;
    state.shown.isKnown = false;
    state.sendShapes();
    state.shapes.clear();
    state.changed = true;
}

// Keeps the shapes, so that copy can send them again for each area; clearing is left to the
// caller.
void Renderer::State::sendShapes() {
    if (shapes.batches.empty()) return;
    upload();
    sendBatches();
}

void Renderer::State::upload() {
    shapes.vertices.upload(vertexBuffer);
    shapes.marks.upload(markBuffer);
}

void Renderer::State::sendBatches() {
    applyView();
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    for (GLuint attribute = 0; attribute < 4; ++attribute)
        glEnableVertexAttribArray(attribute);
    for (const Batch& batch : shapes.batches)
        send(batch);
    // glBindTexture acts on the active unit, so code that binds without choosing one finds unit 0.
    glActiveTexture(GL_TEXTURE0);
}

} // namespace engine
