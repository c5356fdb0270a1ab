/*
 * Checks the bus that passes named calls with a text argument between the game, Java, the server
 * and other players, and the masks that keep private text out of the log. A test registers
 * handlers, calls them by name and compares the answers or what recorder() noted. Calls from a
 * foreign thread are either answered there or wait for the next frame() on the test's thread,
 * which plays the engine thread. Registrations may belong to an owner and leave together with it.
 */
#include "framework/FunctionFactory.h"
#include "framework/LogMask.h"
#include "framework/QELDirector.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

#include <thread>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

class BusTest : public EngineTest {
protected:
    // Answers with the argument in brackets and remembers it.
    fn::Handler recorder() {
        // The vectors have no lock, so a recorder must not run on two threads at once.
        return [this](const std::string& argument) {
            arguments.push_back(argument);
            threads.push_back(std::this_thread::get_id());
            return "[" + argument + "]";
        };
    }

    // What a call on a thread of Java's own is answered.
    std::string callFromJava(const std::string& name, const std::string& argument) {
        std::string answer = "none";
        // The test's thread waits in join() and runs no frame meanwhile, so callNative() has to
        // return without waiting for one.
        std::thread([&] { answer = bus.callNative(name, argument); }).join();
        return answer;
    }

    // A fresh bus for each test, apart from the shared one that getInstance() returns.
    fn::FunctionFactory bus;
    std::vector<std::string> arguments;
    std::vector<std::thread::id> threads;
};

} // namespace

TEST_F(BusTest, SplitsACommandLineAtItsFirstColon) {
    // A colon in front belongs to the name: ":x" is called whole, with an empty argument, and is
    // not split into nothing and "x".
    for (const char* name : {"alert", ":x", "showZones"})
        bus.addHandler(name, [name](const std::string& argument) { return std::string(name) + "(" + argument + ")"; });
    EXPECT_EQ(bus.invoke("alert:a:b"), "alert(a:b)");
    EXPECT_EQ(bus.invoke(":x"), ":x()");
    EXPECT_EQ(bus.invoke("showZones"), "showZones()");
    EXPECT_EQ(bus.invoke(""), "");
}

TEST_F(BusTest, AsksTheObjectBeforeTheHandler) {
    struct Object : fn::Function {
        std::string invoke(const std::string&) override { return "object"; }
    };
    EXPECT_FALSE(bus.containsFunction("name"));
    EXPECT_EQ(bus.invoke("name", ""), "");
    bus.addHandler("name", recorder());
    bus.addFunction("name", std::make_shared<Object>());
    EXPECT_EQ(bus.invoke("name", ""), "object");
    // Takes away the object and the handler together, so the name is unknown afterwards.
    bus.removeFunction("name");
    EXPECT_FALSE(bus.containsFunction("name"));
}

TEST_F(BusTest, KeepsSettings) {
    // "config" answers without being registered. A value ends at the next space, so "b" is
    // dropped.
    bus.invoke("config", "set LOGO a b");
    EXPECT_EQ(bus.invoke("config", "get LOGO"), "a");
    // An unknown key, an unknown verb and missing words are answered with an empty text, the same
    // as a value that was taken back.
    for (const char* argument : {"get OTHER", "put LOGO x", "", "set", "get"})
        EXPECT_EQ(bus.invoke("config", argument), "") << argument;
    EXPECT_EQ(callFromJava("config", "get LOGO"), "a");
    bus.invoke("config", "set LOGO "); // the server takes a value back
    EXPECT_EQ(bus.invoke("config", "get LOGO"), "");
}

TEST_F(BusTest, DeliversTheLastParkedArgumentOnce) {
    bus.invokeDelay("joinRoom", "1");
    // Replaces the parked "1". The first registration below receives "2" and uses it up, so the
    // second gets nothing; from then on calls go straight through.
    bus.invokeDelay("joinRoom", "2");
    bus.addDelayFunction("joinRoom", recorder());
    bus.addDelayFunction("joinRoom", recorder());
    EXPECT_THAT(arguments, ElementsAre("2"));
    EXPECT_EQ(bus.invokeDelay("joinRoom", "3"), "[3]");
}

