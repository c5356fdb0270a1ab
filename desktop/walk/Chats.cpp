// The chat: as a newcomer finds it, with somebody who answers, with all kinds of messages, and in a group.
#include "desktop/walk/Parts.h"
#include "engine/scene/Input.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ListView.h"
#include "hall/Rehearsal.h"
#include "hall/Routes.h"
#include "hall/people/ChatLines.h"
#include "session/UserManager.h"

#include <ctime>
#include <stdexcept>
#include <string>

namespace {

// Added to the hall's clock, which counts in seconds.
constexpr int Minute = 60;

int guest() { return UserManager::getInstance()->user.id; }

// The row of a chat.
engine::Node* findChat(const std::string& name) {
    // Goes by the text on the label, so the name must match to the letter, and of two equal names
    // the upper row wins. What is returned is the button in the row, since that takes the touch.
    for (engine::Node* row : engine::as<engine::ListView>(Walk::find("friendList"))->items()) {
        const auto* label = engine::as<engine::Label>(row->childByName("name"));
        if (label && label->text() == name) return row->childByName("btn");
    }
    throw std::runtime_error("There is no chat with " + name);
}

// Needs an open chat. The text is put into the box at once, without a keyboard; only the sending
// is a real touch.
void write(Walk& walk, const std::string& text) {
    engine::as<engine::EditBox>(Walk::find("editBox"))->setText(text);
    walk.touch(Walk::find("sendBtn"));
    walk.waitForAnswers();
}

// The list is looked up once and its pointer kept, so the chat must stay open during the wait. At
// least this many will do, for others may write meanwhile.
void waitForMessages(Walk& walk, std::size_t count) {
    const auto* messages = engine::as<engine::ListView>(Walk::find("chatList"));
    walk.waitUntil("a message", [=] { return messages->itemCount() >= count; });
    walk.pass(1);
}

// Those who live in the hall have had their time to answer.
void letThemAnswer(Walk& walk) {
    // The old clock is copied into the new one, which goes on running a minute ahead. Without the
    // copy the new clock would call itself without end. The clock must be moved before live(), and
    // a second call would add another minute.
    walk.server.visit([](hall::Hall& hall) {
        const auto now = hall.now;
        hall.now = [now] { return now() + Minute; };
        hall.inhabitants.live();
    });
    walk.waitForAnswers();
}

// Long names and texts, and whatever else can be said.
void talkMuch(hall::Hall& hall) {
    // "u:" and a number address a person, "g:" and a number a group.
    const std::string toGuest = "u:" + std::to_string(guest());
    const int friendly = hall.accounts.create("friendly", "名字很长很长很长的一位老牌友").id;
    const std::string toFriend = "u:" + std::to_string(friendly);
    const std::string tale =
        "昨天晚上那一局我到现在还记得：手里四个二，一张小王，对家只剩一张牌，我想来想去还是先拆了对子，"
        "结果下家一个顺子全走光了。下次你坐我对面，咱们俩配合，肯定能赢回来！";
    for (int i = 0; i < 12; ++i)
        hall.chats.write(i % 3 ? friendly : guest(), i % 3 ? toGuest : toFriend, {.text = i % 4 ? "好的" : tale});
    hall.chats.write(friendly, toGuest, {.type = "exp", .text = "表情", .attachment = "-103"});
    hall.chats.write(guest(), toFriend, {.type = "image", .text = "[图片]", .attachment = "none"});
    hall.chats.write(friendly, toGuest, {.type = "audio", .text = "[语音] 12", .attachment = "none"});
    hall.chats.write(friendly, toGuest, {.text = "房间开好了，点这里进来", .action = "joinRoom:100200"});
    const int group = hall.groups.create(guest(), "周末牌局", {friendly, hall::housePlayers().front().id});
    hall.chats.write(friendly, "g:" + std::to_string(group), {.text = "周六晚上八点，老地方见"});
    hall.chats.write(guest(), "g:" + std::to_string(group), {.text = "好，我带茶叶"});
}

} // namespace

// Visits the inbox twice from the lobby. The newcomer's pictures must come first, since talkMuch
// then fills the hall with chats that would spoil them.
void walkChats(Walk& walk) {
    walk.take({{"inboxBtn", "editBox"}});
    walk.waitUntil("a line", [&walk] { return !walk.server.chatLines().playersThere().empty(); });
    walk.waitForAnswers();
    walk.touch(findChat("客服小灯"));
    walk.waitForAnswers();
    walk.save("chat-of-a-newcomer");
    // Counted before anything is sent: with 1 message there, the guest's own makes 2 and the
    // answer 3, which are the two waits below.
    const std::size_t before = engine::as<engine::ListView>(Walk::find("chatList"))->itemCount();
    write(walk, "你好，怎么领金币？");
    waitForMessages(walk, before + 1);
    letThemAnswer(walk);
    waitForMessages(walk, before + 2);
    walk.save("chat-with-an-answer");
    walk.take({{Walk::Back, "settingBtn"}});

    walk.server.visit(talkMuch);
    walk.take({{"inboxBtn", "editBox"}});
    walk.waitForAnswers();
    walk.save("chat-of-a-group");
    auto* chats = engine::as<engine::ListView>(Walk::find("friendList"));
    // The group was written to last and is expected on top, so row 1 is the chat with the friend
    // and its many messages.
    walk.touch(chats->item(1)->childByName("btn"));
    walk.waitForAnswers();
    walk.save("chat-of-many-words");
    for (const auto& [button, picture] : {std::pair{"textChatBtn", "chat-phrases"},
                                          {"expChatBtn", "chat-emotes"},
                                          {"inviteBtn", "chat-invitation"},
                                          {"beanChatBtn", "chat-coins"},
                                          {"propChatBtn", "chat-items"}}) {
        walk.touch(Walk::find(button));
        walk.waitForAnswers();
        walk.save(picture);
    }
    // The loop has left this panel open; a second touch on its button puts it away before the
    // finger goes to a message.
    walk.touch(Walk::find("propChatBtn"));
    walk.pass(1);

    // A finger that rests on a message.
    auto* messages = engine::as<engine::ListView>(Walk::find("chatList"));
    const engine::Node* layout = messages->item(messages->itemCount() - 1)->children().front();
    const engine::Node* bubble = layout->childByName("root")->childByName("btn");
    // The input takes places on the screen, so a point inside the bubble is converted first.
    const engine::Vec2 place = bubble->toWorldSpace({50, 50});
    engine::input().touchBegan(0, place);
    walk.pass(1.5);
    // The picture is taken after the finger has gone, so the menu must outlast the touch; the next
    // step presses "relay" in it.
    engine::input().touchEnded(0, place);
    walk.save("message-menu");
    walk.take({
        {"relay", "sessionList", "pass-a-message-on"},
        {Walk::Back, "editBox"},
        {"peerBtn", "reportBtn", "whom-one-talks-to"},
        {Walk::Back, "editBox"},
        {"closeBtn", "settingBtn"},
    });
}
