/*
 * Runs the art packer as a separate program on small drawings and checks the sheet it writes. A
 * test first draws its SVG files into the art folder, then packs, and only then reads frames from
 * the plist or pixels from the picture. All of it happens in one temporary folder that the fixture
 * makes and removes, and the printed output is kept to explain a failure.
 */
#include "engine/draw/Texture.h"
#include "engine/store/Files.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// Runs the packer that was built beside this program, on drawings in a folder of its own.
class Packer : public testing::Test {
protected:
    Packer() { fs::create_directories(folder_ / "art" / "toys"); }
    ~Packer() override { fs::remove_all(folder_); }

    void draw(const std::string& name, const std::string& content) {
        std::ofstream(folder_ / "art" / "toys" / (name + ".svg")) << content;
    }

    // The extra text lands inside the opening svg tag, so it must begin with a blank, as the
    // data-stretch attribute below does.
    static std::string square(int x, int y, int width, int height, const std::string& more = "") {
        return "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"20\" height=\"20\"" + more + "><rect x=\"" +
               std::to_string(x) + "\" y=\"" + std::to_string(y) + "\" width=\"" + std::to_string(width) +
               "\" height=\"" + std::to_string(height) + "\" fill=\"red\"/></svg>";
    }

    // The exit code; what was printed stays in `output`.
    int pack(const std::string& options = "") {
        // The link leads to the running test program, so the packer is found beside it whatever
        // the working directory is.
        const auto tool = fs::read_symlink("/proc/self/exe").parent_path() / "art_packer";
        const auto quoted = [](const fs::path& path) { return " '" + path.string() + "'"; };
        const auto command = quoted(tool) + options + " sheet" + quoted(folder_ / "art") + quoted(folder_ / "ui") +
                             " toys" + quoted(folder_ / "art" / "toys") + " 2>&1";
        FILE* pipe = popen(command.c_str(), "r");
        // The letter is an int so that EOF stays distinct from every byte. Reading to the end
        // comes before pclose, which waits for the command and gives the wait status that holds
        // the exit code.
        for (int letter; (letter = std::fgetc(pipe)) != EOF;)
            output += char(letter);
        return WEXITSTATUS(pclose(pipe));
    }

    // What the sheet tells of one frame, without blanks and line ends.
    std::string frame(const std::string& name) {
        std::ifstream stream(folder_ / "ui" / "toys.plist");
        std::string text{std::istreambuf_iterator<char>(stream), {}};
        std::erase(text, '\n');
        const auto begin = text.find("<key>" + name + "</key><dict>");
        // Cuts at the first closing dict after the key. A frame that is not listed gives an empty
        // string, in which the searches of the tests find nothing and so fail.
        return begin == std::string::npos ? "" : text.substr(begin, text.find("</dict>", begin) - begin);
    }

    // The process id keeps test programs that run at the same time out of each other's folder.
    fs::path folder_ = fs::temp_directory_path() / ("packer-test-" + std::to_string(getpid()));
    std::string output;
};

TEST_F(Packer, TrimsWhatIsNotStretched) {
    draw("small", square(3, 5, 4, 6));
    draw("odd", square(3, 5, 5, 6));
    draw("stretched", square(3, 5, 4, 6, " data-stretch=\"thirds\""));
    ASSERT_EQ(pack(), 0) << output;

    const auto small = frame("small.png");
    // The offset goes from the middle of the drawing to the middle of what is left, with y
    // upwards. The square's middle is (3+2, 5+3) = (5, 8) and the drawing's is (10, 10), which
    // gives -5 and 2.
    EXPECT_NE(small.find("<key>offset</key><string>{-5,2}</string>"), std::string::npos) << small;
    EXPECT_NE(small.find("<key>sourceColorRect</key><string>{{3,5},{4,6}}</string>"), std::string::npos) << small;
    EXPECT_NE(small.find("<key>sourceSize</key><string>{20,20}</string>"), std::string::npos) << small;
    // One more column keeps the offset whole: a half pixel would blur the picture.
    EXPECT_NE(frame("odd.png").find("<string>{{3,5},{6,6}}</string>"), std::string::npos) << frame("odd.png");
    EXPECT_NE(frame("stretched.png").find("<string>{{0,0},{20,20}}</string>"), std::string::npos);
}

// The list stays that of the design; the picture gets more pixels, and what ends within one of them stays solid there.
TEST_F(Packer, CountsInUnitsWhateverTheDensity) {
    draw("moved", square(7, 5, 4, 6));
    draw("whole", square(0, 0, 20, 20));
    draw("odd", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"15\" height=\"31\"><rect width=\"15\" height=\"31\" "
                "fill=\"red\"/></svg>");
    ASSERT_EQ(pack(" --density 1.5"), 0) << output;
    const auto moved = frame("moved.png");
    // At 1.5 pixels a unit the square begins at pixel 10.5, 7.5. The frame widens to even units, 6
    // to 12 across and 4 to 12 down, which are the whole pixels 9 to 18 and 6 to 18.
    EXPECT_NE(moved.find("<key>sourceColorRect</key><string>{{6,4},{6,8}}</string>"), std::string::npos) << moved;
    EXPECT_NE(moved.find("<key>offset</key><string>{-1,2}</string>"), std::string::npos) << moved;
    EXPECT_NE(moved.find("<key>sourceSize</key><string>{20,20}</string>"), std::string::npos) << moved;

    engine::files().setSearchPaths({(folder_ / "ui").string()});
    const auto picture = engine::Image::decode(engine::files().readBytes("toys.png"));
    int solid = 0;
    int soft = 0;
    // Steps through the alpha bytes, one in four. A pixel with alpha 0 adds nothing to either
    // count.
    for (size_t i = 3; i < picture.pixels.size(); i += 4)
        (picture.pixels[i] >= 254 ? solid : soft) += picture.pixels[i] > 0;
    // The terms are whole (20 units, 30 pixels), odd (22.5 by 46.5 pixels, rounded up to 23 by 47)
    // and the inside of moved. Moved touches 7 by 10 pixels and fills 5 by 8 of them, and the rest
    // is soft.
    EXPECT_EQ(solid, 30 * 30 + 23 * 47 + 5 * 8);
    EXPECT_EQ(soft, 7 * 10 - 5 * 8) << "only the moved square lies between pixels";
    // Every frame begins on a whole pixel.
    for (const auto* name : {"whole.png", "odd.png", "moved.png"}) {
        int x = 1;
        int y = 1;
        const auto text = frame(name);
        std::sscanf(text.c_str() + text.find("{{"), "{{%d,%d", &x, &y);
        // Two units make three pixels here, so even coordinates fall on whole pixels. Both
        // variables start odd, so numbers that cannot be read fail the check too.
        EXPECT_EQ(x % 2 + y % 2, 0) << text;
    }
}

TEST_F(Packer, NamesTheDrawingThatFails) {
    draw("good", square(0, 0, 20, 20));
    draw("broken", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"20\" height=\"20\"><rect");
    draw("empty", square(0, 0, 0, 0));
    // One bad drawing must not hide the next: both are named in a single run, and no list is
    // written although the good drawing could be packed.
    EXPECT_EQ(pack(), 1);
    EXPECT_NE(output.find("toys/broken.svg"), std::string::npos) << output;
    EXPECT_NE(output.find("toys/empty.svg"), std::string::npos) << output;
    EXPECT_FALSE(fs::exists(folder_ / "ui" / "toys.plist"));
}

} // namespace
