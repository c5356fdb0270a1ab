// The shop, the wheel, gifts and earnings, with the hall behind them.
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"
#include "framework/JsonUtil.h"
#include "hall/Routes.h"
#include "session/SuppliedFunction.h"
#include "support/ScreenTest.h"
#include "wire/game2/shop.h"

#include <cmath>
#include <fstream>
#include <sstream>
#include <thread>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Plays through the wheel, the daily gift, offers, shop, ads and earnings on screen, and checks
// both what the player sees and what the hall has booked. Answers and handlers are set before a
// layout opens, because it asks the hall as it opens. Calls that a test listens for collect in one
// list, in order, as name and argument. Time is passed for animations, while settling lets replies
// arrive.
class RewardsTest : public ScreenTest {
protected:
    // The wait comes before settling, so that requests made during the first 1.2 seconds are
    // answered too.
    void open(const char* layout, const std::string& data = "") {
        director()->addNode("layout/" + std::string(layout) + ".qel", data);
        pass(1.2);
        settle();
    }
};

// Fixes the rewards and the draw, so that the angle at which the wheel stops can be worked out
// beforehand.
class WheelTest : public RewardsTest {
protected:
    static constexpr const char* Rewards = "/rest/game2/activity/12/rewards";
    static constexpr const char* Activity = "/rest/game2/activity/12";

    // Reward i is worth i * 10, so the 30 in the draw is the third one. With 0 rewards the list is
    // an empty array. The id "12" given to the layout is the one in both paths.
    void openWheel(int rewards = 6) {
        openLobby();
        hear("tip");
        std::string list;
        for (int i = 1; i <= rewards; ++i)
            list += (i > 1 ? "," : "") + std::string(R"({"24":)") + std::to_string(i * 10) + "}";
        answer(Rewards, R"({"k":3,"j":[)" + list + "]}");
        answer(Activity, R"({"N":0,"K":"tip:won","31":30,"25":5})");
        answer("/rest/user2/user/wealth", "{}"); // nothing but what the wheel has told
        open("turntable", "12");
    }
    // Where the sector that was won stands: 0 is under the pointer.
    static int rotation() { return int(std::lround(find("table")->rotation())) % 360; }
};

} // namespace

TEST_F(WheelTest, StopsAtWhatTheHallHasDrawn) {
    openWheel();
    // Starts at two turns and 5 degrees to show that the start does not shift the stop. The end,
    // 4890, is 13 turns and 210 degrees. The middle of the third of six sectors lies at 150, and
    // 150 + 210 is a full turn.
    find("table")->setRotation(725);
    tap("pointer");
    // The turn takes between 8 and 9 seconds, and the action that came with the draw is held back
    // until it is over.
    pass(8);
    EXPECT_THAT(heard, IsEmpty()) << "not before it stands";
    pass(1);
    EXPECT_THAT(heard, ElementsAre("tip won"));
    EXPECT_NEAR(find("table")->rotation(), 4890, 1);
    // The balance is the 5 from the reply itself, not the old one plus a prize.
    EXPECT_EQ(session()->user.score, 5);
}

TEST_F(WheelTest, ShowsFriendsWhatWasWonAndNotTheQuestionHow) {
    openWheel();
    EXPECT_FALSE(isShown("snapShare")) << "there is nothing to tell yet";
    EXPECT_FALSE(isShown("prize"));
    tap("pointer");
    pass(9);
    settle();
    EXPECT_TRUE(isShown("prize"));
    // Two quick taps may open only one dialog, which shows when the first is taken away and none
    // is left beneath.
    tapTwice("snapShare");
    pass(1);
    ASSERT_TRUE(isShown("share"));
    find("share")->removeFromParent();
    EXPECT_FALSE(isShown("share")) << "there was a second one below";
}

TEST_F(WheelTest, TurnsAgainWhileItTurns) {
    openWheel();
    tap("pointer");
    pass(2);
    // The second tap cuts the first turn short: its result is told at once, and the new turn then
    // needs its full time before it tells its own.
    tap("pointer");
    settle();
    EXPECT_THAT(heard, ElementsAre("tip won")) << "the first one ends at once";
    pass(9);
    EXPECT_THAT(heard, ElementsAre("tip won", "tip won"));
    EXPECT_NEAR(rotation(), 210, 1);
}

