/*
 * Builds small scenes of layers, sprites and labels, draws them and compares single pixels or
 * whole pictures. Several tests reach the same picture in two ways, in parts and as a whole, and
 * demand equal pixels; others count the frames that were sent, to see that a still scene costs
 * nothing. The tests work on the fixture's scene and on the global screen, canvas and renderer, so
 * a test that needs another size opens its canvas before it adds nodes or draws. Positions in
 * pictures count from the lower left corner.
 */
#include "PixelTest.h"

#include "engine/draw/ClippingNode.h"
#include "engine/draw/ClippingRectangleNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Label.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/RenderTarget.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/TransitionView.h"
#include "engine/scene/Action.h"

#include <random>

using namespace engine;

namespace {

class CanvasTest : public PixelTest {};

TEST_F(CanvasTest, BordersStayBlackWhereTheDesignDoesNotReach) {
    openCanvas({200, 100});
    // The square design fits the height at a scale of 1 and stands in the middle, from 50 to 150.
    // The layer is 300 wide and would reach past that on the right, so black at 155 shows that the
    // border cuts it.
    screen().setDesignResolution({100, 100}, ResolutionPolicy::ShowAll);
    scene->addChild(ColorLayer::create(red, {300, 300}));
    const Image image = draw();
    EXPECT_COLOR(at(image, 45, 50), black);
    EXPECT_COLOR(at(image, 55, 50), red);
    EXPECT_COLOR(at(image, 155, 50), black);
}

TEST_F(CanvasTest, FillsAWindowOfAnySizeToItsLastPixel) {
    scene->addChild(ColorLayer::create(red, {3000, 3000}));
    // Most of these sizes scale the design by a fraction, so an edge rounded down would leave a
    // black row or column. 64 by 36 is a ratio of 1.78 and still fixes the width; 140 by 70 is 2
    // and fixes the height.
    for (const Size pixels : {Size{61, 48}, Size{61, 96}, Size{62, 51}, Size{64, 36}, Size{140, 70}, Size{141, 67}}) {
        openCanvas(pixels);
        const bool isWide = pixels.width / pixels.height > 1.8f;
        screen().setDesignResolution({1334, 750},
                                     isWide ? ResolutionPolicy::FixedHeight : ResolutionPolicy::FixedWidth);
        const Image image = draw();
        // The last pixel is the corner farthest from the origin, where a size that was rounded too
        // small would show first.
        EXPECT_COLOR(at(image, image.width - 1, image.height - 1), red) << image.width << " x " << image.height;
        EXPECT_COLOR(at(image, 0, 0), red) << image.width << " x " << image.height;
    }
}

TEST_F(CanvasTest, DrawsANodeAtItsOwnSizeWithWhatIsTransparent) {
    Node* card = Node::create();
    card->setContentSize({30, 20});
    card->setPosition(50, 60);
    card->addChild(ColorLayer::create({255, 0, 0, 128}, {15, 10}));
    scene->addChild(card);
    // The picture is as large as the node's content, wherever the node stands. The layer covers
    // only the lower left 15 by 10 of it, so (5, 5) keeps its colour with alpha 128, while (25,
    // 15) stays fully transparent instead of black.
    const Image image = canvas().drawNode(card);
    ASSERT_EQ(image.width, 30);
    ASSERT_EQ(image.height, 20);
    EXPECT_COLOR(at(image, 5, 5), Color4(255, 0, 0, 128));
    EXPECT_COLOR(at(image, 25, 15), Color4(0, 0, 0, 0));
    EXPECT_TRUE(canvas().drawNode(nullptr).empty());
    EXPECT_EQ(canvas().drawScene().width, 120);
}

// Of the whole program, in bytes.
double memoryInUse() {
    std::ifstream status("/proc/self/statm");
    double pages = 0;
    // The first number is the size of the address space, the second the pages that are resident.
    // Reading both into one variable keeps the second.
    status >> pages >> pages;
    return pages * double(::sysconf(_SC_PAGESIZE));
}

TEST_F(CanvasTest, FramesThatNobodySeesTakeNoMemory) {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    GTEST_SKIP() << "the sanitizers take memory of their own, and keep what was freed for a while";
#endif
    for (int i = 0; i < 100; ++i) {
        Node* tile = ColorLayer::create(red, {10, 10});
        tile->runAction(repeatForever(rotateBy(1, 90))); // every frame is another one
        scene->addChild(tile);
    }
    // The first 200 frames let caches and buffers grow to their usual size before the measurement.
    // The 2000 after them may then add less than 40 MB, which is 20 kB a frame.
    frames(200);
    const double before = memoryInUse();
    frames(2000);
    EXPECT_LT(memoryInUse() - before, 40e6);
}

TEST_F(CanvasTest, CapturesTheNextFrameIntoTheWritableFolder) {
    scene->addChild(ColorLayer::create(green));
    std::string answer;
    // This only asks for the picture; the callback comes with a later frame, so the answer is
    // still empty on the next line. The answer is captured by reference and must outlive those
    // frames. A failed save puts "!" before the path, which then cannot equal the expected one.
    canvas().capture("shot.png", [&](bool saved, const std::string& path) { answer = (saved ? "" : "!") + path; });
    EXPECT_TRUE(answer.empty());
    frames(2);
    ASSERT_EQ(answer, files().writablePath() + "shot.png");
    EXPECT_COLOR(at(Image::decode(files().readBytes(answer)), 60, 50), green);

    // A folder that does not exist must still lead to a callback, with false, so that whoever
    // waits for the picture is not left waiting.
    canvas().capture("/nowhere/shot.png", [&](bool saved, const std::string&) { answer = saved ? "saved" : "failed"; });
    frames(2);
    EXPECT_EQ(answer, "failed");
}

// A still screen costs no drawing, and whatever changes is seen in the same frame.
TEST_F(CanvasTest, DrawsOnlyWhatIsNew) {
    Ref<Texture> texture = Texture::create(filled(20, 20, green));
    Sprite* sprite = Sprite::create(texture);
    sprite->setPosition(60, 50);
    Node* group = Node::create();
    group->addChild(sprite);
    scene->addChild(group);
    // Held by a Ref because the loop below takes the particles out of their parent after each
    // change, and the scene alone would not keep them.
    Ref<ParticleSystem> sparks = ParticleSystem::create(ParticleSystem::Preset::Fire);
    sparks->setPosition(20, 20);

    const auto sent = [] { return canvas().renderer().sentFrames(); };
    Image shown = draw();
    // The order matters, as each change starts from the picture that the one before it left. The
    // timer hides the sprite, so no later entry relies on it, and the new scene comes last because
    // it replaces the one that the others work on.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"a place", [&] { sprite->setPosition(70, 50); }},
        {"a colour",
         [&] {
             sprite->setColor({0, 128, 0});
         }},
        {"pixels", [&] { texture->update(5, 5, filled(4, 4, red)); }},
        {"another texture in its place",
         [&] {
             texture = Texture::create(filled(20, 20, yellow));
             sprite->setTexture(texture);
         }},
        {"a parent", [&] { group->setScale(0.5f); }},
        {"the design",
         [&] {
             screen().setDesignResolution({240, 200}, ResolutionPolicy::ExactFit);
         }},
        {"an action",
         [&] {
             sprite->runAction(moveBy(0.001f, {20, 0}));
         }},
        {"a timer",
         [&] {
             sprite->scheduleOnce(
                 "hide", [&](float) { sprite->setVisible(false); }, 0);
         }},
        {"particles", [&] { scene->addChild(sparks); }},
        {"a scene",
         [] {
             Scene* next = Scene::create();
             next->addChild(ColorLayer::create(blue));
             director().replaceScene(next);
         }},
    };
    for (const auto& [name, change] : changes) {
        SCOPED_TRACE(name);
        const int before = sent();
        // Before each change the scene is drawn once more: the pixels must be equal and the count
        // of sent frames must stand still. Only then does a higher count after the change prove
        // that the change caused it.
        EXPECT_EQ(draw().pixels, shown.pixels);
        EXPECT_EQ(sent(), before) << "nothing was new";
        change();
        frame(); // a scene and its particles begin in their first frame
        const Image next = draw();
        EXPECT_GT(sent(), before);
        EXPECT_NE(next.pixels, shown.pixels);
        // Burning particles differ from frame to frame. Without them the picture drawn next is a
        // still one, which the following round can compare with.
        sparks->removeFromParent();
        shown = draw();
    }

