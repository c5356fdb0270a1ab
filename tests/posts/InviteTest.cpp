// What the phone brings to the file server for a screen: pictures of invitations and posts, and recorded voices.
#include "engine/ui/EditBox.h"
#include "engine/ui/ListView.h"
#include "social/posts/VoiceRecordController.h"
#include "support/ScreenTest.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

namespace {

// Plays the phone for the screens that need one. Orders to it are only written down, and a test
// gives the phone's answers itself by invoking the callbacks, which lets it choose when they come,
// in what order and whether they fail. The hall's answers are set in the same way with answer,
// where a later one for an address takes the place of the earlier.
class InviteTest : public ScreenTest {
protected:
    InviteTest() {
        for (const char* module : {"platform", "imagePicker"})
            bus()->addHandler(
                module,
                [this](const std::string& order) {
                    heard.push_back(order);
                    return std::string();
                },
                listener_);
        answer(
            "/rest/message2/chat/sessions",
            R"([{"w":2,"e":"牌厅广场","h":"g"},{"w":100205,"e":"","h":"u"},{"w":120,"e":"周末牌局","h":"g","a":"昨天"},{"w":1234,"h":"r"}])");
    }
    ~InviteTest() override { listener_.leave(); }

    // The sheet asks for the chats as it opens, so a test that wants others must set them before
    // this call.
    void open(const std::string& invitation) {
        openWindow();
        runScene();
        signIn();
        director()->addNode("layout/invitefri.qel", invitation);
        settle();
    }
    // The rows have buttons of the same name, so the search starts from the row.
    void tapRow(std::size_t place) { tap(findBelow(find<engine::ListView>("listView")->item(place), "btn")); }
    std::vector<hall::Request> messages() const { return server.requests("/rest/message2/chat/message"); }

    std::vector<std::string> heard;

private:
    const qel::Owner listener_ = qel::Owner::makeNew();
};

} // namespace

TEST_F(InviteTest, ARoomIsOfferedInOneChat) {
    open("room 1234 0 0");
    look("invite");
    ASSERT_EQ(find<engine::ListView>("listView")->itemCount(), 2u)
        << "not into the hall's own groups, nor into the room itself";
    EXPECT_FALSE(isShown("findFriends"));
    answer("/rest/message2/chat/message", R"({"r":1,"s":"tip:他不在"})");
    // The hall is held while this runs, so both taps fall before any answer. The second must not
    // send anything: two messages are counted below, this first one and the one after the refusal.
    server.visit([this](hall::Hall&) { // which cannot answer meanwhile
        tapRow(0);
        tapRow(1);
    });
    settle();
    // The refusal left the list open for another try. A result of 0 closes it.
    answer("/rest/message2/chat/message", R"({"r":0})");
    tapRow(1);
    settle();
    ASSERT_THAT(messages(), SizeIs(2));
    // Number and kind of the chat are joined to compare both at once: 100205 and u, then 120 and
    // g.
    EXPECT_EQ(messages()[0].text("l") + messages()[0].text("m"), "100205u");
    EXPECT_EQ(messages()[1].text("l") + messages()[1].text("m"), "120g");
    EXPECT_EQ(messages()[1].text("t"), "joinRoom:1234");
    EXPECT_THAT(messages()[1].text("y"), HasSubstr("1234"));
    EXPECT_FALSE(find("listView")) << "it is done";
}

TEST_F(InviteTest, APictureGoesToWhomItWasSent) {
    open("game 连赢三局 http://site /tmp/a.png");
    look("send-picture");
    answer("/rest/message2/chat/message", R"({"r":0})");
    tapRow(0);
    tapRow(1);
    // Two taps while the picture is on its way make one upload.
    ASSERT_THAT(heard, SizeIs(1));
    EXPECT_THAT(heard[0], AllOf(StartsWith("upload "), HasSubstr("folder=share"), testing::EndsWith(" /tmp/a.png")));
    // An empty word means that the upload failed. No message goes out and the list stays, so a row
    // can be tapped again.
    bus()->invoke("upload_callback", "");
    frame();
    EXPECT_THAT(messages(), IsEmpty());
    tapRow(1);
    bus()->invoke("upload_callback", "/upload/b.jpg");
    frame();
    settle();
    ASSERT_THAT(messages(), SizeIs(1));
    EXPECT_EQ(messages()[0].text("l") + messages()[0].text("n") + messages()[0].text("o") + messages()[0].text("y"),
              "120image/upload/b.jpg连赢三局");
    EXPECT_FALSE(find("listView")) << "it is done";

    director()->addNode("layout/invitefri.qel", "game 连赢三局 http://site /tmp/a.png");
    settle();
    tapRow(0);
    find("popup")->removeFromParent(); // he does not wait for it
    frame();
    // The sheet is gone by now, but the picture must still reach the chat that was tapped.
    bus()->invoke("upload_callback", "/upload/c.jpg");
    frame();
    settle();
    ASSERT_THAT(messages(), SizeIs(2));
    EXPECT_EQ(messages()[1].text("l") + messages()[1].text("o"), "100205/upload/c.jpg");
}

TEST_F(InviteTest, WhoKnowsNobodyIsLedToOthers) {
    // Just the one group that is not offered for invitations, so the list would be empty.
    answer("/rest/message2/chat/sessions", R"([{"w":2,"e":"牌厅广场","h":"g"}])");
    open("room 1234 0 0");
    pass(1);
    look("nobody-to-invite");
    tap("findFriends");
    pass(1);
    look("find-friends");
    EXPECT_FALSE(find("findFriends"));
    EXPECT_TRUE(qel::findController<qel::QELController>(find("popup")));
}

