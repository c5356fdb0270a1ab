/*
 * Sends the director's HTTP calls to a Rehearsal server and checks what goes out, which code and
 * document come back, and who still hears of a reply once its screen has gone. A test sets an
 * answer for a path, sends with keep() as the callback and runs frames until the count of replies
 * has grown. As keep() holds only the last reply, code and kind are looked at before the next
 * request is sent.
 */
#include "Screens.h"

#include "engine/core/Log.h"
#include "hall/Rehearsal.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

class Requests : public Screens {
protected:
    Requests() {
        EXPECT_TRUE(hall.start());
        director()->httpBaseUrl = hall.url();
    }
    // Handlers of the tests capture local variables by reference, so none may stay in the director
    // after the test body has ended.
    ~Requests() override { director()->httpStatusHandlers.clear(); }

    void answer(const std::string& path, int status, const std::string& body) {
        // Status and body are copied into the handler, because it runs only when a request comes
        // in.
        hall.answer(path, [=](const hall::Request&) { return hall::Reply{status, body}; });
    }

    // Keeps the last reply.
    HttpJsonCallback keep() {
        return [this](int status, rapidjson::Document& doc) {
            code = status;
            kind = doc.GetType();
            ++replies;
        };
    }
    // The count is the total since the start of the test, so a caller passes replies + 1 or keeps
    // a running number.
    bool waitForReplies(int count) {
        return frameUntil([&] { return replies >= count; });
    }

    hall::Rehearsal hall;
    int code = 0;
    rapidjson::Type kind = rapidjson::kNullType;
    int replies = 0;
};

// Closes its popup in the callback that the test names, and is called no more from then on.
class ClosingController : public qel::QELController {
public:
    ClosingController() { ++alive; }
    ~ClosingController() override { --alive; }

    void onEnter() override {
        QELController::onEnter();
        // Makes a callback that accepts whatever arguments it is given and reports only its own
        // name. It holds a bare pointer to the controller, so each registration below also passes
        // this as the owner with which the callback has to end.
        const auto hears = [this](const char* what) { return [this, what](auto&&...) { hear(what); }; };
        auto* director = qel::QELDirector::getInstance();
        director->httpGetJson("/rest/x", hears("reply"), this);
        director->downloadFile("/rest/x?" + closesIn, hears("file"), this);
        director->schedule(hears("timer"), 0, 0, 0.05f, this);
        director->addFunction("bell", hears("call"), this);
        reader->addClickDelayEventListener("button", 1, [this] { hear("click"); });
        // Comes last, so that a popup closing on "enter" already has all its callbacks registered
        // and none of them may fire afterwards.
        hear("enter");
    }
    void onCommand(const std::string& command) override { hear(command); }

    static inline std::string closesIn;
    static inline int alive = 0;

    QEL_COMPONENT(ClosingController)

    void hear(const std::string& what) {
        EXPECT_FALSE(isClosed_) << what << " after " << closesIn;
        // The flag is set before the removal, since that may destroy this controller; no member is
        // touched after it.
        isClosed_ = what == closesIn;
        if (isClosed_) owner()->removeFromParent();
    }
    bool isClosed_ = false;
};

} // namespace

TEST_F(Requests, SendTheirParametersAsTheyAre) {
    answer("/rest/zones", 200, "{}");
    const qel::QELDirector::Params params{{"b", "2"}, {"a", "1&x= y"}};
    director()->httpGetJson("/rest/zones", keep());
    director()->httpGetJson(hall.url() + "/rest/zones", {{"b", "2"}, {"a", "1"}}, keep());
    director()->httpPostGetJson("/rest/zones", params, keep());
    director()->httpPutGetJson("/rest/zones", params, keep());
    director()->httpDeleteGetJson("/rest/zones", {}, keep());
    ASSERT_TRUE(waitForReplies(5));
    std::vector<std::string> sent;
    for (const hall::Request& request : hall.requests())
        sent.push_back(request.method + ' ' + request.text("a") + request.text("b") + ' ' + request.body);
    // The value "1&x= y" goes out unescaped, so the server splits it and reads a as 1, which
    // together with b gives 12. The body has a before b although b was given first. The requests
    // may arrive in any order.
    EXPECT_THAT(sent, testing::UnorderedElementsAre("GET  ", "GET 12 ", "POST 12 a=1&x= y&b=2", "PUT 12 a=1&x= y&b=2",
                                                    "DELETE  "));
}

TEST_F(Requests, TellWhatTheReplyIs) {
    struct Case {
        int status;
        const char* body;
        int code;
        rapidjson::Type kind;
    };
    int seen = 0;
    director()->httpStatusHandlers[403] = [&](int status) { seen = status; };
    for (const Case& test : {
             // Only with status 200 does the body decide. An array or object keeps the 200,
             // another JSON value turns it into 601 but is still handed over, and a body that does
             // not parse gives 600 and null. With any other status here the document is null,
             // though "{}" would parse.
             Case{200, "[]", 200, rapidjson::kArrayType},
             Case{200, "{\"a\":1}", 200, rapidjson::kObjectType},
             Case{200, "\"text\"", 601, rapidjson::kStringType},
             Case{200, "", 600, rapidjson::kNullType},
             Case{200, "<html>", 600, rapidjson::kNullType},
             Case{500, "{}", 500, rapidjson::kNullType},
             Case{403, "{}", 403, rapidjson::kNullType},
         }) {
        answer("/rest/x", test.status, test.body);
        director()->httpGetJson("/rest/x", keep());
        ASSERT_TRUE(waitForReplies(replies + 1));
        EXPECT_EQ(code, test.code) << test.body;
        EXPECT_EQ(kind, test.kind) << test.body;
    }
    // The handler for a status is called in addition to the callback of the request, which has
    // just counted its own reply.
    EXPECT_EQ(seen, 403);

    // A connection that breaks, or never comes about, still reaches the callback, with -1 in place
    // of a status.
    hall.misbehave("/rest/x", hall::Fault::cut());
    director()->httpGetJson("/rest/x", keep());
    ASSERT_TRUE(waitForReplies(replies + 1));
    EXPECT_EQ(code, -1);
    // Clears the -1 of the cut connection, so that the next check cannot pass on the old value.
    code = 0;
    director()->httpBaseUrl = "http://127.0.0.1:1"; // nobody listens there
    director()->httpPostGetJson("/rest/x", keep());
    ASSERT_TRUE(waitForReplies(replies + 1));
    EXPECT_EQ(code, -1);
}

