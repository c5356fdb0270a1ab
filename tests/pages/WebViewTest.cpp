// Real pages of a real server, touched and typed into.
#include "engine/ui/WebView.h"
#include "hall/Rehearsal.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;

namespace {

class WebViewTest : public EngineTest {
protected:
    void SetUp() override {
        if (!web::pages()) GTEST_SKIP() << "no engine for pages is installed";
        openCanvas({800, 600});
        screen().setFrameSize({800, 600});
        screen().setDesignResolution({800, 600}, ResolutionPolicy::ShowAll);
        ASSERT_TRUE(server.start());
        WebView::setTrustedPlaces({server.url()});
        view->setContentSize({800, 600});
        view->setAnchorPoint({0, 0});
        view->setOnFinished([this](WebView*, const std::string& address) { finished.push_back(address); });
        view->setOnForeign([this](WebView*, const std::string& address) { foreign.push_back(address); });
        Scene* scene = Scene::create();
        scene->addChild(view);
        director().runScene(scene);
        frame();
    }

    void serve(const std::string& path, const std::string& html, int status = 200) {
        server.answer(path, [html, status](const hall::Request&) {
            return hall::Reply{status,
                               "<!doctype html><meta charset=utf-8><style>body{margin:0}a,input{position:absolute;"
                               "left:100px;top:100px;width:400px;height:100px;background:#f00}</style>" +
                                   html,
                               "text/html"};
        });
    }
    bool load(const std::string& path) {
        const std::size_t before = finished.size();
        view->load(path.starts_with("http") ? path : server.url() + path);
        return frameUntil([&] { return finished.size() > before; });
    }
    bool isRedAt(int x, int y) {
        frame();
        const Image picture = canvas().readPixels();
        const std::uint8_t* pixel = picture.at(x, y);
        return pixel[0] > 200 && pixel[1] < 60;
    }
    void tap(Vec2 place) {
        input().touchBegan(0, place);
        frame();
        input().touchEnded(0, place);
        frame();
    }

    hall::Rehearsal server;
    Ref<WebView> view = WebView::create();
    std::vector<std::string> finished;
    std::vector<std::string> foreign;
};

} // namespace

TEST_F(WebViewTest, FollowsALinkAndComesBack) {
    serve("/one", "<a href=/two>灯下</a>");
    serve("/two", "two");
    ASSERT_TRUE(load("/one"));
    EXPECT_TRUE(frameUntil([&] { return isRedAt(450, 150); })) << "the page is seen";
    EXPECT_FALSE(view->canGoBack());
    tap({450, 450});
    ASSERT_TRUE(frameUntil([&] { return finished.size() == 2; }));
    EXPECT_THAT(finished, ElementsAre(EndsWith("/one"), EndsWith("/two")));
    view->goBack();
    ASSERT_TRUE(frameUntil([&] { return finished.size() == 3; }));
    EXPECT_TRUE(view->canGoForward());
    view->load(server.url() + "/one#part");
    ASSERT_TRUE(frameUntil([&] { return finished.size() == 4; })) << "a step within the page ends too";
}

TEST_F(WebViewTest, TakesWhatIsTyped) {
    serve("/form", "<form action=/sent><input name=q></form>");
    serve("/sent", "thanks");
    ASSERT_TRUE(load("/form"));
    ASSERT_TRUE(frameUntil([&] { return isRedAt(450, 150); }));
    tap({450, 450});
    ASSERT_TRUE(frameUntil([] { return input().textTarget() != nullptr; }));
    input().textEntered("牌友x");
    input().keyPressed(KeyCode::Backspace);
    input().keyReleased(KeyCode::Backspace);
    input().keyPressed(KeyCode::Enter);
    input().keyReleased(KeyCode::Enter);
    ASSERT_TRUE(frameUntil([&] { return !server.requests("/sent").empty(); }));
    EXPECT_EQ(server.requests("/sent")[0].text("q"), "牌友");
}

TEST_F(WebViewTest, LeavesStrangersToTheSystemsBrowser) {
    server.answer("/away", [](const hall::Request&) {
        return hall::Reply{200, "<meta http-equiv=refresh content='0;url=http://stranger.example/x'>", "text/html"};
    });
    ASSERT_TRUE(load("/away"));
    ASSERT_TRUE(frameUntil([&] { return !foreign.empty(); }));
    ASSERT_TRUE(load("http://stranger.example/"));
    ASSERT_TRUE(load(server.url() + "9/")); // another port
    EXPECT_EQ(foreign.size(), 3u);
    EXPECT_EQ(foreign[0], "http://stranger.example/x");
}

