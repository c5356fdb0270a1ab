/*
 * Feeds words to the command handler of a console popup and checks what other parts of the app get
 * to hear and which popups open. The fixture launches, signs in, listens to six names and opens
 * the console. Each test then sends words and compares the two records, heard and popups(), with
 * what it expects.
 */
#include "AppTest.h"
#include "framework/QELController.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ConsoleTest : public AppTest {
protected:
    ConsoleTest() {
        launch();
        signIn();
        addLayout("console", "<Node name='console'><Component name='TestController'/></Node>");
        for (const char* name : {"oneway", "platform", "imagePicker", "rtc", "weixin", "videoad"})
            hear(name);
        console_ = director()->addNode("layout/console.qel");
    }
    void send(const std::string& word) {
        qel::findController<qel::QELController>(console_)->onCommand(word);
        frames(2);
    }

private:
    engine::Node* console_;
};

} // namespace

TEST_F(ConsoleTest, TriesOneThingForEachWord) {
    // Begins with a blank because it is appended to a command: "imagePicker takeAvatar" and this
    // string make one line in heard.
    const std::string upload =
        " http://127.0.0.1:89/FileUpload;jsessionid=" + session()->user.sessionId + "?dataType=json&app=ddz";
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"admob", {"oneway init", "oneway show interstitial"}},
        {"videoad", {"videoad show video"}},
        {"startAudioRecorder", {"platform audioRecorder start" + upload}},
        {"takeAvatar", {"imagePicker takeAvatar" + upload}},
        {"startRtc", {"rtc start ws://127.0.0.1:82/socket/json/rtc/ddz01;jsessionid=" + session()->user.sessionId}},
        {"comment", {"platform appstore"}},
        {"Share", {}},
        {"share ", {}},
    };
    for (const auto& [word, expected] : cases) {
        // Emptied for each word, so the last two cases show that matching minds capitals and a
        // trailing blank: "Share" and "share " reach nobody.
        heard.clear();
        send(word);
        EXPECT_EQ(heard, expected) << word;
    }
    send("treasurebox");
    send("waiting");
    EXPECT_THAT(popups(), ElementsAre("console", "node_waiting_global"));
}

TEST_F(ConsoleTest, SharesAPictureOfTheScreen) {
    openCanvas({64, 64});
    const std::string picture = engine::files().writablePath() + "screenShot.png";
    send("share");
    send("createShare");
    EXPECT_THAT(heard, ElementsAre("platform share Image " + picture));
    EXPECT_THAT(popups(), ElementsAre("console", "socialsharecreate 1 图片分享 " + picture));
    EXPECT_TRUE(std::filesystem::exists(picture));
}
