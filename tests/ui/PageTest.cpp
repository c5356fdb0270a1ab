/*
 * These tests cover the tabs that lead from page to page and the browser popup. The tab test
 * writes its own small pages and follows them by the name of the topmost node. The browser tests
 * check which addresses reach the web view, how its history moves, and what happens when a page
 * fails or lies on a foreign host. Those that need real pages run a local server and are skipped
 * where no page engine is installed.
 */
#include "PopupTest.h"

#include "engine/ui/WebView.h"
#include "hall/Rehearsal.h"
#include "ui/BrowserController.h"
#include "ui/TabController.h"

#include <fstream>

using namespace engine;

TEST_F(PopupTest, ATabLeadsToItsPage) {
    std::filesystem::create_directories(folder() / "layout");
    for (const char* page : {"activity", "propertymarket"})
        std::ofstream(folder() / "layout" / (std::string(page) + ".qel"))
            << "<Node name='" << page << "'><Node name='bg'/></Node>";
    // The test's folder joins the search path so that the two pages written above are found; the
    // layout of the tabs still comes from the resources.
    files().setSearchPaths({folder().string(), "main_resources"});

    Node* page = director()->addNode("layout/activity.qel");
    TabController::show(page->childByName("bg"), {"activity", "exchange"}, "activity");
    pass(0.3);
    look("tabs");
    // The current page is the first in the list, so its tab0 is hidden and its button disabled.
    // Tapping that button must leave the page as it is.
    EXPECT_FALSE(find("tab0")->isVisible());
    EXPECT_TRUE(find("tab1")->isVisible());
    EXPECT_FALSE(find<Widget>("btn1_0")->isEnabled());
    tap(find("btn1_0"));
    EXPECT_EQ(popup()->name(), "activity");
    tap(find("btn1_1"));
    EXPECT_EQ(popup()->name(), "propertymarket");
    // The lake and one page: the new page has taken the place of the old one instead of lying over
    // it.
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
    // Each pair holds the address asked for and the one the web view must end up with. The path
    // with dots begins with the test's folder but leads out of it, so comparing beginnings would
    // not be enough.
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
    if (!web::pages()) GTEST_SKIP() << "no engine for pages is installed";
    hall::Rehearsal server;
    ASSERT_TRUE(server.start());
    for (const char* path : {"/help", "/help/cards"})
        server.answer(path, [](const hall::Request& request) {
            return hall::Reply{200, "<h1>" + request.path + "</h1>", "text/html"};
        });
    // Named before the browser opens, because it puts a page from a foreign host to the player
    // first.
    WebView::setTrustedPlaces({server.url()});
    BrowserController::show(nullptr, server.url() + "/help");
    auto* page = find<WebView>("webView");
    auto* back = find<Widget>("retrunBtn");
    auto* forward = find<Widget>("forwardBtn");
    // Waits for the end of loading before it compares, since the address alone does not show that
    // the page has come.
    const auto isAt = [&](const std::string& path) {
        return frameUntil([&] { return !page->isLoading(); }) && page->address() == server.url() + path;
    };
    EXPECT_TRUE(isAt("/help"));
    EXPECT_FALSE(back->isEnabled());
    page->load(server.url() + "/help/cards"); // a link was followed
    EXPECT_TRUE(isAt("/help/cards"));
    pass(0.3);
    look("browser");
    tap(back);
    EXPECT_TRUE(isAt("/help"));
    EXPECT_FALSE(back->isEnabled());
    tap(forward);
    EXPECT_TRUE(isAt("/help/cards"));
}

TEST_F(PopupTest, AFirstPageThatDidNotComeIsLoadedAgain) {
    if (!web::pages()) GTEST_SKIP() << "no engine for pages is installed";
    hall::Rehearsal server;
    ASSERT_TRUE(server.start());
    server.answer("/help", [](const hall::Request&) { return hall::Reply{200, "<h1>help</h1>", "text/html"}; });
    server.misbehave("/help", hall::Fault::cut());
    WebView::setTrustedPlaces({server.url()});
    BrowserController::show(nullptr, server.url() + "/help");
    const auto* page = find<WebView>("webView");
    ASSERT_TRUE(frameUntil([&] { return !page->isLoading() && page->isSeen(); }));
    pass(0.5); // nobody taps what has just come
    look("browser-failed");
    // Counted before the tap, because right after it the page may not be loading yet. Only a
    // further request proves that the button did something.
    const std::size_t before = server.requests("/help").size();
    ASSERT_TRUE(find("reloadBtn")->isVisibleInTree());
    tap(find("reloadBtn"));
    EXPECT_TRUE(frameUntil([&] { return !page->isLoading() && server.requests("/help").size() > before; }));
    look("browser-again");
}

TEST_F(PopupTest, TheBrowserLeavesStrangersToTheSystem) {
    Node* browser = BrowserController::show(nullptr, "https://stranger.example/a");
    const Node* words = find("foreign");
    const auto* address = find<Label>("foreignLabel");
    Node* stay = find("stayBtn");
    ASSERT_TRUE(frameUntil([&] { return words->isVisible(); }));
    look("browser-foreign");
    EXPECT_EQ(address->text(), "https://stranger.example/a");
    pass(0.5);
    tap(stay);
    // Staying takes the question away but leaves the browser open, so the test removes it itself.
    EXPECT_FALSE(words->isVisible());
    browser->removeFromParent();
}
