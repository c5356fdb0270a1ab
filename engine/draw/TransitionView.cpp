/*
 * Renders the old scene once and the new one in each later frame into textures, then draws both as
 * bent, cut or faded quads to show a change of scenes. The constructor fills the old texture, and
 * draw() refreshes the new one, wraps both in a Picture and hands them with the clamped progress
 * to compose(), which picks a function by kind. Those functions hold no state: a frame follows
 * from the progress alone. They work in shares of the screen with y counting upwards, and Picture
 * turns these into window units. Later quads cover earlier ones, so the order of calls within a
 * kind matters.
 */
#include "engine/draw/TransitionView.h"

#include "engine/draw/Canvas.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/RenderTarget.h"
#include "engine/draw/Sector.h"
#include "engine/scene/Easing.h"
#include "engine/scene/Screen.h"

#include <functional>
#include <numbers>

namespace engine {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// One of the two scenes as a picture that can be bent, cut and faded. Points on it run from 0 to 1, from the lower
// left; points on the screen likewise.
class Picture {
public:
    // Keeps a reference and a bare pointer, so a Picture must not outlive the frame it is made in:
    // the texture belongs to a RenderTarget that take() may replace.
    Picture(Renderer& renderer, Texture* texture, Size size)
        : renderer_(renderer)
        , texture_(texture)
        , size_(size) {}

    // A part of the picture, each of its corners moved by `bend`. Null bends nothing.
    using Bend = std::function<Vec2(Vec2)>;
    // The texture coordinates come from the unbent corner and the position from the bent one. A
    // null bend therefore shows a cut-out in its own place, while a bend moves or distorts it.
    void part(const Rect& part, const Bend& bend, float opacity = 1, float light = 1) const {
        const int shade = int(std::clamp(light, 0.f, 1.f) * 255);
        const Color4 color(shade, shade, shade, int(std::clamp(opacity, 0.f, 1.f) * 255));
        Vertex corners[4];
        for (int corner = 0; corner < 4; ++corner) {
            // Bit 0 of the number picks right over left and bit 1 upper over lower: lower left,
            // lower right, upper left, upper right. band() and sector() hand over their corners in
            // the same order.
            const Vec2 at(corner % 2 ? part.maxX() : part.x, corner / 2 ? part.maxY() : part.y);
            corners[corner] = vertex(at, bend ? bend(at) : at, color);
        }
        renderer_.quad(texture_, Blend::Normal, corners);
    }
    void whole(const Bend& bend = {}, float opacity = 1) const { part({0, 0, 1, 1}, bend, opacity); }
    // In small pieces, for bends that are no straight lines.
    void curved(const Bend& bend, float light = 1) const {
        // Within a quad the texture runs in straight lines, so a perspective bend over the whole
        // picture would show a kink along the diagonal. With 32 by 18 pieces the error is too
        // small to notice. Piece 33 is column 1 of row 1.
        constexpr int Columns = 32;
        constexpr int Rows = 18;
        for (int i = 0; i < Columns * Rows; ++i)
            part({float(i % Columns) / Columns, float(i / Columns) / Rows, 1.f / Columns, 1.f / Rows}, bend, 1, light);
    }
    // A band of plain colour over the whole height, from one colour on its left to another on its right.
    void band(float left, float right, Color4 leftColor, Color4 rightColor) const {
        // There is no texture here, so the picture point is left at zero. The picture lends only
        // its size, which makes before.band() and after.band() draw the same.
        renderer_.quad(nullptr, Blend::Normal,
                       {vertex({}, {left, 0}, leftColor), vertex({}, {right, 0}, rightColor),
                        vertex({}, {left, 1}, leftColor), vertex({}, {right, 1}, rightColor)});
    }
    // Cuts the picture into tiles and asks for the size that each one has left.
    void tiles(int columns, int rows, const std::function<Size(int column, int row)>& left) const {
        const Size tile{1.f / float(columns), 1.f / float(rows)};
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) {
                // The share is a part of the tile's own size, from 0 to 1. A tile with nothing
                // left in either direction is skipped, and more than 1 is cut down so that tiles
                // do not overlap.
                const Size share = left(column, row);
                if (share.width <= 0 || share.height <= 0) continue;
                const Vec2 middle((float(column) + 0.5f) * tile.width, (float(row) + 0.5f) * tile.height);
                // The tile shrinks around its middle. As it is not bent, it is cropped and not
                // scaled: with 16 columns a tile is 0.0625 wide, and a share of 0.5 shows the
                // middle 0.03125 of it.
                const Size size{tile.width * std::min(share.width, 1.f), tile.height * std::min(share.height, 1.f)};
                part({middle.x - size.width / 2, middle.y - size.height / 2, size.width, size.height}, {});
            }
    }
    // Draws the part of the picture that a clock hand has passed after `share` of its turn, as a
    // fan of triangles around the middle.
    void sector(float share, bool clockwise) const {
        const Vec2 middle(0.5f, 0.5f);
        // The hand turns evenly on the screen, which is wider than it is high.
        const std::vector<Vec2> outline =
            sectorOutline({0, 0, size_.width, size_.height}, Vec2(size_) * 0.5f, share, clockwise);
        // Written as i + 1 < size() because size() - 1 would wrap round to a huge number for an
        // empty outline.
        for (std::size_t i = 0; i + 1 < outline.size(); ++i) {
            const auto at = [&](Vec2 point) {
                // The outline is in window units, and vertex() wants shares of the screen and
                // multiplies by the size again.
                const Vec2 place(point.x / size_.width, point.y / size_.height);
                return vertex(place, place, {});
            };
            const Vertex last = at(outline[i + 1]);
            // A quad with its last corner doubled is a single triangle, since its second half has
            // no area.
            renderer_.quad(texture_, Blend::Normal, {vertex(middle, middle, {}), at(outline[i]), last, last});
        }
    }
    float aspect() const { return size_.width / size_.height; }

private:
    // `from` is the point on the picture and `to` the place on the screen. Points count from the
    // lower edge but texture rows from the upper one, hence 1 - from.y.
    Vertex vertex(Vec2 from, Vec2 to, Color4 color) const {
        return {{to.x * size_.width, to.y * size_.height}, from.x, 1 - from.y, color};
    }

