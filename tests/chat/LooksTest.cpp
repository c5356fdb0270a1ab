// What the chat looks like. PICTURES names a folder for the pictures.
#include "ChatTest.h"

using ChatLooksTest = ChatTest;

// The layout is written into the test's folder before the player comes in, so that the rows are
// built from it. More than one row is demanded first, because a loop over no rows would prove
// nothing. Each name must then stand at 20, the positionY of the file.
TEST_F(ChatLooksTest, LeavesNamesWhereALayoutHasThem) {
    std::filesystem::create_directories(folder() / "layout");
    std::ofstream(folder() / "layout/socialfriend_item.qel")
        << R"(<Node width="320" height="100"><Button name="btn"/><Label name="name" text="" positionX="92" positionY="20"/>
              </Node>)";
    comeIn();
    say(Cake, "好");
    openChat();
    const auto* list = find<engine::ListView>("friendList");
    ASSERT_GT(list->itemCount(), 1u);
    for (const engine::Node* row : list->items())
        EXPECT_EQ(row->childByName("name")->position().y, 20);
}

TEST_F(ChatLooksTest, ShowsEachKindOfMessage) {
    // The two sizes differ in shape, about 1.78 to 1 and 2.17 to 1. Only 2340 exceeds 2000, so the
    // second round gets the prefix "wide-" and leaves the pictures of the first one alone.
    for (const engine::Size size : {engine::Size{1334, 750}, engine::Size{2340, 1080}}) {
        comeIn(size);
        const std::string name = size.width > 2000 ? "wide-" : "";
        openChat();
        look(name + "chat-new");
        closeChat();
        const std::string here = "u:" + std::to_string(self());
        say(Cake, "好");
        say(Cake, "今天晚上七点有空吗？老周说要开一桌，三缺一，就等你了。来的话带上你那副新牌，上次那副被猫抓花了。");
        say(Cake, here, {.type = "exp", .text = "表情", .attachment = "-102"});
        say(self(), "u:" + std::to_string(Cake), {.text = "好啊，我吃完饭就来"});
        say(Cake, here, {.text = "我开好了房间，快来！", .action = "joinRoom:100200"});
        say(Cake, here, {.type = "audio", .text = "[语音] 7", .attachment = "abc"});
        say(Cake, here, {.type = "hologram", .text = "?"});
        say(self(), "u:" + std::to_string(Cake), {.type = "image", .text = "[图片]", .attachment = "none"});
        say(self(), "u:" + std::to_string(Cake), {.text = "嗯"});
        say(Zhou, "鱼上钩了没");
        openChat("u:" + std::to_string(Cake));
        look(name + "chat-end");
        find<engine::ListView>("chatList")->jumpToTop();
        look(name + "chat-top");
        tap("textChatBtn");
        pass(0.5);
        look(name + "chat-phrases");
        tap("expChatBtn");
        settle();
        look(name + "chat-emotes");
        tap("expChatBtn");
        // The line must be gone before anything is typed, or the message would be sent at once and
        // the last picture would not show it waiting.
        server.chatLines().cut();
        ASSERT_TRUE(passHere([&] { return !hasLine(); }));
        type("等网络好了再发");
        pass(2);
        look(name + "chat-waits");
    }
}
