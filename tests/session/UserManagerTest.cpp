/*
 * Feeds JSON to the session and checks what it keeps: the user and his score, settings stored per
 * user, the server's configuration, and the lists of games, zones, payments, notices and ads.
 * Other parts of the program learn of it through "refreshData" notifications and commands, which
 * the tests collect in shown and heard. Lists that are fetched on demand are tested for how often
 * they are requested. The second half puts ad networks straight into the session and checks which
 * of them is asked and which is shown.
 */
#include "session/UserManager.h"
#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/scene/Notifications.h"
#include "support/HallTest.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class UserManagerTest : public HallTest {
protected:
    // The document lives only until the call that gets it returns, so the checks that follow read
    // what the session has copied.
    static rapidjson::Document json(const std::string& text) { return JsonUtil::getDocument(text); }
    static void readGameData(const std::string& text) { session()->readGameData(json(text)); }
};

} // namespace

TEST_F(UserManagerTest, ReadsTheUserWithSoundValuesForWhatIsMissing) {
    session()->readUser(json(R"({"b":7,"P":-3,"M":5000000000,"N":-1,"U":5000000000,"S":[3,7],"R":7,"C":"session"})"));
    // A reference on purpose: the session fills the same object anew, so the checks further down
    // see the later replies through it.
    const User& user = session()->user;
    EXPECT_EQ(user.id, 7);
    // Neither 1 nor 0 stands in the reply as a value: level and winCount fall back to them. A
    // runCount of -1 is allowed, and the score may exceed 32 bits.
    EXPECT_EQ(user.level, 1);
    EXPECT_EQ(user.winCount, 0);
    EXPECT_EQ(user.runCount, -1);
    EXPECT_EQ(user.score, 5000000000);
    EXPECT_THAT(user.medals, ElementsAre(3, 7));

    session()->needRefresh = true;
    // Without "U" and "S" the score and the medals stay as they are, unlike with readUser() below,
    // where an empty object clears the medals and the session id. The service without a text
    // counts as present but adds no empty line to the description.
    session()->readUserScore(json(R"({"Y":[{"t":4,"u":"A"},{"t":5},{"t":6,"u":"B"}]})"));
    EXPECT_EQ(user.score, 5000000000);
    EXPECT_THAT(user.medals, ElementsAre(3, 7));
    EXPECT_FALSE(session()->needRefresh);
    EXPECT_TRUE(session()->containUserService(5));
    EXPECT_EQ(session()->getUserServiceDesc(), "A\nB");

    session()->readUser(json("{}"));
    EXPECT_THAT(user.medals, IsEmpty());
    EXPECT_EQ(user.sessionId, "");
}

TEST_F(UserManagerTest, TellsWhoeverShowsCoinsWhenTheyChange) {
    std::vector<std::int64_t> shown;
    engine::notifications().observe(
        "refreshData", [&shown](const std::any&) { shown.push_back(session()->user.score); }, this);
    // The second 500 changes nothing and is not announced; -3 is taken as 0.
    for (const int score : {500, 500, -3})
        session()->takeScore(score);
    session()->readUser(json(R"({"U":20})"));
    // The observer refers to the local list and must not outlive it.
    engine::notifications().removeAll(this);
    EXPECT_THAT(shown, ElementsAre(500, 0, 20));
}

TEST_F(UserManagerTest, TakesThePreferencesOfTheServerForThisUser) {
    hear("push");
    session()->readUser(json(R"({"b":8,"t":2,"q":1})"));
    EXPECT_THAT(heard, IsEmpty()); // without preferences there is nobody to register
    // The preferences come as text, truth value, fraction and whole number. The fraction is not
    // stored, so reading "x" gives the default of -1. audio_type is stored and also applied to the
    // director at once.
    session()->readUser(json(R"({"b":7,"t":2,"q":1,"T":{"audio_type":"2","enable_vibrate":false,"x":1.5,"home":3}})"));
    EXPECT_THAT(heard, ElementsAre("push account 7", "push tag type2", "push tag gender1"));
    EXPECT_EQ(director()->audioType, 2);
    EXPECT_EQ(session()->getStringForKey("audio_type"), "2");
    EXPECT_FALSE(session()->getBoolForKey("enable_vibrate", true));
    EXPECT_EQ(session()->getFloatForKey("x", -1), -1);
    EXPECT_EQ(session()->getIntegerForKey("home"), 3);
    session()->readUserScore(json(R"({"T":{"home":4}})"));
    EXPECT_EQ(session()->getIntegerForKey("home"), 4);
    // Another user has settings of his own, so "home" is unset for him.
    session()->user.id = 9;
    EXPECT_EQ(session()->getIntegerForKey("home"), 0);
    // The director is shared with the tests that follow.
    director()->audioType = 1;
}

