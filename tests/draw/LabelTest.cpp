/*
 * Checks labels in two ways: their size, lines and caret are read straight after a change, without
 * a frame, while drawn text is judged by how much ink lies in a part of the canvas. Further tests
 * cover the decoding of UTF-8 and fonts made of pictures, whose files are written into the test's
 * folder before a label asks for them. Fonts and glyphs are shared by all labels, so the tests on
 * forgotten glyphs compare a generation number before and after instead of expecting a certain
 * value.
 */
#include "PixelTest.h"

#include "engine/draw/Fonts.h"
#include "engine/draw/Label.h"
#include "engine/draw/TextLayout.h"

#include <ctime>
#include <numeric>

using namespace engine;

namespace {

class LabelTest : public PixelTest {
protected:
    // How much of the canvas the text covers, in full pixels, within the rectangle (y upwards).
    static float ink(const Image& image, const Rect& area) {
        // Only red is summed: a white pixel counts as 1, and a soft edge as its share. The bounds
        // are cut to whole pixels.
        float sum = 0;
        for (int y = int(area.y); y < int(area.maxY()); ++y)
            for (int x = int(area.x); x < int(area.maxX()); ++x)
                sum += float(at(image, x, y).r) / 255;
        return sum;
    }
    static Rect everywhere(const Image& image) { return {0, 0, float(image.width), float(image.height)}; }

    // Puts the label in the middle and hands it back, so that a test can create, show and keep it
    // in one line.
    Label* show(Label* label) {
        label->setPosition(Vec2(screen().windowSize()) * 0.5f);
        scene->addChild(label);
        return label;
    }
};

TEST_F(LabelTest, ChineseStandsWhereItIsMeasured) {
    open({300, 100});
    Label* label = show(Label::create("斗地主", "arial", 40));
    const Size size = label->contentSize();
    EXPECT_NEAR(size.width, 120, 1) << "Chinese characters are squares";
    const Image image = draw();
    const Rect box = label->boundingBox();
    // Ink is summed over the whole canvas and again within the measured box. If the two differ,
    // something was drawn outside the box.
    const float all = ink(image, everywhere(image));
    EXPECT_GT(all, 600);
    EXPECT_NEAR(ink(image, box), all, 1) << "nothing reaches out of the measured size";
    // Each of the three has its ink, which empty boxes would have along their edges only.
    for (float i = 0; i < 3; ++i)
        EXPECT_GT(ink(image, {box.x + i * 40 + 8, box.y + 12, 24, 24}), 80);
}

TEST_F(LabelTest, MeasuresAtOnceAfterEveryChange) {
    Label* label = Label::create("房间", "", 20);
    const Size two = label->contentSize();
    label->setText("房间房间");
    EXPECT_FLOAT_EQ(label->contentSize().width, two.width * 2);
    label->setFontSize(40);
    EXPECT_FLOAT_EQ(label->contentSize().width, two.width * 4);
    label->setBox({100, 0});
    // At size 40 a box of 100 holds two characters a line, which makes two lines. Each is twice as
    // high as the line at size 20, hence four times the first height.
    EXPECT_EQ(label->contentSize(), (Size{100, two.height * 4}));
    EXPECT_EQ(label->lineCount(), 2);
    label->setText("");
    // Without text the box keeps its width and only the height falls to nothing.
    EXPECT_EQ(label->contentSize(), (Size{100, 0}));
    // A size from a layout makes a box of the side that it changes.
    label->setBox({});
    label->setText("房间房间");
    // The height passed in is that of one line and does not change, so only the width of 90
    // becomes a box. The text then breaks and sets its own height of two lines.
    label->setContentSize({90, label->contentSize().height});
    EXPECT_EQ(label->lineCount(), 2);
    EXPECT_FLOAT_EQ(label->contentSize().height, two.height * 4);
}

TEST_F(LabelTest, BreaksLinesWhereReadersExpectIt) {
    struct {
        const char* text;
        float width; // in characters of 20
        bool onlyAtBlanks;
        std::vector<std::size_t> caretLines; // the line of each character
    } const cases[] = {
        {"一二三四", 2, false, {0, 0, 1, 1}},
        {"一二，三四", 2, false, {0, 1, 1, 2, 2}}, // no line begins with a comma
        {"一（二三", 2, false, {0, 1, 1, 2}},      // or ends with a bracket
        {"一二\n三", 9, false, {0, 0, 0, 1}},
        {"一二 三四", 2, true, {0, 0, 0, 1, 1}},
        {"一二三四 五", 3, true, {0, 0, 0, 0, 0, 1}},     // too long, and has no blank
        {"WWWWWWWW", 3, false, {0, 0, 0, 1, 1, 1, 2, 2}}, // a word wider than the line
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.text);
        Label* label = Label::create(row.text, "", 20);
        label->setBreaksOnlyAtBlanks(row.onlyAtBlanks);
        label->setMaxLineWidth(row.width * 20);
        std::vector<std::size_t> lines;
        for (std::size_t i = 0; i < row.caretLines.size(); ++i) {
            const float fromTop = label->contentSize().height - label->caretPosition(i).y;
            lines.push_back(std::size_t(std::lround(fromTop / label->lineHeight())) - 1);
        }
        EXPECT_EQ(lines, row.caretLines);
    }
}

