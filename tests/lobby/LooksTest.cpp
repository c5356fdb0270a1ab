/*
 * Opens the lobby and its panels in windows of three shapes, with data from ordinary to malformed,
 * and checks that whatever a finger can use lies inside the window and apart from the rest. The
 * widgets are collected from the tree of nodes, their areas are brought into world coordinates,
 * and each is compared with the window and with the others. Each state is also handed to look
 * under a name of its own. A test has to wait for answers and movements first, since the areas are
 * measured as they stand at that moment.
 */
#include "lobby/LobbyTest.h"

#include "engine/ui/ScrollView.h"

// Names the tests by their windows.
namespace engine {
// GoogleTest finds this by the namespace of its argument, so it has to stand in that of Size. A
// window then reads 1334x750 in the report instead of a row of bytes.
void PrintTo(const Size& size, std::ostream* out) { *out << size.width << 'x' << size.height; }
} // namespace engine

namespace {

// The three texts are JSON: the user's record, the game data of the day and the answer to the
// request for activities. The name goes into failure messages and picture names.
struct World {
    const char* name;
    const char* user;
    const char* data;
    const char* activities;
};

// The broken world is still valid JSON, so it gets past the parser; it has values of the wrong
// kind, such as a number for a text or for an object, and entries without their keys.
constexpr World Worlds[] = {
    {"usual",
     R"({"b": 100231, "C": "s", "r": "听雨的渔夫", "U": 128650, "q": 0, "P": 4, "S": [1, 5, 9], "T": {"g": 1}})",
     R"({"C": [{"24": 11, "p": "周末双倍豆：每晚 19:00 至 22:00，斗地主各场胜局奖励翻倍。", "K": "show", "q": "charge"},
               {"24": 12, "p": "新增「跑得快」三人场，欢迎来试。"},
               {"24": 13, "p": "请勿相信任何私下买卖欢乐豆的消息，谨防受骗。"}],
         "D": "恭喜玩家「一把好牌」在癞子斗地主高级场打出 96 倍大胜，赢得 384,000 豆！",
         "U": [{"24": 1}, {"24": 2}, {"24": 26}, {"24": 23}, {"24": 24}, {"24": -1}, {"24": 25}]})",
     R"([{"24": 1, "K": "show", "W": "每日红包", "14": "gift.png", "P": 1},
         {"24": 2, "K": "show", "W": "幸运转盘", "14": "wheel.png"},
         {"24": 3, "K": "show", "W": "邀请好友", "14": "friends.png", "P": 2}])"},
    {"full",
     R"({"b": 100232, "C": "s", "r": "一蓑烟雨任平生也无风雨也无晴 Maximilian", "U": 1234567890, "q": 1, "P": 11,
         "S": [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12], "T": {"f": 1, "g": 1, "i": 1, "home": 1}})",
     R"({"C": [{"24": 11, "p": "一条很长的公告：从本周起，所有斗地主场次的结算规则统一为先扣台费再计算倍数；癞子场的炸弹倍数上限调整为九十六倍。如有疑问，请在设置里点意见反馈，客服会在一个工作日内答复。", "K": "show", "q": "charge"},
               {"24": 12, "p": "AVeryLongWordWithoutAnyBlankThatMustBreakSomewhereInTheMiddleOfTheBoard"},
               {"24": 13, "p": "第三条"}, {"24": 14, "p": "第四条"}, {"24": 15, "p": "第五条"}, {"24": 16, "p": "第六条"}],
         "D": "很长的一行", "G": {"13": "2.0.0", "Z": 20, "40": 0, "E": "tip:x"},
         "U": [{"24": 1}, {"24": 2}, {"24": 3}, {"24": 4}, {"24": 5}, {"24": 6}, {"24": 7}, {"24": 8}, {"24": 9},
               {"24": 10}, {"24": 21}, {"24": 22}, {"24": 23}, {"24": 24}, {"24": 25}, {"24": 26}, {"24": 0},
               {"24": -1}, {"24": -2}, {"24": -3}]})",
     R"([{"24": 1, "K": "show", "W": "每日红包", "14": "gift.png", "P": 1}, {"24": 2, "K": "show", "W": "幸运转盘", "14": "wheel.png", "P": 5},
         {"24": 3, "K": "show", "W": "邀请好友一起来玩牌", "14": "friends.png", "P": 6}, {"24": 4, "K": "show", "W": "充值有礼", "14": "shop.png", "P": 3},
         {"24": 5, "K": "show", "W": "排位赛", "14": "match.png", "P": 2}, {"24": 6, "K": "show", "W": "会员", "14": "icon_vip.png", "P": 8}, {"24": 7, "K": "show", "W": "周末擂台"},
         {"24": 8, "K": "show", "W": "好友房"}, {"24": 9, "K": "show", "W": "新手礼包"}, {"24": 10, "K": "show", "W": "签到"}])"},
    {"empty", R"({"b": 100233, "C": "s", "r": "", "U": 0, "P": 1, "T": {}})", "{}", "[]"},
    {"broken",
     R"({"b": 100234, "C": "s", "r": 7, "U": "many", "P": -3, "s": "no such picture.png", "S": [99, "x"], "T": 5})",
     R"({"C": [{"p": 5}, 7, {"24": 1, "p": "<b>&"}], "D": 5, "U": [{"24": 99}, {}, 5, {"24": 11}], "H": [5]})",
     R"([5, {"K": "show"}, {"K": "show", "14": "http://127.0.0.1:1/x.png", "W": null, "P": 77}])"},
};

} // namespace

