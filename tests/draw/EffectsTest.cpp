/*
 * Draws clipping, progress, parallax, particle, gradient and shape nodes and looks at pixels close
 * to both sides of the edges that follow from their numbers. Layers are placed by their lower left
 * corner, sprites by their middle, and the expected positions rest on that. Where a test changes a
 * node that is already in the scene, it draws again before it looks.
 */
#include "PixelTest.h"

#include "engine/draw/ClippingNode.h"
#include "engine/draw/ClippingRectangleNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/DrawNode.h"
#include "engine/draw/GradientLayer.h"
#include "engine/draw/ParallaxNode.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/ProgressTimer.h"

using namespace engine;

namespace {

class EffectsTest : public PixelTest {
protected:
    // Layers stand by their lower left corner, so the area can be read directly as the pixels that
    // are covered inside the parent.
    static Node* box(Color4 color, Rect area) {
        Node* layer = ColorLayer::create(color, area.size());
        layer->setPosition(area.origin());
        return layer;
    }
    static Sprite* picture(Color4 color, int width, int height) {
        return Sprite::create(Texture::create(filled(width, height, color)));
    }
};

TEST_F(EffectsTest, StencilsClipInsideEachOther) {
    // Green shows where it lies in the outer stencil (20 to 80) and outside the inner one (40 to 60).
    ClippingNode* outer = ClippingNode::create(box(white, {20, 20, 60, 60}));
    ClippingNode* inner = ClippingNode::create(box(white, {40, 40, 20, 20}));
    inner->setInverted(true);
    inner->addChild(box(green, {0, 0, 100, 100}));
    outer->addChild(inner);
    // The blue box reaches from 75 to 95, but the outer stencil ends at 80: 77 shows and 85 is cut
    // off.
    outer->addChild(box(blue, {75, 0, 20, 100}));
    scene->addChild(outer);
    // Drawn after the clipping node and outside its stencil, this box would vanish if the clipping
    // were not taken back.
    scene->addChild(box(red, {0, 0, 5, 5}));
    const Image image = draw();
    EXPECT_COLOR(at(image, 30, 50), green);
    EXPECT_COLOR(at(image, 50, 50), black);
    EXPECT_COLOR(at(image, 10, 50), black);
    EXPECT_COLOR(at(image, 77, 50), blue);
    EXPECT_COLOR(at(image, 85, 50), black);
    EXPECT_COLOR(at(image, 2, 2), red) << "nothing is clipped afterwards";
}

TEST_F(EffectsTest, StencilsCountPixelsAboveTheirThreshold) {
    Image half = filled(40, 40, {255, 255, 255, 100});
    // The left half has an alpha of 200, about 0.78, and the right half 100, about 0.39. The
    // sprite reaches from 30 to 70, so pixel 40 lies in the left half and 60 in the right, and a
    // threshold of 0.5 keeps only the left.
    fill(half, 0, 0, 20, 40, {255, 255, 255, 200});
    Sprite* shape = Sprite::create(Texture::create(half));
    shape->setPosition(50, 50);
    ClippingNode* clipping = ClippingNode::create(shape);
    clipping->addChild(box(green, {0, 0, 100, 100}));
    scene->addChild(clipping);
    EXPECT_COLOR(at(draw(), 60, 50), green) << "every drawn pixel counts unless told otherwise";
    clipping->setAlphaThreshold(0.5f);
    const Image image = draw();
    EXPECT_COLOR(at(image, 40, 50), green);
    EXPECT_COLOR(at(image, 60, 50), black);
}

TEST_F(EffectsTest, RectanglesClipWhereTheirNodeStands) {
    ClippingRectangleNode* clip = ClippingRectangleNode::create({0, 0, 20, 20});
    clip->addChild(box(green, {-50, -50, 200, 200}));
    clip->setPosition(50, 50);
    // The rectangle grows with its node: 20 times 1.5 is 30, so it reaches from 50 to 80, with 78
    // inside and 82 outside.
    clip->setScale(1.5f);
    scene->addChild(clip);
    Image image = draw();
    EXPECT_COLOR(at(image, 78, 78), green);
    EXPECT_COLOR(at(image, 82, 60), black);
    // Turned by an eighth it is a square on its tip.
    clip->setRotation(-45);
    // The sides of 30 turn about the corner at (50, 50), and the opposite corner now stands about
    // 42 straight above it, so 88 is inside. The old diagonal direction now runs along a side that
    // ends after 30, while (78, 78) is almost 40 away.
    image = draw();
    EXPECT_COLOR(at(image, 50, 88), green);
    EXPECT_COLOR(at(image, 78, 78), black);
}

TEST_F(EffectsTest, ProgressShowsItsShare) {
    ProgressTimer* timer = ProgressTimer::create(picture(green, 80, 80));
    timer->setPosition(50, 50);
    timer->setPercentage(40);
    scene->addChild(timer);
    struct {
        ProgressTimer::Kind kind;
        bool reversed;
        Vec2 midpoint;
        Vec2 changeRate;
        Vec2 shown;
        Vec2 empty;
    } const cases[] = {
        {ProgressTimer::Kind::Radial, false, {0.5f, 0.5f}, {}, {80, 30}, {20, 30}},
        {ProgressTimer::Kind::Radial, true, {0.5f, 0.5f}, {}, {20, 30}, {80, 30}},
        {ProgressTimer::Kind::Bar, false, {0, 0}, {1, 0}, {40, 85}, {44, 15}},
        {ProgressTimer::Kind::Bar, false, {1, 0}, {1, 0}, {60, 85}, {56, 15}},
        {ProgressTimer::Kind::Bar, false, {0.5f, 0.5f}, {0, 1}, {12, 64}, {12, 68}},
        {ProgressTimer::Kind::Bar, false, {0, 0}, {0, 1}, {12, 40}, {12, 44}},
    };
    // One timer serves all rows, so each row sets all four values and nothing is left over from
    // the row before. The messages give the number of the row.
    for (const auto& row : cases) {
        timer->setKind(row.kind);
        timer->setReversed(row.reversed);
        timer->setMidpoint(row.midpoint);
        timer->setBarChangeRate(row.changeRate);
        const Image image = draw();
        EXPECT_COLOR(at(image, int(row.shown.x), int(row.shown.y)), green) << &row - cases;
        EXPECT_COLOR(at(image, int(row.empty.x), int(row.empty.y)), black) << &row - cases;
    }
}

TEST_F(EffectsTest, ParallaxLayersMoveByTheirShare) {
    ParallaxNode* parallax = ParallaxNode::create();
    // The place is the parent's times the share, plus the offset: 40 * 0.5 + 5 puts the green box
    // at 25, and 40 * 1 + 5 the blue one at 45. The heights come from the offsets alone.
    parallax->addParallaxChild(box(green, {0, 0, 10, 10}), 1, {0.5f, 0}, {5, 20});
    parallax->addParallaxChild(box(blue, {0, 0, 10, 10}), 2, {1, 0}, {5, 40});
    parallax->setPosition(40, 0);
    scene->addChild(parallax);
    const Image image = draw();
    EXPECT_COLOR(at(image, 27, 25), green);
    EXPECT_COLOR(at(image, 47, 45), blue);
}

TEST_F(EffectsTest, ParticlesComeAtTheirRateAndGo) {
    ParticleSystem* system = ParticleSystem::create();
    ParticleSystem::Properties properties;
    properties.capacity = 30;
    properties.emissionRate = 20;
    properties.life = 1;
    properties.duration = 2;
    properties.startSize = 20;
    system->setProperties(properties);
    system->setPosition(50, 50);
    scene->addChild(system);
    // After 0.9 seconds at 20 a second there are 18, and none has reached its life of one second.
    // At 1.9 seconds as many go as come, which leaves 20, below the capacity of 30. The last ones
    // come at 2 seconds and are gone by 3, before the look at 3.2.
    pass(0.9);
    EXPECT_NEAR(double(system->particleCount()), 18, 1);
    EXPECT_COLOR(at(draw(), 50, 50), white);
    pass(1);
    EXPECT_NEAR(double(system->particleCount()), 20, 1);
    pass(1.3);
    EXPECT_EQ(system->particleCount(), 0u);
}

TEST_F(EffectsTest, GradientsRunAlongTheirDirection) {
    GradientLayer* gradient = GradientLayer::create(red, blue);
    scene->addChild(gradient);
    Image image = draw();
    // The pure colours lie on the very edges, so the outermost pixels already hold a little of the
    // other one; hence the tolerance.
    EXPECT_TRUE(isNear(at(image, 60, 99), red, 6));
    EXPECT_TRUE(isNear(at(image, 60, 0), blue, 6));
    gradient->setDirection({1, 0});
    image = draw();
    EXPECT_TRUE(isNear(at(image, 0, 50), red, 6));
    EXPECT_TRUE(isNear(at(image, 119, 50), blue, 6));
}

TEST_F(EffectsTest, ShapesAreDrawnAtTheirPlace) {
    DrawNode* shapes = DrawNode::create(2);
    const ColorF color(green);
    shapes->drawLine({10, 10}, {50, 10}, color);
    shapes->drawRect({10, 20}, {50, 40}, color);
    shapes->drawSegment({60, 20}, {60, 40}, 5, color);
    shapes->drawDot({90, 20}, 8, color);
    // Stretched to twice its height, the circle reaches from 40 to 80, so 79 is on its line and 69
    // inside it. The line to the centre runs to the right only: green at 95, black at 85.
    shapes->drawCircle({90, 60}, 10, 0, 40, true, 1, 2, color);
    shapes->drawPoint({10, 60}, 6, color);
    scene->addChild(shapes);
    const Image image = draw();
    for (const auto& [x, y] :
         {std::pair{30, 10}, {10, 30}, {50, 39}, {56, 30}, {60, 43}, {90, 26}, {95, 60}, {90, 79}, {8, 62}})
        EXPECT_COLOR(at(image, x, y), green) << x << ", " << y;
    // These lie inside the outlines or just past the shapes. (56, 45) and (84, 26) are corners
    // that the round end of the segment and the round dot leave free.
    for (const auto& [x, y] : {std::pair{30, 30}, {30, 13}, {66, 30}, {56, 45}, {84, 26}, {85, 60}, {90, 69}})
        EXPECT_COLOR(at(image, x, y), black) << x << ", " << y;
    shapes->clear();
    EXPECT_COLOR(at(draw(), 30, 10), black);
}

} // namespace