    Renderer& renderer_;
    Texture* texture_;
    Size size_;
};

// --- Ways to bend a picture

Picture::Bend move(float x, float y) {
    return [=](Vec2 at) { return at + Vec2(x, y); };
}

// Around the middle of the screen, or around another point of it.
Picture::Bend zoom(float scale, Vec2 center = {0.5f, 0.5f}) {
    return [=](Vec2 at) { return center + (at - center) * scale; };
}

// The width is first measured in screen heights, or a turned picture would be skewed. With an
// aspect of 2 the middle of the right edge lies 1 height from the centre, and a quarter turn puts
// it 1 height above the centre, at y = 1.5.
Picture::Bend turnAndZoom(float angle, float scale, float aspect) {
    return [=](Vec2 at) {
        const Vec2 way((at.x - 0.5f) * aspect, at.y - 0.5f);
        const Vec2 turned(way.x * std::cos(angle) - way.y * std::sin(angle),
                          way.x * std::sin(angle) + way.y * std::cos(angle));
        return Vec2(0.5f + turned.x * scale / aspect, 0.5f + turned.y * scale);
    };
}

// Turned into the depth around an axis through the middle: 0 is the upright axis, a quarter circle the level one.
Picture::Bend flip(float angle, float axis, float scale) {
    return [=](Vec2 at) {
        const Vec2 way = at - Vec2(0.5f, 0.5f);
        // `along` is the direction of the axis and `across` the one at right angles to it. For
        // axis 0 they are (0, 1) and (1, 0), so the left and right edges swing.
        const Vec2 along(std::sin(axis), std::cos(axis));
        const Vec2 across(along.y, -along.x);
        const float far = way.x * across.x + way.y * across.y;
        const float level = way.x * along.x + way.y * along.y;
        // Dividing by the depth gives the perspective. No point of the picture is farther than
        // about 0.71 from the axis, so the depth stays above 0.57 and cannot reach zero. With axis
        // 0, scale 1 and an angle of Pi / 4 the right edge has a depth of 1.21 and lands at x =
        // 0.79, while the nearer left edge has 0.79 and lands at x = 0.05.
        const float depth = 1 + far * std::sin(angle) * 0.6f;
        const Vec2 shown = across * (far * std::cos(angle)) + along * level;
        return Vec2(0.5f, 0.5f) + shown * (scale / depth);
    };
}

