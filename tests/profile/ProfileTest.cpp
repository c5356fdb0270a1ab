// The profile and all that is reached from it, with the hall behind it.
#include "engine/store/Secrets.h"
#include "engine/ui/ListView.h"
#include "engine/ui/TextInput.h"
#include "framework/ConfigFunction.h"
#include "framework/JsonUtil.h"
#include "hall/Routes.h"
#include "support/ScreenTest.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

namespace {

// Fixture for the profile and the screens around it. open puts a layout on the screen by its name,
// the touches follow, and account then shows what the hall itself has kept, so a test can tell a
// change that was merely displayed from one that was booked.
class ProfileTest : public ScreenTest {
protected:
    void open(const char* layout, const std::string& data = "") {
        director()->addNode("layout/" + std::string(layout) + ".qel", data);
        pass(1.2);
        settle();
    }
    // A copy taken while the visit holds the hall; a later comparison needs a fresh call. A player
    // must be signed in, as the account is looked up by his id.
    hall::Account account() {
        hall::Account copy;
        server.visit([&](hall::Hall& hall) { copy = *hall.accounts.byId(session()->user.id); });
        return copy;
    }
    // The hall has answered the first tap, and told the list anew, before the second one comes.
    void tapTwiceAt(std::size_t place, const char* button) {
        // Goes empty when the row is destroyed, which is the sign that the list has been built
        // anew.
        const engine::Weak before(entry(place));
        tap(findBelow(entry(place), button));
        // Up to 1000 rounds of about 0.01 seconds give the hall some ten seconds of real time,
        // while the screen's clock moves on by no more than 1000 x 0.0001 = 0.1 seconds. So the
        // second touch still counts as half of a double tap, though the answer is already there.
        for (int i = 0; i < 1000 && before; ++i) {
            engine::waitForPosted(0.01);
            frame(0.0001f);
        }
        ASSERT_TRUE(!before && entry(place));
        const engine::Vec2 point = middleOf(findBelow(entry(place), button));
        engine::input().touchBegan(0, point);
        engine::input().touchEnded(0, point);
        settle();
    }
    static void type(const char* field, const std::string& text) {
        find<engine::TextInputWidget>(field)->setText(text);
    }
};

} // namespace

