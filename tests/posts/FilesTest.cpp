// Pictures and voices on their way from one player to others: the phone that sends them, and the hall that keeps them.
#include "support/ScreenTest.h"

#include "desktop/Phone.h"
#include "desktop/PicturePicker.h"
#include "engine/draw/Texture.h"
#include "engine/net/HttpClient.h"
#include "engine/ui/Layout.h"
#include "ui/MainUtil.h"

#include <cstdlib>

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::StartsWith;

namespace {

std::string wav(int samples, char channels = 1) {
    const auto number = [](int value) { return std::string({char(value), char(value >> 8), char(value >> 16), 0}); };
    return "RIFF" + number(36 + 2 * samples) + "WAVEfmt " + number(16) + std::string({1, 0, channels, 0}) +
           number(16000) + number(32000) + std::string({2, 0, 16, 0}) + "data" + number(2 * samples) +
           std::string(std::size_t(2 * samples), '\0');
}

class FilesTest : public ScreenTest {
protected:
    FilesTest() {
        for (const char* key : {"HOST_UPLOAD", "HOST_DNLOAD"})
            bus()->invoke("config", std::string("set ") + key + " " + server.url());
        for (const char* name : {"upload_callback", "imagePicker_callback", "audioPlayer_callback"})
            director()->addFunction(
                name, [this](const std::string& argument) { heard.push_back(argument); }, listener_);
        setenv("XDG_CONFIG_HOME", folder().c_str(), 1);
        std::ofstream(folder() / "user-dirs.dirs") << "XDG_PICTURES_DIR=\"" << folder().string() << "/my pictures\"\n";
        std::filesystem::create_directories(folder() / "my pictures");
    }
    ~FilesTest() override { listener_.leave(); }

