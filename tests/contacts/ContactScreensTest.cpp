// The contact list with its panels and dialogs, from the lobby's button on.
#include "engine/scene/Notifications.h"
#include "engine/ui/ListView.h"
#include "engine/ui/TextInput.h"
#include "hall/Routes.h"
#include "hall/people/ChatLines.h"
#include "social/SocialDialog.h"
#include "social/chat/Correspondence.h"
#include "social/contacts/SocialUserInfoController.h"
#include "support/ScreenTest.h"

#include <atomic>

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

namespace {

// Works the contact screens as a player would, against a test hall whose state is changed behind
// their back. A test signs in through openLobby(), makes players with meet(), opens the list from
// the lobby and taps rows, which brings up the panel or dialog under test. server.visit() changes
// or reads the hall, and keeps it from answering while it runs; settle() lets requests and their
// answers pass. Most checks therefore come in pairs: what the screen shows, and what the hall has
// recorded. Other screens speak to the list through messages on the bus, which some tests send or
// listen to themselves.
class ContactScreensTest : public ScreenTest {
protected:
    // Players of the hall, who are the guest's friends unless they only ask to be.
    int meet(const std::string& name, bool isFriend = true) {
        int id = 0;
        server.visit([&](hall::Hall& hall) {
            id = hall.accounts.create(name, name).id;
            // The player must be signed in by now, as me() is one side of the request. The
            // greeting for 小李 reads "我是小李，一起打牌吧", words that tests look for in the panel.
            hall.friends.request(id, me(), "我是" + name + "，一起打牌吧");
            if (isFriend) hall.friends.accept(me(), id);
        });
        return id;
    }
    static int me() { return session()->user.id; }

    void openContacts() {
        // The add button inside the open list has the same name, and the topmost one is found.
        // Call this from the lobby; a second tap on that name opens the menu for adding.
        tap("addFriBtn");
        settle();
    }
    // The row of the topmost list of that name which shows this text.
    static engine::Node* row(const std::string& text, const char* list = "friendList") {
        const auto* view = find<engine::ListView>(list);
        // A list that is not on the screen counts as empty and gives null. Do not keep the row
        // that is returned: the list may be made anew with any news, which is why tests look it up
        // each time.
        for (engine::Node* item : view ? view->items() : std::vector<engine::Node*>())
            for (const char* label : {"name", "groupName"})
                if (auto* node = engine::as<engine::Label>(item->childByName(label)); node && node->text() == text)
                    return item;
        return nullptr;
    }
    void tapRow(const std::string& text, const char* list = "friendList") {
        // A failure here ends this helper but not the test that called it, which goes on with its
        // next line.
        ASSERT_TRUE(row(text, list)) << text;
        tap(row(text, list));
        settle();
    }
    bool areFriends(int other) {
        bool are = false;
        // Asks the hall and not the screen, so it also shows what was done although the answer was
        // lost.
        server.visit([&](hall::Hall& hall) { are = hall.friends.areFriends(me(), other); });
        return are;
    }
    static void type(const char* edit, const std::string& text) { find<engine::TextInputWidget>(edit)->setText(text); }

    std::vector<std::string> reported; // by a card
};

} // namespace