    // What is drawn elsewhere, or over the frame, leaves the next one whole.
    scene = runScene();
    scene->addChild(ColorLayer::create(blue));
    shown = draw();
    // The clear paints the canvas red although nothing in the scene has changed. A renderer that
    // relied on its last picture would skip the next frame and leave the red there.
    canvas().renderer().clear({1, 0, 0, 1});
    EXPECT_EQ(draw().pixels, shown.pixels);
    canvas().drawNode(scene);
    EXPECT_EQ(draw().pixels, shown.pixels);
}

// Only where a frame differs it is drawn; what stands there already must be what all of it would show.
TEST_F(CanvasTest, PartsMakeTheSamePictureAsTheWhole) {
    open({300, 200});
    // The fixed seed repeats the same changes in each run, so a step that fails can be looked at
    // again.
    std::mt19937 random(1);
    const auto between = [&](float least, float most) { return std::uniform_real_distribution(least, most)(random); };
    const Ref<Texture> texture = Texture::create(filled(16, 16, green));
    std::vector<Node*> things;
    // Whatever is added is also listed among the things that may change. With the two stencil
    // shapes, listed by hand below, there are 14: three in the scene, three in the window and four
    // for each of the two cuts.
    const auto add = [&](Node* parent, Node* thing) {
        thing->setPosition(between(0, 300), between(0, 200));
        parent->addChild(thing);
        things.push_back(thing);
    };
    const auto fill = [&](Node* parent) {
        add(parent, Sprite::create(texture));
        add(parent, ColorLayer::create({255, 0, 0, 100}, {40, 20}));
        add(parent, Label::create("满座", "", 20));
    };
    scene->addChild(ColorLayer::create(blue, {300, 120}));
    fill(scene);
    // The right edge lies at 151.5 and the upper one at 100.3, both inside a pixel, so a part has
    // to round them exactly as the whole does.
    Node* window = ClippingRectangleNode::create({40, 30, 111.5f, 70.3f});
    scene->addChild(window);
    fill(window);
    for (bool isInverted : {false, true}) {
        Sprite* shape = Sprite::create(texture);
        shape->setScale(5);
        shape->setPosition(200, 100);
        auto* cut = ClippingNode::create(shape);
        cut->setInverted(isInverted);
        scene->addChild(cut);
        things.push_back(shape);
        fill(cut);
    }
    frames(2);
    int compared = 0;
    const auto change = [&](Node* thing) {
        switch (random() % 4) {
        case 0:
            thing->setRotation(between(0, 360));
            break;
        case 1:
            thing->setScale(between(0.2f, 3));
            break;
        case 2:
            thing->setOpacity(int(between(1, 255)));
            break;
        default:
            thing->setPosition(between(-50, 350), between(-50, 250)); // also where nobody sees it
        }
    };
    for (int step = 0; step < 300; ++step) {
        // A step makes one to seven changes: step 0 makes one, step 6 makes seven, step 7 one
        // again. That mixes small differences with ones spread over the canvas.
        for (int changes = step % 7; changes >= 0; --changes)
            change(things[random() % things.size()]);
        const Image shown = draw();
        // The picture from draw may have been put together from parts. The same frame is then
        // repeated, and its pixels must match. A step without a repeated frame has nothing to
        // compare and is passed over.
        if (!canvas().renderer().repeatFrame()) continue;
        ++compared;
        ASSERT_EQ(canvas().readPixels().pixels, shown.pixels) << "step " << step;
    }
    // Keeps the test from passing because steps were skipped: at most 49 of the 300 may go
    // uncompared.
    EXPECT_GT(compared, 250);
}

