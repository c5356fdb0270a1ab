// What is said to somebody who has no chat open reaches him in the lobby, at once.
#include "ChatTest.h"

using testing::IsEmpty;

namespace {

// Counted in the first test, to show that a burst of messages does not cost a request for each of
// them.
constexpr const char* News = "/rest/message2/new";

class NewsTest : public ChatTest {
protected:
    void standInTheLobby() {
        comeIn();
        GameApplication::getInstance()->startPushPoll();
        show("main");
        mail();
        ASSERT_TRUE(passHere([this] { return hasLine(); }));
        ScreenTest::settle();
    }
    // The popup may not be there yet, so find guards textOf in each round of waiting.
    bool reads(const std::string& words) {
        return passHere([&] { return find("detail") && textOf("detail").find(words) != std::string::npos; });
    }
    // Counts the direct children of the running scene, so a "news" node deeper down would not be
    // seen.
    static std::size_t popups() {
        std::size_t count = 0;
        for (const engine::Node* node : engine::director().runningScene()->children())
            count += node->name() == "news";
        return count;
    }
    // Looks through every popup by its userText, where reads goes by the one node that find
    // returns for "detail".
    static bool isTold(const std::string& words) {
        return std::ranges::any_of(engine::director().runningScene()->children(), [&](const auto& node) {
            return node->name() == "news" && node->userText().find(words) != std::string::npos;
        });
    }
    static std::string waiting() { return session()->getStringForKey("push_msg_session"); }

    const std::string cake = "u:" + std::to_string(Cake);
    const std::string zhou = "u:" + std::to_string(Zhou);
};

} // namespace

TEST_F(NewsTest, AMessageAndItsCoinsShowAtOnce) {
    standInTheLobby();
    server.visit([this](hall::Hall& hall) { hall.accounts.byId(self())->earn(5400, "礼物"); });
    say(Cake, "送你的");
    // 5,400 coins on top of the 20,000 he has make 25,400, with a comma between the thousands.
    EXPECT_TRUE(passHere([] { return isShown("inboxDot") && textOf("scoreLabel") == "25,400"; }));
    EXPECT_TRUE(reads("送你的"));

    for (int i = 0; i < 20; ++i, pass(0.1))
        say(Cake, "第" + std::to_string(i) + "句");
    EXPECT_TRUE(reads("第19句"));
    EXPECT_EQ(popups(), 1u) << "what he says next takes the place of what he has said";
    // Cake has spoken 21 times by now, yet at most four requests may have gone out.
    EXPECT_LE(server.requests(News).size(), 4u);
    say(Zhou, "在吗");
    EXPECT_TRUE(passHere([] { return popups() == 2; }));
    openChat(zhou);
    // Opening Zhou's chat takes away Cake's popup too, not just his own.
    EXPECT_EQ(popups(), 0u);
}

TEST_F(NewsTest, WhatIsSaidBeneathAnotherScreenIsToldAtOnce) {
    standInTheLobby();
    openChat(zhou);
    bus()->invoke("showFriend", "");
    pass(0.5);
    say(Cake, "来我的房间吧");
    EXPECT_TRUE(reads("来我的房间吧"));
    say(Zhou, "在吗");
    EXPECT_TRUE(reads("在吗")) << "also in the chat that is open beneath";
    look("news-over-contacts");
    // Cake's message may still be unseen, so it is enough that the chat named by the hall is not
    // Zhou's.
    const auto isSeen = [&] {
        bool isSeen = false;
        server.visit([&](hall::Hall& hall) {
            const auto unseen = hall.chats.unseen(self(), 0);
            isSeen = !unseen || unseen->key != zhou;
        });
        return isSeen;
    };
    // Zhou's chat is open, but covered by the contacts, and that must not count as seen.
    EXPECT_FALSE(isSeen());

    pressBack();
    EXPECT_TRUE(passHere([] { return !isTold("在吗"); })) << "he sees what Zhou has said";
    EXPECT_TRUE(passHere(isSeen));
    say(Zhou, "好的");
    // An absent popup proves nothing at once; it needs the time in which it would have come.
    settle();
    EXPECT_FALSE(isTold("好的")) << "before his eyes";
}

TEST_F(NewsTest, WhatWasMissedWithoutALineIsToldWithTheNext) {
    standInTheLobby();
    server.chatLines().cut();
    // The message has to fall into the time without a line, so the test waits until the client has
    // noticed the cut.
    ASSERT_TRUE(passHere([this] { return !hasLine(); }));
    say(Cake, "在吗");
    ASSERT_TRUE(passQuickly([this] { return hasLine(); }));
    EXPECT_TRUE(reads("在吗"));
}

TEST_F(NewsTest, TheLobbyMarksTheChatsAsLongAsSomebodyWasNotHeard) {
    standInTheLobby();
    say(Cake, "一");
    say(Zhou, "二");
    openChat("u:10");
    say(Cake, "g:1", {.text = "大家好"});
    settle();
    closeChat();
    EXPECT_TRUE(isShown("inboxDot"));
    // Before the first turn both chats are unheard, before the second just Zhou's, and the dot
    // must stay for either. After both, g:1 is the one left unopened.
    for (const std::string& chat : {cake, zhou}) {
        EXPECT_TRUE(isShown("inboxDot")) << chat;
        openChat(chat);
        closeChat();
    }
    EXPECT_FALSE(isShown("inboxDot")) << "what everybody says does not count";
}