TEST_F(WheelTest, CanBeAskedAgainAfterANo) {
    openWheel();
    tap("pointer");
    pass(9);
    // This reply brings a question instead of a turn. Answering "cancel" must leave the pointer
    // ready, so the next tap asks again.
    answer(Activity, R"({"i":"sure?","N":1})");
    tap("pointer");
    settle();
    tap("cancel");
    tap("pointer");
    settle();
    EXPECT_TRUE(isShown("cancel"));
    tap("cancel");
    // A refused request must not block the pointer either: a further tap brings the question back.
    server.misbehave(Activity, hall::Fault::refuse(500));
    tap("pointer");
    settle();
    tap("pointer");
    settle();
    EXPECT_TRUE(isShown("cancel"));
}

TEST_F(WheelTest, HasNoSectorsForOddNumbers) {
    // 5 would divide the circle evenly and is refused all the same; 361 is more than one sector
    // for each degree. No draw may be requested, as it would have no place to stop.
    for (const int rewards : {0, 5, 7, 361}) {
        openWheel(rewards);
        tap("pointer");
        settle();
        EXPECT_EQ(server.requests(Activity).size(), 0u) << rewards;
    }
}

TEST_F(WheelTest, SaysThatTheTurnsAreGoneWhenItKnows) {
    openLobby();
    server.answer(Rewards, [](const hall::Request&) { return hall::refuse(404); });
    server.visit([&](hall::Hall&) { // which cannot tell them yet
        // Added directly, because open() would settle and so wait for a hall that is held up
        // during this visit.
        director()->addNode("layout/turntable.qel", "12");
        tap("pointer");
        EXPECT_FALSE(isShown("tip"));
    });
    settle();
    const auto wordsOfATap = [this] {
        pass(4); // the words of before have gone
        tap("pointer");
        EXPECT_TRUE(frameUntil([] { return isShown("tip"); }));
        return textOf("msg");
    };
    EXPECT_EQ(wordsOfATap(), text("msg3"));
    // The wheel knows of no turns left only after this answer has reached it. The tap before the
    // helper's own gives it the occasion to ask, and the words are read from the tap after.
    answer(Rewards, R"({"k":0,"j":[{"24":1},{"24":2},{"24":3}]})");
    pass(1);
    tap("pointer");
    settle();
    EXPECT_EQ(wordsOfATap(), text("msg25"));
}

TEST_F(RewardsTest, GivesOnceADay) {
    openLobby();
    ASSERT_EQ(session()->giftDay, 1);
    const std::int64_t before = session()->user.score;
    session()->setIntegerForKey("j", 1);
    open("dailygift");
    tap("onGainClicked");
    settle();
    // He starts with 20000, so the first day's 1000 make the 21,000 on the label.
    EXPECT_EQ(session()->user.score, before + 1000);
    EXPECT_EQ(textOf("scoreLabel"), "21,000") << "the lobby shows it";
    EXPECT_EQ(textOf("msg"), "已领取 1000 金币");
    EXPECT_TRUE(isShown("usernum")) << "asked for once";
    EXPECT_EQ(session()->getIntegerForKey("j"), 0);

    // Asks the hall and not the session, which knows nothing of the days passed below. 0 means
    // that there is nothing to fetch.
    const auto waiting = [&] {
        int day = 0;
        server.visit([&](hall::Hall& hall) { day = giftDay(hall, *hall.accounts.byId(session()->user.id)); });
        return day;
    };
    // The time is worked out before the clock is replaced; a clock that called hall.now() itself
    // would never return. Afterwards the hall's time stands still until the next call.
    const auto passDays = [&](int days) {
        server.visit([&](hall::Hall& hall) {
            const std::time_t then = hall.now() + days * 86400;
            hall.now = [then] { return then; };
        });
    };
    EXPECT_EQ(waiting(), 0);
    passDays(1);
    EXPECT_EQ(waiting(), 2);
    passDays(1);
    EXPECT_EQ(waiting(), 1) << "a day was missed";

    // With the gift fetched for day D + 1, day D has none left. Two days on it is D + 2, the day
    // right after, so the row is unbroken and 3 is waiting.
    server.visit([&](hall::Hall& hall) {
        hall::Account& account = *hall.accounts.byId(session()->user.id);
        account.rewards[hall::DailyGift] = today(hall) + 1;
        account.gift = 3;
    });
    EXPECT_EQ(waiting(), 0) << "he has had it in a zone further east";
    passDays(2);
    EXPECT_EQ(waiting(), 3);
}