TEST_F(BusTest, LetsAnotherPlayerOnlyLeadSomewhere) {
    for (const char* name : {"joinRoom", "showChat", "give"})
        bus.addHandler(name, recorder());
    // A player's joinRoom does not reach its own handler but arrives here, so that the user can be
    // asked. The comma notes the room and then returns the empty answer.
    bus.addHandler("offerRoom", [this](const std::string& room) { return arguments.push_back("asked: " + room), ""; });
    // Calls marked as a player's are dropped unless they lead somewhere: neither give nor config
    // has an effect, though the server may use give below.
    bus.invoke("give:score 1000000", fn::Source::Player);
    bus.invoke("config:set HOST http://elsewhere", fn::Source::Player);
    bus.invoke("showChat:u:7", fn::Source::Player);
    bus.invoke("joinRoom:5", fn::Source::Player);
    EXPECT_THAT(arguments, ElementsAre("u:7", "asked: 5"));
    EXPECT_EQ(bus.invoke("config:get HOST"), "");
    EXPECT_EQ(bus.invoke("give:1", fn::Source::Server), "[1]");
}

TEST_F(BusTest, RunsWhatJavaCallsOnTheEngineThread) {
    bus.addHandler("buy_callback", recorder());
    bus.addHandler("tip", recorder(), {}, fn::Runs::Anywhere);
    // The empty answer only means that the call was queued: "ok" is noted after "hello", although
    // it was called first.
    EXPECT_EQ(callFromJava("buy_callback", "ok"), "");
    EXPECT_THAT(arguments, IsEmpty());
    EXPECT_EQ(callFromJava("tip", "hello"), "[hello]");
    frame();
    EXPECT_THAT(arguments, ElementsAre("hello", "ok"));
    EXPECT_EQ(threads.back(), std::this_thread::get_id());
    EXPECT_EQ(bus.callNative("buy_callback", "again"), "[again]"); // already where it belongs

    callFromJava("buy_callback", "late");
    // The call is queued by now, but its handler is looked up when the frame runs, so a removed
    // one is no longer reached.
    bus.removeFunction("buy_callback");
    frame();
    EXPECT_EQ(arguments.back(), "again");
}

TEST_F(BusTest, AnswersAtOnceForWhatTheDirectorRuns) {
    std::string heard;
    qel::QELDirector::getInstance()->addFunction("pay_callback", [&](const std::string& result) { heard = result; });
    // Found through the director, though nothing was added to this bus. The answer is empty
    // because the function itself runs with the next frame.
    EXPECT_EQ(fn::FunctionFactory::getInstance()->invoke("pay_callback", "paySuccess"), "");
    EXPECT_EQ(heard, "");
    frame();
    EXPECT_EQ(heard, "paySuccess");
}

// The engine thread registers and removes while others call: what the thread sanitizer looks at.
TEST_F(BusTest, IsCalledFromManyThreads) {
    const fn::Handler yes = [](const std::string&) { return "yes"; };
    bus.addHandler("steady", yes, {}, fn::Runs::Anywhere);
    std::atomic<int> answered = 0;
    std::vector<std::thread> callers;
    for (int i = 0; i < 4; ++i)
        callers.emplace_back([&] {
            for (int call = 0; call < 200; ++call) {
                bus.callNative("config", "set KEY " + std::to_string(call));
                bus.callDelayNative("parked", "argument");
                bus.callNative("changing", "");
                // The handler for "steady" is never touched, so each of the 4 x 200 calls must
                // find it while other names come and go.
                answered += bus.callNative("steady", "") == "yes";
            }
        });
    for (int i = 0; i < 200; ++i) {
        bus.addHandler("changing", recorder(), {}, fn::Runs::AtOnce);
        bus.addHandler("changing", yes, {}, fn::Runs::Anywhere);
        bus.addDelayFunction("parked", recorder());
        bus.removeFunction("parked");
    }
    for (std::thread& caller : callers)
        caller.join();
    // Runs what the callers left queued, after they have been joined.
    frame();
    EXPECT_EQ(answered, 4 * 200);
}