// A window that keeps its picture is given only what is new.
TEST_F(CanvasTest, ChangesMakeTheSameCopyAsTheWhole) {
    Renderer& renderer = canvas().renderer();
    const Rect area({}, {120, 100});
    const auto frame = RenderTarget::create(120, 100);
    const auto window = RenderTarget::create(120, 100);
    const auto whole = RenderTarget::create(120, 100);
    const Ref<Node> tile = ColorLayer::create(red, {30, 10});
    // Draws the tile at a new place and hands the window only the changes. The window is right
    // only if these include the place that the tile has left.
    const auto show = [&](Vec2 place) {
        tile->setPosition(place);
        renderer.beginFrame({frame->framebuffer(), area, area, true});
        tile->visit(renderer);
        renderer.finishFrame();
        renderer.copy(frame->texture(), {window->framebuffer(), area, area, false}, Renderer::Copy::Changes);
    };
    for (const Vec2 place : {Vec2(5, 80), Vec2(15, 70), Vec2(80, 5)})
        show(place);
    // The reference gets the last frame in one full copy and has seen none of the earlier ones.
    renderer.copy(frame->texture(), {whole->framebuffer(), area, area, false});
    const auto look = [](const RenderTarget& target) { return canvas().drawNode(Sprite::create(target.texture())); };
    const Image shown = look(*window);
    EXPECT_EQ(shown.pixels, look(*whole).pixels);
    EXPECT_COLOR(at(shown, 90, 90), red) << "windows have their bottom row first";
    // The rows are turned over, so 25 stands for about 75 in the frame. There the tile stood in
    // the second step, from (15, 70) to (45, 80), and nothing of it may remain.
    EXPECT_COLOR(at(shown, 20, 25), black);
}