TEST_F(UserManagerTest, KeepsSettingsUnderTheUsersKey) {
    session()->user.id = 1234;
    // The name is used literally: "%d" and "%s" must not be taken for a format. The whole key is
    // cut to 127 characters, so with a name of 150 the id at its end is lost.
    EXPECT_EQ(session()->getNewKey("zone_%d%s"), "zone_%d%s_1234");
    EXPECT_EQ(session()->getNewKey(std::string(150, 'x').c_str()), std::string(127, 'x'));
    session()->setSecretForKey("login_account_password", "secret");
    EXPECT_EQ(session()->getSecretForKey("login_account_password"), "secret");
    // Secrets are kept apart from the plain settings, even under the same name.
    EXPECT_EQ(session()->getStringForKey("login_account_password"), "");
}

TEST_F(UserManagerTest, PassesTheServersConfigurationOn) {
    // Values reach the "config" command as text: only the first word of "a b" arrives, false and 5
    // are written out, and the fraction 1.5 is left out.
    session()->readConfig(json(R"({"F":{"LOGO":"","ABOUTINFO":"a b","SHOW_INVITE":false,"N":5,"M":1.5}})"));
    for (const auto& [key, value] :
         {std::pair{"LOGO", ""}, {"ABOUTINFO", "a"}, {"SHOW_INVITE", "false"}, {"N", "5"}, {"M", ""}})
        EXPECT_EQ(bus()->invoke("config", std::string("get ") + key), value) << key;
}

TEST_F(UserManagerTest, ReadsWhatTheHallOffers) {
    hear("weixin");
    hear("admob");
    hear("quiet");
    readGameData(R"({"U":[{"24":1,"W":"DDZ","42":"ws://a"}]})");
    // Of two zones with the same id the first counts, so 7 keeps a minimum of 100, and a parameter
    // line without "=" is skipped. The payment "nobody" is dropped as no command answers to that
    // name. Of two ad items for "main" the later one wins.
    readGameData(R"({
        "50":[{"24":7,"t":100,"40":1,"Y":"a=1\nb=2\nc"},{"24":7,"t":200}],
        "w":[{"13":"weixin","W":"WeChat","Y":"key"},{"13":"nobody","W":"?"}],
        "A":[{"13":"admob","Y":"key"},{"13":"quiet","x":0},{"13":"videoad","40":3}],
        "C":[{"24":1,"40":5},{"24":2,"p":"text"}],
        "H":[{"24":1,"I":"main"},{"24":2,"I":"main"}],
        "M":3,"G":{"Z":12}})");
    ASSERT_EQ(session()->zones.size(), 1u);
    EXPECT_EQ(session()->getZone(7)->minScore, 100);
    EXPECT_THAT(session()->getZone(7)->params, ElementsAre(testing::Pair("a", "1"), testing::Pair("b", "2")));
    EXPECT_EQ(session()->getGame(1)->address, "ws://a"); // the games stay when none are told
    EXPECT_EQ(session()->payments.size(), 1u);
    // "videoad" is the command that runs the rotation of the networks: asking it for an ad would never end.
    EXPECT_EQ(session()->adTypes.size(), 2u);
    // Only a module whose entry has a "Y" is initialised; "quiet" has none and is still kept as an
    // ad network.
    EXPECT_THAT(heard, ElementsAre("weixin init key", "admob init key"));
    EXPECT_EQ(session()->notices.at(1).front()->content, "text");
    EXPECT_FALSE(session()->noticePending); // the last one tells
    EXPECT_EQ(session()->adItems.at("main")->id, 2);
    EXPECT_EQ(session()->giftDay, 3);
    EXPECT_EQ(session()->version->versionCode, 12);

    const Zone* zone = session()->getZone(7);
    session()->emptyUser();
    EXPECT_EQ(session()->getZone(7), nullptr);
    EXPECT_EQ(zone->minScore, 100); // a screen may still show it
}

// Looking each zone up among all before it took seconds, in which the frames stood still.
TEST_F(UserManagerTest, ReadsALongListOfZonesWithoutAPause) {
    // Each id occurs twice, so 50000 zones remain of 100000 entries. Searching the list for each
    // entry would take billions of comparisons.
    std::string list = "[";
    for (int id = 0; id < 100000; ++id)
        list += "{\"24\":" + std::to_string(id / 2) + "},";
    // Turns the comma after the last entry into the closing bracket.
    list.back() = ']';
    const rapidjson::Document zones = json(list);
    // Parsing is already done, and clock() counts processor time, so a busy machine does not fail
    // the test.
    const std::clock_t begin = std::clock();
    session()->readZones(zones);
    EXPECT_LT(double(std::clock() - begin) / CLOCKS_PER_SEC, 1);
    EXPECT_EQ(session()->zones.size(), 50000u);
}

