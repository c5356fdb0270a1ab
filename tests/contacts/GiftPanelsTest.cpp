// What goes into a chat from its panels: coins, items and invitations.
#include "engine/store/Settings.h"
#include "engine/ui/ListView.h"
#include "hall/Routes.h"
#include "social/SocialBaseController.h"
#include "social/chat/Correspondence.h"
#include "support/ScreenTest.h"
#include "wire/user2.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

// Drives the panels that give coins, items and invitations, and checks what leaves them. open puts
// the panel of a given chat on the screen and keeps the messages it hands over in sent; cells
// reads the list and tapCell taps it by the same numbering, so both need an open panel. Gifts end
// as a form to /rest/user2/action, which gift reads back, while invitations end in sent. Some
// tests look into the hall's accounts and chats afterwards, others lay down a fixed answer
// beforehand.
class GiftPanelsTest : public ScreenTest {
protected:
    void open(const std::string& panel, const std::string& type, int id) {
        const auto chat = std::make_shared<ChatSession>();
        chat->id = id;
        chat->type = type;
        // The same shape as the hall's chat names: "g" and 12 make "g:12", which comes back as y
        // in the form of a gift.
        chat->key = type + ":" + std::to_string(id);
        engine::Node* root = director()->addNode("layout/" + panel + ".qel", chat);
        // A failed ASSERT in a helper leaves that helper alone; the test that called open goes on.
        ASSERT_TRUE(root);
        root->setPosition(300, 200);
        qel::findController<SocialBaseController>(root)->messageCallback =
            [this](std::shared_ptr<ChatMessage> message) { sent.push_back(*message); };
        settle();
    }
    // The texts of the cells, from the first one on; "+" leads to more.
    static std::vector<std::string> cells(const char* label) {
        std::vector<std::string> texts;
        for (engine::Node* column : find<engine::ListView>("listView")->items())
            for (const auto& cell : column->children()) {
                // The label must exist in every cell, even where it is not shown: a hidden one is
                // what turns into "+".
                const auto* text = engine::as<engine::Label>(findBelow(cell, label));
                texts.push_back(text->isVisible() ? text->text() : "+");
            }
        return texts;
    }
    void tapCell(std::size_t place) {
        // Gathered column by column as in cells, so the index of a text there is the place to tap
        // here. at() throws for a place beyond the last cell.
        std::vector<engine::Node*> all;
        for (engine::Node* column : find<engine::ListView>("listView")->items())
            for (const auto& cell : column->children())
                all.push_back(cell);
        tap(findBelow(all.at(place), "btn"));
    }
    void waitForLetters() {
        ASSERT_TRUE(frameUntil([] { return Correspondence::ofThePlayer()->isEmpty(); }));
        settle();
    }
    // A newcomer may give little.
    void playOften() {
        // Changed in the hall first and then fetched by refreshScore, so that the screen learns of
        // it before a panel opens.
        server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->played = 100; });
        GameServices::refreshScore();
        settle();
    }
    // The form sent last. At least one gift must have gone out before, as back() needs an element.
    std::map<std::string, std::string> gift() const { return server.requests("/rest/user2/action").back().values; }

    // Grows over all panels opened in one test, so the second invitation is sent[1].
    std::vector<ChatMessage> sent;
};

} // namespace