// --- The kinds

struct Stage {
    // What a kind needs for one frame. The pictures are references to locals of draw(), and
    // progress has been clamped to 0 to 1, which the formulas below rely on.
    const Picture& before;
    const Picture& after;
    float progress;
    float eased() const { return ease(Ease::SineInOut, progress); }
};

// The new scene pushes the old one out; (x, y) is the side that it comes from.
void slide(const Stage& stage, float x, float y) {
    // Falls from 1 to 0. The two offsets differ by exactly one screen, so the pictures stay edge
    // to edge: from the right with a rest of 0.25, the old one is at -0.75 and the new one at
    // 0.25.
    const float rest = 1 - stage.eased();
    stage.before.whole(move(x * (rest - 1), y * (rest - 1)));
    stage.after.whole(move(x * rest, y * rest));
}

// Unlike in slide() the old picture stays where it is and gets covered, so it has to be drawn
// first.
void moveIn(const Stage& stage, float x, float y) {
    const float rest = 1 - ease(Ease::CubicOut, stage.progress);
    stage.before.whole();
    stage.after.whole(move(x * rest, y * rest));
}

void rotoZoom(const Stage& stage) {
    const bool first = stage.progress < 0.5f;
    // Rises from 0 to 1 in the first half and falls back in the second. At the middle the scale is
    // 0, which hides the change of pictures.
    const float away = first ? stage.progress * 2 : 2 - stage.progress * 2;
    const Picture& shown = first ? stage.before : stage.after;
    // 4 Pi makes two full turns. For the new picture the angle runs from -4 Pi up to 0, so it goes
    // on turning the same way as the old one and ends upright.
    shown.whole(turnAndZoom(away * 4 * Pi * (first ? 1.f : -1.f), 1 - away, shown.aspect()));
}

// Three steps follow each other: the old picture shrinks to half its size until 0.25, both travel
// one screen to the left until 0.75, and the new one grows to full size until 1. The clamps hold a
// step at its end value while another one runs.
void jumpZoom(const Stage& stage) {
    const float small = 0.5f;
    const float leap = std::clamp(stage.progress * 2 - 0.5f, 0.f, 1.f);
    const float out = std::min(stage.progress * 4, 1.f);
    const float in = std::max(stage.progress * 4 - 3, 0.f);
    // Two hops, because the absolute sine peaks twice, at a leap of 0.25 and 0.75. It is zero at
    // both ends, so the pictures rest on the middle line while they change their size.
    const float height = 0.2f * std::abs(std::sin(leap * 2 * Pi));
    const auto at = [&](float scale, float x) {
        return [=](Vec2 point) { return zoom(scale)(point) + Vec2(x, height); };
    };
    stage.before.whole(at(1 + (small - 1) * out, -leap));
    stage.after.whole(at(small + (1 - small) * in, 1 - leap));
}

// The old picture vanishes into a point at two thirds of the width while the new one grows out of
// a point at one third. The new one is drawn last and covers the old where they meet.
void shrinkGrow(const Stage& stage) {
    const float way = stage.eased();
    stage.before.whole(zoom(1 - way, {2 / 3.f, 0.5f}));
    stage.after.whole(zoom(way, {1 / 3.f, 0.5f}));
}