TEST_F(LabelTest, AlignsInItsBox) {
    open({200, 100});
    Label* label = show(Label::create("口", "", 20, {200, 100}, HorizontalAlign::Right, VerticalAlign::Bottom));
    // The box fills the canvas and the character is 20 wide, so at the bottom right it stands
    // within 180 to 200. A line at the top begins within the upper 24 rows, from 76 on.
    EXPECT_GT(ink(draw(), {180, 0, 20, 24}), 20);
    label->setAlign(HorizontalAlign::Left, VerticalAlign::Top);
    EXPECT_GT(ink(draw(), {0, 76, 20, 24}), 20);
    label->setAlign(HorizontalAlign::Center, VerticalAlign::Center);
    EXPECT_GT(ink(draw(), {90, 38, 20, 24}), 20);
}

TEST_F(LabelTest, IsAsCrispOnALargeScreenAsOnASmallOne) {
    // The same text on twice as many pixels: drawn for them it has more sharp edges than a stretched picture would.
    const auto softShare = [this](Size pixels) {
        openCanvas(pixels);
        screen().setDesignResolution({200, 100}, ResolutionPolicy::ExactFit);
        show(Label::create("国国国", "", 40));
        frames(2);
        const Image image = canvas().readPixels();
        int soft = 0;
        int full = 0;
        for (std::size_t i = 0; i < image.pixels.size(); i += 4) {
            // Soft pixels lie along the edges and full ones in the area. With twice the pixels
            // each way the edges double and the area grows fourfold, so the share should fall to
            // about half; a stretched picture would widen its soft edges too. The limit of 0.75
            // lies between the two.
            soft += image.pixels[i] > 20 && image.pixels[i] < 235;
            full += image.pixels[i] >= 235;
        }
        return float(soft) / float(full);
    };
    EXPECT_LT(softShare({400, 200}), softShare({200, 100}) * 0.75f);
}

TEST(Utf8Test, OnlyCharactersPass) {
    const struct {
        const char* bytes;
        std::u32string characters;
    } cases[] = {
        {"a\u00e9你😀", U"aé你😀"},
        {"\xed\xa0\x80", U"\xfffd"},                       // half of a pair
        {"\xc0\xaf|\xe0\x80\xaf", U"\xfffd\xfffd|\xfffd"}, // longer than need be
        {"\xf4\x90\x80\x80", U"\xfffd"},                   // beyond the last one
        {"\xe4\xbd", U"\xfffd"},
    };
    // The three and four byte forms that are not allowed give one replacement each, as does the
    // one that is cut short, but the two bytes of the overlong slash give two.
    for (const auto& c : cases)
        EXPECT_EQ(decodeUtf8(c.bytes), c.characters) << c.bytes;
    EXPECT_EQ(encodeUtf8(U"aé你😀"), "aé你😀");
    // Encoding does not let them through either: half of a pair and a number past the last
    // character each become the replacement character.
    EXPECT_EQ(encodeUtf8(std::u32string{0xd800, 0x110000}), "\xef\xbf\xbd\xef\xbf\xbd");
}