TEST_F(GiftPanelsTest, CoinsAreOfferedAsFarAsTheyGo) {
    openLobby();
    playOften();
    // An amount equal to the score is still offered: 5000 coins give the same cells as 7000. With
    // 9'000'000 the list ends at 5万 and has no cell for everything.
    const struct {
        std::int64_t score;
        const char* type;
        std::vector<std::string> amounts;
    } cases[] = {
        {0, "u", {"+"}},
        {7000, "u", {"1000", "5000", "全部", "+"}},
        {5000, "u", {"1000", "5000", "全部", "+"}},
        {9'000'000, "u", {"1000", "5000", "1万", "2万", "5万", "+"}},
        {9'000'000, "g", {"1000", "+"}}, // the hall allows less there
    };
    // Holds for the group case alone: there 1000 is the one amount left, while the same score
    // offers five to a player.
    session()->setIntegerForKey("r_g", 1000);
    for (const auto& [score, type, amounts] : cases) {
        session()->user.score = score;
        open("socialgivescore", type, 88);
        EXPECT_EQ(cells("num"), amounts) << score;
        look("coins-" + std::to_string(amounts.size()));
        // The panel stands at 300, 200, so this touch misses it. It has to be gone before the next
        // round, which looks for "listView" by name again.
        engine::input().touchBegan(0, {20, 20});
        engine::input().touchEnded(0, {20, 20});
        pass(0.5);
        EXPECT_FALSE(find("chatBg")) << "a touch beside it closes the panel";
    }
    engine::settings().remove(session()->getNewKey(preference::CoinsOfADay));
    // Twenty gifts of 2'000'000'000 would make 40'000'000'000. The text expected stops at 2^31 - 1
    // = 2'147'483'647, which is 214748 whole 万.
    session()->setIntegerForKey("r_g", 2'000'000'000);
    open("socialgivescore", "g", 88);
    EXPECT_EQ(textOf("tip"), "每天最多送 20 次，合计 214748万 金币") << "more than can be counted";
}

TEST_F(GiftPanelsTest, AGiftGoesOutOnceThoughItsAnswerIsLost) {
    openLobby();
    const int me = session()->user.id;
    int other = 0;
    playOften();
    server.visit([&](hall::Hall& hall) { other = hall.accounts.create("小李", "小李").id; });
    open("socialgivescore", "u", other);
    server.misbehave("/rest/user2/action", hall::Fault::cut());
    // Cell 1 is the 5000. Both taps fall within one visit, so the hall cannot answer between them,
    // and the second must not become a gift of its own.
    server.visit([&](hall::Hall&) {
        tapCell(1);
        tapCell(1); // before the hall has answered
    });
    ASSERT_TRUE(frameUntil([] { return !find("chatBg"); })) << "the panel waits for the answer";
    waitForLetters();
    const std::string id = std::to_string(other);
    EXPECT_THAT(gift(),
                ElementsAre(Pair("a", "give_score"), Pair("v", id), Pair("x", "score=5000"), Pair("y", "u:" + id)));
    server.visit([&](hall::Hall& hall) {
        // 20000 - 5000. Had the second tap or the repeated request counted as well, 10000 would be
        // left.
        EXPECT_EQ(hall.accounts.byId(me)->score, 15000);
        const auto messages = hall.chats.read(me, "u:" + id, 0, 9);
        ASSERT_EQ(messages.size(), 1u);
        EXPECT_THAT(messages[0].action, testing::StartsWith("doAction:"));
        EXPECT_THAT(messages[0].text, testing::HasSubstr("5000 金币"));
    });

    // A refusal is an answer too: the panel stays open and nothing is left to be sent again. A
    // gift to a group asks for the portions first and carries them in w, without a receiver in v.
    answer("/rest/user2/action", R"({"D": 2, "A": "tip:金币不足，无法赠送"})");
    open("socialgivescore", "g", 12);
    tapCell(0);
    pass(0.5);
    look("portions");
    tap("ok");
    settle();
    EXPECT_EQ(gift().at("y"), "g:12");
    EXPECT_EQ(gift().at("w"), "5");
    EXPECT_EQ(gift().count("v"), 0u);
    EXPECT_TRUE(find("chatBg")) << "something else can be given";
    EXPECT_TRUE(Correspondence::ofThePlayer()->isEmpty());
}

TEST_F(GiftPanelsTest, AGiftReachesTheChatWithoutItsPanel) {
    openLobby();
    const int me = session()->user.id;
    int group = 0;
    server.visit(
        [&](hall::Hall& hall) { group = hall.groups.create(me, "牌友", {hall.accounts.create("小李", "小李").id}); });
    open("socialgivescore", "g", group);
    tapCell(0);
    pass(0.5);
    // The panel is taken away right after "ok", before the hall can answer, so whatever brings the
    // gift into the chat must not depend on it.
    server.visit([&](hall::Hall&) {
        tap("ok");
        find("chatBg")->parent()->removeFromParent();
    });
    waitForLetters();
    server.visit([&](hall::Hall& hall) {
        const auto messages = hall.chats.read(me, "g:" + std::to_string(group), 0, 9);
        ASSERT_EQ(messages.size(), 1u);
        EXPECT_THAT(messages[0].action, testing::StartsWith("doAction:"));
    });
    settle();
    EXPECT_EQ(session()->user.score, 19000) << "the lobby shows what is left";
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(GiftPanelsTest, ItemsAreGivenSingleOrInNumbers) {
    openLobby();
    answer("/rest/user2/action", R"({"D": 0, "b": 32, "9": "鲜花"})");
    answer("/rest/game2/properties", R"([{"13": "鲜花", "14": "-203", "35": 6, "40": 3},
        {"13": "名字很长很长很长的道具", "14": "none", "35": 0, "40": 7},
        {"13": "话费券", "14": "phone.png", "35": 1, "40": 302, "a": 1, "b": 1}, 5])");
    open("socialgiveprop", "u", 88);
    look("items");
    // Four cells for three items. The counts 0 and 1 are hidden and read as "+" like the last
    // cell, so the 6 alone can be seen.
    EXPECT_THAT(cells("quantity"), ElementsAre("x6", "+", "+", "+"));
    tapCell(0);
    settle();
    EXPECT_EQ(gift().at("x"), "type=3");
    EXPECT_EQ(gift().at("quantity"), "1");

    // To one player a tap sends a single item at once; in a group the number is asked first and
    // goes out as w.
    open("socialgiveprop", "g", 12);
    tapCell(0);
    pass(0.5);
    look("item-number");
    tap("ok");
    settle();
    EXPECT_EQ(gift().at("w"), "3");
    // An object where a list is expected leaves the panel empty, without even the "+".
    answer("/rest/game2/properties", "{}");
    open("socialgiveprop", "u", 88);
    EXPECT_THAT(cells("quantity"), IsEmpty());
}

TEST_F(GiftPanelsTest, AnInvitationNamesTheRoom) {
    openLobby();
    int room = 0;
    server.visit([&](hall::Hall& hall) {
        room = *hall.rooms.open({.owner = session()->user.id, .zone = 109, .rounds = 4, .stake = 10});
    });
    open("socialinvite", "u", 88);
    look("invitation");
    const std::string number = std::to_string(room);
    EXPECT_THAT(cells("num"), ElementsAre("斗地主:" + number, "+"));
    tapCell(0);
    settle();
    EXPECT_EQ(sent.at(0).action, "joinRoom:" + number);
    EXPECT_THAT(sent[0].content, testing::HasSubstr(number));

    open("socialinvite", "u", 88);
    // The "+" leads to a new room. Its form needs the fields from the hall, so "create" can be
    // tapped when they have been asked for and have settled.
    tapCell(1);
    ASSERT_TRUE(frameUntil([this] { return !server.requests("/rest/game2/room_fields").empty(); }));
    settle();
    tap("create");
    tap("ok");
    settle();
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_NE(sent[1].action, sent[0].action);
    EXPECT_THAT(server.complaints(), IsEmpty());
}
