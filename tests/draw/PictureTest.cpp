/*
 * Checks how pictures get from a file to a texture: decoding bytes that may be foreign, loading in
 * the background and forgetting again. saved() writes an image into folder() and returns its bytes
 * for decodeForeign(), or just leaves the file for the texture cache to find by name. Background
 * loads report through a callback, so a test starts one, runs frames until the callback was called
 * and then looks at the texture. How long a texture stays depends on who holds it, on the room for
 * idle pictures and on changes of scene.
 */
#include "PixelTest.h"

#include "engine/core/Limits.h"

using namespace engine;

namespace {

class PictureTest : public PixelTest {
protected:
    PictureTest() { files().setSearchPaths({folder().string()}); }

    std::vector<std::uint8_t> saved(const char* name, const Image& image) {
        const std::string path = (folder() / name).string();
        EXPECT_TRUE(image.save(path));
        return files().readBytes(path);
    }

    // What the callback is given.
    Ref<Texture> loadForeign(const std::string& file) {
        // The callback is given null for a file that is refused, so result alone cannot tell a
        // failure from a load still under way; isDone can.
        Ref<Texture> result;
        bool isDone = false;
        textures().loadForeign(file, [&](Texture* texture) {
            result = texture;
            isDone = true;
        });
        EXPECT_TRUE(frameUntil([&] { return isDone; }));
        return result;
    }
};

std::vector<std::uint8_t> bytes(std::string_view text) { return {text.begin(), text.end()}; }

TEST_F(PictureTest, PhotosStandUpright) {
    Image image = filled(40, 24, green);
    // Rows are stored from the top: 40 x 24 pixels of 4 bytes make 3840 bytes, and the first 1920
    // are the upper 12 rows.
    std::fill_n(image.pixels.begin(), image.pixels.size() / 2, std::uint8_t(255)); // white above
    const std::vector<std::uint8_t> jpeg = saved("photo.jpg", image);
    const auto decode = [&jpeg](std::uint8_t note) {
        // The 34 counts the bytes behind the two of the marker, itself included: 36 in the table
        // less 2. It must follow when the table grows.
        const std::vector<std::uint8_t> notes = {0xff, 0xe1, 0, 34, 'E', 'x',  'i', 'f', 0, 0,    'M', 'M',
                                                 0,    42,   0, 0,  0,   8,    0,   1,   1, 0x12, 0,   3,
                                                 0,    0,    0, 1,  0,   note, 0,   0,   0, 0,    0,   0};
        std::vector<std::uint8_t> photo = jpeg;
        photo.insert(photo.begin() + 2, notes.begin(), notes.end());
        return Image::decodeForeign(photo);
    };
    const auto isWhite = [](const Image& picture, int x, int y) { return picture.at(x, y)[0] > 200; };
    EXPECT_TRUE(isWhite(decode(1), 20, 2));
    // A half turn takes the white rows 0 to 11 to rows 12 to 23, so row 21 is white.
    EXPECT_TRUE(isWhite(decode(3), 20, 21));
    EXPECT_TRUE(isWhite(decode(6), 21, 20)) << "what was above is at the right";
    EXPECT_TRUE(isWhite(decode(8), 2, 20));
    EXPECT_EQ(decode(6).width, 24);
    EXPECT_EQ(decode(200).empty(), false);
}

// Whatever another player calls his picture: a few bytes must neither end the program nor hold it up.
TEST_F(PictureTest, OfStrangersAreSmallPngAndJpegFilesOnly) {
    const Image image = filled(40, 30, green);
    const std::vector<std::uint8_t> png = saved("a.png", image);
    const std::vector<std::uint8_t> jpeg = saved("a.jpg", image);
    EXPECT_EQ(Image::decodeForeign(png).pixels, image.pixels);
    EXPECT_EQ(Image::decodeForeign(jpeg).width, 40);

    // file is a copy, so png and jpeg stay whole for the other rows. The first match is
    // overwritten in place, hence from and to must have the same length.
    const auto changed = [](std::vector<std::uint8_t> file, std::initializer_list<std::uint8_t> from,
                            std::initializer_list<std::uint8_t> to) {
        const auto place = std::search(file.begin(), file.end(), from.begin(), from.end());
        EXPECT_NE(place, file.end());
        std::copy(to.begin(), to.end(), place);
        return file;
    };
    std::vector<std::uint8_t> endless = jpeg;
    // Each round puts ten bytes before the two that end the file. With the pass that the picture
    // already has, this makes more than limits::PicturePasses.
    for (int pass = 0; pass < limits::PicturePasses; ++pass)
        endless.insert(endless.end() - 2, {0xff, 0xda, 0, 8, 1, 1, 0, 0, 63, 0});
    std::vector<std::uint8_t> hidden = jpeg; // a marker without a length stands before the true size
    hidden.insert(hidden.begin() + 2, {0xff, 0x01});
    // A JPEG states its height before its width, two bytes each with the high one first, so 30 and
    // 40 both become 0xfefe, which is 65278.
    const std::vector<std::uint8_t> huge = changed(jpeg, {0, 30, 0, 40}, {0xfe, 0xfe, 0xfe, 0xfe});

    // A PNG takes four bytes a side, width first, and 0x7530 is 30,000; the GIF stores the same
    // number with the low byte first. The files that are cut short begin as good ones do, so their
    // first bytes alone must not let them through.
    const std::pair<const char*, std::vector<std::uint8_t>> refused[] = {
        {"nothing", {}},
        {"a page", bytes("<html>Sign in to this network</html>")},
        {"an XPM of 29 bytes", bytes("/* XPM */ {\"9 9 9 9\",\"         ")},
        {"a GIF that claims 30,000 x 30,000", bytes("GIF89a\x30\x75\x30\x75\x80")},
        {"a PNG that claims too much", changed(png, {0, 0, 0, 40, 0, 0, 0, 30}, {0, 0, 0x75, 0x30, 0, 0, 0x75, 0x30})},
        {"a JPEG that claims too much", huge},
        {"a JPEG that hides what it claims", changed(hidden, {0, 30, 0, 40}, {0xfe, 0xfe, 0xfe, 0xfe})},
        {"a JPEG of endless passes", endless},
        {"half a PNG", {png.begin(), png.begin() + 40}},
        {"the first bytes of a PNG", {png.begin(), png.begin() + 8}},
        {"the first bytes of a JPEG", {jpeg.begin(), jpeg.begin() + 3}},
    };
    for (const auto& [name, file] : refused)
        EXPECT_TRUE(Image::decodeForeign(file).empty()) << name;
    std::vector<std::uint8_t> heavy = png;
    // The front is still the PNG that was accepted above, so only the length, one byte over the
    // limit, can be why it is refused.
    heavy.resize(limits::PictureBytes + 1);
    EXPECT_TRUE(Image::decodeForeign(heavy).empty());
}

TEST_F(PictureTest, OfStrangersArriveWhileTheFramesGoOn) {
    Image large{limits::PictureSideKept + 2, 4, {}};
    large.pixels.resize(std::size_t(large.width) * 16, 255);
    saved("large.png", large);
    write("page.png", "<html></html>");
    const Ref<Texture> texture = loadForeign("large.png");
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->pixelWidth(), large.width / 2);
    EXPECT_EQ(texture->size(), Size(float(large.width), 4)) << "it is kept smaller, not shown smaller";
    EXPECT_EQ(loadForeign("large.png"), texture);
    EXPECT_FALSE(loadForeign("page.png"));
}