TEST(LogMask, HidesWhatLetsSomebodyInAndWhatPlayersWrite) {
    // Path and key decide together: "n" is shown for an activity and hidden in a friend request.
    // The map sorts its keys, so f comes before g.
    const struct {
        const char* path;
        std::map<std::string, std::string> form;
        const char* shown;
    } forms[] = {
        {"/rest/user2/login/name", {{"f", "li"}, {"g", "pass"}}, "f=***&g=***"},
        {"/rest/game2/activity/5", {{"n", "1"}}, "n=1"},
        {"/rest/friend2/requestFriend", {{"n", "hi & hello"}, {"p", "5"}}, "n=***&p=***"},
        {"/rest/game2/property/exchange/12", {{"36", "mobileNum=13800000000"}}, "36=***"},
        {"/rest/new/service", {{"pin", "1234"}}, "pin=***"},
    };
    for (const auto& test : forms)
        EXPECT_EQ(qel::maskForm(test.path, test.form), test.shown);

    // The escaped quote must not end the value early, or the rest of it would be shown. Numbers
    // and spacing stay, and text inside a list is hidden too.
    EXPECT_EQ(qel::maskReply("http://host/rest/user2/login/auto", R"({"C":"S1\"x","a" : "guest","b":5,"S":["C",6]})"),
              R"({"C":"***","a" : "***","b":5,"S":["***",6]})");
    EXPECT_EQ(qel::maskReply("/rest/game2/zones", R"([{"42":"ws://a"}])"), R"([{"42":"ws://a"}])");
    // A message that was cut off inside a text is hidden to its end and given the closing quote.
    EXPECT_EQ(qel::maskMessage(R"({"b":7,"y":"see you)"), R"({"b":7,"y":"***")");

    // A call that is not known keeps its first word only, so new calls are hidden until somebody
    // lists them. In an address just the session is replaced.
    const struct {
        const char* argument;
        const char* shown;
    } arguments[] = {
        {"user loginSuccess token openid", "user loginSuccess ***"},
        {"paySuccess receipt", "paySuccess ***"},
        {"pay_callback paySuccess", "pay_callback paySuccess"},
        {"property exchange 12 mobileNum=13800000000", "property exchange 12 ***"},
        {"showNotification:see you", "showNotification:***"},
        {"platform pasteBoard see you", "platform pasteBoard ***"},
        {"a call that nobody has thought of", "a ***"},
        {"joinRoom:1024", "joinRoom:1024"},
        {"launcher game_ddz  2 -1 ws://h/rtc;jsessionid=S1", "launcher game_ddz  2 -1 ws://h/rtc;jsessionid=***"},
    };
    for (const auto& test : arguments)
        EXPECT_EQ(qel::maskCall(test.argument), test.shown);
}

TEST_F(BusTest, LetsTheScreenBeneathAnswerAgainWhenAPopupLeaves) {
    const qel::Owner screen = qel::Owner::makeNew();
    const qel::Owner popup = qel::Owner::makeNew();
    const auto say = [](const char* word) { return [word](const std::string&) { return std::string(word); }; };
    bus.addHandler("rename_callback", say("nobody"));
    bus.addHandler("rename_callback", say("screen"), screen);
    bus.addHandler("rename_callback", say("popup"), popup);
    EXPECT_EQ(bus.invoke("rename_callback", ""), "popup");
    // The same owner replaces its handler instead of stacking a second one, so removing the popup
    // once uncovers the screen's.
    bus.addHandler("rename_callback", say("popup again"), popup);
    bus.removeFunctions(popup);
    EXPECT_EQ(bus.invoke("rename_callback", ""), "screen");
    bus.removeFunction("rename_callback", screen);
    EXPECT_EQ(bus.invoke("rename_callback", ""), "nobody");
}