void flipOver(const Stage& stage, float axis, bool zooms) {
    const bool first = stage.progress < 0.5f;
    // Runs from 0 to a quarter circle for the old picture, then from minus a quarter circle back
    // to 0 for the new one. Both stand edge on at the middle, so the swap is not seen, and the
    // jump by half a circle keeps the new picture from appearing mirrored.
    const float angle = (first ? stage.progress : stage.progress - 1) * Pi;
    const float scale = zooms ? 1 - 0.5f * std::sin(stage.progress * Pi) : 1;
    const Picture& shown = first ? stage.before : stage.after;
    // The light falls from 1 when the picture faces the viewer to 0.4 when it stands edge on. At a
    // progress of 0.25 the angle is Pi / 4 and the light about 0.82.
    shown.curved(flip(angle, axis, scale), 0.4f + 0.6f * std::abs(std::cos(angle)));
}

// One picture is drawn at a time, so the fade passes through whatever lies beneath, which shows
// fully at the middle.
void fade(const Stage& stage) {
    if (stage.progress < 0.5f)
        stage.before.whole({}, 1 - stage.progress * 2);
    else
        stage.after.whole({}, stage.progress * 2 - 1);
}

void crossFade(const Stage& stage) {
    // The old picture stays opaque. If both were half transparent, they would cover just 75
    // percent and the background would shine through.
    stage.before.whole();
    stage.after.whole({}, stage.progress);
}

constexpr int TileColumns = 16;
constexpr int TileRows = 9;

void turnOffTiles(const Stage& stage) {
    stage.after.whole();
    stage.before.tiles(TileColumns, TileRows, [&](int column, int row) -> Size {
        // Steps of a prime length visit every tile once, in what looks like no order.
        constexpr int Count = TileColumns * TileRows;
        // This works because 89 and 144 share no factor; a new grid size needs a step for which
        // that still holds. Tile 1 gets turn 89 and tile 2 gets 178 - 144 = 34, so at a progress
        // of 0.25, where the limit is 36, tile 2 is gone and tile 1 still there.
        const int turn = (row * TileColumns + column) * 89 % Count;
        return float(turn) >= stage.progress * Count ? Size{1, 1} : Size{};
    });
}

// Every other part leaves the other way; then the new scene comes in the same way.
void split(const Stage& stage, bool columns) {
    constexpr int Parts = 3;
    const bool first = stage.progress < 0.5f;
    // 0 is in place and 1 a whole screen away. Both halves meet at 1, so the pictures are swapped
    // while no part is visible.
    const float away = first ? ease(Ease::QuadIn, stage.progress * 2) : 1 - ease(Ease::QuadOut, stage.progress * 2 - 1);
    for (int i = 0; i < Parts; ++i) {
        const float from = float(i) / Parts;
        const float side = i % 2 ? -away : away;
        const Picture& shown = first ? stage.before : stage.after;
        shown.part(columns ? Rect(from, 0, 1.f / Parts, 1) : Rect(0, from, 1, 1.f / Parts),
                   columns ? move(0, side) : move(side, 0));
    }
}

// Tiles shrink away in a wave that runs towards (x, y).
void fadeTiles(const Stage& stage, float x, float y) {
    stage.after.whole();
    stage.before.tiles(TileColumns, TileRows, [&](int column, int row) -> Size {
        const Vec2 at(float(column) / (TileColumns - 1), float(row) / (TileRows - 1));
        const float reach = std::abs(x) + std::abs(y);
        // The tile's place along the wave, 0 where it starts and 1 where it ends. Dividing by
        // `reach` keeps that range for slanting directions too, and (x, y) must not be (0, 0).
        const float late = ((at.x - 0.5f) * x + (at.y - 0.5f) * y) / reach + 0.5f;
        // A tile starts to shrink at half its `late` and takes half the transition. At a progress
        // of 0.5 a tile with 0 is gone, one with 0.5 is at half size and one with 1 is still
        // whole; at 1 they are all gone.
        const float left = 1 - std::clamp(stage.progress * 2 - late, 0.f, 1.f);
        // A wave straight up or down shrinks just the height, so whole rows close like blinds.
        return x == 0 ? Size{1, left} : Size{left, left};
    });
}

