// Pictures and voices on their way from one player to others: the phone that sends them, and the hall that keeps them.
#include "support/ScreenTest.h"
#include "support/Wav.h"

#include "desktop/Phone.h"
#include "desktop/PicturePicker.h"
#include "engine/core/Log.h"
#include "engine/draw/Texture.h"
#include "engine/net/HttpClient.h"
#include "engine/sound/Audio.h"
#include "engine/ui/ListView.h"
#include "hall/Routes.h"
#include "ui/MainUtil.h"

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <sys/resource.h>
#include <sys/stat.h>
#include <thread>

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::StartsWith;

namespace {

// Binary mode keeps the bytes as they are, which the comparisons and the cutting of files need. A
// file that cannot be opened gives an empty string.
std::string readFile(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator(file), {}};
}

// Runs the phone's side and a hall together, and collects what the phone reports in one list.
// Nothing arrives unless frames run, so the helpers send something and then let frames pass until
// the answer is there. Tests either go through the phone, which prepares pictures before it sends
// them, or use ask to give the hall raw bytes.
class FilesTest : public ScreenTest {
protected:
    FilesTest() {
        // Uploads and downloads have their own hosts, and both must point at the test's server.
        for (const char* key : {"HOST_UPLOAD", "HOST_DNLOAD"})
            bus()->invoke("config", std::string("set ") + key + " " + server.url());
        // The three callbacks share one list, so a test also sees in which order the words came.
        for (const char* name : {"upload_callback", "imagePicker_callback", "audioPlayer_callback"})
            director()->addFunction(
                name, [this](const std::string& argument) { heard.push_back(argument); }, listener_);
    }
    // The functions hold this object and write into its list, so they are dropped before its
    // members are.
    ~FilesTest() override { listener_.leave(); }

    // Gives a plain light grey picture, four bytes to a pixel, and returns its path. All bytes are
    // 200, the alpha too, so it is slightly transparent. A second call with the same name replaces
    // the file.
    std::string draw(const std::string& name, int width, int height) {
        const std::string path = pictures_ / name;
        engine::Image picture{width, height, std::vector<std::uint8_t>(std::size_t(width * height) * 4, 200)};
        EXPECT_TRUE(picture.save(path));
        return path;
    }
    const std::filesystem::path& pictures() const { return pictures_; }
    // The hall from now on lies in the test's folder.
    void keepHall() {
        // The hall is stopped before it gets its new place. After the start its address is asked
        // for again and handed to all who use it. A second call starts the hall again on the same
        // files, as after a restart.
        server.stop();
        server.keepIn((folder() / "hall.db").string());
        ASSERT_TRUE(server.start());
        director()->httpBaseUrl = server.url();
        for (const char* key : {"HOST_UPLOAD", "HOST_DNLOAD"})
            bus()->invoke("config", std::string("set ") + key + " " + server.url());
    }
    // Forgets what was heard before, so call it after the order and before any frame runs. It
    // returns the first new word, and an empty one may be a real answer: that is how a failed
    // upload is told. Silence fails the test.
    std::string waitForWord() {
        heard.clear();
        EXPECT_TRUE(frameUntil([this] { return !heard.empty(); }));
        return heard.empty() ? "" : heard.front();
    }
    // An empty body makes it a GET, so an upload of nothing cannot be asked for this way. The type
    // is given as image/png even for voices, which the hall takes all the same: it goes by the
    // bytes. Without an answer in time the test fails and an empty response comes back.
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
        // The bytes need a name of their own, because decode gets a view into them.
        const std::string bytes = ask(MainUtil::getDownloadThumbnailUrl(path, height)).body;
        return engine::Image::decode({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    }

    std::vector<std::string> heard;

private:
    const qel::Owner listener_ = qel::Owner::makeNew();
    const std::filesystem::path pictures_ = useOwnPictures();
};

} // namespace

