/*
 * Opens popups from the real resources and checks that their texts exist, that the log reports
 * nothing as not found, and that the payment code shows either its picture or a failure. Commands
 * on the bus open each popup. The tests find it in the running scene by its name and remove it
 * before opening the next, since the lookup gives one node for that name.
 */
#include "AppTest.h"
#include "app/PaymentCodeController.h"
#include "ui/Texts.h"

namespace {

// The real screens and texts, as the build has put them together.
class ScreensTest : public AppTest {
protected:
    ScreensTest() {
        openCanvas();
        launch();
        signIn();
        useResources();
        director()->loadResource("real", "layout/resource.qel");
        engine::director().runningScene()->addChild(director()->load("layout/sheets.qel"));
        // Sends downloads to the test server, where the request for the payment code is counted
        // later.
        director()->downloadBaseUrl = server.url();
    }
    static engine::Node* popup() { return engine::director().runningScene()->childByName("popup"); }
    // With PICTURES set to a folder the tests leave there what they see.
    static void look(const std::string& name) {
        // Without the variable nothing is written, so a plain run leaves no pictures behind.
        if (const char* folder = std::getenv("PICTURES"))
            engine::canvas().readPixels().save(std::string(folder) + "/" + name + ".png");
    }
};

} // namespace

TEST_F(ScreensTest, HaveATextForEveryKey) {
    for (const char* key : Texts)
        EXPECT_NE(ui::text("real", key), "") << key;
    // The channel picker takes it as one word.
    EXPECT_EQ(director()->getResource("real", "share_treasurebox_result").find(' '), std::string::npos);
}

TEST_F(ScreensTest, OpenWhole) {
    for (const char* type : {"weixin", "alipay", "new"})
        session()->payments.push_back(session()->keep(Payment{type, "其他方式"}));
    std::string log;
    engine::setLogSink([&](const std::string& line) { log += line + "\n"; });
    for (const auto& [name, command] : {std::pair{"chargetype", "buy:1"},
                                        {"treasurebox", "show:treasurebox 恭喜获得金币好多好多"},
                                        {"debug", "show:debug"}}) {
        bus()->invoke(command);
        settle();
        pass(1);
        ASSERT_TRUE(popup()) << name;
        look(name);
        popup()->removeFromParent();
    }
    engine::setLogSink({});
    // The first letter is left off so that both "Can't find" and "can't find" are caught.
    EXPECT_EQ(log.find("an't find"), std::string::npos) << log;
}

TEST_F(ScreensTest, DrawThePaymentCodeOrSayThatTheyCannot) {
    const auto node = [](const char* name) {
        // Looks the popup up anew at each call, so the same lambda serves the second popup after
        // the first one is removed.
        return qel::findController<PaymentCodeController>(popup())->reader->find(name);
    };
    bus()->invoke("weixinqrcodepay", "weixin://pay?a=1&b=2");
    EXPECT_TRUE(frameUntil([&] { return node("code")->boundingBox().size() == engine::Size(300, 300); }));
    EXPECT_EQ(requests("/servlet/QRCodeServlet"), std::vector<std::string>{"GET content=weixin://pay?a=1&b=2"});
    EXPECT_FALSE(node("failure")->isVisible());
    look("charge_qrcode");
    popup()->removeFromParent();

    // From here the server answers with 500. The failure has to be showing, and the spinner gone,
    // once eleven seconds have passed.
    server.misbehave("/servlet/QRCodeServlet", hall::Fault::refuse(500));
    bus()->invoke("weixinqrcodepay", "weixin://pay?a=2");
    pass(11);
    EXPECT_TRUE(node("failure")->isVisible());
    EXPECT_FALSE(node("spinner")->isVisible());
    look("charge_qrcode_failure");
}
