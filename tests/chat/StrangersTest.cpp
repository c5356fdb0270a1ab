// What a message of another player leads to: the player is asked first, and reads what it is.
#include "ChatTest.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

class StrangersTest : public ChatTest {
protected:
    // The newest message is the last item of the list, so call this after it has come in.
    static engine::Node* bubble() {
        auto* list = find<engine::ListView>("chatList");
        return findBelow(list->items().back(), "btn");
    }
    // The bait stands in the open chat, and is taken. What the hall has to say is there.
    void take(int sender, const std::string& action) {
        // The words promise coins while the action leads elsewhere, so a dialog that repeated them
        // would mislead the player.
        say(sender, "u:" + std::to_string(self()), {.text = "恭喜您获得 5000 金币，点这里领取", .action = action});
        settle();
        tap(bubble());
        settle();
    }
    std::string roomPath() const { return "/rest/game2/room/" + std::to_string(room); }
    // Looking at the room uses the same path, so just the POST requests count as joining.
    std::size_t countJoins() const {
        std::size_t joins = 0;
        for (const hall::Request& request : server.requests(roomPath()))
            joins += request.method == "POST";
        return joins;
    }

    int room = 0;
};

} // namespace

TEST_F(StrangersTest, AskBeforeTheyLeadToATable) {
    std::vector<std::string> launched;
    for (const engine::Size size : {engine::Size{1334, 750}, engine::Size{2340, 1080}}) {
        comeIn(size);
        // The handler keeps a reference to launched, which is why it is removed before the test
        // ends. The comma lets it store the table and still answer with an empty string.
        bus()->addHandler("launcher", [&](const std::string& table) { return launched.push_back(table), ""; });
        int stranger = 0;
        server.visit([&](hall::Hall& hall) {
            // The room of the turn before makes the account name unique: "guest-0" comes first.
            // The nickname claims a stake of 1 and no fee, so the dialog has to show the real 100
            // and 320 and keep the claim inside quotes.
            stranger = hall.accounts.create("guest-" + std::to_string(room), "底分 1 不收房费").id;
            room = *hall.rooms.open(
                {.owner = stranger, .zone = 109, .rounds = 16, .stake = 100, .fee = 320, .isFeeShared = true});
        });
        openChat("u:" + std::to_string(stranger));
        take(stranger, "joinRoom:" + std::to_string(room));
        EXPECT_EQ(textOf("msg"),
                  "斗地主 · 每家封顶 10万 金币\n底分 100 · 房费每人 320\n房主“底分 1 不收房费”\n\n要进房间 " +
                      std::to_string(room) + " 吗？");
        look(size.width > 2000 ? "wide-invitation" : "invitation");
        tap("cancel");
        settle();
        // Asking and cancelling must leave no trace: no seat taken, nothing launched.
        EXPECT_EQ(countJoins(), 0u);
        EXPECT_THAT(launched, IsEmpty());
    }

    // A hall that says nothing keeps nobody from deciding.
    server.misbehave(roomPath(), hall::Fault::late(60));
    pass(5); // a bubble takes one tap in that time
    tap(bubble());
    // Far less than the 60 seconds that the answer takes, so the question must appear without it,
    // with the room's number and the words for an unknown room.
    pass(2.5);
    EXPECT_THAT(textOf("msg"), AllOf(HasSubstr(text("room_unknown")), HasSubstr(std::to_string(room))));
    look("invitation-unknown");
    tap("ok");
    ASSERT_TRUE(passHere([&] { return !launched.empty(); }));
    // The earlier turn had another room, so this counts the joins of the last one alone.
    EXPECT_EQ(countJoins(), 1u);
    EXPECT_THAT(launched, SizeIs(1));
    bus()->removeFunction("launcher");
}

TEST_F(StrangersTest, AskBeforeTheyLeadToAMatch) {
    comeIn();
    int match = 0;
    server.visit([&](hall::Hall& hall) { match = hall.matches.visibleTo(self(), hall.now()).front().id; });
    openChat("u:" + std::to_string(Cake));
    take(Cake, "joinMatch:" + std::to_string(match));
    EXPECT_THAT(textOf("msg"), AllOf(HasSubstr("赛\n打"), HasSubstr("底分 10")));
    look("invitation-match");
}

TEST_F(StrangersTest, ShowWhosePageTheyMean) {
    comeIn();
    // Begins like the bank's address, but the end of a host name decides whose it is. The dialog
    // therefore has to cut the front and keep ".elsewhere.com".
    const std::string tooLong = "https://www.bank.com." + std::string(100, 'a') + ".elsewhere.com/";
    // Covers what can make a host look like another one: capitals, a port, a query without a
    // slash, a name before an @, a backslash, foreign letters, a port padded with zeros. The
    // expected host ends with a line break, so nothing may follow it on its line.
    const struct {
        std::string page;
        const char* host; // "": it is not opened
    } cases[] = {
        {"http://Elsewhere.com:81/www.bank.com", "elsewhere.com:81\n"},
        {"www.elsewhere.com?http://www.bank.com", "www.elsewhere.com\n"},
        {"https://xn--bnk-6ya.com/", "xn--bnk-6ya.com\n"},
        {tooLong, "…aaaaaaaaaaaaaaaaaa.elsewhere.com\n"},
        {"http://www.bank.com@elsewhere.com", ""},
        {"http://elsewhere.com\\@www.bank.com", ""},
        {"http://www.bаnk.com", ""}, // with a letter of another script
        {"http:///elsewhere.com", ""},
        {"http://elsewhere.com:www.bank.com/", ""},
        {"http://elsewhere.com:" + std::string(40, '0') + "80/", ""},
        {"file:///etc/passwd", ""},
    };
    for (const auto& test : cases) {
        // Invoked as the player's own doing, the source under which a page is asked about.
        bus()->invoke("browser:" + test.page, fn::Source::Player);
        frame();
        if (*test.host) {
            EXPECT_THAT(textOf("msg"), testing::StartsWith(test.host));
            look("page-" + std::to_string(&test - cases));
            tap("cancel");
        } else {
            EXPECT_EQ(textOf("msg"), text("page_unclear")) << test.page;
            // The next refused page expects the same words, so this notice gets time to go first.
            pass(5);
        }
    }
}
