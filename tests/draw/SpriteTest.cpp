/*
 * Draws sprites, frames of sheets, stretched panels and blended pictures on the small canvas and
 * compares single pixels with colours worked out by hand. Most tests first write sheet.png and its
 * list to disk, load them through spriteFrames(), place a node in scene and call draw(). Frames
 * and textures sit in two shared caches, while nodes keep what they show; several tests empty the
 * caches or drop a Ref to see what survives. A picture must be gone from both caches before a
 * changed file of the same name is read.
 */
#include "PixelTest.h"

#include "engine/core/Log.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Label.h"
#include "engine/draw/ProgressTimer.h"
#include "engine/draw/Renderer.h"

using namespace engine;

namespace {

class SpriteTest : public PixelTest {
protected:
    // Must be set before writeSheet(), which uses it for the pixels as well as for the list.
    int density = 1; // pixels a unit on the sheet

    // A picture of 20 x 10 with a colour in each quarter, first as it stands upright, then turned clockwise as packers
    // store it: red green        yellow red
    //           yellow blue      blue green
    void writeSheet(const std::string& list) {
        Image sheet = filled(64 * density, 64 * density, {0, 0, 0, 0});
        const auto paint = [&](int x, int y, int width, int height, Color4 color) {
            // Only the pixels are multiplied. Callers paint in units, so the layout on the sheet
            // is the same at each density.
            fill(sheet, x * density, y * density, width * density, height * density, color);
        };
        paint(0, 0, 10, 5, red);
        paint(10, 0, 10, 5, green);
        paint(0, 5, 10, 5, yellow);
        paint(10, 5, 10, 5, blue);
        // The turned copy takes 10 x 20 units of the sheet, although its entry in the list gives
        // the upright size, {20,10}.
        paint(40, 20, 5, 10, yellow);
        paint(45, 20, 5, 10, red);
        paint(40, 30, 5, 10, blue);
        paint(45, 30, 5, 10, green);
        ASSERT_TRUE(sheet.save((folder() / "sheet.png").string()));
        write("sheet.plist", "<?xml version=\"1.0\"?><plist version=\"1.0\"><dict>" + list + "</dict></plist>");
    }