// It is drawn less often, and stands where it belongs once it rests.
TEST_F(CanvasTest, WhatHardlyMovesWaits) {
    Renderer& renderer = canvas().renderer();
    if (!renderer.isSoftware()) GTEST_SKIP() << "a chip draws";
    const Rect area({}, {120, 100});
    const auto frame = RenderTarget::create(120, 100);
    const Ref<Node> tile = ColorLayer::create(red, {30, 10});
    // Tells whether the frame with the tile at this place was drawn or put off.
    const auto isDrawnAt = [&](float x) {
        tile->setPosition(x, 50);
        renderer.beginFrame({frame->framebuffer(), area, area, true});
        tile->visit(renderer);
        return renderer.finishFrame(true);
    };
    EXPECT_TRUE(isDrawnAt(5));
    // The two half steps from 5 wait, and 6.5 is drawn. The leap to 20 is drawn at once. The small
    // step to 21 waits for two frames and is drawn in the third, although the tile rests by then;
    // after that nothing is left to draw.
    EXPECT_FALSE(isDrawnAt(5.5f));
    EXPECT_FALSE(isDrawnAt(6));
    EXPECT_TRUE(isDrawnAt(6.5f));
    EXPECT_TRUE(isDrawnAt(20));
    EXPECT_FALSE(isDrawnAt(21));
    EXPECT_FALSE(isDrawnAt(21));
    EXPECT_TRUE(isDrawnAt(21));
    EXPECT_FALSE(isDrawnAt(21));
    const Image shown = canvas().drawNode(Sprite::create(frame->texture()));
    // At 21 the tile covers 21 to 51. Pixel 20 would still be red and pixel 50 still black if the
    // picture had stayed at 20.
    EXPECT_COLOR(at(shown, 20, 55), black);
    EXPECT_COLOR(at(shown, 50, 55), red);
}

// A picture that cannot be drawn over leaves pieces of the old scene behind, or shows the new one too early.
TEST_F(CanvasTest, EveryTransitionBeginsWithTheOldSceneAndEndsWithTheNew) {
    // The right colour covers the left one from 60 on, so a scene has two halves and a shifted or
    // mirrored picture is noticed.
    const auto scene = [](Color4 left, Color4 right) {
        Scene* scene = Scene::create();
        scene->addChild(ColorLayer::create(left));
        Node* half = ColorLayer::create(right, {60, 100});
        half->setPosition(60, 0);
        scene->addChild(half);
        return scene;
    };
    Scene* before = scene(red, yellow);
    Scene* after = scene(blue, green);
    // Runs through the kinds by number up to ProgressOutIn; a kind declared after that one would
    // not be reached.
    for (int kind = 0; kind <= int(TransitionKind::ProgressOutIn); ++kind) {
        SCOPED_TRACE(kind);
        TransitionView view(TransitionKind(kind), before);
        const auto show = [&](float progress) {
            canvas().beginFrame();
            view.draw(canvas().renderer(), *after, progress);
            canvas().endFrame();
            return canvas().readPixels();
        };
        // Looks near the outer edges and on both sides of the seam at 60, in a low, a middle and a
        // high row, since a leftover strip or tile may be narrow.
        for (const auto& [progress, left, right] : {std::tuple{0.f, red, yellow}, {1.f, blue, green}}) {
            const Image image = show(progress);
            for (int y : {1, 50, 98}) {
                EXPECT_COLOR(at(image, 2, y), left);
                EXPECT_COLOR(at(image, 57, y), left);
                EXPECT_COLOR(at(image, 62, y), right);
                EXPECT_COLOR(at(image, 117, y), right);
            }
        }
        // One view is asked for 0, 1, 0.5, 0 and 1 in turn, so its picture has to follow from the
        // progress alone. The middle must differ from both ends, or the transition would be a mere
        // jump.
        const Image middle = show(0.5f);
        EXPECT_NE(middle.pixels, show(0).pixels);
        EXPECT_NE(middle.pixels, show(1).pixels);
    }
}

} // namespace