TEST_F(WebViewTest, EndsEachLoadOnce) {
    serve("/missing", "<a>gone</a>", 404);
    ASSERT_TRUE(load("/missing"));
    server.misbehave("/cut", hall::Fault::cut());
    ASSERT_TRUE(load("/cut"));
    frames(20);
    EXPECT_EQ(finished.size(), 2u);
}

TEST_F(WebViewTest, CanBeClosedAtAnyMoment) {
    serve("/one", "<a>x</a>");
    for (int frames = 0; frames < 12; ++frames) {
        Ref<WebView> other = WebView::create();
        other->setContentSize({300, 200});
        director().runningScene()->addChild(other);
        other->load(server.url() + "/one");
        for (int i = 0; i < frames * 3; ++i)
            frame();
        other->removeFromParent();
    }
    ASSERT_TRUE(load("/one"));
}

TEST_F(WebViewTest, LetsOneChooseFromAList) {
    serve("/form", "<form action=/sent><select name=city style='position:absolute;left:100px;top:100px;width:400px;"
                   "height:100px;background:#f00;appearance:none'><option>one<option>two<option>three</select></form>"
                   "<script>document.querySelector('select').onchange=e=>e.target.form.submit()</script>");
    serve("/sent", "thanks");
    ASSERT_TRUE(load("/form"));
    ASSERT_TRUE(frameUntil([&] { return isRedAt(450, 150); }));
    tap({450, 450});
    ASSERT_TRUE(frameUntil([&] { return view->choices() != nullptr; }));
    frame();
    tap(view->choices()->item(1)->toWorldSpace({10, 10}));
    ASSERT_TRUE(frameUntil([&] { return !server.requests("/sent").empty(); }));
    EXPECT_EQ(server.requests("/sent")[0].text("city"), "two");
    EXPECT_FALSE(view->choices());
}

TEST_F(WebViewTest, IsTouchedWhereItIsSeenWhenTheWindowHasChanged) {
    serve("/one", "<a href=/two>x</a>");
    serve("/two", "two");
    ASSERT_TRUE(load("/one"));
    screen().setFrameSize({400, 300});
    screen().setDesignResolution({800, 600}, ResolutionPolicy::ShowAll);
    EXPECT_TRUE(frameUntil([&] { return isRedAt(225, 75); }));
    tap({450, 450});
    EXPECT_TRUE(frameUntil([&] { return finished.size() == 2; }));
}

TEST_F(WebViewTest, EndsWhatIsNoPageWithWords) {
    server.answer("/file", [](const hall::Request&) { return hall::Reply{200, "PK", "application/zip"}; });
    server.answer("/door", [](const hall::Request&) { return hall::Reply{401, "no", "text/plain"}; });
    view->setFailureText("nothing came");
    EXPECT_TRUE(load("/file"));
    EXPECT_TRUE(frameUntil([&] { return view->isSeen(); }));
    EXPECT_TRUE(load("/door"));

    // A door without a word, also from a page that stands.
    server.answer("/blank", [](const hall::Request&) { return hall::Reply{404, "", "text/html"}; });
    serve("/one", "<a href=/blank>x</a>");
    ASSERT_TRUE(load("/one"));
    ASSERT_TRUE(frameUntil([&] { return isRedAt(450, 150); }));
    const std::size_t before = finished.size();
    tap({450, 450});
    ASSERT_TRUE(frameUntil([&] { return finished.size() > before; }));
    const auto hasWords = [&] {
        frame();
        const Image picture = canvas().readPixels();
        for (int x = 0; x < 800; ++x)
            if (picture.at(x, 194)[0] < 200) return true; // brown on pale paper
        return false;
    };
    EXPECT_TRUE(frameUntil(hasWords));
    frames(20);
    EXPECT_EQ(finished.size(), before + 1);
}

TEST(Places, AreTheSameHoweverTheyAreWritten) {
    const std::vector<std::string> places{"http://Hall.example:80", "file:///res", "https://a.example/game/"};
    const std::pair<const char*, bool> cases[] = {
        {"http://hall.example/x", true},
        {"HTTP://hall.example:80", true},
        {"http://hall.example:8080/", false},
        {"http://hall.example@else.example/", false},
        {"http://hall.example.else.example", false},
        {"https://hall.example/", false},
        {"file:///res/a.html", true},
        {"file:///res/..%2fsecret.html", false},
        {"file:///resort/a.html", false},
        {"https://a.example/game/one", true},
        {"https://a.example/gamer", false},
        {"about:blank", false},
        {"http:\\\\hall.example", false},
        {"file:///res/%2e%2e/secret", false},
    };
    for (const auto& [address, isBelow] : cases)
        EXPECT_EQ(web::isBelow(places, address), isBelow) << address;
}
