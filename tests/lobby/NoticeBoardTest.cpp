/*
 * Checks the notices of the day on the lobby's board: the list, where an entry may lead somewhere,
 * and the single line of text that runs across. Both come from the same game data, "C" for the
 * list and "D" for the line.
 */
#include "lobby/LobbyTest.h"

#include "engine/ui/ListView.h"
#include "lobby/MainNoticeController.h"
#include "ui/ShortText.h"

using testing::ElementsAre;
using testing::EndsWith;

TEST_F(LobbyTest, RunsTheNoticesThatSomebodyAnswersTo) {
    signIn();
    offer(R"({"C": [{"24": 1, "p": "商城", "K": "showMarket", "q": "now"}, {"24": 2, "p": "老公告", "K": "nobody"}]})");
    showLobby();
    const auto* list = find<engine::ListView>("listView");
    ASSERT_EQ(list->itemCount(), 2u);
    // The first entry names a handler that the fixture has registered, so its text gets an ending
    // and a tap calls it with "q". Nobody handles the second, so it stays plain and does nothing.
    const auto* first = engine::as<engine::Label>(findBelow(list->item(0), "content"));
    const auto* second = engine::as<engine::Label>(findBelow(list->item(1), "content"));
    EXPECT_THAT(first->text(), EndsWith(director()->getResource("main", "msg43")));
    EXPECT_EQ(second->text(), "老公告");
    EXPECT_EQ(second->opacity(), 220);
    tap(first);
    tap(second);
    EXPECT_THAT(calls, ElementsAre("showMarket:now"));
}

TEST_F(LobbyTest, LetsALineOfTextRunAcrossTheBoard) {
    standIn("rank");
    signIn();
    offer(R"({"D": "短讯"})");
    show("main");
    const auto* label = find<engine::Label>("noticeLabel");
    const float width = label->contentSize().width;
    pass(0.05 * 10);
    EXPECT_EQ(label->position(), engine::Vec2(-10, 40));
    // One unit every 0.05 seconds. A label 56.4 wide is at -56 after 56 steps, with a sliver still
    // in view; step 57 sends it to the right edge of the board.
    pass(0.05 * (std::floor(width) - 10 + 1));
    EXPECT_EQ(label->position(), engine::Vec2(std::floor(find("noticeBoard")->contentSize().width), 40));

    tap("scrollBtn");
    EXPECT_FALSE(isOpen("rank"));
    session()->setIntegerForKey("g", 1);
    tap("scrollBtn");
    EXPECT_TRUE(isOpen("rank"));
}

TEST_F(LobbyTest, CutsALongLineBetweenCharacters) {
    std::string text = "ab";
    while (text.size() < 600)
        text += "牌"; // three bytes: the 500th is the first of one
    signIn();
    offer(R"({"D": ")" + text + R"("})");
    showLobby();
    EXPECT_EQ(textOf("noticeLabel"), text.substr(0, 500));
    offer(R"({"D": "a)" + text + R"("})");
    showLobby();
    // After three single bytes, 165 characters end at 498 and the next would reach 501, so it is
    // dropped whole. Above, 2 + 166 * 3 is exactly 500.
    EXPECT_EQ(textOf("noticeLabel"), ("a" + text).substr(0, 498));
    offer(R"({"D": "第一行\n第二行"})");
    showLobby();
    EXPECT_EQ(textOf("noticeLabel"), "第一行 第二行") << "the board shows one line";
}
