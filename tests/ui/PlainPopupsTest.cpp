// Popups whose layouts say nothing but what they have.
#include "PopupTest.h"

#include "engine/ui/WebView.h"
#include "ui/BrowserController.h"
#include "ui/MessageController.h"

#include <fstream>

namespace {

class PlainPopupsTest : public PopupTest {
protected:
    // Writes a layout into the test's folder and makes it findable under its usual name. It has to
    // run before the popup is shown.
    void bring(const char* name, const char* layout) {
        std::filesystem::create_directories(folder() / "layout");
        std::ofstream(folder() / "layout" / name) << layout;
        engine::files().setSearchPaths({folder().string(), "main_resources"});
    }
};

} // namespace

TEST_F(PlainPopupsTest, ATextIsShownAsItIs) {
    bring("message.qel", R"(<Node><Component name="MessageController"/>
        <Label name="msg" width="200" height="40" fontSize="30"/></Node>)");
    // The label is only 200 wide and 40 high, yet its text must come back unchanged, with just the
    // two line breaks it was given.
    const std::string text = "活动今晚十点结束。\n请在结束前领完所有奖励，\n明天就没有了。";
    MessageController::show(nullptr, text);
    EXPECT_EQ(textOf("msg"), text);
}

// The controller has to keep the size and position from the layout, and leave the bar visible even
// when there is no address to open.
TEST_F(PlainPopupsTest, APageStaysWhereTheLayoutHasIt) {
    bring("browser.qel", R"(<Node><Component name="BrowserController"/>
        <Node name="bar"/>
        <WebView name="webView" width="900" height="500" positionX="20" positionY="90"/></Node>)");
    BrowserController::show(nullptr, "");
    const auto* page = find<engine::WebView>("webView");
    EXPECT_EQ(page->contentSize(), engine::Size(900, 500));
    EXPECT_EQ(page->position(), engine::Vec2(20, 90));
    EXPECT_TRUE(find("bar")->isVisible());
}
