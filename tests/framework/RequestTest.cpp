#include "Screens.h"
#include "Service.h"

#include "engine/core/Log.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

class Requests : public Screens {
protected:
    Requests() { director()->httpBaseUrl = service.address(); }

    // Keeps the last reply.
    HttpJsonCallback keep() {
        return [this](int status, rapidjson::Document& doc) {
            code = status;
            kind = doc.GetType();
            ++replies;
        };
    }
    bool waitForReplies(int count) {
        return frameUntil([&] { return replies >= count; });
    }

    Service service;
    int code = 0;
    rapidjson::Type kind = rapidjson::kNullType;
    int replies = 0;
};

} // namespace

TEST_F(Requests, SendTheirParametersAsTheyAre) {
    service.answer("/rest/zones", 200, "{}");
    const qel::QELDirector::Params params{{"b", "2"}, {"a", "1&x= y"}};
    director()->httpGetJson("/rest/zones", keep());
    director()->httpGetJson(service.address() + "/rest/zones", {{"b", "2"}, {"a", "1"}}, keep());
    director()->httpPostGetJson("/rest/zones", params, keep());
    director()->httpPutGetJson("/rest/zones", params, keep());
    director()->httpDeleteGetJson("/rest/zones", {}, keep());
    ASSERT_TRUE(waitForReplies(5));
    EXPECT_THAT(service.requests(), testing::UnorderedElementsAre(
                                        "GET /rest/zones ", "GET /rest/zones?a=1&b=2 ", "POST /rest/zones a=1&x= y&b=2",
                                        "PUT /rest/zones a=1&x= y&b=2", "DELETE /rest/zones "));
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
             Case{200, "[]", 200, rapidjson::kArrayType},
             Case{200, "{\"a\":1}", 200, rapidjson::kObjectType},
             Case{200, "\"text\"", 601, rapidjson::kStringType},
             Case{200, "", 600, rapidjson::kNullType},
             Case{200, "<html>", 600, rapidjson::kNullType},
             Case{500, "{}", 500, rapidjson::kNullType},
             Case{403, "{}", 403, rapidjson::kNullType},
         }) {
        service.answer("/rest/x", test.status, test.body);
        director()->httpGetJson("/rest/x", keep());
        ASSERT_TRUE(waitForReplies(replies + 1));
        EXPECT_EQ(code, test.code) << test.body;
        EXPECT_EQ(kind, test.kind) << test.body;
    }
    EXPECT_EQ(seen, 403);

    service.answer("/rest/x", 0, "");
    director()->httpGetJson("/rest/x", keep());
    ASSERT_TRUE(waitForReplies(replies + 1));
    EXPECT_EQ(code, -1);
    code = 0;
    director()->httpBaseUrl = "http://127.0.0.1:1"; // nobody listens there
    director()->httpPostGetJson("/rest/x", keep());
    ASSERT_TRUE(waitForReplies(replies + 1));
    EXPECT_EQ(code, -1);
}

TEST_F(Requests, OfAScreenThatHasLeftReachNobody) {
    runScene();
    service.answer("/rest/x", 200, "{}");
    int seen = 0;
    director()->httpStatusHandlers[200] = [&](int) { ++seen; };
    engine::Node* screen = engine::Node::create();
    engine::director().runningScene()->addChild(screen);
    int owned = 0;
    director()->httpGetJson(
        "/rest/x", [&](int, rapidjson::Document&) { ++owned; }, screen);
    EXPECT_TRUE(director()->isValidTarget(screen));
    screen->removeFromParent();
    director()->httpGetJson("/rest/x", keep()); // replies come in the order of the requests
    ASSERT_TRUE(waitForReplies(1));
    EXPECT_EQ(owned, 0);
    EXPECT_EQ(seen, 1);
}

TEST_F(Requests, AreAnsweredFromMemoryWhenAsked) {
    service.answer("/rest/x", 200, "{}");
    director()->httpGetJson("/rest/x", keep(), {}, true);
    ASSERT_TRUE(waitForReplies(1));
    director()->httpGetJson("/rest/x", keep(), {}, true);
    EXPECT_EQ(replies, 2); // before the call returned
    EXPECT_EQ(service.requests().size(), 1);
    director()->httpGetJson("/rest/x", keep());
    ASSERT_TRUE(waitForReplies(3));
    director()->httpGetJson("/rest/x", keep(), {}, true);
    ASSERT_TRUE(waitForReplies(4));
    EXPECT_EQ(service.requests().size(), 3);
}

TEST_F(Requests, LeaveNoSecretInTheLog) {
    std::string log;
    engine::setLogSink([&](const std::string& line) { log += line + '\n'; });
    service.answer("/rest/user2/login/name", 200, R"({"D":0,"C":"S3ssion","a":"gu3st","b":7})");
    director()->httpPostGetJson("/rest/user2/login/name", {{"f", "li"}, {"g", "p4ss"}}, keep());
    ASSERT_TRUE(waitForReplies(1));
    engine::setLogSink({});
    EXPECT_THAT(log, HasSubstr("form:f=***&g=***"));
    EXPECT_THAT(log, HasSubstr(R"("b":7)"));
    for (const char* secret : {"p4ss", "S3ssion", "gu3st"})
        EXPECT_THAT(log, Not(HasSubstr(secret)));
}
