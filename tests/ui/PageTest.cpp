#include "PopupTest.h"

#include "engine/ui/WebView.h"
#include "ui/BrowserController.h"
#include "ui/TabController.h"

#include <fstream>

using namespace engine;

TEST_F(PopupTest, ATabLeadsToItsPage) {
    std::filesystem::create_directories(folder() / "layout");
    for (const char* page : {"activity", "propertymarket"})
        std::ofstream(folder() / "layout" / (std::string(page) + ".qel"))
            << "<Node name='" << page << "'><Node name='bg'/></Node>";
    files().setSearchPaths({folder().string(), "main_resources"});

    Node* page = director()->addNode("layout/activity.qel");
    TabController::show(page->childByName("bg"), {"activity", "exchange"}, "activity");
    pass(0.3);
    look("tabs");
    EXPECT_FALSE(find("tab0")->isVisible());
    EXPECT_TRUE(find("tab1")->isVisible());
    EXPECT_FALSE(find<Widget>("btn1_0")->isEnabled());
    tap(find("btn1_0"));
    EXPECT_EQ(popup()->name(), "activity");
    tap(find("btn1_1"));
    EXPECT_EQ(popup()->name(), "propertymarket");
    EXPECT_EQ(scene->childCount(), 2);

    TabController::show(popup()->childByName("bg"), {"exchange"}, "exchange");
    pass(0.3);
    tap(find("close"));
    EXPECT_EQ(scene->childCount(), 1);
}

// Messages of servers and of other players reach the browser.
TEST_F(PopupTest, TheBrowserOpensWebPagesAndItsOwnFilesOnly) {
    std::ofstream(folder() / "help.html") << "help";
    const std::string help = (folder() / "help.html").string();
    const std::pair<std::string, std::string> cases[] = {
        {"https://hall.example/help", "https://hall.example/help"},
        {"www.hall.example", "www.hall.example"},
        {help, help},
        {"/etc/passwd", ""},
        {folder().string() + "/../../etc/passwd", ""},
        {"file:///etc/passwd", ""},
        {"javascript:alert(1)", ""},
        {"", ""},
    };
    for (const auto& [address, opened] : cases) {
        Node* browser = BrowserController::show(nullptr, address);
        EXPECT_EQ(find<WebView>("webView")->address(), opened) << address;
        browser->removeFromParent();
    }
}

TEST_F(PopupTest, TheBrowserGoesBackAndForward) {
    BrowserController::show(nullptr, "https://hall.example/help");
    auto* page = find<WebView>("webView");
    auto* back = find<Widget>("retrunBtn");
    auto* forward = find<Widget>("forwardBtn");
    frames(3);
    EXPECT_FALSE(back->isEnabled());
    page->load("https://hall.example/help/cards"); // a link was followed
    pass(0.3);
    look("browser");
    EXPECT_TRUE(back->isEnabled());
    tap(back);
    frames(3);
    EXPECT_EQ(page->address(), "https://hall.example/help");
    EXPECT_FALSE(back->isEnabled());
    EXPECT_TRUE(forward->isEnabled());
    tap(forward);
    EXPECT_EQ(page->address(), "https://hall.example/help/cards");
}
