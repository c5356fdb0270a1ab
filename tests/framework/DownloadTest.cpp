/*
 * Checks downloads against a rehearsal server that runs within the test. A request goes from the
 * director to the server, the reply is stored in the test's folder, and the callback or the
 * waiting sprite gets the stored path. Stored files serve later requests, so the tests look at the
 * server's request count, the folder and the nodes. Nothing arrives until frames run, which is why
 * most tests wait with frameUntil before they check.
 */
#include "Screens.h"

#include "engine/core/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/ImageView.h"
#include "hall/Rehearsal.h"

#include <gmock/gmock.h>

#include <atomic>
#include <filesystem>
#include <sstream>

using testing::ElementsAre;
using testing::EndsWith;

namespace {

// Starts the server, gives it a text and two pictures of different shape, and shows a scene for
// sprite() to add to. Each call of keepPath adds to paths, so its size tells how many requests
// have been answered.
class Downloads : public Screens {
protected:
    Downloads() {
        // The two base addresses differ on purpose: a download that took this one would not reach
        // the server started below.
        director()->httpBaseUrl = "http://127.0.0.1:1";
        EXPECT_TRUE(hall.start());
        director()->downloadBaseUrl = hall.url();
        answer("/a.txt", "text");
        answer("/wide.png", picture(40, 20));
        answer("/high.png", picture(10, 30));
        runScene();
    }

    void answer(const std::string& path, const std::string& body) {
        // The body is captured by value because the reply is made later, when the caller's string
        // may be gone. A later answer for the same path takes the place of the earlier one.
        hall.answer(path, [body](const hall::Request&) { return hall::Reply{200, body}; });
    }

    // Gives the bytes of a white PNG by saving it and reading it back. The reading stream is a
    // temporary and has closed before the file is removed, so the folder, where downloads land
    // too, keeps no trace of it.
    std::string picture(int width, int height) {
        const std::string path = (folder() / "picture.png").string();
        engine::Image image{width, height, std::vector<std::uint8_t>(std::size_t(width * height * 4), 255)};
        image.save(path);
        std::ostringstream bytes;
        bytes << std::ifstream(path, std::ios::binary).rdbuf();
        std::filesystem::remove(path);
        return bytes.str();
    }

    engine::Sprite* sprite() {
        engine::Sprite* sprite = engine::Sprite::create();
        engine::director().runningScene()->addChild(sprite);
        return sprite;
    }
    // Until whoever asked for that picture before has it as well.
    engine::Sprite* waitForPicture(const std::string& url) {
        bool isDone = false;
        engine::Sprite* shown = sprite();
        director()->downloadSprite(url, shown, {80, 80}, [&](const std::string&) { isDone = true; });
        EXPECT_TRUE(frameUntil([&] { return isDone; }));
        return shown;
    }

    hall::Rehearsal hall;
    std::vector<std::string> paths;
    qel::QELDirector::FileCallback keepPath = [this](const std::string& path) { paths.push_back(path); };
};

} // namespace

TEST_F(Downloads, FetchEachFileOnce) {
    director()->downloadFile("/a.txt", keepPath);
    // The first request is still under way, so this one joins it: both callbacks run, yet the
    // server sees one request.
    director()->downloadFile("/a.txt", keepPath);
    ASSERT_TRUE(frameUntil([&] { return paths.size() == 2; }));
    director()->downloadFile("/a.txt", keepPath);
    EXPECT_EQ(paths.size(), 3); // before the call returned
    EXPECT_EQ(hall.requests().size(), 1);
    // The stored name is made from the address and keeps its ending.
    EXPECT_EQ(paths[0], (folder() / "L2EudHh0.txt").string());
    EXPECT_EQ(engine::files().readText(paths[0]), "text");
}