// Sixty faces of a list would fill a phone's memory at the size in which they were sent.
TEST_F(PictureTest, OfStrangersTakeTheRoomThatTheyAreShownIn) {
    Image face{1000, 600, {}};
    face.pixels.resize(std::size_t(1000) * 600 * 4, 255);
    saved("face.png", face);
    Ref<Texture> small;
    textures().loadForeign(
        "face.png", [&](Texture* texture) { small = texture; }, 100);
    ASSERT_TRUE(frameUntil([&] { return small; }));
    // Halving 1000 gives 500, 250 and 125; the last two lie in this range and still cover the 100
    // asked for.
    EXPECT_GE(small->pixelWidth(), 100);
    EXPECT_LE(small->pixelWidth(), 256);
    EXPECT_EQ(small->size(), Size(1000, 600));
    EXPECT_EQ(loadForeign("face.png")->pixelWidth(), 1000) << "who looks at it closely sees all of it";
}

// Photos that were looked at would fill it as well.
TEST_F(PictureTest, OfStrangersAreForgottenWhenOthersCome) {
    Image photo{1000, 1000, {}};
    photo.pixels.resize(std::size_t(4'000'000), 255);
    // How many photos of 4,000,000 bytes the idle limit holds, rounded down. If it were 3, the
    // names would be 0 to 4: shown holds the first, and 1 to 4 are idle, one more than fit. The
    // limit must have room for at least one photo, or names[2] would not exist.
    const std::size_t most = limits::IdlePictureBytes / photo.pixels.size();
    std::vector<std::string> names;
    for (std::size_t i = 0; i < most + 2; ++i) {
        names.push_back(std::to_string(i) + ".png");
        saved(names[i].c_str(), photo);
    }
    const Ref<Texture> shown = loadForeign(names[0]);
    for (std::size_t i = 1; i < names.size(); ++i)
        loadForeign(names[i]);
    // Whether it was still kept or is read from its file again, names[1] is now fresher than
    // names[2].
    loadForeign(names[1]);
    saved("last.png", photo);
    loadForeign("last.png");
    EXPECT_EQ(textures().find(names[0]), shown);
    EXPECT_TRUE(textures().find(names[1])) << "it was looked at again";
    EXPECT_FALSE(textures().find(names[2]));
    EXPECT_TRUE(textures().find(names.back()));
}

