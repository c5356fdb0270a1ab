// Voices and invitations of a friend room: what the phone is told, and what becomes of its answers.
#include "hall/Routes.h"
#include "landlord/TableTest.h"
#include "support/Wav.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

// The fixture plays the phone. Orders to the three modules that match a key in answers get that
// reply, and the others are kept in heard in the order of their arrival. A test that wants another
// phone changes answers before it enters the room.
class VoiceTest : public TableTest {
protected:
    static constexpr int FriendZone = 109;

    VoiceTest() {
        for (const char* module : {"rtc", "platform", "weixin"})
            bus()->addHandler(
                module,
                [this](const std::string& order) {
                    // The whole order must match. A question answered here does not get into
                    // heard, so the lists the tests expect hold only orders without a stored
                    // answer.
                    const auto answer = answers.find(order);
                    if (answer != answers.end()) return answer->second;
                    heard.push_back(order);
                    return std::string();
                },
                phone);
    }
    // The handlers hold the address of this fixture, so their owner leaves before answers and
    // heard are destroyed.
    ~VoiceTest() override { phone.leave(); }

    // Gives the room the hall has drawn a fixed number, so that the tests can write out the orders
    // that contain it. The rooms and their members must be renumbered together, before the table
    // is entered, or the player would not belong to the room he goes to.
    void enterRoom(int room) {
        openWindow();
        signIn();
        loadGameData();
        session()->setIntegerForKey("b", 1); // calls are allowed
        session()->getZone(FriendZone)->address = "ws://voices.example:81/room";
        server.visit([&](hall::Hall& hall) {
            const int drawn = *hall.rooms.open({.owner = session()->user.id, .zone = FriendZone, .rounds = 8});
            hall.store.run("UPDATE rooms SET number = ? WHERE number = ?", room, drawn);
            hall.store.run("UPDATE room_members SET room = ? WHERE room = ?", room, drawn);
        });
        enterTable(FriendZone, room);
        ASSERT_TRUE(playUntil([this] { return table() && table()->m_bRoundRunning; }));
        // Orders sent on the way to the table are forgotten, so a test sees only what it causes
        // itself.
        heard.clear();
    }

    std::map<std::string, std::string> answers{{"audioRecorder check", "yes"}};
    std::vector<std::string> heard;
    const qel::Owner phone = qel::Owner::makeNew();
};

TEST_F(VoiceTest, ACallLastsUntilItIsEndedOrTheTableIsLeft) {
    enterRoom(12);
    // Host and port come from the address of the zone, while its path is replaced. Room 12 becomes
    // ddzroom12, and the session's id follows the semicolon.
    const std::string start =
        "start ws://voices.example:81/socket/json/rtc/ddzroom12;jsessionid=" + session()->user.sessionId;
    ASSERT_TRUE(isShown("voiceListenerNode"));
    tap("voiceCallBtn");
    EXPECT_THAT(heard, ElementsAre(start));
    EXPECT_FALSE(isShown("voiceListenerNode")) << "who is in a call records nothing";
    look("voice-call");
    tap("voiceCallBtn");
    EXPECT_THAT(heard, ElementsAre(start, "stop"));
    EXPECT_TRUE(isShown("voiceListenerNode"));
    // This tap comes right after the call was ended and must send nothing, so the count stays at
    // 2. After 2.1 seconds the same tap starts a call again.
    tap("voiceCallBtn");
    EXPECT_EQ(heard.size(), 2u) << "it rests for a moment";

    pass(2.1);
    tap("voiceCallBtn");
    // Taking the scene down with a call still open must send the last "stop", as nobody taps the
    // button any more.
    engine::director().reset();
    EXPECT_THAT(heard, ElementsAre(start, "stop", start, "stop"));
}