TEST_F(ContactScreensTest, ARequestBecomesAFriendAndEndsAgain) {
    openLobby();
    const int li = meet("小李", false);
    openContacts();
    look("contacts-new");
    EXPECT_FALSE(row("小李")) << "requests wait behind their head";
    tapRow("好友申请");
    look("request");
    EXPECT_THAT(textOf("helloLabel"), HasSubstr("一起打牌吧"));
    EXPECT_FALSE(isShown("btn_faxiaoxi"));
    // One button accepts a request and, once the two are friends, ends the friendship. The second
    // tap must therefore neither accept twice nor fall through to the other meaning.
    tapTwice(find("btn_delete_friend"));
    settle();
    EXPECT_EQ(server.requests("/rest/friend2/acceptFriend").size(), 1u);
    EXPECT_TRUE(areFriends(li));
    look("friend");
    EXPECT_TRUE(isShown("btn_faxiaoxi")) << "his panel goes on as a friend's";

    // Collects the orders in heard, where they are compared as a whole: one tap blocks, the next
    // one unblocks.
    hear("addBlock");
    hear("deleteBlock");
    tap("btn_block_msg");
    EXPECT_TRUE(findBelow(row("小李"), "block")->isVisible());
    tap("btn_block_msg");
    EXPECT_FALSE(findBelow(row("小李"), "block")->isVisible());
    EXPECT_THAT(heard, ElementsAre("addBlock u:" + std::to_string(li), "deleteBlock u:" + std::to_string(li)));

    pass(3); // the tip goes
    tap("btn_delete_friend");
    pass(0.5);
    look("end-friendship");
    EXPECT_THAT(textOf("msg"), HasSubstr("小李")) << "he is asked first";
    tap("cancel");
    settle();
    EXPECT_TRUE(areFriends(li));
    tap("btn_delete_friend");
    // Flipping the bit turns 0 into 1 and 1 into 0, so the friend's record differs in any case and
    // the list has a reason to be made anew.
    server.visit([&](hall::Hall& hall) { hall.accounts.byId(li)->gender ^= 1; });
    engine::notifications().post("newPushMsg");
    settle(); // the list is made anew beneath the question
    // The question has to remember the friend himself, since the row from which it was asked no
    // longer exists.
    tap("ok");
    settle();
    EXPECT_FALSE(areFriends(li));
    EXPECT_FALSE(find("btn_delete_friend")) << "nothing can be done about who has gone";
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(ContactScreensTest, ARoomThatHasEndedLeavesTheList) {
    openLobby();
    int room = 0;
    server.visit([&](hall::Hall& hall) { room = *hall.rooms.open({.owner = me(), .zone = 109, .rounds = 4}); });
    openContacts();
    tapRow("游戏房间");
    // The list is not told, so it still shows the room when it is tapped.
    server.visit([&](hall::Hall& hall) { hall.rooms.end(room); });
    // Item 0 is the head, so item 1 is the room below it. With its last room gone, the head has to
    // go too.
    tap(findBelow(find<engine::ListView>("friendList")->item(1), "btn"));
    settle();
    EXPECT_FALSE(row("游戏房间")) << "there is no other one";
}

TEST_F(ContactScreensTest, TheOpenListHearsWhatOthersDo) {
    openLobby();
    meet("阿陈");
    int zhou = 0;
    server.visit([&](hall::Hall& hall) {
        zhou = hall.accounts.create("老周", "老周").id;
        // This request goes out from the player, so it is 老周 who accepts it later, while the list
        // is open.
        hall.friends.request(me(), zhou, "");
    });
    // News reaches the list in two ways, by the regular poll and over the chat line, and both have
    // to be running.
    GameApplication::getInstance()->startPushPoll();
    Correspondence::ofThePlayer();
    openContacts();
    // What happens before the hall counts the player among those on the line would not be told to
    // him over it.
    ASSERT_TRUE(passHere([this] { return std::ranges::count(server.chatLines().playersThere(), me()) > 0; }));
    tapRow("阿陈");
    // A weak pointer empties when its node is destroyed. That it still holds shows that the same
    // panel stayed, not that an equal one was built in its place.
    const engine::Weak<engine::Node> panel(find("btn_delete_friend"));

    meet("小李", false);
    EXPECT_TRUE(passHere([] { return row("好友申请"); }));
    server.visit([&](hall::Hall& hall) { hall.friends.accept(zhou, me()); });
    EXPECT_TRUE(passHere([] { return row("老周"); }));
    EXPECT_TRUE(panel) << "the panel stands still under a finger";
    tapRow("好友申请");
    meet("小王", false);
    EXPECT_TRUE(passHere([] { return row("小王"); }));
    EXPECT_EQ(textOf("nicknameLabel"), "小李") << "whom the player is about to answer";

    server.visit([&](hall::Hall& hall) { hall.friends.end(zhou, me()); });
    // Nothing announces the end of a friendship, so time has to pass until the list asks again by
    // itself.
    pass(20);
    EXPECT_TRUE(passHere([] { return !row("老周"); })) << "also what the hall sends no word of";
}

TEST_F(ContactScreensTest, ADoubleTapAnswersOnePlayer) {
    openLobby();
    for (const char* name : {"小李", "阿陈", "老周"})
        meet(name, false);
    openContacts();
    tapRow("好友申请");
    tap("btn_delete_friend");
    // Once 小李 is accepted, the panel moves on to the next request, with its button under the same
    // finger.
    ASSERT_TRUE(passHere([] { return textOf("nicknameLabel") == "阿陈" && isShown("btn_delete_friend"); }));
    // After 0.4 seconds the button must still ignore a tap, or 阿陈 would be accepted by mistake.
    // After a further second it has to work again.
    pass(0.4);
    tap("btn_delete_friend"); // the second tap of a slow finger
    settle();
    EXPECT_EQ(server.requests("/rest/friend2/acceptFriend").size(), 1u);
    pass(1);
    tap("btn_delete_friend");
    settle();
    EXPECT_EQ(server.requests("/rest/friend2/acceptFriend").size(), 2u);
}

TEST_F(ContactScreensTest, ABlockStaysAsTheHallKnowsIt) {
    openLobby();
    const std::string li = std::to_string(meet("小李"));
    openContacts();
    tapRow("小李");
    // Stands in for the part that turns the list's order into a block: "addBlock" for "u:7"
    // becomes the order "add u:7".
    bus()->addHandler("addBlock", [](const std::string& chat) { return bus()->invoke("block", "add " + chat); });
    const std::string block = "/rest/message2/chat/session/u%3A" + li + "/block";
    // In the first round the hall never carries the block out, so the mark must go again. In the
    // second it does so but answers with an error, and the mark must stay.
    for (const bool isTaken : {false, true}) { // the second time only the answer is lost
        if (isTaken) {
            server.answer(block, nullptr);
            server.misbehave(block, hall::Fault::refuse(500));
        } else {
            server.answer(block, [](const hall::Request&) { return hall::refuse(500); });
        }
        // While the hall is held here no answer can come, so the mark has to appear with the tap
        // itself.
        server.visit([&](hall::Hall&) {
            tap("btn_block_msg");
            EXPECT_TRUE(findBelow(row("小李"), "block")->isVisible());
        });
        settle();
        EXPECT_EQ(findBelow(row("小李"), "block")->isVisible(), isTaken);
        pass(3);
    }
}

TEST_F(ContactScreensTest, WhatHasGoneIsListedNoMore) {
    openLobby();
    const int li = meet("小李", false);
    const int chen = meet("阿陈");
    int group = 0;
    server.visit([&](hall::Hall& hall) { group = hall.groups.create(chen, "周末牌友", {me()}); });
    openContacts();
    tapRow("好友申请");
    ASSERT_TRUE(row("小李"));
    // The request vanishes in the hall while its panel is still open.
    server.visit([&](hall::Hall& hall) { hall.friends.forget(me(), li); });
    tap("btn_delete_friend"); // accepts what was taken back
    settle();
    EXPECT_FALSE(row("小李"));
    pass(3);

    server.visit([&](hall::Hall& hall) { hall.groups.dissolve(group); });
    // The row is still there to be tapped; the hall's answer to that tap is what removes it.
    tapRow("周末牌友");
    EXPECT_FALSE(row("周末牌友"));
    server.visit([&](hall::Hall& hall) { hall.friends.end(me(), chen); });
    tapRow("阿陈");
    EXPECT_FALSE(row("阿陈"));
    EXPECT_FALSE(find("btn_delete_friend")) << "nothing can be done about who has gone";

    // An answer that is lost changes nothing of what has been done.
    const int zhou = meet("老周", false);
    // Has the list loaded again, so that the new request is in it before the button is tapped.
    bus()->invoke("refreshList_callback", "");
    settle();
    // The hall accepts the request but reports an error. The screen must find out how things stand
    // instead of believing the error.
    server.misbehave("/rest/friend2/acceptFriend", hall::Fault::refuse(500));
    tap("btn_delete_friend");
    settle();
    EXPECT_TRUE(areFriends(zhou));
    EXPECT_TRUE(isShown("btn_faxiaoxi")) << "his panel goes on as a friend's";
}

TEST_F(ContactScreensTest, AFriendshipBeginsAChat) {
    openLobby();
    meet("小李", false);
    openContacts();
    tapRow("好友申请");
    tap("btn_delete_friend");
    settle();
    tap("btn_faxiaoxi");
    settle();
    look("chat");
    EXPECT_FALSE(find("btn_delete_friend")) << "the chat takes the place of the contacts";
    EXPECT_EQ(textOf("curSessionName"), "小李");
    EXPECT_EQ(find<engine::ListView>("chatList")->itemCount(), 2u) << "his greeting, and a word back";
}

TEST_F(ContactScreensTest, AMessageLeadsToWhoWantsToBeAFriend) {
    openLobby();
    const int li = meet("小李", false);
    meet("名字很长很长很长很长很长很长的阿陈", false);
    bus()->invoke("showChat", "u:10");
    const auto* messages = find<engine::ListView>("chatList");
    // Item 0 is the welcome; the two requests follow in the order in which they were made.
    ASSERT_TRUE(frameUntil([&] { return messages->itemCount() == 3; })) << "after the welcome";
    settle();
    look("request-message");
    const auto textAt = [&](std::size_t place) {
        return engine::as<engine::Label>(findBelow(messages->item(place), "content"))->text();
    };
    EXPECT_EQ(textAt(1), "“小李”想加您为好友");
    // Of a name of 17 characters the first 12 are shown, so the sentence keeps its end.
    EXPECT_EQ(textAt(2), "“名字很长很长很长很长很长”想加您为好友");
    // Taps the older of the two messages, to show that each button leads to its own player.
    tap(findBelow(messages->item(1), "btn"));
    settle();
    look("request-from-message");
    EXPECT_THAT(textOf("helloLabel"), HasSubstr("小李")) << "not who has asked last";
    tap("btn_delete_friend");
    settle();
    EXPECT_TRUE(areFriends(li));

    tapRow("小李");
    tap("btn_faxiaoxi");
    settle();
    // Counts the screens that contain a chat list. The first chat was still there when the second
    // was opened, and two of them would receive the same messages.
    EXPECT_EQ(std::ranges::count_if(engine::director().runningScene()->children(),
                                    [](engine::Node* screen) { return findBelow(screen, "chatList") != nullptr; }),
              1)
        << "the new chat takes the place of the other one";
}

TEST_F(ContactScreensTest, APanelComesWhenTheHallAnswersAgain) {
    openLobby();
    const int li = meet("小李");
    openContacts();
    const std::string player = "/rest/user2/user/" + std::to_string(li);
    // The player's details cannot be had, so the panel opens without its buttons.
    server.answer(player, [](const hall::Request&) { return hall::refuse(500); });
    tapRow("小李");
    look("silent-hall");
    EXPECT_FALSE(isShown("btn_faxiaoxi"));
    server.answer(player, nullptr);
    // Nothing is tapped here: the panel has to ask again by itself within this time.
    pass(5);
    settle();
    EXPECT_TRUE(isShown("btn_faxiaoxi"));
}

TEST_F(ContactScreensTest, AGroupIsMadeRenamedChangedAndClosed) {
    openLobby();
    for (const char* name : {"小李", "阿陈", "老周"})
        meet(name);
    openContacts();
    tap("addFriBtn");
    look("add-menu");
    tap("group");
    settle();
    look("group-editor");
    tap("ok");
    EXPECT_THAT(server.requests("/rest/group2/Group"), IsEmpty()) << "nobody is chosen";
    pass(3);
    for (const char* name : {"小李", "老周", "阿陈"})
        tapRow(name, "sessionList");
    look("group-chosen");
    // Tapping somebody among the chosen takes him out again, leaving two of three.
    tapRow("老周", "selectList");
    EXPECT_EQ(find<engine::ListView>("selectList")->itemCount(), 2u);
    // The second tap must not make a second group.
    tapTwice(find("ok"));
    settle();
    EXPECT_THAT(server.requests("/rest/group2/Group").size(), 1u);
    // The suggested name is the player's own followed by those chosen, in the order of choosing
    // and joined by "、".
    const std::string name = session()->user.realName + "、小李、阿陈";
    tapRow(name);
    pass(3);
    look("group");
    EXPECT_EQ(textOf("title"), name);

    tap("btn_rename");
    look("rename");
    // The space, "&" and "%" would break the request if they were not escaped on the way.
    type("userNameEdit", "周末 & 100%");
    tap("submit");
    settle();
    EXPECT_TRUE(row("周末 & 100%"));
    EXPECT_EQ(textOf("title"), "周末 & 100%");
    pass(3);

    // The editor gets its group as a record and reads from it what to do. 100 is the number of the
    // group just made.
    const auto group = std::make_shared<ChatSession>();
    group->id = 100;
    // The group has three members, the player, 小李 and 阿陈. With 老周 there are 4, and without 小李
    // there are 3 again.
    for (const auto& [operation, friendName, members] : {std::tuple{"add", "老周", 4u}, {"delete", "小李", 3u}}) {
        group->operation = operation;
        director()->addNode("layout/socialgroupedit.qel", group);
        settle();
        look(std::string("group-") + operation);
        tapRow(friendName, "sessionList");
        tap("ok");
        settle();
        server.visit([&](hall::Hall& hall) { EXPECT_EQ(hall.groups.members(100).size(), members) << operation; });
        pass(3);
    }
    // For the owner this button dissolves the group instead of leaving it, as the hall's missing
    // group shows below.
    tap("btn_leave");
    pass(0.5);
    look("dissolve");
    EXPECT_THAT(textOf("msg"), HasSubstr("周末 & 100%")) << "its owner is asked first";
    tap("ok");
    settle();
    EXPECT_FALSE(row("周末 & 100%"));
    server.visit([&](hall::Hall& hall) { EXPECT_FALSE(hall.groups.find(100)); });
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(ContactScreensTest, APlayerIsAskedByHisNumberWithAGreeting) {
    openLobby();
    int li = 0;
    server.visit([&](hall::Hall& hall) { li = hall.accounts.create("小李", "小李").id; });
    openContacts();
    tap("addFriBtn");
    tap("friend");
    pass(0.5);
    look("add-friend");
    const auto press = [this](const std::string& key) {
        // The keys are found by what is written on them, so the test does not depend on their
        // places. A key that is missing fails the test by its name.
        for (const auto& each : find("board")->children())
            if (engine::as<engine::Label>(findBelow(each, "numLabel"))->text() == key)
                return tap(findBelow(each, "numBtn"));
        FAIL() << key;
    };
    press("7");
    press("清空");
    EXPECT_TRUE(isShown("resultTip"));
    // One digit too many gives a number that nobody has: 1001 would become 10015. "删除" takes the 5
    // away later and leaves the right one.
    for (const char digit : std::to_string(li) + "5")
        press(std::string(1, digit));
    const auto pressReturn = [this] {
        engine::input().keyPressed(engine::KeyCode::Enter);
        engine::input().keyReleased(engine::KeyCode::Enter);
        settle();
    };
    // The return key does here what the add button does: it leads on to the greeting.
    pressReturn();
    type("userNameEdit", "a&b=c 你好");
    tap("submit");
    settle();
    pass(3);
    press("删除");
    EXPECT_EQ(textOf("result"), std::to_string(li));
    look("number");
    tap("add");
    look("greeting");
    EXPECT_EQ(find<engine::TextInputWidget>("userNameEdit")->text(), "a&b=c 你好") << "nobody has that other number";
    tap("userNameEdit");
    pressReturn(); // which says that it sends
    EXPECT_FALSE(find("board"));
    server.visit([&](hall::Hall& hall) {
        const auto requests = hall.friends.requestsTo(li);
        ASSERT_EQ(requests.size(), 1u);
        EXPECT_EQ(requests[0].greeting, "a&b=c 你好");
    });

    hear("requestFriend");
    // Of these codes just the last has a number after "userid=". The others have no query, an
    // empty value or different names, and must order nothing.
    for (const char* code : {"abc", "abc?userid=", "x?a=1;rm&b=2", "http://hall/mobile/userinfo.jsp?userid=42&x=1"}) {
        bus()->invoke("scan_qrcode_callback", code);
        frames(2);
    }
    EXPECT_THAT(heard, ElementsAre("requestFriend 42 0"));
}

TEST_F(ContactScreensTest, AGreetingThatWasNotSentWaitsForWhomItWasWritten) {
    openLobby();
    // Opens the greeting for a player and gives back what already stands in its field, which is
    // his kept draft if there is one.
    const auto greetingTo = [this](const char* player) {
        bus()->invoke("requestFriend", player);
        pass(0.5);
        return find<engine::TextInputWidget>("userNameEdit")->text();
    };
    greetingTo("42 0");
    type("userNameEdit", "老王，是我");
    pressBack();
    pass(0.5);
    // Another player must not see words that were meant for 42.
    EXPECT_EQ(greetingTo("43 0"), "");
    type("userNameEdit", "小李，你好");
    pressBack();
    pass(0.5);
    EXPECT_EQ(greetingTo("42"), "老王，是我");
    // This greeting was sent and refused, not merely left, so it is no longer bound to one player.
    tap("submit"); // nobody has that number
    settle();
    EXPECT_EQ(greetingTo("44"), "老王，是我") << "what was refused goes to whoever is asked next";
}

TEST_F(ContactScreensTest, TheButtonForCompanyStaysWhereALayoutWithoutOtherPlacesHasIt) {
    std::string layout = engine::files().readText("layout/socialfriendlist.qel");
    for (const std::string place : {"addMore", "addFirst"})
        layout.replace(layout.find("name=\"" + place), 6 + place.size(), "name=\"");
    std::filesystem::create_directories(folder() / "layout");
    // The file has to be complete before the lobby opens. The stream is a temporary, so it is
    // closed at the end of this statement.
    std::ofstream(folder() / "layout/socialfriendlist.qel") << layout;
    openLobby();
    // Once without contacts and once with a friend, because the button could be moved in either
    // case.
    for (const char* contacts : {"[]", R"([{"a":"u","e":7,"b":"小李"}])"}) {
        answer("/rest/friend2/contacts2", contacts);
        openContacts();
        EXPECT_EQ(find("addFriBtn")->position(), engine::Vec2(-206, 214)) << contacts;
        pressBack();
        pass(1);
    }
}

TEST_F(ContactScreensTest, WhoDissolvesAGroupSeesSoWithTheUsualPicturesToo) {
    openLobby();
    server.visit([&](hall::Hall& hall) { hall.groups.create(me(), "周末", {}); });
    openContacts();
    // An unusual size, by which the picture on the button can be recognised at the end.
    constexpr engine::Size Usual{33, 44};
    // The panel is opened first and the pictures are exchanged before the answer comes, so the
    // button has to choose anew from what is left.
    server.visit([&](hall::Hall&) { // which answers when the hall's own pictures have gone
        tap(findBelow(row("周末"), "btn"));
        for (const char* picture : {"btn_dissolve_group.png", "btn_leave_group.png"})
            engine::spriteFrames().remove(picture);
        // Four bytes for each pixel: 33 * 44 * 4 = 5808, all zero, since nothing but the size
        // matters.
        engine::Texture* texture = engine::Texture::create({33, 44, std::vector<std::uint8_t>(33 * 44 * 4)});
        engine::spriteFrames().add("btn_room_remove.png", engine::SpriteFrame::create(texture));
    });
    settle();
    EXPECT_EQ(find("btn_leave")->contentSize(), Usual);
}

TEST_F(ContactScreensTest, ACardTellsWhoItIsAndWhatCanBeDone) {
    openLobby();
    const int li = meet("名字很长很长很长很长很长很长的小李");
    const auto open = [&](const char* type, int id, const char* marker) {
        const auto contact = std::make_shared<ChatSession>();
        contact->id = id;
        contact->type = type;
        contact->key = type + (":" + std::to_string(id));
        contact->name = "周末牌友";
        // Makes the player the owner of the group, so that its card offers the renaming; a
        // player's card is opened with the same record.
        contact->ownerId = me();
        contact->marker = marker;
        SocialUserInfoController::showSocialInfo(
            find("addFriBtn")->scene(), contact, [this](const ChatSession& changed) {
                reported.push_back(changed.key + (changed.blocked ? " blocked" : ""));
            });
        settle();
    };
    open("u", li, "chat");
    look("card");
    EXPECT_TRUE(isShown("chatBtn"));
    tap("blockBtn");
    settle();
    pass(2.5);
    server.visit(
        [&](hall::Hall& hall) { EXPECT_TRUE(hall.accounts.byId(me())->blocked.contains("u:" + std::to_string(li))); });
    tap("reportBtn");
    look("report");
    tap("fraud");
    type("contentEdit", "100% & 作弊");
    tap("submit");
    settle();
    // The hall has the text back exactly as typed, in spite of "%" and "&".
    EXPECT_THAT(server.requests("/rest/user2/complain").at(0).values,
                ElementsAre(Pair("t", "3"), Pair("u", "100% & 作弊"), Pair("v", std::to_string(li))));
    pass(3);
    tap("friendBtn");
    EXPECT_THAT(textOf("msg"), HasSubstr("名字很长")) << "he is asked first";
    tap("ok");
    settle();
    EXPECT_FALSE(areFriends(li));
    EXPECT_FALSE(find("friendBtn")) << "the card closes with the friendship";
    const std::string key = "u:" + std::to_string(li);
    // The first report comes before the block and the second with it; ending the friendship adds
    // none.
    EXPECT_THAT(reported, ElementsAre(key, key + " blocked"));

    open("u", me(), "chat");
    look("own-card");
    for (const char* button : {"chatBtn", "friendBtn", "blockBtn", "reportBtn"})
        EXPECT_FALSE(isShown(button)) << button;
    // The card is taken away directly, so that the next one is not opened on top of it.
    find("friendBtn")->scene()->childByTag(SocialDialog::CardTag)->removeFromParent();

    open("g", 100, "");
    look("group-card");
    EXPECT_TRUE(isShown("renameBtn"));
    // A touch in the corner, beside the card, closes it.
    engine::input().touchBegan(0, {20, 20});
    engine::input().touchEnded(0, {20, 20});
    pass(0.5);
    EXPECT_FALSE(find("renameBtn"));
}

TEST_F(ContactScreensTest, WhoWaitsForAMatchIsLetInWhenItBegins) {
    openLobby();
    std::atomic<std::time_t> now = 1'800'000'000;
    hall::Matches::Match next;
    server.visit([&](hall::Hall& hall) {
        // The hall takes its time from a variable of this test, so the test can move it on. It is
        // set before the matches are asked for, so that they are reckoned from the same moment.
        hall.now = [&now] { return now.load(); };
        // The loop does not stop at the first one, so the last open match is taken.
        for (const hall::Matches::Match& match : hall.matches.visibleTo(me(), now))
            if (match.stateAt(now) == hall::Matches::State::Open) next = match;
        hall.matches.join(next.id, me());
    });
    openContacts();
    tapRow("比赛房间");
    tapRow(std::string(next.offer->at("name").as_string()));
    const auto isLetIn = [] { return find<engine::Widget>("btn")->isEnabled(); };
    EXPECT_FALSE(isLetIn());
    // The match begins without a tap or a message; the panel has to notice it in the seconds that
    // follow.
    server.visit([&](hall::Hall&) { now = next.begins; });
    pass(5);
    settle();
    look("match-begins");
    EXPECT_TRUE(isLetIn());
    // The clock must be put back before the test returns, or the hall would read a variable that
    // no longer exists.
    server.visit([](hall::Hall& hall) { hall.now = [] { return std::time(nullptr); }; });
}

TEST_F(ContactScreensTest, ACardSaysThatSomebodyHasBeenAsked) {
    openLobby();
    const auto contact = std::make_shared<ChatSession>();
    server.visit([&](hall::Hall& hall) { contact->id = hall.accounts.create("小李", "小李").id; });
    contact->type = "u";
    contact->key = "u:" + std::to_string(contact->id);
    const auto open = [&] {
        SocialUserInfoController::showSocialInfo(find("addFriBtn")->scene(), contact);
        settle();
    };
    // The first question about the player fails, so the card cannot yet know whether he may be
    // asked and hides the button.
    server.misbehave("/rest/user2/user/" + std::to_string(contact->id), hall::Fault::refuse(500));
    const auto isAsked = [&] {
        bool isAsked = false;
        server.visit([&](hall::Hall& hall) { isAsked = hall.friends.hasAsked(me(), contact->id); });
        return isAsked;
    };
    open();
    EXPECT_FALSE(isShown("friendBtn"));
    look("card-silent");
    pass(5);
    settle();
    tap("friendBtn");
    settle();
    EXPECT_TRUE(isAsked());
    find("friendBtn")->scene()->childByTag(SocialDialog::CardTag)->removeFromParent();
    open(); // it is known the next time as well
    look("card-asked");
    // For somebody who has been asked, the same button takes the request back.
    tap("friendBtn");
    EXPECT_TRUE(frameUntil([] {
        return std::ranges::any_of(engine::director().runningScene()->children(),
                                   [](const auto& popup) { return popup->userText() == text("withdraw_friend_ok"); });
    }));
    EXPECT_FALSE(isAsked());
    EXPECT_TRUE(isShown("friendBtn")) << "and he can be asked again";
}

TEST_F(ContactScreensTest, TheListShowsWhateverTheHallSays) {
    openLobby({2340, 1080});
    answer("/rest/friend2/contacts2", "[]");
    openContacts();
    look("contacts-0");
    EXPECT_TRUE(isShown("zanwulabel"));
    pressBack();
    pass(1);

    // Beside good entries the answer holds a bare number, a friend without name or number, and two
    // groups with 9 and 10 as their numbers, of which just the second may be listed.
    std::string many =
        R"([{"a":"cm","e":1}, 5, {"a":"u"}, {"a":"g","e":9,"b":"a hall's"}, {"a":"g","e":10,"b":"ours"},)";
    for (int i = 1; i <= 200; ++i)
        many += R"({"a":"u","e":)" + std::to_string(i) + R"(,"b":"名字很长很长很长很长很长的牌友","d":true},)";
    // Every entry ends in a comma, and the last comma becomes the closing bracket.
    many.back() = ']';
    answer("/rest/friend2/contacts2", many);
    bus()->invoke("showFriend", "150");
    settle();
    look("contacts-200");
    const auto* list = find<engine::ListView>("friendList");
    EXPECT_EQ(list->itemCount(), 3u + 1 + 1 + 200) << "three heads, a group, and friends, one without a name";
    EXPECT_FALSE(row("a hall's"));
    // Three heads and one group fill items 0 to 3, the friend without a name is item 4, so friend
    // 150 is item 154. His button is disabled because he is the one chosen.
    EXPECT_FALSE(engine::as<engine::Widget>(list->item(4 + 150)->childByName("btn"))->isEnabled());
    const auto isInSight = [list] {
        // Measures from the list's lower edge: a row whose middle lies between 0 and the list's
        // height can be seen.
        const float middle = middleOf(list->item(4 + 150)).y - list->toWorldSpace({}).y;
        return middle > 0 && middle < list->contentSize().height;
    };
    EXPECT_TRUE(isInSight());
    bus()->invoke("refreshList_callback", "");
    settle();
    EXPECT_TRUE(isInSight()) << "nobody loses his place in a long list";
    server.misbehave("/rest/friend2/contacts2", hall::Fault::answer("nonsense"));
    bus()->invoke("refreshList_callback", "");
    settle();
    // An answer that cannot be read leaves the old 205 rows standing instead of an empty list.
    EXPECT_EQ(list->itemCount(), 205u);
}

// The hall's orders open any layout with any text, where another screen would have handed over a record.
TEST_F(ContactScreensTest, AScreenWithoutItsRecordDoesNothing) {
    openLobby();
    const std::size_t before = server.requests().size();
    for (const char* screen :
         {"socialuserinfo", "socialgroupinfo", "socialrename", "socialhello", "socialfriendlist_userinfo",
          "socialfriendlist_roominfo", "socialfriendlist_groupinfo", "socialfriendlist_matchinfo"}) {
        bus()->invoke("show", std::string(screen) + " 100201");
        pass(0.5);
        for (const char* button : {"submit", "ok", "btn_send", "chatBtn", "blockBtn"})
            if (isShown(button)) find<engine::Widget>(button)->click();
        settle();
        pressBack();
        pass(1);
    }
    // One comparison covers all the screens above: a single request from any of them makes it
    // fail.
    EXPECT_EQ(server.requests().size(), before);
}