// The old page is taken by its right edge and folded over to the left.
void turnPage(const Stage& stage) {
    // The crease, which travels from the right edge at 1 to the left edge at 0.
    const float fold = 1 - stage.eased();
    // Where the right edge of the page has got to, which is 1 mirrored at the fold: a fold at 0.75
    // puts it at 0.5. Below a fold of 0.5 it lies beyond the left edge of the screen.
    const float looseEnd = 2 * fold - 1;
    const int shadow = int(90 * std::sin(stage.progress * Pi));
    const Color4 clear(0, 0, 0, 0);

    // Painted from the bottom up: new page, shadow of the fold on it, flat rest of the old page,
    // shadow of the loose end on that, and last the folded part with its paper tint. Another order
    // would put shadows over the paper or hide them.
    stage.after.whole();
    stage.after.band(fold, fold + 0.08f, {0, 0, 0, shadow}, clear);
    stage.before.part({0, 0, fold, 1}, {});
    stage.before.band(looseEnd - 0.05f, looseEnd, clear, {0, 0, 0, shadow});
    // The picture shines through the back of the paper.
    stage.before.part({fold, 0, 1 - fold, 1}, [fold](Vec2 at) { return Vec2(2 * fold - at.x, at.y); });
    stage.before.band(looseEnd, fold, {250, 246, 236, 225}, {190, 184, 170, 225});
}

// The new picture is uncovered in place and does not move, since the part is drawn without a bend.
void wipe(const Stage& stage, const Rect& shown) {
    stage.before.whole();
    stage.after.part(shown, {});
}

void radial(const Stage& stage, bool clockwise) {
    stage.before.whole();
    stage.after.sector(stage.progress, clockwise);
}

void inOut(const Stage& stage, bool fromMiddle) {
    // The side of the middle rectangle as a share of the screen. At a progress of 0.2 the new
    // picture fills 0.2 of it starting at 0.4, or, the other way round, the old one still fills
    // 0.8 starting at 0.1.
    const float size = fromMiddle ? stage.progress : 1 - stage.progress;
    const Rect middle((1 - size) / 2, (1 - size) / 2, size, size);
    (fromMiddle ? stage.before : stage.after).whole();
    (fromMiddle ? stage.after : stage.before).part(middle, {});
}