TEST_F(VoiceTest, ARecordingReachesTheTableAndIsPlayed) {
    enterRoom(12);
    // The place is measured before the touch begins and used again for its end, so the finger
    // never slides off. The 0.1 seconds afterwards let the release take effect.
    const auto hold = [&](double seconds) {
        const engine::Vec2 place = middleOf(find("voiceListenerNode"));
        engine::input().touchBegan(0, place);
        pass(seconds);
        look("recording");
        engine::input().touchEnded(0, place);
        pass(0.1);
    };
    hold(0.8);
    EXPECT_THAT(heard, ElementsAre("audioRecorder start", "audioRecorder cancel")) << "too short";
    heard.clear();
    // The length of the hold decides: 0.8 seconds above ended in a cancel, 3.7 seconds end in a
    // stop that also says where the recording goes.
    hold(3.7);
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_THAT(heard[1], AllOf(StartsWith("audioRecorder stop "), HasSubstr("folder=game")));

    heard.clear();
    std::string voice; // which the phone has brought to the hall
    // The file is put into the hall directly, since no real phone uploads it. The name it gets is
    // what the recorder then reports.
    server.visit([&](hall::Hall& hall) { voice = hall.files.keep(wav(16000)); });
    bus()->callNative("audioRecorder_callback", voice);
    ASSERT_TRUE(playUntil([&] { return !heard.empty(); }, 10)) << "the hall tells it to everybody";
    ASSERT_THAT(heard[0], AllOf(StartsWith("audioPlayer start "), HasSubstr(voice)));
    // "audioPlayer start " has 18 characters, so the phone repeats just what followed them in the
    // order it was given.
    bus()->callNative("audioPlayer_callback", "playing " + heard[0].substr(18));
    EXPECT_TRUE(playUntil([this] { return table()->childByTag(tag::ChatBubble); }, 1));
    // The bubble must outlive these 2.5 seconds and be gone one second later, so its time follows
    // the voice.
    pass(2.5);
    EXPECT_TRUE(table()->childByTag(tag::ChatBubble)) << "as long as he speaks";
    pass(1);
    EXPECT_FALSE(table()->childByTag(tag::ChatBubble));
}

TEST_F(VoiceTest, APhoneThatRecordsNothingIsOfferedNothing) {
    // Without an entry the check for a recorder is answered with an empty string, which must hide
    // the node for recording.
    answers.clear();
    enterRoom(12);
    EXPECT_FALSE(isShown("voiceListenerNode"));
}

TEST_F(VoiceTest, InvitesByWhatPhoneAndHallAllow) {
    // The allowance is the configured SHARE_TYPE, what is the argument the popup is opened with,
    // and offered lists its labels from first to last.
    struct Case {
        const char* allowance;
        const char* what;
        std::vector<std::string> offered;
    };
    answers = {{"sendSmsSupport", "true"}, {"shareSupport", "true"}, {"appDisplayName", "灯下棋牌"}};
    openWindow();
    engine::director().runScene(engine::Scene::create());
    frame();
    const auto open = [&](const Case& wanted) {
        bus()->invoke("config", std::string("set SHARE_TYPE ") + wanted.allowance);
        return director()->addNode("layout/invitetype.qel", wanted.what);
    };
    // The popup keeps an order of its own: "link;sms" shows 短信 before 复制链接. For "earn" the link
    // can be copied although the allowance names only "friend".
    for (const Case& wanted : {Case{"link;sms", "room 12 0 0", {"短信", "复制链接", "更多"}},
                               Case{"friend", "room 12 0 0", {"牌友", "更多"}},
                               Case{"sms;link", "game 春天 site /tmp/a.png", {"发动态", "更多"}},
                               Case{"friend", "earn 邀请 http://a/b http://a/c", {"复制链接", "更多"}}}) {
        engine::Node* popup = open(wanted);
        std::vector<std::string> offered;
        for (const auto& item : find("board")->children())
            if (auto* label = engine::as<engine::Label>(item->childByName("label"))) offered.push_back(label->text());
        EXPECT_EQ(offered, wanted.offered) << wanted.allowance << ": " << wanted.what;
        // The old popup has to be gone before the next one opens, because the board is looked up
        // by name.
        popup->removeFromParent();
        frame();
    }

    bus()->invoke("config", "set HOST http://hall.example");
    open({"link", "room 12 0 0", {}});
    pass(0.5);
    look("invite");
    heard.clear();
    // With "link" as the only allowance the first entry copies the link. It is made of HOST and
    // the 12 from the popup's argument, and the tap also closes the popup.
    tap(findBelow(find("board")->children().front(), "btn"));
    EXPECT_THAT(heard, ElementsAre("pasteBoard http://hall.example/mobile/open.jsp?action=joinRoom&actionArg=12"));
    EXPECT_FALSE(find("board"));
}