TEST_F(RewardsTest, SaysThatTheGiftCannotBeAskedFor) {
    openLobby();
    open("dailygift");
    // No day has this number, so the tap has to ask the hall first. When that fails, the button
    // stays for another try.
    session()->dataDay = -1;
    server.misbehave("/rest/game2/dailydata", hall::Fault::refuse(500));
    tap("onGainClicked");
    settle();
    EXPECT_EQ(textOf("msg"), text("msg3"));
    EXPECT_TRUE(isShown("onGainClicked"));
}

TEST_F(RewardsTest, GivesWhatTheDayBringsToWhoHasBeenThereSinceYesterday) {
    openLobby();
    session()->giftDay = 0; // he had it
    session()->dataDay = -1;
    open("dailygift");
    ASSERT_TRUE(isShown("onGainClicked"));

    // Makes what the dialog shows out of date. The first tap therefore only fetches the new day's
    // gift, and the second takes it: 2000 more, and the dialog is gone.
    session()->dataDay = -1; // the dialog is open while the next day begins
    server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->gift = 3; });
    const std::int64_t before = session()->user.score;
    tap("onGainClicked");
    settle();
    EXPECT_EQ(session()->user.score, before) << "he sees first what it is";
    tap("onGainClicked");
    settle();
    EXPECT_EQ(session()->user.score, before + 2000);
    EXPECT_FALSE(find("onGainClicked"));
}

TEST_F(RewardsTest, OffersWhatCanBeDone) {
    openLobby();
    hear("game");
    hear("showad");
    hear("gdtad");
    hear("doActivity");
    // Six offers come in and two rows remain. "nobody" has no handler and the third has no action
    // at all. The second row stays hidden until an ad arrives to fill it.
    answer("/rest/game2/activities", R"([{"24":1,"W":"a","K":"game","P":3},{"24":2,"K":"nobody"},{"24":3,"K":""},
        {"24":4,"K":"buy"},{"24":5,"K":"videoad"},{"24":6,"K":"showad"}])");
    open("activity");
    auto* list = find<engine::ListView>("listView");
    ASSERT_EQ(list->itemCount(), 2u);
    EXPECT_FALSE(entry(1)->isVisible()) << "there is no ad yet";
    EXPECT_THAT(heard, ElementsAre("gdtad nativead 5"));
    bus()->invoke("nativead_result", R"([{"i":"ad"}])");
    frame();
    EXPECT_EQ(said(1, "title"), "ad");
    // The ad is reported by its place in the result, 0. The other row is tapped twice but starts
    // its activity once, as the first has not called back yet.
    tap(findBelow(entry(1), "visit"));
    tap(findBelow(entry(0), "visit"));
    tap(findBelow(entry(0), "visit"));
    EXPECT_THAT(heard, ElementsAre("gdtad nativead 5", "gdtad nativeadclick 0", "doActivity 1"));
    // Counted before both callbacks, the one with a fault and the empty one: together they may
    // load the list only once more.
    const std::size_t asked = server.requests("/rest/game2/activities").size();
    bus()->invoke("doActivity_callback", "doActivityFault");
    settle();
    bus()->invoke("doActivity_callback", "");
    settle();
    EXPECT_EQ(server.requests("/rest/game2/activities").size(), asked + 1);
}

TEST_F(RewardsTest, OffersNoWheelThatCannotBeTurned) {
    openLobby();
    constexpr int Wheel = 1; // place in the list
    const auto isOffered = [&] {
        open("activity");
        return engine::as<engine::Widget>(findBelow(entry(Wheel), "visit"))->isEnabled();
    };
    EXPECT_TRUE(isOffered());
    // Uses up the turns without the screen. Each reply is awaited, so all three are booked before
    // the list is opened again, and the flag outlives the callback that sets it.
    for (int spins = 0; spins < 3; ++spins) {
        bool isSpun = false;
        director()->httpPostGetJson("/rest/game2/activity/64", [&](int, rapidjson::Document&) { isSpun = true; });
        ASSERT_TRUE(frameUntil([&] { return isSpun; }));
    }
    EXPECT_FALSE(isOffered());
    look("no-spins");
    // The row itself stays in the list; only its button is off.
    EXPECT_EQ(said(Wheel, "title"), "幸运转盘");
}