    std::string draw(const std::string& name, int width, int height) {
        const std::string path = folder() / "my pictures" / name;
        engine::Image picture{width, height, std::vector<std::uint8_t>(std::size_t(width * height) * 4, 200)};
        EXPECT_TRUE(picture.save(path));
        return path;
    }
    std::string waitForWord() {
        heard.clear();
        EXPECT_TRUE(frameUntil([this] { return !heard.empty(); }));
        return heard.empty() ? "" : heard.front();
    }
    engine::HttpResponse ask(const std::string& address, const std::string& body = {}) {
        std::optional<engine::HttpResponse> answer;
        engine::http().send({body.empty() ? engine::HttpRequest::Method::Get : engine::HttpRequest::Method::Post,
                             address,
                             body,
                             {"Content-Type: image/png"}},
                            [&](const engine::HttpResponse& response) { answer = response; });
        EXPECT_TRUE(frameUntil([&] { return answer.has_value(); }));
        return answer.value_or(engine::HttpResponse());
    }
    engine::Image seen(const std::string& path, int height) {
        const std::string bytes = ask(MainUtil::getDownloadThumbnailUrl(path, height)).body;
        return engine::Image::decode({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    }

    std::vector<std::string> heard;

private:
    const qel::Owner listener_ = qel::Owner::makeNew();
};

} // namespace

TEST_F(FilesTest, BringsAPictureToOthersAtTheSizeTheyAskFor) {
    signIn();
    Phone phone;
    phone.invoke("upload " + MainUtil::getUploadUrl("share") + " " + draw("large one.png", 3000, 2000));
    const std::string path = waitForWord();
    ASSERT_THAT(path, AllOf(StartsWith("/upload/"), EndsWith(".jpg")));
    engine::http().clearCookies(); // the others have no session here
    EXPECT_EQ(seen(path, 250).height, 250);
    EXPECT_EQ(seen(path, 250).width, 375);
    EXPECT_EQ(seen(path, 100000).height, 1000);
    phone.invoke("upload " + MainUtil::getUploadUrl("share") + " " + (folder() / "user-dirs.dirs").string());
    EXPECT_EQ(waitForWord(), "") << "a text is no picture";
}

TEST_F(FilesTest, TakesFromPlayersOnlyWhatItKnows) {
    const std::string picture = [this] {
        std::ifstream file(draw("a.png", 8, 8));
        return std::string(std::istreambuf_iterator(file), {});
    }();
    EXPECT_EQ(ask(MainUtil::getUploadUrl("share"), picture).status, 403) << "nobody is signed in";
    signIn();
    const std::string address = MainUtil::getUploadUrl("share");
    engine::http().clearCookies(); // the phone's own side has none: the address tells who it is
    const std::pair<std::string, int> uploads[] = {
        {picture, 200},     {picture.substr(0, 20), 415},  {"<html></html>", 415}, {wav(100), 200},
        {wav(100, 2), 415}, {wav(100).substr(0, 40), 415}, {"GIF89a....", 415},    {std::string(9 << 20, 'x'), -1},
    };
    for (const auto& [bytes, status] : uploads)
        EXPECT_EQ(ask(address, bytes).status, status) << bytes.substr(0, 20) << " of " << bytes.size();
    for (const char* name :
         {"../hall.db", "..%2F..%2Fetc%2Fpasswd", "%2Fetc%2Fpasswd", ".jpg", "a1b2.jpg", "a1b2.wav"}) {
        EXPECT_EQ(ask(server.url() + "/thumbnail/upload/" + name + "?height=50").status, 404) << name;
        EXPECT_EQ(ask(server.url() + "/audio/upload/" + name + "?volume=6").status, 404) << name;
    }
}

TEST_F(FilesTest, KeepsThemBesideTheHall) {
    const auto open = [this] {
        server.stop();
        server.keepIn((folder() / "hall.db").string());
        ASSERT_TRUE(server.start());
        director()->httpBaseUrl = server.url();
        for (const char* key : {"HOST_UPLOAD", "HOST_DNLOAD"})
            bus()->invoke("config", std::string("set ") + key + " " + server.url());
    };
    open();
    signIn();
    Phone phone;
    phone.invoke("upload " + MainUtil::getUploadUrl("chat") + " " + draw("a.png", 60, 40));
    const std::string path = waitForWord();
    open();
    EXPECT_EQ(seen(path, 100).width, 60);
    EXPECT_EQ(std::filesystem::status(folder() / "hall.files").permissions(), std::filesystem::perms::owner_all);
}

TEST_F(FilesTest, PlaysTheVoicesOfOthers) {
    signIn();
    const std::string reply = ask(MainUtil::getUploadUrl("chat"), wav(800)).body;
    const std::string path = reply.substr(9, reply.size() - 11); // {"path":"..."}
    const std::string address = MainUtil::getDownloadAudioUrl("chat", path, 6);
    Phone phone;
    phone.invoke("audioPlayer start " + address);
    EXPECT_EQ(waitForWord(), "playing " + address);
    EXPECT_EQ(waitForWord(), "finish " + address);
}

TEST_F(FilesTest, LetsTheUserChooseAPicture) {
    signIn();
    openWindow();
    runScene();
    draw("old.png", 400, 200);
    const std::string newest = draw("new one.png", 200, 300);
    std::filesystem::last_write_time(newest, std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));

    // Where there is no desktop: a list.
    PicturePicker picker(false);
    EXPECT_EQ(picker.invoke("check pick") + picker.invoke("check take"), "yesno");
    picker.invoke("pickAvatar " + MainUtil::getUploadUrl("avatar"));
    pass(0.5);
    look("pictures");
    EXPECT_EQ(textOf("name"), "old.png") << "the last of the list";
    tap(findBelow(find<engine::ListView>("listView")->item(0), "btn"));
    const std::string chosen = waitForWord();
    ASSERT_THAT(chosen, StartsWith("imageUploadFinish /upload/"));
    const engine::Image avatar = seen(chosen.substr(18), 1000);
    EXPECT_EQ(std::pair(avatar.width, avatar.height), std::pair(200, 200));

    // The desktop's own dialog, which is a program.
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder().string() + ":" + path).c_str(), 1);
    const auto answerDialog = [this](const std::string& script) {
        std::ofstream(folder() / "zenity") << "#!/bin/sh\n" << script << "\n";
        std::filesystem::permissions(folder() / "zenity", std::filesystem::perms::owner_all);
    };
    PicturePicker desktop(true);
    answerDialog("echo '" + newest + "'");
    desktop.invoke("pick " + MainUtil::getUploadUrl("share"));
    EXPECT_THAT(waitForWord(), StartsWith("imageUploadFinish /upload/"));
    answerDialog("exit 1");
    desktop.invoke("pick " + MainUtil::getUploadUrl("share"));
    EXPECT_EQ(waitForWord(), "imagePickerCancel");
    setenv("PATH", path.c_str(), 1);
}
