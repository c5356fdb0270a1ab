/*
 * Checks the packed sheets against what the code expects of them: that numbered frames exist, that
 * two card backs keep their size, and that the card figures are drawn with both cheeks. Both tests
 * open a canvas and point the search path at the main resources before they load a sheet. The
 * first only looks frames up by name, while the second draws each figure and reads the pixels
 * back.
 */
#include "engine/draw/Canvas.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Screen.h"
#include "support/EngineTest.h"

#include <array>

namespace {

// Code asks for these frames by number and shows nothing where one is missing, without a word in the log.
TEST_F(EngineTest, TheSheetsBringEveryNumberedFrame) {
    openCanvas({64, 64});
    useResources();
    engine::files().setSearchPaths({"main_resources"});
    // Stops the test if a sheet does not load, since every frame of that sheet would be reported
    // as missing afterwards.
    for (const auto* sheet : {"common", "icons", "levels", "games", "more_games", "cards", "whole_cards", "titles",
                              "emotes", "table", "faces", "effects", "rocket", "waiting"})
        ASSERT_TRUE(engine::spriteFrames().addSheet(std::string("ui/") + sheet + ".plist")) << sheet;

    // Each row is a printf format that takes exactly one int, with both ends of the range
    // included. A series with a gap needs two rows: btn_game_type runs from -4 to 0 and again from
    // 3 to 26, so 1 and 2 are not asked for.
    const struct {
        const char* format;
        int first, last;
    } series[] = {
        {"icon_level_%d_nv.png", 1, 11},
        {"icon_level_%d_nan.png", 1, 11},
        {"level_%d_nv.png", 1, 11},
        {"level_%d_nan.png", 1, 11},
        {"icon_medal_%d.png", 1, 12},
        {"icon_tag_%d.png", 1, 8},
        {"coins_%d.png", 1, 3},
        {"btn_game_type_%d.png", -4, 0},
        {"btn_game_type_%d.png", 3, 26},
        {"card_%02d.png", 1, 54},
        {"card_pic_%01d.png", 1, 4},
        {"card_red_%02d.png", 1, 13},
        {"card_black_%02d.png", 1, 13},
        {"card_laizi_%02d.png", 1, 13},
        {"exp%d_01.png", 1, 12},
        {"prop%d_01.png", 1, 6},
        {"anim%d_01.png", 1, 4},
        {"redpack%d_01.png", 1, 1},
        // the frames of the landlord table's animations
        {"bomb%02d.png", 1, 14},
        {"super%02d.png", 6, 19},
        {"plane_smoke%02d.png", 1, 3},
        {"cloud_%02d.png", 1, 7},
        {"loading%d.png", 1, 6},
        {"run%d.png", 1, 5},
        {"dizhu_normal%02d.png", 1, 4},
        {"nongming_normal%02d.png", 1, 3},
        {"nongming_2_normal%02d.png", 1, 3},
        {"nongming_3_normal%02d.png", 1, 3},
        {"fdizhu_normal%02d.png", 1, 2},
        {"fnongming_normal%02d.png", 1, 3},
        {"fnongming_2_normal%02d.png", 1, 3},
        {"fnongming_3_normal%02d.png", 1, 3},
        {"dizhu_smile%02d.png", 1, 5},
        {"nongming_smile%02d.png", 1, 2},
        {"nongming_2_smile%02d.png", 1, 2},
        {"nongming_3_smile%02d.png", 1, 2},
        {"fdizhu_smile%02d.png", 1, 2},
        {"fnongming_smile%02d.png", 1, 2},
        {"fnongming_2_smile%02d.png", 1, 2},
        {"fnongming_3_smile%02d.png", 1, 2},
        {"dizhu_cry%02d.png", 1, 4},
        {"nongming_cry%02d.png", 1, 4},
        {"nongming_2_cry%02d.png", 1, 4},
        {"nongming_3_cry%02d.png", 1, 4},
        {"fdizhu_cry%02d.png", 1, 4},
        {"fnongming_cry%02d.png", 1, 5},
        {"fnongming_2_cry%02d.png", 1, 5},
        {"fnongming_3_cry%02d.png", 1, 5},
    };
    for (const auto& [format, first, last] : series) {
        for (int number = first; number <= last; ++number) {
            std::array<char, 64> name{};
            // The format decides the padding: "card_%02d.png" with 1 gives card_01.png, while
            // "coins_%d.png" gives coins_1.png. A name longer than 63 characters would be cut
            // short and not be found.
            std::snprintf(name.data(), name.size(), format, number);
            EXPECT_NE(engine::spriteFrames().find(name.data()), nullptr) << name.data();
        }
    }
    // The tables place the marks of a card by these sizes.
    EXPECT_EQ(engine::spriteFrames().find("card_bk.png")->originalSize, (engine::Size{151, 196}));
    EXPECT_EQ(engine::spriteFrames().find("card_bk_s.png")->originalSize, (engine::Size{62, 81}));
}

// Drawn small, a face may lose what lies outside the region of its shadow.
TEST_F(EngineTest, TheFiguresOfTheCardsHaveBothCheeks) {
    constexpr int Width = 108, Height = 182, Down = 70;
    constexpr int RedderThanTheGround = 85;
    openCanvas({Width, Height});
    // The design has the size of the canvas, so one unit is one pixel and the sample points below
    // can be given as pixels.
    engine::screen().setDesignResolution({Width, Height}, engine::ResolutionPolicy::ExactFit);
    useResources();
    engine::files().setSearchPaths({"main_resources"});
    ASSERT_TRUE(engine::spriteFrames().addSheet("ui/cards.plist"));
    for (const char* name : {"card_figure_11.png", "card_figure_12.png", "card_figure_13.png"}) {
        // A fresh scene for each figure keeps the one before out of the picture.
        engine::Scene* scene = runScene();
        auto* figure = engine::Sprite::createWithFrameName(name);
        figure->setPosition(Width / 2.f, Height / 2.f);
        scene->addChild(figure);
        // The figure has to be drawn before the canvas is read.
        frame();
        const engine::Image picture = engine::canvas().readPixels();
        for (const int cheek : {24, 57}) {
            // Both cheeks are sampled in the same row, 70, at columns 24 and 57.
            const auto colour = picture.at(cheek, Down);
            // Compares the first channel with the third, not brightness: 200 against 110 differs
            // by 90 and passes, 200 against 120 differs by 80 and fails. Exactly 85 fails as well.
            EXPECT_GT(colour[0] - colour[2], RedderThanTheGround) << name << " at " << cheek;
        }
    }
}

} // namespace