TEST_F(Requests, OfAScreenThatHasLeftReachNobody) {
    runScene();
    answer("/rest/x", 200, "{}");
    int seen = 0;
    director()->httpStatusHandlers[200] = [&](int) { ++seen; };
    engine::Node* screen = engine::Node::create();
    engine::director().runningScene()->addChild(screen);
    int owned = 0;
    director()->httpGetJson(
        "/rest/x", [&](int, rapidjson::Document&) { ++owned; }, screen);
    EXPECT_TRUE(director()->isValidTarget(screen));
    screen->removeFromParent();
    director()->httpGetJson("/rest/x", keep());
    // Waits for the network and not for a count of replies, because the request of the removed
    // screen adds nothing that could be counted.
    ASSERT_TRUE(frameUntil([] { return !engine::http().isWaiting(); }));
    EXPECT_EQ(replies, 1);
    EXPECT_EQ(owned, 0);
    // A 2 here would mean that the status handler still ran for the screen that had left.
    EXPECT_EQ(seen, 1);
}

TEST_F(Requests, AndAllElseMayCloseTheirScreen) {
    runScene();
    answer("/rest/x", 200, "{}");
    director()->downloadBaseUrl = hall.url();
    const std::string popup = layout(R"(<Node><Component name="ClosingController"/><Button name="button"/>
        <EventHandler event="onEnter" action="command" params="command"/></Node>)");
    for (const char* callback : {"enter", "command", "click", "call", "timer", "reply", "file"}) {
        // Has to be set before addNode(), as onEnter() already compares with it.
        ClosingController::closesIn = callback;
        const engine::Node* root = director()->addNode(popup);
        // A popup that closed while it was entering is no longer running, and its button is left
        // alone.
        if (root->isRunning()) engine::as<engine::Widget>(root->childByName("button"))->click();
        // This also rings when the popup has closed already, and then nobody may answer.
        fn::FunctionFactory::getInstance()->invoke("bell", "");
        EXPECT_TRUE(frameUntil([] { return ClosingController::alive == 0; })) << callback;
    }
}

TEST_F(Requests, AreAnsweredFromMemoryWhenAsked) {
    answer("/rest/x", 200, "{}");
    director()->httpGetJson("/rest/x", keep(), {}, true);
    ASSERT_TRUE(waitForReplies(1));
    director()->httpGetJson("/rest/x", keep(), {}, true);
    EXPECT_EQ(replies, 2); // before the call returned
    EXPECT_EQ(hall.requests().size(), 1);
    director()->httpGetJson("/rest/x", keep());
    ASSERT_TRUE(waitForReplies(3));
    director()->httpGetJson("/rest/x", keep(), {}, true);
    ASSERT_TRUE(waitForReplies(4));
    // Four replies took three requests, so only the second came from memory. After a plain
    // request, one that allows memory goes to the server again.
    EXPECT_EQ(hall.requests().size(), 3);
}

// A network that wants to be signed in to first answers everything with a page of its own.
TEST_F(Requests, ForgetAnAnswerThatCannotBeRead) {
    int expected = 0;
    // One page is no JSON, one is JSON but neither object nor array, and one is 200 brackets deep
    // and never closed.
    for (const std::string& page : {std::string("<html>"), std::string("\"text\""), std::string(200, '[')}) {
        answer("/rest/x", 200, page);
        director()->httpGetJson("/rest/x", {{"a", "1"}}, keep(), {}, true);
        ASSERT_TRUE(waitForReplies(++expected));
        EXPECT_NE(code, 200);
    }
    answer("/rest/x", 200, "{}");
    // Address and parameters are the same as before, so a page that had been kept would come back
    // here instead of the 200.
    director()->httpGetJson("/rest/x", {{"a", "1"}}, keep(), {}, true);
    ASSERT_TRUE(waitForReplies(++expected));
    EXPECT_EQ(code, 200);
}

TEST_F(Requests, LeaveNoSecretInTheLog) {
    std::string log;
    engine::setLogSink([&](const std::string& line) { log += line + '\n'; });
    answer("/rest/user2/login/name", 200, R"({"D":0,"C":"S3ssion","a":"gu3st","b":7})");
    director()->httpPostGetJson("/rest/user2/login/name", {{"f", "li"}, {"g", "p4ss"}}, keep());
    ASSERT_TRUE(waitForReplies(1));
    engine::setLogSink({});
    EXPECT_THAT(log, HasSubstr("form:f=***&g=***"));
    // A number in the reply stays readable while the texts beside it must not appear; in the form,
    // values are masked under harmless keys too.
    EXPECT_THAT(log, HasSubstr(R"("b":7)"));
    for (const char* secret : {"p4ss", "S3ssion", "gu3st"})
        EXPECT_THAT(log, Not(HasSubstr(secret)));
}
