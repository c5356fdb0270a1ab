#include "engine/ui/Widget.h"
#include "support/HallTest.h"
#include "ui/ConfirmController.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr const char* Path = "/rest/game2/activity/7";

class ActivitiesTest : public HallTest {
protected:
    ActivitiesTest() {
        for (const char* name : {"doActivity_callback", "weixin", "showMarket"})
            hear(name);
        for (const char* popup : {"confirm", "confirm_vip", "confirm_charge"})
            addLayout(popup, "<Node name='" + std::string(popup) +
                                 "'><Component name='ConfirmController'/><Button name='ok'/><Button name='cancel'/>"
                                 "<Node name='bg' width='10' height='10'/></Node>");
        runScene();
        signIn();
        claims("{}");
    }

    // The description of the activity, as the hall gives it, and what a claim is answered.
    void describe(const std::string& json) { description_ = json; }
    void claims(const std::string& json) {
        server.answer(Path, [this, json](const hall::Request& request) {
            return hall::Reply{200, request.method == "GET" ? description_ : json};
        });
    }

    void press(const std::string& button) {
        engine::Node* popup = engine::director().runningScene()->children().back();
        engine::as<engine::Widget>(popup->childByName(button))->click();
        settle();
    }

private:
    std::string description_ = "{}";
};

} // namespace

TEST_F(ActivitiesTest, AreClaimedWhenTheirPartIsDone) {
    describe(R"({"h":2,"K":"weixin","q":"share it"})");
    services.doActivity("7", "1");
    settle();
    EXPECT_THAT(heard, ElementsAre("weixin share it"));
    EXPECT_THAT(requests(Path), ElementsAre("GET 40=1"));

    services.onActivityCallback(true);
    services.onActivityCallback(true); // while the claim is under way
    settle();
    services.onActivityCallback(true); // too late
    EXPECT_THAT(requests(Path), ElementsAre("GET 40=1", "POST"));
    EXPECT_THAT(heard, ElementsAre("weixin share it", "doActivity_callback doActivitySuccess",
                                   "doActivity_callback doActivityFault"));
}

TEST_F(ActivitiesTest, OpenOnceAndWhereTheyWereAskedFor) {
    describe(R"({"h":0,"K":"weixin"})");
    services.doActivity("7", "1");
    services.doActivity("7", "1"); // the hall is slow
    settle();
    EXPECT_THAT(heard, ElementsAre("weixin"));
    server.misbehave(Path, hall::Fault::late(0.1));
    services.doActivity("7", "1");
    runScene(); // he goes to a table meanwhile
    settle();
    EXPECT_THAT(heard, ElementsAre("weixin"));
}

TEST_F(ActivitiesTest, EndWhenTheirPartFails) {
    services.executeActivity("7", "weixin", "", 2);
    services.onActivityCallback(false);
    services.onActivityCallback(true);
    settle();
    EXPECT_THAT(requests(Path), IsEmpty());
    EXPECT_THAT(heard,
                ElementsAre("weixin", "doActivity_callback doActivityFault", "doActivity_callback doActivityFault"));
}

TEST_F(ActivitiesTest, AreClaimedAtOnceOrNotAtAllByTheirMode) {
    describe(R"({"h":1})");
    services.doActivity("7", "0");
    settle();
    EXPECT_THAT(requests(Path), ElementsAre("GET 40=0", "POST"));

    heard.clear();
    describe(R"({"h":0})");
    services.doActivity("7", "0");
    settle();
    EXPECT_THAT(requests(Path), ElementsAre("GET 40=0", "POST", "GET 40=0"));
    EXPECT_THAT(heard, IsEmpty());
}

TEST_F(ActivitiesTest, AskThePlayerFirstWhenTheySaySo) {
    const struct {
        const char* description;
        const char* popup;
    } cases[] = {
        {R"({"h":0,"K":"weixin","i":"Share?"})", "confirm Share?"},
        {R"({"h":0,"K":"weixin","i":"Share?","13":"other"})", "confirm Share?"},
        {R"({"h":0,"K":"weixin","i":"Share?","13":"vip"})", "confirm_vip"},
        {R"({"h":0,"K":"weixin","i":"Share?","13":"charge"})", "confirm_charge"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.description);
        describe(test.description);
        for (const bool agrees : {false, true}) {
            heard.clear();
            services.doActivity("7", "0");
            settle();
            EXPECT_THAT(popups(), ElementsAre(test.popup));
            EXPECT_THAT(heard, IsEmpty());
            press(agrees ? "ok" : "cancel");
            EXPECT_EQ(heard, agrees ? std::vector<std::string>{"weixin"} : std::vector<std::string>{});
        }
    }
}

TEST_F(ActivitiesTest, TellHowTheClaimEnded) {
    const struct {
        const char* reply;
        std::vector<std::string> heard;
    } cases[] = {
        {R"({"N":0,"49":1,"25":0})", {"doActivity_callback doActivitySuccess"}}, // 1 is not true
        {R"({"N":0,"49":true,"K":"weixin:x"})", {"doActivity_callback doActivitySuccess reload", "weixin x"}},
        {R"({"N":1,"K":"weixin:x"})", {"doActivity_callback doActivityFault", "weixin x"}},
        {R"({"N":3,"K":"weixin:x"})", {"doActivity_callback doActivityFault", "weixin x"}},
    };
    for (const auto& test : cases) {
        heard.clear();
        claims(test.reply);
        services.executeActivity("7", {{"a", "b"}});
        settle();
        EXPECT_EQ(heard, test.heard) << test.reply;
    }
    EXPECT_EQ(requests(Path).back(), "POST a=b");
    pass(3.1); // the last one leads to the shop
    EXPECT_EQ(heard.back(), "showMarket");
}

TEST_F(ActivitiesTest, LeaveOneAnotherAlone) {
    services.executeActivity("7", {});
    services.executeActivity("8", "weixin", "", 2); // begins before the claim is answered
    settle();
    EXPECT_EQ(services.pendingActivityId, "8");
}