TEST_F(RewardsTest, PutsAPriceThatTheHallNamesOnTheButton) {
    openLobby();
    // A price goes on the button when it stands alone before the first " · "; the rest becomes the
    // detail. Words in front of it, or a comma after it, leave the whole text in the detail and
    // the usual word on the button.
    const struct {
        const char* told;
        const char* button;
        const char* detail;
    } cases[] = {
        {"¥30 · 多送 10% · 最受欢迎", "¥30", "多送 10% · 最受欢迎"},
        {"¥6", "¥6", ""},
        {"只要 ¥6 · 随时上桌", "购买", "只要 ¥6 · 随时上桌"},
        {"¥30，送贵宾七天", "购买", "¥30，送贵宾七天"},
        {"", "购买", ""},
    };
    std::string products;
    for (const auto& test : cases)
        products += (products.empty() ? "" : ",") + std::string(R"({"24":1,"11":")") + test.told + "\"}";
    answer("/rest/game2/products", "[" + products + "]");
    open("charge");
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        EXPECT_EQ(engine::as<engine::Button>(findBelow(entry(i), "visit"))->title(), cases[i].button);
        EXPECT_EQ(said(i, "detail"), cases[i].detail);
    }
}

TEST_F(RewardsTest, SellsItemsForCoins) {
    openLobby();
    open("propertymarket");
    EXPECT_EQ(said(0, "title"), "鲜花  x10");
    EXPECT_EQ(said(0, "money"), "2000");
    tapTwice(findBelow(entry(0), "buy"));
    settle();
    EXPECT_EQ(session()->user.score, 18000) << "a double tap buys once";
    // The 10 he bought come on top of 2 he had. The hall is asked, because a second purchase would
    // show there too.
    server.visit([&](hall::Hall& hall) { EXPECT_EQ(hall.items.count(session()->user.id, 3), 12); });
    tap("btn1_0");
    settle();
    EXPECT_FALSE(isShown("buy")) << "another page of the shop";
}

TEST_F(RewardsTest, ShowsAnAdOfTheHallWhenThereIsOne) {
    openLobby();
    SuppliedFunction::makeAll(SuppliedFunction::When::SignIn);
    // Settles after each word, so that the reply to "init" is in before "ready" is asked.
    const auto ask = [&](const char* word) {
        const std::string said = bus()->invoke("gamead", std::string(word));
        settle();
        return said;
    };
    // Nothing, an array where an object belongs, and an object without most of what the good
    // answer below has: none may count as an ad.
    for (const char* none : {"{}", "[]", R"({"f":3,"g":"tip:no"})"}) {
        answer("/rest/ad2/item", none);
        ask("init");
        EXPECT_EQ(ask("ready"), "false") << none;
    }
    answer("/rest/ad2/item", R"({"h":12,"e":"看看","g":"follow:x","j":1})");
    ask("init");
    EXPECT_EQ(ask("ready"), "true");
    // The main thread waits in join and draws no frames meanwhile, so the answer has to come
    // without its help; otherwise this would hang.
    std::thread([] { EXPECT_EQ(bus()->callNative("gamead", "ready"), "true"); }).join(); // the phone's own side
    hear("follow");
    hear("reportAd");
    // A negative score selects the node for a loss and keeps its sign in the text.
    session()->setIntegerForKey("game_win_score", -250);
    ask("show");
    EXPECT_EQ(textOf("score"), "-250");
    EXPECT_TRUE(isShown("lostNode"));
    EXPECT_EQ(textOf("desc"), "看看");
    // The ad's action runs first, then the report with the ad's own number, the 12 from the
    // answer.
    tap("img");
    EXPECT_THAT(heard, ElementsAre("follow x", "reportAd 12"));
}

TEST_F(RewardsTest, WritesNothingOverTheGiftAtATable) {
    openLobby();
    // Starts with a word the hall does not send, so a reply that never came is not taken for an
    // empty note.
    const auto note = [this] {
        std::string note = "(none)";
        director()->httpGetJson("/rest/game2/activities", {{"40", "2"}}, [&](int, rapidjson::Document& offers) {
            note = JsonUtil::getString(JsonUtil::getArray(offers)[0], "11");
        });
        settle();
        return note;
    };
    EXPECT_EQ(note(), "");
    server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->rewards["21"] = today(hall); });
    EXPECT_EQ(note(), "") << "the button is grey";
}