TEST_F(FilesTest, BringsAPictureToOthersAtTheSizeTheyAskFor) {
    signIn();
    Phone phone;
    // The picture is sent as PNG and kept as JPEG. Its shape stays 3 to 2, so a height of 250
    // gives a width of 375, and a wish for 100000 ends at 1000.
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

TEST_F(FilesTest, KeepsThePlayersCodeWhereHeFindsIt) {
    signIn();
    const std::string code = folder() / "L3NlcnZsZXQvUVJDb2Rl.";
    // The picture is drawn under a name with a proper ending and then moved, since the name it is
    // to have tells nothing about its format. The copy gets .png and the same bytes.
    std::filesystem::rename(draw("a.png", 8, 8), code);
    Phone().invoke("download file " + code);
    const std::string kept = pictures() / ("邀请码 " + std::to_string(session()->user.id) + ".png");
    EXPECT_EQ(readFile(kept), readFile(code));
}

TEST_F(FilesTest, AnUploadIsRepeatedAndNothingElseWaitsForIt) {
    signIn();
    Phone phone;
    // Faults are used up one for each request: the first upload is cut off, the second is answered
    // late.
    server.misbehave("/FileUpload", hall::Fault::cut());
    server.misbehave("/FileUpload", hall::Fault::late(1));
    phone.invoke("upload " + MainUtil::getUploadUrl("chat") + " " + draw("a.png", 8, 8));
    while (server.requests("/FileUpload").size() < 2)
        frame(0.5f); // between the two it waits a moment
    bool isDone = false;
    // A different request goes out while the second upload is still waiting for its answer, and
    // must come back first.
    director()->httpPostGetJson("/rest/message2/chat/session/u:10/block", [&](int, auto&) { isDone = true; });
    ASSERT_TRUE(frameUntil([&] { return isDone; }));
    EXPECT_TRUE(heard.empty()) << "the file is still on its way";
    EXPECT_THAT(waitForWord(), StartsWith("/upload/"));
}

TEST_F(FilesTest, TakesFromPlayersOnlyWhatItKnows) {
    const std::string picture = readFile(draw("a.png", 8, 8));
    const std::string photo = readFile(draw("a.jpg", 60, 40));
    const auto half = [](const std::string& file) { return file.substr(0, file.size() - 20); }; // the rest is lost
    std::string endless = readFile(draw("a.jpg", 8, 8));
    // Twenty more scan headers go in before the two bytes that end a JPEG. The file stays tiny,
    // but a decoder would have to go over the picture again for each of them. The length 10 is
    // given because the bytes contain zeros, which would otherwise end the text.
    for (int pass = 0; pass < 20; ++pass)
        endless.insert(endless.size() - 2, "\xff\xda\0\x08\x01\x01\0\0\x3f\0", 10);
    std::string longer = wav(100);
    // In a plain WAV header this is the second byte of the data length and worth 256, so the
    // header promises more than follows.
    longer[41] = 1; // than it is
    EXPECT_EQ(ask(MainUtil::getUploadUrl("share"), picture).status, 403) << "nobody is signed in";
    signIn();
    // Made only after signing in, because the address carries who is sending. The one used above
    // for the 403 would not do.
    const std::string address = MainUtil::getUploadUrl("share");
    engine::http().clearCookies(); // the phone's own side has none: the address tells who it is
    // 415 is for content the hall does not take, 413 for too many bytes: 9 << 20 is 9437184. The
    // voices try the borders: a rate of 8000 passes and 7999 does not, 48000 passes and 96000 does
    // not, two channels pass and three do not. The last one has 121 seconds but only some 968000
    // bytes, so it is refused for its length in time and not for its size.
    const std::pair<std::string, int> uploads[] = {
        {picture, 200},
        {picture.substr(0, 20), 415},
        {half(picture), 415},
        {half(photo), 415},
        {photo, 200},
        {"<html></html>", 415},
        {wav(100), 200},
        {wav(100).substr(0, 40), 415},
        {"GIF89a....", 415},
        {std::string(9 << 20, 'x'), 413},
        {readFile(draw("wide.png", 2100, 8)), 415},
        {endless, 415},
        {longer, 415},
        {wav(24348, 1, 1, 8), 415},
        {wav(100, 7999), 415},
        {wav(100, 8000, 2, 8), 200},
        {wav(100, 48000, 2), 200},
        {wav(100, 96000), 415},
        {wav(100, 16000, 3), 415},
        {wav(100, 16000, 1, 24), 415},
        {wav(121 * 8000, 8000, 1, 8), 415},
    };
    for (const auto& [bytes, status] : uploads)
        EXPECT_EQ(ask(address, bytes).status, status) << bytes.substr(0, 20) << " of " << bytes.size();
    // Some names try to climb out of the folder, with %2F for a slash, and others merely lack the
    // shape of a name the hall gives. Both get the same 404, from the pictures and from the
    // voices.
    for (const char* name :
         {"../hall.db", "..%2F..%2Fetc%2Fpasswd", "%2Fetc%2Fpasswd", ".jpg", "a1b2.jpg", "a1b2.wav"}) {
        EXPECT_EQ(ask(server.url() + "/thumbnail/upload/" + name + "?height=50").status, 404) << name;
        EXPECT_EQ(ask(server.url() + "/audio/upload/" + name + "?volume=6").status, 404) << name;
    }
}

// What a player sends takes its time, and everybody else goes on playing.
TEST_F(FilesTest, HoldsNobodyUpWhileItWorksOnAPicture) {
    keepHall();
    const std::filesystem::path slow = folder() / "hall.files" / (std::string(32, 'a') + ".jpg");
    // Whoever opens a pipe for reading waits until somebody opens it for writing, and the reading
    // ends when the writer closes it. So the hall's work on this picture lasts exactly as long as
    // the test wants. The folder is there because keepHall has run.
    ASSERT_EQ(mkfifo(slow.c_str(), 0600), 0); // comes to an end when we say so
    const std::string name = "/upload/" + slow.filename().string();
    server.misbehave("/thumbnail" + name, hall::Fault::late(0)); // the clock does not wait for it
    std::optional<engine::HttpResponse> picture;
    engine::http().send({engine::HttpRequest::Method::Get, MainUtil::getDownloadThumbnailUrl(name, 100)},
                        [&](const engine::HttpResponse& response) { picture = response; });
    // Time for the request to reach the hall and for the reading to begin. Signing in must then
    // succeed while the picture is still stuck.
    pass(0.1);
    signIn();
    EXPECT_FALSE(picture);
    // The stream is a temporary and closes at the end of this statement, which is what tells the
    // hall that the file is complete.
    std::ofstream(slow, std::ios::binary) << readFile(draw("a.jpg", 60, 40));
    ASSERT_TRUE(frameUntil([&] { return picture.has_value(); }));
    EXPECT_EQ(picture->status, 200);
}

TEST_F(FilesTest, PasswordsDoNotWaitForPictures) {
    keepHall();
    std::vector<std::filesystem::path> slow;
    // Four stuck pictures are more than the two the hall reads at a time, so whatever shared their
    // threads would be stuck as well.
    for (const char letter : {'a', 'b', 'c', 'd'}) {
        slow.push_back(folder() / "hall.files" / (std::string(32, letter) + ".jpg"));
        ASSERT_EQ(mkfifo(slow.back().c_str(), 0600), 0);
        const std::string name = "/upload/" + slow.back().filename().string();
        server.misbehave("/thumbnail" + name, hall::Fault::late(0)); // the clock does not wait for it
        engine::http().send({engine::HttpRequest::Method::Get, MainUtil::getDownloadThumbnailUrl(name, 100)},
                            [](const engine::HttpResponse&) {});
    }
    pass(0.1);
    const char* registration = "/rest/user2/user?f=laowang&g=c2VjcmV0&11=d&k=2&d=1&1=zh&e=u&h=a&i=P&l=L&m=o&c=1&j=";
    // The body has no meaning here, but without one ask would send a GET.
    EXPECT_EQ(ask(server.url() + registration, "-").status, 200);
    // Opening a pipe for writing waits for its reader, and the hall comes to the later ones only
    // after the earlier ones are done. With a thread for each file the order does not matter, and
    // frames go on running here meanwhile.
    std::vector<std::jthread> writers; // the hall reads two at a time, in the order in which it heard of them
    for (const std::filesystem::path& file : slow)
        writers.emplace_back([file] { std::ofstream(file, std::ios::binary) << "nothing"; });
    // The pipes deliver no pictures, but all four requests must still be answered. The threads are
    // joined after this, when the list goes out of scope.
    EXPECT_TRUE(frameUntil([] { return !engine::http().isWaiting(); }));
}

TEST_F(FilesTest, TakesSoManyOfAPlayerInADay) {
    signIn();
    // The hall may read the clock from its own thread while the test moves it, so it is atomic.
    std::atomic<std::time_t> now = 1'800'000'000;
    server.visit([&](hall::Hall& hall) { hall.now = [&now] { return now.load(); }; });
    const auto upload = [&] { return ask(MainUtil::getUploadUrl("chat"), wav(100)).status; };
    // This first upload also makes the row that the UPDATE below changes.
    EXPECT_EQ(upload(), 200);
    server.visit([](hall::Hall& hall) {
        // The day's allowance is 400 << 20, or 419430400 bytes. With all but one voice of it used
        // up, the next upload fits to the byte and the one after it gets 429.
        hall.store.run("UPDATE limits SET taken = ?", (std::int64_t(400) << 20) - std::ssize(wav(100)));
    });
    EXPECT_EQ(upload(), 200);
    EXPECT_EQ(upload(), 429);
    now += 24 * 3600;
    EXPECT_EQ(upload(), 200);
    // The hall's clock refers to a variable of this test, so it gets the real time back before
    // that variable is gone.
    server.visit([](hall::Hall& hall) { hall.now = [] { return std::time(nullptr); }; });
}

TEST_F(FilesTest, AFullDiskSpoilsNoPicture) {
    signIn();
    std::vector<std::uint8_t> noise(200 * 200 * 4);
    // Every fourth byte is the alpha and stays opaque, the others vary so much that the picture
    // packs badly. A plain one might fit into the 2000 bytes allowed below.
    for (std::size_t i = 0; i < noise.size(); ++i)
        noise[i] = i % 4 == 3 ? 255 : std::uint8_t(i * i >> 3);
    const std::string file = folder() / "noise.png";
    ASSERT_TRUE(engine::Image(200, 200, noise).save(file));
    Phone phone;
    phone.invoke("upload " + MainUtil::getUploadUrl("chat") + " " + file);
    const std::string path = waitForWord();
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // A write beyond the limit raises this signal, which by default ends the process. When it is
    // ignored, the write fails with an error instead, as on a full disk. So it is set before the
    // limit and put back after it.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    // Only the soft limit is lowered. If the hard one went down too, an ordinary user could not
    // raise it again, and later tests would run with a full disk.
    const rlimit full{2000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_EQ(seen(path, 150).height, 150);
    // 2000 samples and a header are more than 2000 bytes, so this file cannot be written whole.
    EXPECT_EQ(ask(MainUtil::getUploadUrl("chat"), wav(2000)).status, 500);
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    // Asked again for the same size once there is room: no half-written small picture may have
    // been left behind.
    EXPECT_EQ(seen(path, 150).height, 150);
}

TEST_F(FilesTest, SendsWhatTheUserSeesOfHisPicture) {
    signIn();
    Phone phone;
    const std::string hidden = folder() / "hidden.png"; // red, and transparent all over
    std::vector<std::uint8_t> red(40 * 40 * 4);
    // The other bytes stay 0, the alpha among them. If the alpha were simply dropped the picture
    // would turn red, with a green of 0, so a green above 250 shows that it was laid on white.
    for (std::size_t i = 0; i < red.size(); i += 4)
        red[i] = 255;
    ASSERT_TRUE(engine::Image(40, 40, red).save(hidden));
    phone.invoke("upload " + MainUtil::getUploadUrl("chat") + " " + hidden);
    EXPECT_GT(seen(waitForWord(), 50).at(20, 20)[1], 250) << "white";
    phone.invoke("upload " + MainUtil::getUploadUrl("chat") + " " + draw("of a large camera.png", 6000, 400));
    // The phone brings the width down from 6000 to 1600, which leaves about 107 rows. That is less
    // than the 200 asked for, and pictures are not enlarged.
    EXPECT_EQ(seen(waitForWord(), 200).width, 1600);

    // A photo is kept as the camera was held, with a note that it is to be turned.
    const std::string photo = draw("held upright.jpg", 400, 200);
    std::string bytes = readFile(photo);
    // The note goes right behind the two bytes that open a JPEG. It is an Exif block with a single
    // entry, orientation 6, a quarter turn. The marker takes 2 bytes and the block 34, which is
    // 0x22, so 36 in all. The literal is split because the E of Exif would otherwise be read as
    // one more hex digit.
    bytes.insert(2, std::string("\xff\xe1\0\x22"
                                "Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0",
                                36));
    std::ofstream(photo, std::ios::binary) << bytes;
    phone.invoke("upload " + MainUtil::getUploadUrl("chat") + " " + photo);
    const engine::Image upright = seen(waitForWord(), 400);
    // Stored as 400 by 200, it must come out standing.
    EXPECT_EQ(std::pair(upright.width, upright.height), std::pair(200, 400));
}

TEST_F(FilesTest, KeepsThemBesideTheHall) {
    keepHall();
    signIn();
    Phone phone;
    phone.invoke("upload " + MainUtil::getUploadUrl("chat") + " " + draw("a.png", 60, 40));
    const std::string path = waitForWord();
    // Starts the hall again on the same database. The path from before must still lead to the
    // picture, which keeps its 60 pixels although a height of 100 is asked for.
    keepHall();
    EXPECT_EQ(seen(path, 100).width, 60);
    EXPECT_EQ(std::filesystem::status(folder() / "hall.files").permissions(), std::filesystem::perms::owner_all);
}

TEST_F(FilesTest, PlaysTheVoicesOfOthers) {
    signIn();
    const std::string reply = ask(MainUtil::getUploadUrl("chat"), wav(800)).body;
    // Nine characters stand before the path and two behind it, which makes the 11.
    const std::string path = reply.substr(9, reply.size() - 11); // {"path":"..."}
    const std::string address = MainUtil::getDownloadAudioUrl("chat", path, 6);
    Phone phone;
    phone.invoke("audioPlayer start " + address);
    EXPECT_EQ(waitForWord(), "playing " + address);
    EXPECT_EQ(waitForWord(), "finish " + address);

    const std::string bad = MainUtil::getDownloadAudioUrl("chat", "/upload/bad.wav", 6);
    phone.invoke("audioPlayer start " + bad);
    EXPECT_EQ(waitForWord(), "finish " + bad) << "there is none";
    // A hall may send what it likes: a rate of 1 would fill more memory than there is.
    const std::string endless = wav(24348, 1, 1, 8);
    server.answer("/audio/upload/bad.wav", [&](const hall::Request&) {
        return hall::Reply{200, endless, "audio/wav"};
    });
    for (int i = 0; i < 2; ++i) {
        phone.invoke("audioPlayer start " + bad);
        EXPECT_EQ(waitForWord(), "finish " + bad);
    }
    // One request for the missing voice and two for the unusable one: a kept copy would have saved
    // the last.
    EXPECT_EQ(server.requests("/audio/upload/bad.wav").size(), 3u) << "it is not kept";

    std::atomic<bool> isRefused = false;
    // The line may be written from another thread, hence the atomic flag. The sink refers to that
    // flag and is taken away again before the test ends.
    engine::setLogSink([&](const std::string& line) {
        if (line.find("it is no voice") != line.npos) isRefused = true;
    });
    std::ofstream(folder() / "bad.wav", std::ios::binary) << endless;
    engine::audio().play((folder() / "bad.wav").string());
    EXPECT_TRUE(frameUntil([&] { return isRefused.load(); }));
    engine::setLogSink({});
}

TEST_F(FilesTest, KeepsAVoiceUntilItsMessageKnowsWhereItIs) {
    signIn();
    Phone phone;
    const std::filesystem::path voices = folder() / "voices";
    std::filesystem::create_directories(voices);
    // Returns once the hall has had the request and nothing is open any more, whether it was
    // answered or cut off. The pause before a repetition is not waited for, so the file may still
    // be unsent.
    const auto speak = [&](const char* name) {
        std::ofstream(voices / name, std::ios::binary) << wav(100);
        phone.invoke("upload " + MainUtil::getUploadUrl("chat") + " " + (voices / name).string());
        const std::size_t before = server.requests("/FileUpload").size();
        ASSERT_TRUE(
            frameUntil([&] { return server.requests("/FileUpload").size() > before && !engine::http().isWaiting(); }));
    };
    // The cut hits first.wav, and second.wav gets through at once. Its word is held back until the
    // first has been repeated, so that the words come in the order of the messages.
    server.misbehave("/FileUpload", hall::Fault::cut());
    speak("first.wav");
    speak("second.wav");
    frames(3);
    EXPECT_TRUE(heard.empty()) << "the first one is told of first";
    EXPECT_TRUE(std::filesystem::exists(voices / "second.wav"));
    ASSERT_TRUE(frameUntil([&] {
        // Longer frames on top of those of frameUntil, to get over the pause before the
        // repetition.
        frame(0.5f);
        return heard.size() == 2;
    }));
    EXPECT_TRUE(std::filesystem::is_empty(voices));

    server.misbehave("/FileUpload", hall::Fault::cut());
    speak("third.wav");
    // The word still comes, but with no user left no message can take up the path. So the file
    // stays, unlike the two before, which went once they had been told of.
    session()->emptyUser(); // nobody hears where it is
    ASSERT_TRUE(frameUntil([&] {
        frame(0.5f);
        return heard.size() == 3;
    }));
    frame();
    EXPECT_TRUE(std::filesystem::exists(voices / "third.wav"));
}

TEST_F(FilesTest, LetsTheUserChooseAPicture) {
    signIn();
    openWindow();
    runScene();
    draw("old.png", 400, 200);
    const std::string newest = draw("new one.png", 200, 300);
    // Both pictures are drawn at nearly the same moment, so their times alone might not settle
    // which is newer. An hour ahead puts this one first in the list.
    std::filesystem::last_write_time(newest, std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));

    // Where there is no desktop: a list.
    PicturePicker picker(false);
    EXPECT_EQ(picker.invoke("check pick") + picker.invoke("check take"), "yesno");
    picker.invoke("pickAvatar " + MainUtil::getUploadUrl("avatar"));
    pass(0.5);
    look("pictures");
    EXPECT_EQ(textOf("name"), "old.png") << "the last of the list";
    heard.clear();
    tap(findBelow(find<engine::ListView>("listView")->item(0), "btn"));
    ASSERT_TRUE(frameUntil([this] { return heard.size() == 2; }));
    EXPECT_THAT(heard, ElementsAre("imagePickerFinish " + newest, StartsWith("imageUploadFinish /upload/")));
    // The word before the path and its space take 18 characters. An avatar is made square, here
    // with the shorter side of 200 by 300.
    const engine::Image avatar = seen(heard[1].substr(18), 1000);
    EXPECT_EQ(std::pair(avatar.width, avatar.height), std::pair(200, 200));

    // The desktop's own dialog, which is a program.
    const std::string path = std::getenv("PATH");
    // The test's folder comes first, so its script is found before a real dialog program.
    setenv("PATH", (folder().string() + ":" + path).c_str(), 1);
    const auto answerDialog = [this](const std::string& script) {
        // The stream closes with this statement, so the script is complete before it is run. A
        // second call replaces the first answer.
        std::ofstream(folder() / "zenity") << "#!/bin/sh\n" << script << "\n";
        std::filesystem::permissions(folder() / "zenity", std::filesystem::perms::owner_all);
    };
    PicturePicker desktop(true);
    answerDialog("echo '" + newest + "'");
    desktop.invoke("pick " + MainUtil::getUploadUrl("share"));
    EXPECT_EQ(waitForWord(), "imagePickerFinish " + newest);
    EXPECT_THAT(waitForWord(), StartsWith("imageUploadFinish /upload/"));
    answerDialog("exit 1");
    desktop.invoke("pick " + MainUtil::getUploadUrl("share"));
    EXPECT_EQ(waitForWord(), "imagePickerCancel");
    // The path belongs to the whole process, and later tests need the old one.
    setenv("PATH", path.c_str(), 1);
}