TEST_F(LabelTest, ShowsWhatItsFontLacks) {
    open({300, 60});
    for (const char* text : {"😀", "\xe2\x99\xa5", "\xf3\xb0\x80\x80" /* no font has it */, "\xff\xc3" /* no text */}) {
        // A missing glyph or bytes that are no text must still take up room, so that the reader
        // sees that something stands there.
        Label* label = show(Label::create(text, "DejaVu Sans", 40));
        EXPECT_GT(label->contentSize().width, 10) << text;
        EXPECT_GT(ink(draw(), {0, 0, 300, 60}), 20) << text;
    }
    EXPECT_EQ(Label::createWithTrueType("missing.ttf", 20), nullptr);
    // The file begins like an OpenType font and fails only when the rest is read. It must give no
    // label, just like a file that is not there.
    write("broken.ttf", "OTTO but nothing more");
    EXPECT_EQ(Label::createWithTrueType("broken.ttf", 20), nullptr);
}

// Seconds that the processor works on this; others may be busy on the machine as well.
double workOf(const std::function<void()>& work) {
    const std::clock_t begin = std::clock();
    work();
    return double(std::clock() - begin) / CLOCKS_PER_SEC;
}

TEST_F(LabelTest, CharactersThatNoFontHasCostNothing) {
    std::u32string text;
    for (char32_t c = 0xf0000; c < 0xf0000 + 500; ++c)
        text += c;
    // The first search may have to look through the fonts once. It is done here, with a character
    // outside the 500, so that only the cost of each further miss is measured.
    Label::create("\xf3\xbf\xbf\xbd", "", 20); // finds out what there is
    EXPECT_LT(workOf([&] { Label::create(encodeUtf8(text), "", 20); }), 0.2);
}

TEST_F(LabelTest, GlyphsThatAreNoLongerShownAreForgotten) {
    open({320, 320});
    Label* label = show(Label::create("", "", 300));
    char32_t next = U'一';
    // Counts on from call to call, so no character comes twice. The 60 rounds below ask for 300
    // different large glyphs and never return to an old one.
    const auto text = [&](int length) {
        std::u32string text;
        while (length--)
            text += next++;
        return encodeUtf8(text);
    };
    const int generation = fonts().glyphGeneration();
    for (int i = 0; i < 60; ++i) {
        label->setText(text(5));
        frame();
    }
    EXPECT_GT(fonts().glyphGeneration(), generation);
    // After glyphs were dropped, a new character must still appear whole, not blank.
    label->setText("口");
    frame();
    EXPECT_GT(ink(draw(), {0, 0, 320, 320}), 5000);

    // A screen that needs more than is usually kept is not drawn anew in each frame.
    label->setText(text(300));
    // Five frames give the store time to settle. If it went on forgetting glyphs that are still on
    // the screen, the generation would rise in each of the next 20.
    frames(5);
    const int settled = fonts().glyphGeneration();
    frames(20);
    EXPECT_EQ(fonts().glyphGeneration(), settled);
}

TEST_F(LabelTest, NamesWithoutAFontShareOne) {
    EXPECT_EQ(fonts().named("no such font"), fonts().named(""));
    // Unknown names fall back to one shared font, but a name that asks for bold gets the bold one,
    // which is again the same for all such names.
    EXPECT_EQ(fonts().named("no such font bold"), fonts().named("another one bold"));
    EXPECT_NE(fonts().named("no such font bold"), fonts().named(""));
    EXPECT_NE(fonts().named("DejaVu Sans"), fonts().named(""));
}

TEST_F(LabelTest, EmojiStandInColourAmongChineseCharacters) {
    open({200, 60});
    Label* label = show(Label::create("国😀👍🏽", "", 40));
    // Three characters of 40: the skin colour joins the thumb before it instead of standing as a
    // fourth.
    EXPECT_NEAR(label->contentSize().width, 120, 1) << "as wide as the others; a skin colour takes no room";
    const Rect box = label->boundingBox();
    const Image image = draw();
    // Starts with the bounds the wrong way round, so a column without ink leaves a difference of
    // -60 and fails.
    int top = 0;
    int bottom = image.height;
    for (int y = 0; y < image.height; ++y)
        if (ink(image, {box.x + 45, float(y), 30, 1}) > 1) {
            top = std::max(top, y);
            bottom = std::min(bottom, y);
        }
    EXPECT_NEAR(top - bottom, 36, 3);
    EXPECT_NEAR((top + bottom) / 2, 30, 1);
    // A glyph drawn in the white of the text would have as much blue as red; a yellow face has far
    // less.
    const Color4 cheek = at(image, int(box.x) + 50, 32);
    EXPECT_GT(cheek.r, cheek.b + 80) << cheek;
}