void compose(TransitionKind kind, const Stage& stage) {
    const float progress = stage.progress;
    switch (kind) {
    case TransitionKind::SlideInRight:
        return slide(stage, 1, 0);
    case TransitionKind::SlideInLeft:
        return slide(stage, -1, 0);
    case TransitionKind::SlideInBottom:
        // y counts upwards, so -1 is below the screen and 1 above it, here and in the other kinds
        // that take a direction.
        return slide(stage, 0, -1);
    case TransitionKind::SlideInTop:
        return slide(stage, 0, 1);
    case TransitionKind::RotoZoom:
        return rotoZoom(stage);
    case TransitionKind::JumpZoom:
        return jumpZoom(stage);
    case TransitionKind::MoveInLeft:
        return moveIn(stage, -1, 0);
    case TransitionKind::MoveInRight:
        return moveIn(stage, 1, 0);
    case TransitionKind::MoveInTop:
        return moveIn(stage, 0, 1);
    case TransitionKind::MoveInBottom:
        return moveIn(stage, 0, -1);
    case TransitionKind::ShrinkGrow:
        return shrinkGrow(stage);
    case TransitionKind::FlipX:
        return flipOver(stage, 0, false);
    case TransitionKind::FlipY:
        return flipOver(stage, Pi / 2, false);
    case TransitionKind::FlipAngular:
        return flipOver(stage, Pi / 4, false);
    case TransitionKind::ZoomFlipX:
        return flipOver(stage, 0, true);
    case TransitionKind::ZoomFlipY:
        return flipOver(stage, Pi / 2, true);
    case TransitionKind::Fade:
        return fade(stage);
    case TransitionKind::CrossFade:
        return crossFade(stage);
    case TransitionKind::TurnOffTiles:
        return turnOffTiles(stage);
    case TransitionKind::SplitColumns:
        return split(stage, true);
    case TransitionKind::SplitRows:
        return split(stage, false);
    case TransitionKind::FadeTopRight:
        return fadeTiles(stage, 1, 1);
    case TransitionKind::FadeBottomLeft:
        return fadeTiles(stage, -1, -1);
    case TransitionKind::FadeUp:
        return fadeTiles(stage, 0, 1);
    case TransitionKind::FadeDown:
        return fadeTiles(stage, 0, -1);
    case TransitionKind::PageTurn:
        return turnPage(stage);
    case TransitionKind::Progress:
    case TransitionKind::ProgressHorizontal:
        return wipe(stage, {0, 0, progress, 1});
    case TransitionKind::ProgressVertical:
        // The strip hangs from the upper edge and grows downwards: at 0.25 it reaches from 0.75 to
        // 1.
        return wipe(stage, {0, 1 - progress, 1, progress});
    case TransitionKind::ProgressRadialCounterClockwise:
        return radial(stage, false);
    case TransitionKind::ProgressRadialClockwise:
        return radial(stage, true);
    case TransitionKind::ProgressInOut:
        return inOut(stage, true);
    case TransitionKind::ProgressOutIn:
        return inOut(stage, false);
    }
}

} // namespace

// `before` is filled once by the constructor and `after` again in the frames that draw() composes.
// Either may be null, when there is no graphics session or a target could not be made.
struct TransitionView::State {
    TransitionKind kind;
    std::unique_ptr<RenderTarget> before;
    std::unique_ptr<RenderTarget> after;
};

namespace {

// Draws the scene into `target`, which is made anew when the window has changed its size.
void take(Renderer& renderer, std::unique_ptr<RenderTarget>& target, Scene* scene) {
    // The target gets as many pixels as the scene covers on the screen, so the picture is as sharp
    // as the live scene.
    const Rect pixels = screen().viewport();
    const int width = int(std::lround(pixels.width));
    const int height = int(std::lround(pixels.height));
    if (!target || target->width() != width || target->height() != height) target = RenderTarget::create(width, height);
    if (!target) return;
    // The scene is laid out in the same window units as on the screen but lands on the whole
    // texture. The former view is kept and set again below, or the composed quads would go into
    // the target.
    const Renderer::View before = renderer.setView(
        {target->framebuffer(), Rect({}, target->texture()->size()), Rect({}, screen().windowSize()), true});
    // Opaque black, which is also the entire picture when there is no scene.
    renderer.clear({0, 0, 0, 1});
    if (scene) scene->visit(renderer);
    renderer.setView(before);
}

} // namespace

TransitionView::TransitionView(TransitionKind kind, Scene* outgoing)
    : state_(std::make_unique<State>()) {
    state_->kind = kind;
    if (graphicsSession()) take(canvas().renderer(), state_->before, outgoing);
}

TransitionView::~TransitionView() = default;

void TransitionView::draw(Renderer& renderer, Scene& incoming, float progress) {
    // The new scene has just entered, which is enough for one frame: it is drawn from the next one on.
    if (progress <= 0 && state_->before)
        return Picture(renderer, state_->before->texture(), screen().windowSize()).whole();
    // Has to come before the Pictures are made, because it may replace the target and its texture.
    take(renderer, state_->after, &incoming);
    if (!state_->before || !state_->after) return;
    const Size size = screen().windowSize();
    // The old picture cannot be taken again, so after a change of the window's size it is
    // stretched over the new one.
    const Picture before(renderer, state_->before->texture(), size);
    const Picture after(renderer, state_->after->texture(), size);
    compose(state_->kind, {before, after, std::clamp(progress, 0.f, 1.f)});
}

} // namespace engine