TEST_F(PictureTest, StayForTheWayBackAndForTheScreenThatWantsThem) {
    for (const char* name : {"shown.png", "prepared.png"})
        saved(name, filled(20, 10, green));
    scene->addChild(Sprite::create("shown.png"));
    textures().prepare("prepared.png");
    ASSERT_TRUE(frameUntil([&] { return textures().find("prepared.png") != nullptr; }));
    // The test holds no Ref to prepared.png, yet it must outlive this call, as the screen it was
    // prepared for is still to come.
    forgetUnused();
    frames(5);
    EXPECT_TRUE(textures().find("prepared.png"));
    // The result is dropped, so scene still points at the scene that was left and must not be used
    // from here on.
    runScene();
    pass(0.5);
    EXPECT_TRUE(textures().find("prepared.png")) << "the new scene may ask for it";
    // That makes 1.5 since the change of scene. The prepared picture has had its time, while the
    // shown one goes only after a second change.
    pass(1);
    EXPECT_FALSE(textures().find("prepared.png"));
    EXPECT_TRUE(textures().find("shown.png")) << "the player may go back";
    runScene();
    pass(1.5);
    EXPECT_FALSE(textures().find("shown.png"));
}

// Whoever needs a picture that is still on its way gets it at once, and the same one.
TEST_F(PictureTest, MayBeNeededWhileTheyArrive) {
    // Half transparent red below opaque blue: over black the red must show as 128, whether load()
    // or prepare() brought the picture.
    Image image = filled(100, 80, {255, 0, 0, 128});
    fill(image, 0, 0, 100, 40, blue);
    for (const char* name : {"a.png", "b.png"})
        saved(name, image);
    int arrivals = 0;
    Texture* arrived = nullptr;
    textures().prepare("a.png", [&](Texture* texture) {
        ++arrivals;
        arrived = texture;
    });
    // Asking twice for a picture under way calls both callbacks, which is why two arrivals are
    // awaited.
    textures().prepare("a.png", [&](Texture*) { ++arrivals; });
    const Ref<Texture> needed = textures().load("a.png");
    ASSERT_TRUE(needed);
    ASSERT_TRUE(frameUntil([&] { return arrivals == 2; }));
    EXPECT_EQ(arrived, needed);

    textures().prepare("b.png");
    ASSERT_TRUE(frameUntil([&] { return textures().find("b.png") != nullptr; }));
    for (const char* name : {"a.png", "b.png"}) {
        Sprite* sprite = Sprite::create(name);
        sprite->setPosition(60, 50);
        scene->addChild(sprite);
        const Image shown = draw();
        EXPECT_COLOR(at(shown, 60, 70), blue) << name;
        EXPECT_COLOR(at(shown, 60, 30), Color4(128, 0, 0)) << name;
        sprite->removeFromParent();
    }
}

} // namespace