class LobbyLooksTest : public LobbyTest, public testing::WithParamInterface<engine::Size> {
protected:
    // Everything that a finger can use. What scrolls counts as one.
    static void collectTouchable(const engine::Node* node, std::vector<const engine::Widget*>& found) {
        // A hidden node hides its children too, so the whole branch is left out.
        if (!node->isVisible()) return;
        const auto* widget = dynamic_cast<const engine::Widget*>(node);
        if (widget && widget->isTouchEnabled() && widget->isEnabled()) found.push_back(widget);
        // The view itself has been added above if it takes touches. Its children may reach far
        // beyond its edges, where they are cut off, and would be reported wrongly.
        if (dynamic_cast<const engine::ScrollView*>(node)) return;
        for (const auto& child : node->children())
            collectTouchable(child, found);
    }
    // Two units are taken off each side. Widgets at 0 to 100 and 97 to 197 count as 2 to 98 and 99
    // to 195 and pass, and a widget may reach up to two units over the edge of the window.
    static engine::Rect areaOf(const engine::Widget* widget) {
        const engine::Rect area = widget->nodeToWorld().apply(engine::Rect({}, widget->contentSize()));
        return {area.x + 2, area.y + 2, area.width - 4, area.height - 4}; // edges may touch
    }

    // Nothing stands outside the window, and nothing over something else.
    void expectRoomForAll(const engine::Node* root) {
        const engine::Rect window({}, engine::screen().visibleSize());
        std::vector<const engine::Widget*> widgets;
        collectTouchable(root, widgets);
        // With nothing collected the loops below would pass without having checked anything, as
        // when a layout did not load.
        EXPECT_FALSE(widgets.empty());
        for (const auto* widget : widgets) {
            const engine::Rect area = areaOf(widget);
            EXPECT_TRUE(window.contains(area.origin())) << widget->name();
            EXPECT_TRUE(window.contains({area.maxX(), area.maxY()})) << widget->name();
            // Each pair is met twice, so one overlap is reported twice. A touchable widget inside
            // another also counts as an overlap, unless the outer one scrolls.
            for (const auto* other : widgets)
                EXPECT_TRUE(widget == other || !area.intersects(areaOf(other)))
                    << widget->name() << " and " << other->name();
        }
    }
    // The width keeps the pictures of the three windows apart, as in usual_1334; a new window
    // needs a width of its own.
    void lookAt(const std::string& name) { look(name + "_" + std::to_string(int(GetParam().width))); }
};

TEST_P(LobbyLooksTest, HasRoomForAll) {
    openWindow(GetParam());
    for (const World& world : Worlds) {
        SCOPED_TRACE(world.name);
        // The worlds share one session, so what the last one left behind has to go before the next
        // user is read.
        director()->clearHttpCache();
        session()->emptyUser();
        session()->scrollText.clear();
        session()->readUser(JsonUtil::getDocument(world.user));
        offer(world.data);
        offerActivities(world.activities);
        // Earlier worlds have asked for activities too. Only a request beyond this count shows
        // that the new scene has asked, and the wait then goes on until no transfer is open.
        const std::size_t asked = server.requests("/rest/game2/activities").size();
        director()->replaceScene("layout/main.qel");
        EXPECT_TRUE(frameUntil(
            [&] { return server.requests("/rest/game2/activities").size() > asked && !engine::http().isWaiting(); }));
        pass(0.9);
        lookAt(world.name);
        expectRoomForAll(engine::director().runningScene());
    }
}

TEST_P(LobbyLooksTest, HasRoomForItsPanels) {
    openWindow(GetParam());
    signIn();
    session()->getUser()->id = 1; // a developer has the most buttons
    offer(
        R"({"C": [{"24": 1, "40": 2, "K": "show", "p": "亲爱的牌友：\n\n中秋擂台赛今晚八点开赛，报名即送入场券一张。比赛期间各场倍数上限提高到九十六倍。\n\n一\n二\n三\n四\n五\n六\n七\n八"}]})");
    const std::pair<const char*, const char*> panels[] = {
        {"option", "main"},
        {"notice", "2"},
        {"notification", "一把好牌：今晚八点开一桌，三缺一，就等你来，别忘了带上好运气"}};
    for (const auto& [panel, userData] : panels) {
        SCOPED_TRACE(panel);
        // A fresh scene for each panel, so that the one before neither covers it nor gets into its
        // picture.
        runScene();
        // For the notice, the user data picks the entry offered above whose "40" is 2.
        const engine::Node* root = director()->addNode("layout/" + std::string(panel) + ".qel", userData);
        pass(0.5);
        lookAt(panel);
        expectRoomForAll(root);
    }
}

INSTANTIATE_TEST_SUITE_P(Windows, LobbyLooksTest,
                         testing::Values(engine::Size{1334, 750}, engine::Size{2340, 1080}, engine::Size{1024, 768}));