TEST_F(Downloads, KeepNoErrorPageAndTakeAnyAddress) {
    // Atomic because the log may be written from another thread than the one that runs the frames.
    std::atomic<bool> hasFailed = false;
    engine::setLogSink(
        [&](const std::string& line) { hasFailed = hasFailed || line.find("onTaskError 404") != line.npos; });
    engine::Sprite* owner = sprite();
    // The server has no reply for this path yet and answers 404. The owner counts as a valid
    // target only while the download is under way.
    director()->downloadFile("/later.txt", keepPath, owner);
    EXPECT_TRUE(director()->isValidTarget(owner));
    ASSERT_TRUE(frameUntil([&] { return hasFailed.load(); }));
    // The sink refers to hasFailed, so it has to go before that variable does.
    engine::setLogSink({});
    EXPECT_TRUE(paths.empty());
    EXPECT_FALSE(director()->isValidTarget(owner)) << "nothing is under way any more";
    // 513 characters, with a slash near the end, and a whole address in front when it is used.
    // That is longer than common file systems let a name be, so the address cannot simply become
    // the file name.
    const std::string longAddress = "/later.txt?" + std::string(500, 'x') + "/y";
    answer("/later.txt", "now");
    director()->downloadFile("/later.txt", keepPath);
    director()->downloadFile(hall.url() + longAddress, keepPath);
    ASSERT_TRUE(frameUntil([&] { return paths.size() == 2; }));
}

TEST_F(Downloads, ShowPicturesAtTheWantedSize) {
    engine::Sprite* sized = sprite();
    engine::Sprite* asItIs = sprite();
    // With no size asked for, the sprite's own size counts, cut to whole numbers: 100.7 by 50.2
    // becomes 100 by 50.
    asItIs->setContentSize({100.7f, 50.2f});
    engine::Sprite* empty = sprite();
    auto* view = engine::ImageView::create();
    engine::director().runningScene()->addChild(view);
    // A hidden sprite is shown once its picture has come.
    sized->setVisible(false);
    director()->downloadSprite("/wide.png", sized, {80, 80}, keepPath);
    director()->downloadSprite("/wide.png", asItIs);
    director()->downloadSprite("/wide.png", empty);
    director()->downloadImageView("/wide.png", view, {20, 20});
    // The path in userText marks a node as served, so this waits until all four have their
    // picture.
    ASSERT_TRUE(frameUntil([&] {
        return std::ranges::none_of(std::initializer_list<engine::Node*>{sized, asItIs, empty, view},
                                    [](engine::Node* node) { return node->userText().empty(); });
    }));
    EXPECT_EQ(sized->boundingBox().size(), engine::Size(80, 80));
    EXPECT_TRUE(sized->isVisible());
    EXPECT_EQ(sized->userText(), paths[0]);
    EXPECT_EQ(asItIs->boundingBox().size(), engine::Size(100, 50));
    EXPECT_EQ(empty->boundingBox().size(), engine::Size(40, 20)); // nothing to scale it to
    EXPECT_EQ(view->boundingBox().size(), engine::Size(20, 20));
}

// A picture that comes late must not touch a sprite that has left or has been given another
// picture since. "/wide.png" is 40 by 20 and "/high.png" 10 by 30, so contentSize, which ignores
// scaling, tells which one a sprite shows.
TEST_F(Downloads, OfAScreenThatHasLeftTouchNothing) {
    engine::SpriteFrame* high = waitForPicture("/high.png")->spriteFrame();
    engine::Sprite* left = sprite();
    engine::Sprite* changed = sprite();
    // Keeps the sprite alive after its removal, so that its userText can be read at the end.
    const engine::Ref<engine::Sprite> held = left;
    director()->downloadSprite("/wide.png", sprite()); // gone before its picture comes
    engine::director().runningScene()->children().back()->removeFromParent();
    director()->downloadSprite("/wide.png", left, {80, 80}, left);
    left->removeFromParent();
    director()->downloadSprite("/wide.png", changed, {80, 80});
    director()->downloadSprite("/high.png", changed, {80, 80}); // another player has sat down
    engine::Sprite* taken = sprite();
    taken->initWithSpriteFrame(high);
    director()->downloadSprite("/wide.png", taken, {80, 80});
    // The frame is the same before and after the request, so comparing frames would not reveal
    // that the sprite was set anew in between.
    taken->initWithSpriteFrame(high); // and one without a picture, who looks as the first did until then
    waitForPicture("/wide.png");
    EXPECT_EQ(left->userText(), "");
    EXPECT_EQ(changed->contentSize(), engine::Size(10, 30));
    EXPECT_EQ(taken->contentSize(), engine::Size(10, 30));
}

TEST_F(Downloads, TellWhoeverAsked) {
    engine::Sprite* code = sprite();
    director()->downloadSprite("/wide.png", code, {80, 80}, keepPath);
    // The later size wins, but the earlier request is not dropped: both callbacks run.
    director()->downloadSprite("/wide.png", code, {40, 40}, keepPath);
    ASSERT_TRUE(frameUntil([&] { return paths.size() == 2; }));
    EXPECT_EQ(code->boundingBox().size(), engine::Size(40, 40));
}

