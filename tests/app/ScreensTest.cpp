#include "AppTest.h"

namespace {

// The real screens and texts, as the build has put them together.
class ScreensTest : public AppTest {
protected:
    ScreensTest() {
        openCanvas();
        launch();
        signIn();
        const auto program = std::filesystem::read_symlink("/proc/self/exe");
        engine::files().setRoot((program.parent_path().parent_path() / "resources").string());
        director()->loadResource("real", "layout/resource.qel");
        engine::director().runningScene()->addChild(director()->load("layout/sheets.qel"));
    }
};

} // namespace

TEST_F(ScreensTest, HaveATextForEveryKey) {
    for (const char* key : Texts)
        EXPECT_NE(director()->getResource("real", key), "") << key;
    // The channel picker takes it as one word.
    EXPECT_EQ(director()->getResource("real", "share_treasurebox_result").find(' '), std::string::npos);
}

// With PICTURES set to a folder the test leaves there what it sees.
TEST_F(ScreensTest, OpenWhole) {
    for (const char* type : {"weixin", "alipay", "new"})
        session()->payments.push_back(session()->keep(Payment{type, "其他方式"}));
    server.answer("/servlet/QRCodeServlet", [](const hall::Request&) {
        return hall::Reply{200, engine::files().readText("ui/logo.png"), "image/png"};
    });
    director()->downloadBaseUrl = server.url();
    std::string log;
    engine::setLogSink([&](const std::string& line) { log += line + "\n"; });
    for (const auto& [name, command] : {std::pair{"chargetype", "buy:1"},
                                        {"charge_qrcode", "weixinqrcodepay:weixin://pay?a=1&b=2"},
                                        {"treasurebox", "show:treasurebox 恭喜获得金币好多好多"},
                                        {"debug", "show:debug"}}) {
        bus()->invoke(command);
        settle();
        pass(1);
        engine::Node* popup = engine::director().runningScene()->childByName("popup");
        ASSERT_TRUE(popup) << name;
        if (const char* folder = std::getenv("PICTURES"))
            engine::canvas().readPixels().save(std::string(folder) + "/" + name + ".png");
        popup->removeFromParent();
    }
    engine::setLogSink({});
    EXPECT_EQ(log.find("an't find"), std::string::npos) << log;
    EXPECT_EQ(requests("/servlet/QRCodeServlet"), std::vector<std::string>{"GET content=weixin://pay?a=1&b=2"});
}