TEST_F(RewardsTest, TellsOnceADayThatAFriendHasBroughtCoins) {
    int inviter = 0;
    // Created before the lobby opens, so that the guest who signs in is the one invited.
    server.visit([&](hall::Hall& hall) { inviter = hall.accounts.create("guest-x", "阿明").id; });
    openLobby();
    server.visit([&](hall::Hall& hall) {
        // The player requests and the other accepts; the one who accepts is the inviter and gets
        // the news.
        hall.friends.request(session()->user.id, inviter, "");
        hall.friends.accept(inviter, session()->user.id);
    });
    // Buys in two steps. The order is a word and a number, and the number is the receipt for the
    // second request, so the first reply must be in before it is taken apart.
    const auto buy = [this] {
        namespace payment = game2::payment;
        std::string order;
        director()->httpPostGetJson(
            "/rest/game2/pay", {{payment::Product, "2"}, {payment::Kind, "1"}, {payment::Module, "iap"}},
            [&](int, rapidjson::Document& reply) { order = JsonUtil::getString(reply, payment::Order); });
        settle();
        std::string word, number;
        std::istringstream(order) >> word >> number;
        director()->httpPostGetJson("/rest/game2/pay_result", {{payment::Receipt, number}, {payment::Signature, ""}},
                                    [](int, rapidjson::Document&) {});
        settle();
    };
    const auto countNews = [&] {
        std::size_t count = 0;
        server.visit([&](hall::Hall& hall) {
            // Counts the messages in the hall's store, whether or not a screen has shown them.
            count = hall.store.run("SELECT 1 FROM chat_messages WHERE action = 'show:earnstatement'").size();
        });
        return count;
    };
    buy();
    EXPECT_EQ(countNews(), 1u);
    buy();
    EXPECT_EQ(countNews(), 1u) << "the rest stands in the list";
    // The limit is per day: the third purchase, a day later, brings the second message.
    server.visit([](hall::Hall& hall) {
        const std::time_t tomorrow = hall.now() + 86400;
        hall.now = [tomorrow] { return tomorrow; };
    });
    buy();
    EXPECT_EQ(countNews(), 2u);
}

TEST_F(RewardsTest, ShowsAllOfTheInvitationWhereThereIsOnePlace) {
    openLobby();
    answer("/rest/earn2/invite", R"({"v": "first\nsecond"})");
    std::filesystem::create_directories(folder() / "layout");
    // A layout written for this test, with one label for the whole text; it must be on disk before
    // it is opened. The escape in the answer becomes a real line break, and both lines have to
    // show.
    std::ofstream(folder() / "layout/invite.qel")
        << R"(<Node><Component name="EarnInviteController"/><Label name="inviteDesc"/></Node>)";
    open("invite");
    EXPECT_EQ(textOf("inviteDesc"), "first\nsecond");
}

TEST_F(RewardsTest, PaysForInvitations) {
    openLobby();
    const int me = session()->user.id;
    int invited = 0;
    server.visit([&](hall::Hall& hall) {
        invited = hall.accounts.create("guest-x", "阿明").id;
        hall.friends.request(invited, me, "");
        // He accepts the request, which makes him the inviter and not the invited; hence nobody is
        // found as his own.
        hall.friends.accept(me, invited);
        hall.earnings.count(invited, "6 万金币", 6);
        hall.earnings.count(invited, "30 万金币", 30);
        EXPECT_EQ(hall.earnings.inviterOf(me), std::nullopt);
    });
    open("earninvitee");
    EXPECT_EQ(said(0, "nameLabel"), "阿明");
    open("earnorder");
    // The later purchase stands first.
    EXPECT_EQ(said(0, "order"), "[好友] 阿明 购买30 万金币");
    open("earnstatement");
    // Purchases of 6 and 30 make 36, at 500 coins each 18000. Settling adds them to his 20000,
    // which gives the 38000 below.
    EXPECT_EQ(said(0, "title"), "金额: 18000 金币");
    tap(findBelow(entry(0), "visit"));
    settle();
    EXPECT_EQ(said(0, "status"), "结算完成");
    server.visit([&](hall::Hall& hall) {
        EXPECT_EQ(hall.accounts.byId(me)->score, 38000);
        // A second settlement has to fail, or the same earnings would be paid again.
        EXPECT_FALSE(hall.earnings.settle(me, 1)) << "once";
    });
}