TEST_F(UserManagerTest, LoadsListsOnceAndTheDaysDataOnceADay) {
    signIn();
    int answers = 0;
    const auto count = [&] { ++answers; };
    const auto countProducts = [&](const std::vector<Product*>& products) { answers += int(products.size()); };
    // A failed load calls nobody back and is not remembered as loaded: the next call asks again.
    // That makes two requests for each path at the end, one refused and one answered.
    for (const char* path : {"/rest/game2/dailydata", "/rest/game2/products"})
        server.misbehave(path, hall::Fault::refuse(500));
    session()->loadDailyData("/rest/game2/dailydata", {}, count);
    session()->onProducts("/rest/game2/products", {}, countProducts);
    settle();
    EXPECT_EQ(answers, 0);

    answer("/rest/game2/products", R"([{"24":1},{"24":2}])");
    session()->loadDailyData("/rest/game2/dailydata", {}, count);
    session()->onProducts("/rest/game2/products", {}, countProducts);
    settle();
    // One call for the daily data plus two products. The same again without settle() makes 6, so
    // those answers came within the calls.
    EXPECT_EQ(answers, 3);
    session()->loadDailyData("/rest/game2/dailydata", {}, count);
    session()->onProducts("/rest/game2/products", {}, countProducts);
    EXPECT_EQ(answers, 6); // from what is there
    EXPECT_EQ(requests("/rest/game2/dailydata").size(), 2u);
    EXPECT_EQ(requests("/rest/game2/products").size(), 2u);
}

// --- The rotation of the ad networks

namespace {

class AdRotationTest : public UserManagerTest {
protected:
    // The answer goes for whatever the network is asked, "ready" included. The name has to be read
    // before the network is moved into the session.
    void addNetwork(AdType network, const std::string& answer = "true") {
        hear(network.name, answer);
        session()->adTypes.push_back(session()->keep(std::move(network)));
    }
    long count(const std::string& line) const { return std::count(heard.begin(), heard.end(), line); }
};

} // namespace

// Weights of 3 to 1 give 750 shows in 1000; the margin of 100 is about seven standard deviations.
// "never" is asked but has no share in the draw, "late" fails as only the exact "true" counts as
// ready, and "video" belongs to another place and is not even asked.
TEST_F(AdRotationTest, DrawsByWeightAmongThoseThatAreReady) {
    addNetwork({.name = "often", .place = 1, .weight = 3000000});
    addNetwork({.name = "seldom", .place = 1, .weight = 1000000});
    addNetwork({.name = "never", .place = 1, .weight = 0});
    addNetwork({.name = "late", .place = 1}, "True");
    addNetwork({.name = "video", .place = 3});
    for (int i = 0; i < 1000; ++i)
        session()->showInterstitialAd();
    EXPECT_EQ(count("often show interstitial") + count("seldom show interstitial"), 1000);
    EXPECT_NEAR(count("often show interstitial"), 750, 100);
    EXPECT_EQ(count("never ready interstitial"), 1000);
    EXPECT_EQ(count("video ready interstitial"), 0);

    heard.clear();
    // Switches off the interstitials only; a video is still shown.
    session()->adEnabled = false;
    session()->showInterstitialAd();
    EXPECT_THAT(heard, IsEmpty());
    session()->showVideoAd();
    EXPECT_THAT(heard, ElementsAre("video ready video", "video show video"));
}

TEST_F(AdRotationTest, BeginsNoTwoRunsWithTheSameDraws) {
    for (const char* name : {"one", "other"})
        addNetwork({.name = name, .place = 1});
    const auto run = [this](std::uint32_t seed) {
        engine::seedRandom(seed);
        heard.clear();
        for (int i = 0; i < 20; ++i)
            session()->showInterstitialAd();
        return heard;
    };
    const auto first = run(1);
    EXPECT_NE(run(2), first);
    // The same seed must repeat the run exactly, so the draws may depend on nothing but the seed.
    EXPECT_EQ(run(1), first);
}

TEST_F(AdRotationTest, RestsANetworkAfterAClick) {
    addNetwork({.name = "abc", .place = 1, .coolDown = 60});
    session()->showInterstitialAd();
    EXPECT_EQ(count("abc show interstitial"), 1); // never clicked
    session()->setInterstitialClicked("abc");
    session()->showInterstitialAd();
    EXPECT_EQ(count("abc show interstitial"), 1);
    // Clicks are kept by name and place, here "abc" and 1. Moving the time back by 61 seconds ends
    // the rest of 60 without waiting.
    session()->adClickTimes["abc1"] -= 61;
    session()->showInterstitialAd();
    EXPECT_EQ(count("abc show interstitial"), 2);
    // A click that lies in the future is ignored; otherwise the network would rest for about an
    // hour.
    session()->adClickTimes["abc1"] += 3600; // the clock was set back since
    session()->showInterstitialAd();
    EXPECT_EQ(count("abc show interstitial"), 3);
}

TEST_F(AdRotationTest, AsksForAVideoUntilOneIsReady) {
    EXPECT_FALSE(session()->isVideoAdReady());
    addNetwork({.name = "first", .place = 3}, "false");
    addNetwork({.name = "second", .place = 3, .weight = 0});
    addNetwork({.name = "third", .place = 3});
    EXPECT_TRUE(session()->isVideoAdReady());
    // The search ends with the first network that is ready, so "third" is not asked. A weight of 0
    // does not matter for this question.
    EXPECT_THAT(heard, ElementsAre("first ready video", "second ready video"));
}