    // Both vocabularies, both turned; the frame was trimmed on the left and below.
    void writeSheet() {
        // The numbers in the list are units, so at density 2 the frame {{0,0},{20,10}} covers 40 x
        // 20 pixels. The offset moves the centre of what was kept by 10 to the right and 5 up:
        // within the full 40 x 20 it fills x from 20 to 40 and the upper 10 units. Without the
        // metadata the density counts as 1.
        writeSheet((density == 1 ? "" : "<key>metadata</key><dict><key>density</key><real>2</real></dict>") +
                   std::string("<key>frames</key><dict>") +
                   "<key>upright.png</key><dict><key>frame</key><string>{{0,0},{20,10}}</string>"
                   "<key>offset</key><string>{10,5}</string><key>rotated</key><false/>"
                   "<key>sourceSize</key><string>{40,20}</string></dict>"
                   "<key>turned.png</key><dict><key>frame</key><string>{{40,20},{20,10}}</string>"
                   "<key>offset</key><string>{10,5}</string><key>rotated</key><true/>"
                   "<key>sourceSize</key><string>{40,20}</string></dict>"
                   "<key>newer.png</key><dict><key>textureRect</key><string>{{40,20},{20,10}}</string>"
                   "<key>spriteOffset</key><string>{10,5}</string><key>textureRotated</key><true/>"
                   "<key>spriteSourceSize</key><string>{40,20}</string></dict></dict>");
        ASSERT_TRUE(spriteFrames().addSheet("sheet.plist"));
    }
};

TEST_F(SpriteTest, TrimmedAndTurnedFramesShowTheUprightPictureInItsPlace) {
    writeSheet();
    for (const char* name : {"upright.png", "turned.png", "newer.png"}) {
        SCOPED_TRACE(name);
        Sprite* sprite = Sprite::createWithFrameName(name);
        // The size is that before trimming, so layouts do not depend on how much a packer cut
        // away.
        EXPECT_EQ(sprite->contentSize(), (Size{40, 20}));
        sprite->setPosition(40, 40);
        scene->addChild(sprite);
        // The whole picture covers (20, 30) to (60, 50), what was left of it after trimming its upper right quarter.
        Image image = draw();
        // What was kept covers (40, 40) to (60, 50), each colour 10 x 5 of it. The points at x =
        // 38 and y = 38 lie in the trimmed part, where the background has to show.
        EXPECT_COLOR(at(image, 45, 47), red);
        EXPECT_COLOR(at(image, 55, 47), green);
        EXPECT_COLOR(at(image, 45, 42), yellow);
        EXPECT_COLOR(at(image, 55, 42), blue);
        EXPECT_COLOR(at(image, 38, 47), black);
        EXPECT_COLOR(at(image, 45, 38), black);

        // A flip mirrors the whole picture, the trimmed part of it included.
        sprite->setFlipX(true);
        image = draw();
        // Mirroring about x = 40 takes x to 80 - x: green moves from 55 to 25, yellow from 45 to
        // 35, and 45 is left empty.
        EXPECT_COLOR(at(image, 25, 47), green);
        EXPECT_COLOR(at(image, 35, 42), yellow);
        EXPECT_COLOR(at(image, 45, 47), black);
        sprite->removeFromParent();
    }
}

// Art for large screens has more pixels, and nothing else about it may differ.
TEST_F(SpriteTest, PicturesWithTwoPixelsAUnitStandWhereThoseWithOneDo) {
    // Builds the same screen for either density. The sheet must have been added before, as the
    // texture and both frames are looked up and used without a check for null.
    const auto show = [this] {
        scene->removeAllChildren();
        textures().find("sheet.png")->setSmooth(false); // colours that mix would do so more narrowly
        const auto add = [this](Node* node, float x, float y) {
            node->setPosition(x, y);
            scene->addChild(node);
        };
        SpriteFrame* upright = spriteFrames().find("upright.png");
        SpriteFrame* turned = spriteFrames().find("turned.png");
        add(Sprite::create(upright), 20, 90);
        Sprite* flipped = Sprite::create(turned);
        flipped->setFlipX(true);
        flipped->setFlipY(true);
        add(flipped, 60, 90);
        Sprite* standing = Sprite::create(turned);
        standing->setRotation(90);
        add(standing, 100, 60);
        // The rectangle is in units too: the right half of the upright picture, green above blue,
        // at both densities.
        add(Sprite::create(SpriteFrame::create(upright->texture, {10, 0, 10, 10})), 5, 60);
        add(Sprite::create("sheet.png"), 50, 0);
        NineSliceSprite* stretched = NineSliceSprite::create(turned);
        stretched->setPreferredSize({60, 30});
        add(stretched, 40, 60);
        NineSliceSprite* withInsets = NineSliceSprite::create(upright, {22, 2, 8, 6});
        withInsets->setPreferredSize({60, 30});
        add(withInsets, 40, 30);
        for (const auto kind : {ProgressTimer::Kind::Bar, ProgressTimer::Kind::Radial}) {
            ProgressTimer* timer = ProgressTimer::create(Sprite::create(upright));
            timer->setKind(kind);
            timer->setPercentage(kind == ProgressTimer::Kind::Bar ? 75 : 15);
            add(timer, 80, kind == ProgressTimer::Kind::Bar ? 10 : 24);
        }
        // With cells 10 wide, a sheet of 64 units has six whole ones in a row, so G, six after A,
        // begins the second row. Counting columns in pixels would find twelve at density 2 and
        // pick another cell.
        add(Label::createWithCharacterMap("sheet.png", 10, 5, 'A', "AGB"), 20, 10);
        return draw();
    };
    writeSheet();
    const Image plain = show();
    // Both caches are emptied, or the second writeSheet() would change the files while the old
    // picture is still in use.
    spriteFrames().removeAll();
    textures().removeAll();
    density = 2;
    writeSheet();
    const Image dense = show();
    // 64 units of 2 pixels. Without this check, two drawings of the same plain sheet would pass
    // the comparison.
    ASSERT_EQ(textures().find("sheet.png")->pixelWidth(), 128);
    // Compares 12,000 pixels; the ASSERT ends the test at the first that differs, so a shift does
    // not print thousands of failures.
    for (int y = 0; y < plain.height; ++y)
        for (int x = 0; x < plain.width; ++x)
            ASSERT_TRUE(isNear(at(plain, x, y), at(dense, x, y), 6)) << x << ", " << y;
}

TEST_F(SpriteTest, WhatNobodyShowsGoesInOneCall) {
    writeSheet();
    Sprite* sprite = Sprite::createWithFrameName("upright.png");
    scene->addChild(sprite);
    frame();
    // The frames that follow give the forgetting time to happen; looking right after the call
    // would prove nothing.
    forgetUnused();
    frames(4);
    EXPECT_TRUE(textures().find("sheet.png")) << "a part of it is shown";
    sprite->removeFromParent();
    // The sprite is gone, so this Ref to the sheet is now what has to keep its frames, among them
    // turned.png, which was not shown.
    Ref<SpriteSheet> held = spriteFrames().addSheet("sheet.plist");
    forgetUnused();
    frames(4);
    EXPECT_TRUE(spriteFrames().find("turned.png")) << "somebody will show it";
    held = nullptr;
    forgetUnused();
    frames(4);
    EXPECT_FALSE(textures().find("sheet.png"));
    EXPECT_TRUE(spriteFrames().addSheet("sheet.plist"));
    EXPECT_TRUE(spriteFrames().find("upright.png"));
}

TEST_F(SpriteTest, ANoteBesideAPictureTellsItsDensity) {
    ASSERT_TRUE(filled(30, 15, red).save((folder() / "ground.png").string()));
    // 30 x 15 pixels at 1.5 pixels a unit make 20 x 10 units.
    write("ground.png.density", "1.5\n");
    EXPECT_EQ(Sprite::create("ground.png")->contentSize(), (Size{20, 10}));

    // An update brings a picture without a note into a folder that goes before.
    textures().removeAll();
    std::filesystem::create_directory(folder() / "update");
    ASSERT_TRUE(filled(20, 10, red).save((folder() / "update" / "ground.png").string()));
    // The first folder wins. The note still lies in the second one and must not be applied to the
    // new picture, which would shrink 20 units to about 13.
    files().setSearchPaths({(folder() / "update").string(), folder().string()});
    EXPECT_EQ(Sprite::create("ground.png")->contentSize(), (Size{20, 10}));
}

TEST_F(SpriteTest, StartingOverWithAFrameResetsAnchorAndFlipsAndKeepsTheRest) {
    writeSheet();
    Sprite* sprite = Sprite::create();
    sprite->setAnchorPoint({0, 0});
    sprite->setFlipY(true);
    sprite->setBlend(Blend::Additive);
    sprite->setScale(2);
    sprite->setRotation(30);
    sprite->setOpacity(99);
    // The blend mode goes back to Normal as well; scale, rotation and opacity are what is kept.
    sprite->initWithSpriteFrame(spriteFrames().find("upright.png"));
    EXPECT_EQ(sprite->anchorPoint(), Vec2(0.5f, 0.5f));
    EXPECT_FALSE(sprite->isFlipY());
    EXPECT_EQ(sprite->blend(), Blend::Normal);
    EXPECT_EQ(sprite->scaleX(), 2);
    EXPECT_EQ(sprite->rotation(), 30);
    EXPECT_EQ(sprite->opacity(), 99);
}

TEST_F(SpriteTest, BlendsWithWhatIsBelow) {
    // Expected over a ground of (100, 100, 50). Normal at alpha 128 takes about half of each: 200
    // / 2 + 100 / 2 = 150. Additive at alpha 128 adds 100 to the 100 below. Multiply by 128 halves
    // a channel, and by 255 leaves it. Screen with 0 leaves a channel, and with 255 fills it.
    struct {
        Blend blend;
        Color4 color;
        Color4 expected;
    } const cases[] = {
        {Blend::Normal, {200, 0, 0, 128}, {150, 50, 25, 255}},
        {Blend::Additive, {100, 0, 0, 255}, {200, 100, 50, 255}},
        {Blend::Additive, {200, 0, 0, 128}, {200, 100, 50, 255}},
        {Blend::Multiply, {128, 128, 255, 255}, {50, 50, 50, 255}},
        {Blend::Screen, {255, 0, 0, 255}, {255, 100, 50, 255}},
    };
    scene->addChild(ColorLayer::create({100, 100, 50}));
    for (const auto& row : cases) {
        SCOPED_TRACE(int(row.blend));
        Sprite* sprite = Sprite::create(Texture::create(filled(20, 20, row.color)));
        sprite->setPosition(50, 50);
        sprite->setBlend(row.blend);
        scene->addChild(sprite);
        EXPECT_COLOR(at(draw(), 50, 50), row.expected);
        // Otherwise the next row would blend with this sprite instead of the ground.
        sprite->removeFromParent();
    }
}

TEST_F(SpriteTest, SmallPicturesShowTheAverageOfWhatTheyHold) {
    Image stripes = filled(128, 128, black);
    // White and black take turns, 4 pixels each. At an eighth of the size a pixel on the canvas
    // stands for 8 x 8 of them, half white, which averages to 128; picking single pixels would
    // give pure black or white.
    for (int x = 0; x < 128; x += 8)
        fill(stripes, x, 0, 4, 128, white);
    Sprite* sprite = Sprite::create(Texture::create(stripes));
    sprite->setPosition(50, 50);
    sprite->setScale(1 / 8.f);
    scene->addChild(sprite);
    EXPECT_COLOR(at(draw(), 50, 50), Color4(128, 128, 128));
}

TEST_F(SpriteTest, RemovedPicturesStayWithThoseWhoShowThem) {
    writeSheet();
    Sprite* sprite = Sprite::createWithFrameName("upright.png");
    sprite->setPosition(40, 40);
    scene->addChild(sprite);
    // The sprite is now the one that keeps frame and texture; both caches have let go of them.
    spriteFrames().removeSheet("sheet.plist");
    textures().removeAll();
    frames(2);
    EXPECT_COLOR(at(draw(), 45, 47), red);
    EXPECT_EQ(spriteFrames().find("upright.png"), nullptr);

    // A sheet that lost a frame brings it back when it is asked for again.
    ASSERT_TRUE(spriteFrames().addSheet("sheet.plist"));
    spriteFrames().remove("turned.png");
    // The sheet is already there, so this call must look for missing frames and not merely report
    // success.
    ASSERT_TRUE(spriteFrames().addSheet("sheet.plist"));
    EXPECT_NE(spriteFrames().find("turned.png"), nullptr);
}

TEST_F(SpriteTest, ANameOnTwoSheetsIsTheLaterOnesWhileThatIsThere) {
    for (const char* name : {"early", "late"}) {
        // std::string compares the letters; two bare pointers would be compared by address. The
        // lists name no picture, so each is found by the name it shares with its list.
        ASSERT_TRUE(filled(8, 8, name == std::string("early") ? red : green).save((folder() / name).string() + ".png"));
        write(std::string(name) + ".plist",
              "<plist><dict><key>frames</key><dict><key>card.png</key><dict>"
              "<key>frame</key><string>{{0,0},{8,8}}</string></dict></dict></dict></plist>");
        ASSERT_TRUE(spriteFrames().addSheet(std::string(name) + ".plist"));
    }
    // Makes a new sprite each time, since an old one would go on showing the frame it was created
    // with.
    const auto shown = [this] {
        scene->removeAllChildren();
        Sprite* sprite = Sprite::create(spriteFrames().find("card.png"));
        sprite->setPosition(50, 50);
        scene->addChild(sprite);
        return at(draw(), 50, 50);
    };
    EXPECT_COLOR(shown(), green);
    spriteFrames().removeSheet("late.plist");
    ASSERT_NE(spriteFrames().find("card.png"), nullptr);
    // The earlier sheet's frame comes back without its list being added again.
    EXPECT_COLOR(shown(), red);
    spriteFrames().removeSheet("early.plist");
    EXPECT_EQ(spriteFrames().find("card.png"), nullptr);
}

TEST_F(SpriteTest, StretchedFramesKeepTheirCorners) {
    Image picture = filled(30, 30, blue);
    fill(picture, 10, 10, 10, 10, yellow);
    fill(picture, 0, 0, 10, 10, red);
    fill(picture, 20, 20, 10, 10, green);
    // Without insets the picture is cut into thirds of 10. The panel covers (10, 10) to (110, 90)
    // and only its middle grows: red stays within x 10 to 20 and y 80 to 90. Plain stretching
    // would carry red on to x = 43, and the point (30, 87) would not be blue.
    NineSliceSprite* panel = NineSliceSprite::create(SpriteFrame::create(Texture::create(picture)));
    panel->setAnchorPoint({0, 0});
    panel->setPosition(10, 10);
    panel->setPreferredSize({100, 80});
    scene->addChild(panel);
    const Image image = draw();
    EXPECT_COLOR(at(image, 12, 87), red);
    EXPECT_COLOR(at(image, 18, 82), red);
    EXPECT_COLOR(at(image, 30, 87), blue);
    EXPECT_COLOR(at(image, 18, 70), blue);
    EXPECT_COLOR(at(image, 30, 30), yellow);
    EXPECT_COLOR(at(image, 90, 70), yellow);
    EXPECT_COLOR(at(image, 102, 17), green);
    EXPECT_COLOR(at(image, 90, 17), blue);
}

TEST_F(SpriteTest, BrokenFilesAreALogLineAndAnEmptyPicture) {
    // far.png would reach from x = 50 to 70 on a sheet 64 wide. It is left out by itself, while
    // near.png from the same list stays usable.
    writeSheet(
        "<key>frames</key><dict><key>far.png</key><dict><key>frame</key><string>{{50,50},{20,10}}</string></dict>"
        "<key>near.png</key><dict><key>frame</key><string>{{0,0},{20,10}}</string></dict></dict>");
    write("broken.png", "\x89PNG but no more of it");
    write("cut.plist", "<plist><dict><key>frames</key><dict><key>a.png</key>");
    std::vector<std::string> lines;
    setLogSink([&](const std::string& line) { lines.push_back(line); });
    EXPECT_EQ(textures().load("broken.png"), nullptr);
    EXPECT_EQ(textures().load("missing.png"), nullptr);
    EXPECT_FALSE(spriteFrames().addSheet("cut.plist"));
    // One line for each of the three failures. The count comes before sheet.plist is added, whose
    // bad frame is not part of it.
    EXPECT_EQ(lines.size(), 3u);
    EXPECT_TRUE(spriteFrames().addSheet("sheet.plist"));
    // The sink refers to lines, which ends with this test, so it has to be taken away first.
    setLogSink({});
    EXPECT_NE(spriteFrames().find("near.png"), nullptr);
    EXPECT_EQ(spriteFrames().find("far.png"), nullptr) << "it reaches beyond the picture";

    scene->addChild(Sprite::create("broken.png"));
    scene->addChild(NineSliceSprite::create(nullptr));
    EXPECT_COLOR(at(draw(), 0, 0), black);
}

// Sprites of one sheet and the texts among them are what most screens consist of.
TEST_F(SpriteTest, PicturesAndTextsThatAlternateShareADrawCall) {
    // The sheet and the six single pictures below make seven textures, which leaves one of the
    // eight for the texts.
    canvas().renderer().setTexturesPerCall(8); // as on a phone
    writeSheet();
    for (int i = 0; i < 50; ++i) {
        scene->addChild(Sprite::createWithFrameName("upright.png"));
        scene->addChild(Label::create("牌" + std::to_string(i)));
        Sprite* glow = Sprite::createWithFrameName("turned.png");
        // A change of blend mode between neighbours must not split the call either.
        glow->setBlend(Blend::Additive);
        scene->addChild(glow);
    }
    const Color4 colors[] = {red, green, blue, yellow, white, {128, 128, 128}};
    for (int i = 0; i < 6; ++i) {
        Sprite* sprite = Sprite::create(Texture::create(filled(10, 10, colors[i])));
        // The six stand side by side from x = 40 to 100, away from the pile at the origin, so each
        // shows whether it was drawn with its own texture.
        sprite->setPosition(float(i) * 10 + 45, 80);
        scene->addChild(sprite);
    }
    const Image image = draw();
    EXPECT_EQ(canvas().renderer().statistics().drawCalls, 1);
    for (int i = 0; i < 6; ++i)
        EXPECT_COLOR(at(image, i * 10 + 45, 80), colors[i]) << i;
    canvas().close();
}

} // namespace