TEST_F(ProfileTest, ChangesWhatTheHallAccepts) {
    openLobby();
    open("userinfo");
    // Unescaped, the & would split the name and send q as a field of its own.
    type("userNameEdit", "a&q=1+%");
    tap("submit");
    settle();
    EXPECT_EQ(account().name, "a&q=1+%") << "free text arrives as it was typed";
    EXPECT_EQ(session()->user.realName, "a&q=1+%");
    type("userNameEdit", "  ");
    tap("submit");
    settle();
    EXPECT_EQ(session()->user.realName, "a&q=1+%");

    const bool wasGirl = isShown("genderGirl");
    const char* other = wasGirl ? "boy" : "girl";
    // An answer set like this stays until it is taken back with nullptr, unlike misbehave, which
    // is used up by one request.
    server.answer("/rest/user2/user/gender", [](const hall::Request&) { return hall::refuse(500); });
    server.visit([&](hall::Hall&) { // which cannot answer yet
        tap(other);
        EXPECT_NE(isShown("genderGirl"), wasGirl) << "the mark follows the finger";
    });
    settle();
    EXPECT_EQ(isShown("genderGirl"), wasGirl) << "and goes back when the hall does not know of it";
    server.answer("/rest/user2/user/gender", nullptr);
    tap(other);
    settle();
    EXPECT_EQ(account().gender, wasGirl ? 0 : 1);
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(ProfileTest, ShowsWhatTheHallHasTakenThoughNoAnswerWasHeard) {
    openLobby();
    open("userinfo");
    // The hall changes the name and then the line is cut. To the screen this looks like a request
    // that did not arrive, so the old name must not simply be put back.
    server.misbehave("/rest/user2/user/realName", hall::Fault::cut());
    type("userNameEdit", "灯下客");
    tap("submit");
    settle();
    EXPECT_EQ(account().name, "灯下客");
    EXPECT_EQ(session()->user.realName, "灯下客");
    EXPECT_EQ(find<engine::TextInputWidget>("userNameEdit")->text(), "灯下客");
    EXPECT_EQ(textOf("nicknameLabel"), "灯下客") << "in the lobby as well";

    const bool wasGirl = isShown("genderGirl");
    server.misbehave("/rest/user2/user/gender", hall::Fault::cut());
    tap(wasGirl ? "boy" : "girl");
    settle();
    EXPECT_EQ(account().gender, wasGirl ? 0 : 1);
    EXPECT_EQ(isShown("genderGirl"), !wasGirl);
}

TEST_F(ProfileTest, ANewPictureComesWhetherHeWaitsForItOrNot) {
    openLobby();
    bus()->addHandler("imagePicker", [](const std::string& order) { return order == "check pick" ? "yes" : ""; });
    open("userinfo");
    tap("editAvatarBtn");
    bus()->invoke("imagePicker_callback", std::string("imagePickerFinish a.png"));
    frame();
    // The screen is closed between choosing and the end of the upload. The avatar must still be
    // sent, once, so what waits for the upload cannot depend on the popup.
    find("popup")->removeFromParent();
    frame();
    bus()->invoke("imagePicker_callback", std::string("imageUploadFinish /upload/a.jpg"));
    frame();
    settle();
    ASSERT_EQ(server.requests("/rest/user2/user/avatar").size(), 1u);
    EXPECT_THAT(server.requests("/rest/user2/user/avatar")[0].text("s"), HasSubstr("/upload/a.jpg"));
}

TEST_F(ProfileTest, OffersToBindWhatIsNotBound) {
    openLobby();
    // Places are 255 apart and centred: one button stands at 566, two at 439 and 694, four from
    // 184 to 949. A bound kind takes no place, so in the second case mobile is gone and two
    // buttons are left. An empty entry does keep its place: a;;b has a at 184, nothing at 439, b
    // at 694. Of seven kinds the last, g, gets no button.
    const struct {
        const char* offered;
        const char* bound;
        std::vector<std::pair<std::string, int>> buttons;
    } cases[] = {
        {"mobile;weixinapp;idcard", R"([{"40":9,"N":0},{"40":8,"N":1},{"40":13}])", {{"exit", 566}}},
        {"mobile;weixinapp", R"([{"40":9}])", {{"weixinapp", 439}, {"exit", 694}}},
        {"", "[]", {{"exit", 566}}},
        {"a;;b", "[]", {{"a", 184}, {"b", 694}, {"exit", 949}}},
        {"a;b;c;d;e;f;g",
         "[]",
         {{"a", -198}, {"b", 57}, {"c", 312}, {"d", 567}, {"e", 822}, {"f", 1077}, {"exit", 1332}}},
    };
    for (const auto& test : cases) {
        bus()->invoke("config", std::string("set BIND_TYPE ") + test.offered);
        answer("/rest/user2/binders", test.bound);
        open("userinfo");
        std::vector<std::pair<std::string, int>> buttons;
        for (const auto& button : find("btnNode")->children())
            buttons.emplace_back(button->name(), int(button->position().x));
        EXPECT_EQ(buttons, test.buttons) << test.offered;
        find("popup")->removeFromParent();
    }
}

TEST_F(ProfileTest, LetsOneLeaveWhileTheHallIsSilentAndOffersTheRestLater) {
    openLobby();
    bus()->invoke("config", "set BIND_TYPE mobile");
    answer("/rest/user2/binders", "[]");
    // The fault is used up by the request of the opening screen; a later one gets the empty list.
    // Until then the screen cannot know whether the phone is bound, so it offers leaving alone and
    // adds mobile when the answer comes.
    server.misbehave("/rest/user2/binders", hall::Fault::cut());
    open("userinfo");
    settle();
    EXPECT_TRUE(isShown("exit"));
    EXPECT_FALSE(isShown("mobile")) << "it may be bound";
    EXPECT_TRUE(frameUntil([&] { return isShown("mobile"); }));
}

// "asks" whether he wants to leave for good: only a guest without a phone could not come back.
TEST_F(ProfileTest, OnlyAGuestWhoSaysSoIsForgotten) {
    // hall is read by its first letter: s for a lost answer, { for a refusal, nothing for the real
    // hall. account stands last with a default, so just the final case has to name another guest.
    const struct {
        const char* who;
        int userType;
        const char* binders;
        const char* hall; // what it answers; "" for the truth
        bool asks;
        bool isForgotten;
        const char* account = "guest-1";
    } cases[] = {
        {"a guest", 10, "[]", "", true, true},
        {"a guest whose hall is silent", 10, "[]", "silent", true, true},
        {"a guest who is not let go", 10, "[]", R"({"D":1,"A":"tip:no"})", true, false},
        {"a guest with a phone", 10, R"([{"40":9,"N":0}])", "", false, false},
        {"somebody else at the guest's phone", 1, "[]", "", false, false},
        {"another guest at his phone, by a number", 10, "[]", "", true, false, "guest-2"},
    };
    for (const auto& [who, userType, binders, hall, asks, isForgotten, account] : cases) {
        SCOPED_TRACE(who);
        openLobby();
        // What the phone remembers of its guest. It may go when that very guest leaves; guest-2
        // leaving must not wipe guest-1, as the last case shows.
        engine::secrets().set("login_guest_username", "guest-1");
        session()->user.userType = userType;
        session()->user.account = account;
        answer("/rest/user2/binders", binders);
        if (*hall)
            server.misbehave("/rest/user2/logout", *hall == 's' ? hall::Fault::cut() : hall::Fault::answer(hall));
        // This one is used up by the opening of the profile, which so learns that nothing is
        // bound. The tap on exit then meets the lasting answer set above, and for a guest with a
        // phone the question must be dropped because of it.
        server.misbehave("/rest/user2/binders", hall::Fault::answer("[]")); // his phone is bound since then
        open("userinfo");
        tap("exit");
        settle();
        EXPECT_EQ(isShown("ok"), asks);
        if (asks) tap("ok");
        settle();
        EXPECT_EQ(engine::secrets().get("login_guest_username"), isForgotten ? "" : "guest-1");
        EXPECT_EQ(session()->user.id == 0, *hall != '{');
        session()->emptyUser();
    }
}

TEST_F(ProfileTest, AsksOnceWhetherAGuestWantsToLeave) {
    openLobby();
    answer("/rest/user2/binders", "[]");
    open("userinfo");
    // Two questions one above the other would look like one until cancel uncovers the second, so
    // the check comes after the first is dismissed.
    tapTwice("exit");
    settle();
    tap("cancel");
    settle();
    EXPECT_FALSE(isShown("cancel"));
}

TEST_F(ProfileTest, TakesTheBackgroundAlong) {
    openLobby();
    show("style");
    settle();
    constexpr int Dawn = 1; // places in the list
    tap(findBelow(entry(Dawn), "visit"));
    tap("btn");
    tap("ok");
    // Kept among the player's own strings, while the shared config stays untouched.
    EXPECT_EQ(session()->getStringForKey("cur_background"), "bg/lake_dawn.jpg");
    EXPECT_EQ(fn::config("BACKGROUND"), "") << "the next player has his own";
}

TEST_F(ProfileTest, OpensAndDeletesMail) {
    openLobby();
    open("inbox");
    const std::int64_t before = account().score;
    tapTwice(findBelow(entry(0), "visit"));
    settle();
    EXPECT_EQ(account().score, before + 3000) << "once, however often it is pressed";
    EXPECT_EQ(session()->user.score, before + 3000);
    EXPECT_EQ(find<engine::ListView>("listView")->itemCount(), 0u);

    hear("show");
    answer("/rest/message2/messages", R"({"L":[{"b":7,"B":"x","A":"show","10":"room"},{"b":8,"A":"notice"}]})");
    // D 1 refuses the deletion, and its A is an order: show:why runs as show why. Visiting mail 7
    // runs its own order, show room, and then deletes the mail, which is refused again; that makes
    // three entries.
    answer("/rest/message2/message/7", R"({"D":1,"A":"show:why"})");
    find("popup")->removeFromParent();
    open("inbox");
    EXPECT_FALSE(findBelow(entry(1), "visit")->isVisible()) << "there is nothing to do but to read";
    tap(findBelow(entry(0), "delete"));
    settle();
    EXPECT_THAT(heard, ElementsAre("show why")) << "a refused deletion says why";
    EXPECT_FALSE(isShown("tip"));
    tap(findBelow(entry(0), "visit"));
    settle();
    EXPECT_THAT(heard, ElementsAre("show why", "show room", "show why"));
}

TEST_F(ProfileTest, ADoubleTapMeansOneRowThoughTheNextHasTakenItsPlace) {
    openLobby();
    // The list is answered the same each time, so mail 7 is in place 0 again after the deletion.
    // That makes a second tap countable: it would ask for the same path.
    answer("/rest/message2/messages", R"({"L":[{"b":7,"A":"notice"},{"b":8,"A":"notice"}]})");
    answer("/rest/message2/message/7", R"({"D":0})");
    open("inbox");
    tapTwiceAt(0, "delete");
    EXPECT_EQ(server.requests("/rest/message2/message/7").size(), 1u);
    tap(findBelow(entry(0), "delete"));
    settle();
    EXPECT_EQ(server.requests("/rest/message2/message/7").size(), 2u) << "later he means it";
    find("popup")->removeFromParent();

    // Two of them, so the row is still there when the first has been exchanged. One exchange
    // brings 5000; were the second tap taken too, it would be 10000.
    server.visit([&](hall::Hall& hall) { hall.items.add(session()->user.id, 301, 2, "礼物"); });
    open("userproperty");
    const std::int64_t before = account().score;
    constexpr int Coupon = 2; // place in the list
    tapTwiceAt(Coupon, "visit");
    EXPECT_EQ(account().score, before + 5000);
}

TEST_F(ProfileTest, OffersItsAccountInTheMessengerWhereThereIsOne) {
    openLobby();
    open("about");
    look("about-without-messenger");
    EXPECT_FALSE(isShown("serviceBtn"));
    find("popup")->removeFromParent();
    // A handler named weixin on the bus is how the screen knows of the messenger.
    hear("weixin");
    open("about");
    EXPECT_TRUE(isShown("serviceBtn"));
}

TEST_F(ProfileTest, ADoubleTapDeletesOnce) {
    openLobby();
    answer("/rest/message2/messages", R"({"L":[{"b":7,"A":"notice"}]})");
    answer("/rest/message2/message/7", R"({"D":0})");
    open("inbox");
    tapTwice(findBelow(entry(0), "delete"));
    settle();
    EXPECT_EQ(server.requests("/rest/message2/message/7").size(), 1u);
}

TEST_F(ProfileTest, KnowsItsCoinsThoughNoAnswerWasHeard) {
    openLobby();
    const auto isKnown = [this] { return session()->user.score == account().score; };
    open("inbox");
    server.visit([&](hall::Hall&) { // which books the gift when its screen has gone
        tap(findBelow(entry(0), "visit"));
        find("popup")->removeFromParent();
        frame();
    });
    // 20000 at the start and 3000 from the gift. The session has to learn of it although the
    // screen that asked is gone.
    EXPECT_TRUE(frameUntil([&] { return account().score == 23000 && isKnown(); }));

    server.misbehave("/rest/game2/property/buy/1001", hall::Fault::cut());
    bus()->invoke("property", std::string("buy 1001"));
    EXPECT_TRUE(frameUntil([&] { return account().score < 23000 && isKnown(); }));
}

TEST_F(ProfileTest, LeafsThroughTheHistoryOfCoins) {
    openLobby();
    server.visit([&](hall::Hall& hall) {
        // With the gift for newcomers these make 25 entries, ten to a page and five on the third.
        // The latest comes first: 24 is even, so the top line is 2000000, and the last line of the
        // last page is the gift.
        for (int i = 1; i <= 24; ++i) // after what everybody is given
            hall.accounts.byId(session()->user.id)->earn(i % 2 ? 1234567 : 2000000, "牌局");
    });
    open("userscore");
    EXPECT_EQ(textOf("page"), "第 1 / 3 页");
    EXPECT_EQ(said(0, "value"), "2,000,000");
    EXPECT_FALSE(isShown("lastBtn"));
    // The first tap fails and the second has to ask for page 2 again. Had the count gone on before
    // the answer, it would show page 3.
    server.misbehave("/rest/game2/scores", hall::Fault::refuse(500));
    tap("nextBtn");
    settle();
    tap("nextBtn");
    settle();
    EXPECT_EQ(textOf("page"), "第 2 / 3 页") << "a page that did not come is not skipped";
    tap("nextBtn");
    settle();
    EXPECT_FALSE(isShown("nextBtn"));
    EXPECT_EQ(find<engine::ListView>("listView")->itemCount(), 5u);
    EXPECT_EQ(said(4, "name"), "新人礼金");
}

TEST_F(ProfileTest, ExchangesItems) {
    openLobby();
    server.visit([&](hall::Hall& hall) {
        hall.items.add(session()->user.id, 301, 1, "礼物");
        hall.items.add(session()->user.id, 302, 1, "礼物");
    });
    open("userproperty");
    ASSERT_EQ(find<engine::ListView>("listView")->itemCount(), 4u);
    EXPECT_FALSE(findBelow(entry(0), "visit")->isVisible());
    const std::int64_t before = account().score;
    tap(findBelow(entry(2), "visit"));
    settle();
    EXPECT_EQ(account().score, before + 5000);
    ASSERT_EQ(find<engine::ListView>("listView")->itemCount(), 3u);

    // With 301 used up, 302 has moved from place 3 to place 2.
    tap(findBelow(entry(2), "visit")); // phone credit
    settle();
    tap("okBtn");
    pass(2.1);
    EXPECT_THAT(server.requests("/rest/game2/property/exchange/302"), IsEmpty()) << "it needs a number";
    find<engine::Label>("mobileLabel")->setText("13800138000");
    tap("okBtn");
    settle();
    EXPECT_THAT(server.requests("/rest/game2/property/exchange/302").at(0).values,
                ElementsAre(Pair("36", "mobileNum=13800138000")));
    EXPECT_FALSE(isShown("okBtn")) << "the form goes when it is done";
    EXPECT_EQ(find<engine::ListView>("listView")->itemCount(), 2u);
}

TEST_F(ProfileTest, BuysTheBackgroundThatWasChosenWhateverIsTouchedMeanwhile) {
    openLobby();
    show("style");
    settle();
    constexpr int Night = 2, Dawn = 1; // places in the list
    tap(findBelow(entry(Night), "visit"));
    EXPECT_TRUE(findBelow(entry(Night), "lock")->isVisible());
    tap("btn");
    server.visit([&](hall::Hall&) { // which cannot answer before the other one is touched
        tap("ok");
        tap(findBelow(entry(Dawn), "visit"));
    });
    settle();
    // The entry in place 2 has the id 3, and Dawn in place 1 the id 2. The purchase must go by
    // what was chosen when ok was tapped, not by the row touched since.
    EXPECT_EQ(session()->getStringForKey("my_styles"), " 3");
    EXPECT_EQ(session()->getStringForKey("cur_background"), "bg/lake_night.jpg");
    EXPECT_FALSE(findBelow(entry(Night), "lock")->isVisible());
    EXPECT_EQ(account().score, 17000);
    EXPECT_TRUE(isShown("usingSpr"));

    tap(findBelow(entry(Dawn), "visit"));
    EXPECT_FALSE(isShown("usingSpr"));
    EXPECT_TRUE(findBelow(entry(Night), "used")->isVisible()) << "the other one is only looked at";
    tap("btn");
    tap("ok");
    EXPECT_EQ(session()->getStringForKey("cur_style_id"), "2");
    EXPECT_EQ(account().score, 17000) << "this one is free";
}

TEST_F(ProfileTest, ASecondOpinionOutlivesTheThanksForTheFirst) {
    openLobby();
    open("feedback");
    type("contentEdit", "牌太小");
    server.visit([&](hall::Hall&) { // which is slow
        tap("submit");
        // The first opinion is still unanswered after 2.1 seconds, so the second tap must not send
        // it again. The thanks arrive after the new text is typed and must not empty the field.
        pass(2.1);
        tap("submit");
        type("contentEdit", "还有，音乐太响");
    });
    settle();
    EXPECT_EQ(server.requests("/rest/game2/feedback").size(), 1u);
    EXPECT_EQ(find<engine::TextInputWidget>("contentEdit")->text(), "还有，音乐太响");
}

TEST_F(ProfileTest, AMistypedIdentityCardIsRefused) {
    signIn();
    // The last place is a check character. For 11010519491231002X the weighted sum of the first 17
    // digits is 167, and 167 mod 11 = 2 stands for X, large or small; a 1 there is refused.
    // Swapping the last two digits of 440308199901101512 breaks the sum as well. The form of 15
    // digits has no check character and passes, but not with a letter in it, nor does a length of
    // 16.
    const std::pair<const char*, bool> cards[] = {
        {"11010519491231002X", true},  {"11010519491231002x", true},  {"440308199901101512", true},
        {"123456789012345678", false}, {"110105194912310021", false}, {"440308199901101521", false},
        {"110105491231002", true},     {"11010549123100X", false},    {"1101051949123100", false},
    };
    for (const auto& [number, isTaken] : cards) {
        int code = -1;
        director()->httpPostGetJson("/rest/user2/binder", {{"n", "wang"}, {"C", number}, {"t", "13"}},
                                    [&](int, rapidjson::Document& reply) { code = JsonUtil::getInt(reply, "D", -2); });
        settle();
        EXPECT_EQ(code == 0, isTaken) << number;
    }
}

TEST_F(ProfileTest, SendsAnIdentityCardOnce) {
    openLobby();
    open("idcard");
    type("username", "王&五");
    // None of these has 15 or 18 digits, so the form keeps them back without asking the hall.
    for (const char* number : {"", "1234567890123", "1234567890123456789"}) {
        type("usernum", number);
        tap("submit");
    }
    // The number lands where nobody can take it for a name.
    type("username", "11010519491231002X");
    type("usernum", "11010519491231002X");
    tap("submit");
    EXPECT_THAT(server.requests("/rest/user2/binder"), IsEmpty());
    find<engine::TextInputWidget>("username")->beginEditing();
    type("username", "王&五");
    engine::input().keyPressed(engine::KeyCode::Tab);
    EXPECT_TRUE(find<engine::TextInputWidget>("usernum")->isEditing());
    find<engine::TextInputWidget>("usernum")->endEditing();
    type("usernum", "11010519491231002X");
    tapTwice("submit");
    settle();
    ASSERT_EQ(server.requests("/rest/user2/binder").size(), 1u);
    EXPECT_THAT(server.requests("/rest/user2/binder")[0].values,
                ElementsAre(Pair("C", "11010519491231002X"), Pair("n", "王&五"), Pair("t", "13")));
    EXPECT_FALSE(isShown("usernum"));
}