TEST_F(LabelTest, OutlineAndColourAreDrawnApart) {
    open({100, 100});
    Label* label = show(Label::create("一", "", 80));
    label->setColor({0, 255, 0});
    label->setOutline({255, 0, 0}, 6);
    const Image image = draw();
    EXPECT_COLOR(at(image, 50, 50), green);
    int border = 0;
    // The character is a single level stroke. Column 50 crosses the outline once above and once
    // below it, 6 pixels each time, which makes 12.
    for (int y = 0; y < 100; ++y)
        border += isNear(at(image, 50, y), red);
    EXPECT_NEAR(border, 12, 3);
}

class PictureFontTest : public LabelTest {
protected:
    // Two characters side by side, 8 wide and 10 high: the first is white, the second has a white lower half.
    void writePicture() {
        Image picture = filled(16, 10, {0, 0, 0, 0});
        fill(picture, 0, 0, 8, 10, white);
        // Rows of an Image count from the top, so 5 to 10 is the lower half, while the tests below
        // look at drawn pixels from the bottom.
        fill(picture, 8, 5, 8, 5, white);
        ASSERT_TRUE(picture.save((folder() / "digits.png").string()));
    }
};

TEST_F(PictureFontTest, CharacterMapsFollowTheCharacterTable) {
    writePicture();
    write("unused", "");
    // The cells follow the characters from '5' on: '5' takes the first cell, '6' the second. Two
    // cells of 8 make a width of 16.
    Label* label = Label::createWithCharacterMap("digits.png", 8, 10, '5', "56");
    ASSERT_NE(label, nullptr);
    EXPECT_EQ(label->contentSize(), (Size{16, 10}));
    scene->addChild(label);
    const Image image = draw();
    EXPECT_COLOR(at(image, 4, 8), white);
    EXPECT_COLOR(at(image, 12, 8), black);
    EXPECT_COLOR(at(image, 12, 2), white);
    // Cells without a width cannot divide the picture, so no label comes back.
    EXPECT_EQ(Label::createWithCharacterMap("digits.png", 0, 10, '5', "56"), nullptr);
}

TEST_F(PictureFontTest, BitmapFontsTakeOffsetsAndKerningFromTheirFile) {
    writePicture();
    write("digits.fnt", "info face=\"My Digits\" size=10\n"
                        "common lineHeight=20 base=16 scaleW=16 scaleH=10 pages=1\n"
                        "page id=0 file=\"digits.png\"\n"
                        "char id=65 x=0 y=0 width=8 height=10 xoffset=2 yoffset=4 xadvance=12 page=0\n"
                        "char id=66 x=8 y=0 width=8 height=10 xoffset=0 yoffset=4 xadvance=8 page=0\n"
                        "kerning first=65 second=66 amount=-2\n");
    Label* label = Label::createWithBitmapFont("digits.fnt", "AB");
    ASSERT_NE(label, nullptr);
    // A advances by 12, and the kerning pulls B back by 2, to 10. B advances by 8, which makes 18;
    // the height is the line height of 20.
    EXPECT_EQ(label->contentSize(), (Size{18, 20}));
    label->setAnchorPoint({0, 0});
    scene->addChild(label);
    const Image image = draw();
    EXPECT_COLOR(at(image, 1, 10), black);
    EXPECT_COLOR(at(image, 3, 14), white); // from 6 to 16 above the lower edge
    EXPECT_COLOR(at(image, 3, 17), black);
    // B stands from 10 to 18, between 6 and 16 above the lower edge. Only its lower half is white,
    // up to 11, so 8 has ink and 13 has none.
    EXPECT_COLOR(at(image, 11, 8), white);
    EXPECT_COLOR(at(image, 11, 13), black);
    // The file ends before it names a page or a character and must be refused as a whole.
    write("cut.fnt", "info face=\"My Digits\" size=10\ncommon lineHeight=20");
    EXPECT_EQ(Label::createWithBitmapFont("cut.fnt", "A"), nullptr);
}

} // namespace