TEST_F(InviteTest, APostCarriesItsOwnPicturesOnly) {
    openWindow();
    runScene();
    signIn();
    director()->addNode("layout/sheets.qel");
    const auto compose = [this](const std::string& words) {
        director()->addNode("layout/socialsharecreate.qel", words);
        pass(1);
    };
    const auto sent = [this] { return server.requests("/rest/sns2/share"); };
    const auto say = [this](const char* name, const std::string& word) {
        bus()->invoke(name, word);
        frame();
    };
    compose("1 赢了 /tmp/a.png");
    // This post is closed while its picture is still being uploaded. The answer comes below, when
    // the next post is open, and must not end up there.
    find("popup")->removeFromParent();
    frame();

    compose("1 连赢三局");
    const engine::Vec2 first = find("btnAddImagePicker")->position();
    // The add button moves 170 to the right for each picture, counted from where it stood with
    // none: 340 further means two.
    const auto picturesShown = [&] { return int((find("btnAddImagePicker")->position().x - first.x) / 170); };
    say("upload_callback", "/upload/a.jpg"); // of the post before
    for (int i = 0; i < 2; ++i) {
        tap("btnAddImagePicker");
        say("imagePicker_callback", "imagePickerFinish");
    }
    look("uploading");
    EXPECT_EQ(picturesShown(), 2);
    // One of the two is given up, and its place goes at once. The other still holds the post back
    // until its own word comes.
    say("imagePicker_callback", "imageUploadFail");
    EXPECT_EQ(picturesShown(), 1) << "what did not arrive is not in the post";
    tap("btn_sendshare");
    settle();
    EXPECT_THAT(sent(), IsEmpty()) << "a picture is still on its way";
    say("imagePicker_callback", "imageUploadFinish /upload/b.jpg");

    auto* box = find<engine::EditBox>("editBox");
    // Clearing the box must bring back the words the post was opened with, not send an empty text.
    for (const char* words : {"abc", ""}) { // written, and taken back
        tap("editBox");
        box->setText(words);
        box->endEditing();
        frame();
    }
    look("one-picture");
    tap("btn_sendshare");
    settle();
    ASSERT_THAT(sent(), SizeIs(1));
    EXPECT_EQ(sent()[0].text("w"), "/upload/b.jpg");
    EXPECT_EQ(sent()[0].text("v"), "连赢三局") << "as the hint says again";
}

TEST_F(InviteTest, ARecordingEndsWithTheFinger) {
    openWindow();
    std::vector<std::string> recorded;
    VoiceRecordController::showVoiceListener(runScene(), {667, 200}, "chat",
                                             [&](const std::string& line) { recorded.push_back(line); });
    pass(0.5);
    // Presses, waits, slides by way if there is one, lets go and returns the orders heard since
    // the press. The time after the release lets a late order show itself.
    const auto hold = [this](double seconds, engine::Vec2 way = {}) {
        heard.clear();
        const engine::Vec2 place = middleOf(find("voiceListenerNode"));
        engine::input().touchBegan(0, place);
        pass(seconds);
        look("hold-to-talk");
        if (way != engine::Vec2()) engine::input().touchMoved(0, place + way);
        engine::input().touchEnded(0, place + way);
        pass(0.7);
        return heard;
    };
    EXPECT_THAT(hold(0.02, {0, 400}), ElementsAre("audioRecorder start", "audioRecorder cancel"))
        << "slid off before the clock has ticked";
    EXPECT_THAT(hold(2, {0, 400}), ElementsAre("audioRecorder start", "audioRecorder cancel"));
    // The recording stops by itself after 60 seconds, and lifting the finger two seconds later
    // must not stop it again.
    EXPECT_THAT(hold(62), ElementsAre("audioRecorder start", StartsWith("audioRecorder stop "))) << "the time is up";
    hold(3.5);
    // Two recordings are unanswered at this point, and the files go to them in the order they were
    // made. The 3.5 seconds are told as 3, and the cancelled ones wait for no file.
    for (const char* file : {"first", "second"})
        bus()->invoke("audioRecorder_callback", file);
    frame();
    EXPECT_THAT(recorded, ElementsAre("60 first", "3 second"));

    // On a slow machine frames are told less time than has passed.
    recorded.clear();
    engine::input().touchBegan(0, middleOf(find("voiceListenerNode")));
    // Each round lets 0.2 seconds pass but tells the frame of 0.1. That makes 2.4 seconds in all,
    // of which the frames know 1.2, and the length must follow the clock: 2.
    for (int i = 0; i < 12; ++i) {
        engine::director().skip(0.1);
        frame(0.1f);
    }
    engine::input().touchEnded(0, middleOf(find("voiceListenerNode")));
    bus()->invoke("audioRecorder_callback", "slow");
    frame();
    EXPECT_THAT(recorded, ElementsAre("2 slow"));

    heard.clear();
    const engine::Vec2 place = middleOf(find("voiceListenerNode"));
    engine::input().touchBegan(0, place);
    pass(1.5);
    // A second finger on the same spot neither starts a recording nor ends the one under way.
    engine::input().touchBegan(1, place);
    engine::input().touchEnded(1, place);
    pass(0.5);
    engine::input().touchEnded(0, place);
    EXPECT_THAT(heard, ElementsAre("audioRecorder start", StartsWith("audioRecorder stop "))) << "of the first finger";
    bus()->invoke("audioRecorder_callback", "third"); // a phone answers each time
}