TEST_F(Downloads, ForgetWhatIsNoPicture) {
    // A reply with status 200 that holds no picture. It is stored like any other and deleted once
    // it proves unreadable; otherwise the bad file would answer each later request.
    answer("/face.png", "<html>Sign in to this network</html>");
    engine::Sprite* face = sprite();
    director()->downloadSprite("/face.png", face, {80, 80});
    const auto isKept = [this] { return std::filesystem::exists(folder() / "L2ZhY2UucG5n.png"); };
    ASSERT_TRUE(frameUntil(isKept));
    ASSERT_TRUE(frameUntil([&] { return !isKept(); }));
    answer("/face.png", picture(4, 4));
    director()->downloadSprite("/face.png", face, {80, 80}, keepPath);
    ASSERT_TRUE(frameUntil([&] { return !paths.empty(); }));
    EXPECT_EQ(face->contentSize(), engine::Size(4, 4));
}

TEST_F(Downloads, AskASilentServerAgainForAPicture) {
    hall.misbehave("/wide.png", hall::Fault::refuse(500));
    engine::Sprite* face = sprite();
    // The sprite has two requests open. The repeated one must still count as its latest, although
    // "/high.png" may arrive first.
    director()->downloadSprite("/high.png", face, {80, 80}); // another player has sat down
    director()->downloadSprite("/wide.png", face, {80, 80}, keepPath);
    ASSERT_TRUE(frameUntil([this] { return hall.requests("/wide.png").size() == 1; }));
    ASSERT_TRUE(frameUntil([this] {
        frame(1);
        return !paths.empty();
    }));
    EXPECT_EQ(hall.requests("/wide.png").size(), 2u);
}

// Files of many megabytes that take no room on the disk.
TEST_F(Downloads, HaveABudgetOnTheDisk) {
    // Makes a file of the given size and age. resize_file sets the length without writing any
    // content, and the shift by 20 turns megabytes into bytes.
    const auto keep = [this](const std::string& name, int megabytes, int hours) {
        const std::filesystem::path path = folder() / name;
        std::ofstream(path).close();
        std::filesystem::resize_file(path, std::uintmax_t(megabytes) << 20);
        std::filesystem::last_write_time(path,
                                         std::filesystem::file_time_type::clock::now() - std::chrono::hours(hours));
        return path;
    };
    keep("L2EudHh0.txt", 150, 4);
    director()->downloadFile("/a.txt", keepPath);
    EXPECT_EQ(paths.size(), 1u);
    // Sets the age back to 4 hours after the use above. By date it would be the first to go, so
    // only its use in this run can save it.
    const auto used = keep("L2EudHh0.txt", 150, 4);
    const auto old = keep("aHR0cDovL2Euai9iPy4_.mp3", 100, 3);                            // of a whole address
    const auto digest = keep("n4bQgYhMfWWaL+qgxVrQFaO_TxsrC4Is0V1sFbDwCgg=.mp3", 100, 2); // of a long one
    const auto young = keep("L2IudHh0.txt", 20, 1);                                       // "/b.txt"
    // Older and larger than the downloads, but not named like them, so the clearing must leave
    // them alone.
    const std::filesystem::path others[] = {keep("ScreenShot20261224150000.jpg", 300, 9), keep("cookies", 300, 9),
                                            keep("Logs.txt", 300, 9)};

    answer("/large.txt", std::string(17 << 20, 'x'));
    director()->downloadFile("/large.txt", keepPath);
    // The downloads come to 387 MB with the new 17. Without old and digest 187 remain, and young
    // may stay. The older of the two goes first, so once digest is gone old must be gone too.
    ASSERT_TRUE(frameUntil([&] { return !exists(digest); }));
    EXPECT_FALSE(exists(old));
    EXPECT_TRUE(exists(used)) << "somebody may hold its path";
    EXPECT_TRUE(exists(young));
    for (const std::filesystem::path& other : others)
        EXPECT_TRUE(exists(other)) << other;
}

TEST_F(Downloads, BringBytes) {
    std::string text;
    director()->downloadData("/a.txt",
                             [&](std::vector<std::uint8_t>& bytes) { text.assign(bytes.begin(), bytes.end()); });
    ASSERT_TRUE(frameUntil([&] { return !text.empty(); }));
    EXPECT_EQ(text, "text");
}
