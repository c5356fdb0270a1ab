#include "support/HallTest.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class PurchaseTest : public HallTest {
protected:
    PurchaseTest() {
        for (const char* name : {"pay_callback", "iap", "weixin", "showMarket"})
            hear(name);
        addLayout("waiting_global", "<Node/>");
        runScene();
        signIn();
        session()->hallKnowsWishes = false; // so that each purchase ends
    }
};

} // namespace

TEST_F(PurchaseTest, WaitsForThePaymentModuleAlone) {
    const struct {
        hall::Fault reply;
        std::vector<std::string> heard;
        std::vector<std::string> popups;
    } cases[] = {
        {hall::Fault::answer(R"({"K":"weixin","q":"order 9"})"), {"weixin order 9"}, {"node_waiting_global"}},
        {hall::Fault::answer(R"({"N":1,"K":"showMarket"})"), {"showMarket"}, {}},
        {hall::Fault::refuse(500), {"pay_callback payFault"}, {"tip msg3"}},
    };
    for (const auto& test : cases) {
        heard.clear();
        engine::director().runningScene()->removeAllChildren();
        server.misbehave("/rest/game2/pay", test.reply);
        services.doBuy("5", "weixin");
        EXPECT_THAT(popups(), ElementsAre("node_waiting_global"));
        settle();
        EXPECT_EQ(heard, test.heard);
        EXPECT_EQ(popups(), test.popups);
    }
}

TEST_F(PurchaseTest, CountsOnlyWhenTheServerConfirmsIt) {
    const struct {
        hall::Fault reply;
        std::vector<std::string> heard;
        std::vector<std::string> popups;
    } cases[] = {
        {hall::Fault::answer("{}"), {"iap paySuccess a+b&c%2B", "pay_callback paySuccess"}, {}},
        {hall::Fault::answer(R"({"N":1,"K":"showMarket"})"), {"showMarket", "pay_callback payFault"}, {}},
        {hall::Fault::refuse(500), {"pay_callback payFault"}, {"tip wish_waits"}},
        {hall::Fault::cut(), {"pay_callback payFault"}, {"tip wish_waits"}},
    };
    for (const auto& test : cases) {
        heard.clear();
        engine::director().runningScene()->removeAllChildren();
        server.misbehave("/rest/game2/pay_result", test.reply);
        services.onPaySuccess("a+b&c%2B", "d=");
        settle();
        EXPECT_EQ(heard, test.heard);
        EXPECT_EQ(popups(), test.popups);
    }
    // The receipt arrives as the store gave it, whether it was encoded for a form already or not.
    EXPECT_EQ(requests("/rest/game2/pay_result").back(), "POST 43=a+b&c+ 47=d=");
}

TEST_F(PurchaseTest, IsToldAgainWhenTheHallFails) {
    session()->hallKnowsWishes = true;
    answer("/rest/game2/pay_result", "{}");
    server.misbehave("/rest/game2/pay_result", hall::Fault::refuse(500));
    services.onPaySuccess("receipt", "signature");
    settle();
    EXPECT_THAT(heard, IsEmpty());
    pass(1.1);
    settle();
    EXPECT_THAT(heard, ElementsAre("iap paySuccess receipt", "pay_callback paySuccess"));
}

// The store of a phone may forget it, and the program may end before the hall can be reached.
TEST_F(PurchaseTest, IsToldAtEverySignInUntilTheHallHasHeardOfIt) {
    addLayout("main", "<Scene/>");
    const auto enter = [this] {
        services.onLoginSuccess();
        settle();
        pass(2);
        settle();
    };
    server.misbehave("/rest/game2/pay_result", hall::Fault::refuse(500), 2);
    services.onPaySuccess("receipt", "signature");
    settle();
    for (int i = 0; i < 3; ++i)
        enter();
    EXPECT_THAT(requests("/rest/game2/pay_result"), testing::SizeIs(3));
}
