#include "engine/draw/Label.h"
#include "engine/scene/Notifications.h"
#include "engine/ui/Widget.h"
#include "support/HallTest.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class PurchaseTest : public HallTest {
protected:
    PurchaseTest() {
        for (const char* name : {"pay_callback", "iap", "weixin", "showMarket"})
            listen(name);
        addLayout("waiting_global", "<Node/>");
        runScene();
        signIn();
        engine::notifications().observe(
            "refreshData", [this](const std::any&) { heard.push_back("refreshData"); }, this);
    }
    ~PurchaseTest() override { engine::notifications().removeAll(this); }

    void offer(std::initializer_list<const char*> methods) {
        session()->payments.clear();
        for (const char* method : methods)
            session()->payments.push_back(session()->keep(Payment{method, std::string(method) + "'s name"}));
    }
    void addPicker(int board, int row) {
        addLayout("chargetype",
                  "<Node name='picker'><Node name='board' height='101' width='" + std::to_string(board) + "'/></Node>");
        addLayout("chargetype_item", "<Node width='" + std::to_string(row) +
                                         "' height='50'><Property key='weixin_text' value='WeChat'/>"
                                         "<Label name='label'/><Button name='btn' width='20' height='20'/></Node>");
    }
    static engine::Node* board() {
        engine::Node* picker = engine::director().runningScene()->childByName("picker");
        return picker ? picker->childByName("board") : nullptr;
    }
};

} // namespace

TEST_F(PurchaseTest, LetThePlayerChooseHowToPay) {
    const struct {
        int board, row;
        float first, second;
    } cases[] = {{600, 200, 200, 400}, {300, 200, 50, 250}, {300, 101, 99, 200}};
    offer({"weixin", "new"});
    for (const auto& test : cases) {
        addPicker(test.board, test.row);
        services.doBuy("5");
        ASSERT_EQ(board()->childCount(), 2u);
        EXPECT_EQ(board()->children()[0]->position(), engine::Vec2(test.first, 50));
        EXPECT_EQ(board()->children()[1]->position(), engine::Vec2(test.second, 50));
        EXPECT_EQ(engine::as<engine::Label>(board()->children()[0]->childByName("label"))->text(), "WeChat");
        EXPECT_EQ(engine::as<engine::Label>(board()->children()[1]->childByName("label"))->text(), "new's name");
        engine::as<engine::Widget>(board()->children()[1]->childByName("btn"))->click();
        EXPECT_FALSE(board());
    }
    settle();
    EXPECT_EQ(requests("/rest/game2/pay").back(), "POST 44=new 45=product 46=5");

    offer({"weixin"});
    services.doBuy("6");
    EXPECT_FALSE(board());
    settle();
    EXPECT_EQ(requests("/rest/game2/pay").back(), "POST 44=weixin 45=product 46=6");
}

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
        {hall::Fault::answer("{}"), {"refreshData", "iap paySuccess a+b&c%2B", "pay_callback paySuccess"}, {}},
        {hall::Fault::answer(R"({"N":1,"K":"showMarket"})"), {"showMarket", "pay_callback payFault"}, {}},
        {hall::Fault::refuse(500), {"pay_callback payFault"}, {"tip msg3"}},
        {hall::Fault::cut(), {"pay_callback payFault"}, {"tip msg3"}},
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
