// The ways to say more than what one types, what a touch on a message does, and what else belongs to a chat.
#include "ChatTest.h"

#include "engine/draw/Texture.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ListView.h"

#include <fstream>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// Drives the chat screen by touches and checks what reaches the phone, the hall and the list of
// bubbles. The constructor puts handlers for the phone's modules on the bus, which note each order
// in orders instead of carrying it out. What a phone would report later, such as a finished upload
// or recording, the tests send themselves through the matching callback, so they choose when it
// arrives and what happens before. Most tests enter with comeInWithAPhone, let others say
// something, open the chat and then touch it. Orders pile up until takeOrders is called, so it is
// also used to forget those of the opening.
class InputTest : public ChatTest {
protected:
    InputTest() {
        const auto answer = [this](const char* module) {
            return [this, module](const std::string& order) {
                // Questions about what the phone can do are answered but not noted, so that the
                // expected orders hold nothing but deeds.
                if (order.starts_with("check") || order.ends_with("check")) return canRecord;
                orders.push_back(std::string(module) + " " + order);
                return std::string();
            };
        };
        for (const char* module : {"platform", "imagePicker", "browser", "offerRoom", "doAction"})
            bus()->addHandler(module, answer(module), phone_);
    }
    // The handlers were added in the name of phone_ and use this object, so they go while
    // canRecord and orders still exist.
    ~InputTest() override { phone_.leave(); }

    // Commands of the program would answer in the place of these.
    void comeInWithAPhone() {
        openWindow();
        startUp({.game = server.url(), .upload = server.url(), .download = server.url()});
        signIn();
        session()->setIntegerForKey("o", 1);
        loadGameData();
        // The players of the house would answer otherwise, and the exact lists of bubbles below
        // would no longer hold.
        server.visit([](hall::Hall& hall) { hall.chats.onWritten = nullptr; });
        runScene();
        director()->addNode("layout/sheets.qel");
        frame();
    }
    static std::vector<std::string> buttons() {
        // Sorted by their place from left to right. Two buttons at the same place would share one
        // entry, and one of them would be missing from the result.
        std::map<float, std::string> shown;
        for (const char* name : {"textChatBtn", "expChatBtn", "voiceChatBtn", "photoBtn", "cameraBtn", "inviteBtn",
                                 "beanChatBtn", "propChatBtn"})
            if (isShown(name)) shown[find(name)->position().x] = name;
        std::vector<std::string> names;
        // The row may begin anywhere, but from its first button on the steps must be 80: eight
        // buttons end 560 to the right of the first.
        float next = shown.empty() ? 0 : shown.begin()->first;
        for (const auto& [place, name] : shown) {
            EXPECT_EQ(place, next) << name << " leaves a gap";
            next += 80;
            names.push_back(name);
        }
        return names;
    }
    // The place counts the items of the list from above, beginning with 0. The time decides what
    // the touch means: the tests use 0.1 seconds for a tap and 1.5 for a long press.
    void touchBubble(std::size_t place, double seconds) {
        const engine::Node* bubble = find<engine::ListView>("chatList")->item(place)->children().front();
        const engine::Vec2 middle = bubble->childByName("root")->childByName("btn")->toWorldSpace({50, 30});
        engine::input().touchBegan(0, middle);
        pass(seconds);
        engine::input().touchEnded(0, middle);
        frame();
    }
    // Hands over the orders and empties the list, so that the next look sees just what came after
    // it.
    std::vector<std::string> takeOrders() { return std::exchange(orders, {}); }

    const std::string cake = "u:" + std::to_string(Cake);
    // Read anew at each question, so a test can change it between two chats.
    std::string canRecord = "yes";
    std::vector<std::string> orders;

private:
    const qel::Owner phone_ = qel::Owner::makeNew();
};

} // namespace

TEST_F(InputTest, OffersWhatTheChatAndThePhoneAllow) {
    comeInWithAPhone();
    openChat(cake);
    EXPECT_THAT(buttons(), ElementsAre("textChatBtn", "expChatBtn", "voiceChatBtn", "photoBtn", "cameraBtn",
                                       "inviteBtn", "beanChatBtn", "propChatBtn"));
    closeChat();
    // Changed while no chat is open, as the next one asks again. A phone that says no loses the
    // voice, the photo and the camera.
    canRecord = "no";
    session()->setIntegerForKey("q_u", 0); // no coins between two players
    openChat(cake);
    // Four buttons have gone from the middle and the end of the row, and the others must have
    // moved together.
    EXPECT_THAT(buttons(), ElementsAre("textChatBtn", "expChatBtn", "inviteBtn", "propChatBtn"));
    closeChat();
    canRecord = "yes";
    say(Cake, "在吗");
    openChat(cake);
    // The recorder takes the place of the edit box. It is left open on purpose when the chat
    // changes below.
    tap("voiceChatBtn");
    EXPECT_FALSE(isShown("editBox"));
    for (engine::Node* row : find<engine::ListView>("friendList")->items())
        if ((*row->userData<std::shared_ptr<ChatSession>>())->key == "u:10") tap(row->childByName("btn"));
    settle();
    // The chat "u:10" takes pictures and typed text, but offers no voice, invitations or gifts.
    EXPECT_THAT(buttons(), ElementsAre("photoBtn", "cameraBtn"));
    EXPECT_TRUE(isShown("editBox")) << "there the recorder has no button to close it";
}

TEST_F(InputTest, PanelsTakeTheirTurnsAndSendWhatIsChosen) {
    comeInWithAPhone();
    openChat(cake);
    tap("textChatBtn");
    EXPECT_TRUE(qel::findController<SocialBaseController>(find("chatBg")->parent()));
    tap("expChatBtn");
    settle();
    // Both panels may have a "name", so its text tells whether the phrases are still there beneath
    // the expressions.
    EXPECT_FALSE(isShown("name") && textOf("name") == text("content_common_chat1")) << "one panel at a time";
    pressBack();
    EXPECT_FALSE(find("chatBg")) << "it closes the panel, and not the chat";
    EXPECT_TRUE(isShown("expChatBtn"));
    tap("expChatBtn");
    settle();
    bus()->invoke("property_callback", "consumeSuccess -202"); // of a table, under the chat
    EXPECT_TRUE(find("chatBg"));
    // Choosing an expression sends it at once and closes the panel.
    tap(findBelow(find<engine::ListView>("listView")->item(0)->children().front(), "btn"));
    settle();
    EXPECT_FALSE(find("chatBg"));
    // A ready phrase is sent by itself and must leave alone what stands half written in the box.
    find<engine::EditBox>("editBox")->setText("写到一半");
    tap("textChatBtn");
    pass(0.3); // he sees it first
    engine::Node* column = find<engine::ListView>("listView")->item(0);
    tap(findBelow(column->children().front(), "btn"));
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "写到一半");
    // One upload succeeds and one fails. No picture was announced with imagePickerFinish before,
    // so the failure leaves no bubble, and the list below has a single picture.
    for (const std::string& outcome : {"imageUploadFinish " + upload(), std::string("imageUploadFail 500")}) {
        tap("photoBtn");
        bus()->invoke("imagePicker_callback", outcome);
        frame();
    }
    settle();
    EXPECT_THAT(bubbles(), ElementsAre(">表情：点赞", ">" + text("content_common_chat1"), ">" + text("text_image")));
}

TEST_F(InputTest, GivingAllOnesCoinsAsksFirst) {
    // Asks the hall and not the session, since the hall's number shows whether coins have really
    // moved.
    const auto coins = [this] {
        std::int64_t coins = 0;
        server.visit([&](hall::Hall& hall) { coins = hall.accounts.byId(self())->score; });
        return coins;
    };
    comeIn();
    int friendly = 0;
    server.visit([&](hall::Hall& hall) {
        hall.accounts.byId(self())->score = 700;
        friendly = hall.accounts.create("guest-friend", "小明").id; // players of the house take no coins
    });
    // The session has read its user already, so it has to be told of the 700 as well as the hall.
    session()->user.score = 700;
    say(friendly, "借我一点");
    openChat("u:" + std::to_string(friendly));
    tap("beanChatBtn");
    settle();
    engine::Node* amount = find<engine::ListView>("listView")->item(0)->children().front().get();
    // The tap below must hit the entry that gives everything, so its place in the list is checked
    // first.
    ASSERT_EQ(engine::as<engine::Label>(findBelow(amount, "num"))->text(), text("social_givescore_all"));
    tap(findBelow(amount, "btn"));
    settle();
    look("give-all-coins");
    // Up to here he was merely asked. The coins leave after "ok".
    EXPECT_EQ(coins(), 700);
    tap("ok");
    EXPECT_TRUE(passHere([&] { return coins() == 0; }));
}

TEST_F(InputTest, WhatTakesAWhileGoesToTheChatInWhichItBegan) {
    comeInWithAPhone();
    const std::string zhou = "u:" + std::to_string(Zhou);
    // A line from both of them puts both chats into the list, where the test can change from one
    // to the other.
    for (const int sender : {Zhou, Cake})
        say(sender, "在吗");
    director()->addNode("layout/userinfo.qel");
    pass(1);
    // The portrait is asked for first and its window closed before the answer. The picker now owes
    // two pictures, this one and the one for the chat.
    tap("editAvatarBtn");
    find("popup")->removeFromParent();
    frame();

    openChat(cake);
    tap("photoBtn");
    speak();
    tap("voiceChatBtn");
    for (engine::Node* row : find<engine::ListView>("friendList")->items())
        if ((*row->userData<std::shared_ptr<ChatSession>>())->key == zhou) tap(findBelow(row, "btn"));
    // Not the settle of ChatTest, which also waits until the mail is empty: the picture and the
    // voice are still on their way.
    ScreenTest::settle();
    ASSERT_EQ(chat()->currentSession->key, zhou);
    const std::string photo = upload();
    // The picker's answers carry no hint of what they are for, so they are matched by order: the
    // first belongs to the portrait, the second to the chat with Cake.
    for (const std::string& path : {upload(), photo}) // the first one is to be his portrait
        bus()->invoke("imagePicker_callback", "imageUploadFinish " + path);
    bus()->invoke("audioRecorder_callback", "voice.wav");
    settle();
    const auto attachments = [&](const std::string& key) {
        // A set is sorted, so the expectation below names the path of the photo before
        // "voice.wav", whichever was sent first.
        std::set<std::string> all;
        server.visit([&](hall::Hall& hall) {
            for (const hall::ChatMessage& line : hall.chats.read(self(), key, 0, 100))
                if (!line.attachment.empty()) all.insert(line.attachment);
        });
        return all;
    };
    EXPECT_THAT(attachments(cake), ElementsAre(photo, "voice.wav"));
    // This chat is open when the answers come, and still gets none of them.
    EXPECT_THAT(attachments(zhou), IsEmpty());
}

TEST_F(InputTest, ATapPlaysOpensOrJoinsAndALongerPressOffersTheRest) {
    comeInWithAPhone();
    const std::string here = "u:" + std::to_string(self());
    // The five lines become the places 0 to 4 that are touched below: a voice, an invitation, a
    // link, an own gift and plain words.
    say(Cake, here, {.type = "audio", .text = "[语音] 7", .attachment = "one"});
    say(Cake, here, {.text = "来我的房间", .action = "joinRoom:100200"});
    say(Cake, here, {.text = "www.example.org"});
    const int own = say(self(), cake, {.text = "红包", .action = "doAction:12"});
    say(Cake, here, {.text = "只是一句话"});
    openChat(cake);
    takeOrders();
    touchBubble(0, 0.1);
    EXPECT_THAT(takeOrders(), ElementsAre(StartsWith("platform audioPlayer start")));
    touchBubble(0, 0.1);
    EXPECT_THAT(takeOrders(), ElementsAre("platform audioPlayer stop"));
    // The invitation is touched twice, then the link, the own gift and the words. Of these five
    // taps two lead to an order.
    for (std::size_t place : {1, 1, 2, 3, 4})
        touchBubble(place, 0.1);
    EXPECT_THAT(takeOrders(), ElementsAre("offerRoom 100200", "browser www.example.org"))
        << "an invitation is followed once, and one's own gifts are for others";

    touchBubble(4, 1.5);
    tap("copy");
    EXPECT_THAT(takeOrders(), ElementsAre("platform pasteBoard 只是一句话"));
    pass(0.5);
    touchBubble(4, 1.5);
    tap("relay");
    pass(0.5);
    // The first chat of the list is the one that is open, so the copy turns up at its end as an
    // own line.
    tap(findBelow(find<engine::ListView>("sessionList")->item(0), "btn"));
    settle();
    EXPECT_EQ(bubbles().back(), ">只是一句话");
    touchBubble(3, 1.5);
    tap("delete");
    settle();
    EXPECT_THAT(bubbles(), testing::Not(testing::Contains(">红包")));
    // Taking back an own message removes it for the partner too, so the hall is asked as Cake. The
    // number is compared, not the text.
    server.visit([&](hall::Hall& hall) {
        for (const hall::ChatMessage& line : hall.chats.read(Cake, here, 0, 100))
            EXPECT_NE(line.id, own);
    });
}

TEST_F(InputTest, OnlyScrollingEndsAPress) {
    comeInWithAPhone();
    // Enough lines to fill the list, so that whatever arrives later has to move it.
    for (int i = 0; i < 12; ++i)
        say(Cake, "热闹");
    say(Cake, "u:" + std::to_string(self()), {.text = "来我的房间", .action = "joinRoom:100200"});
    openChat(cake);
    takeOrders();
    // Kept from the start, because the invitation is no longer the last item once others have
    // spoken.
    const engine::Node* bubble = find<engine::ListView>("chatList")->items().back()->children().front();
    const auto pressWhileOthersSpeak = [&](double seconds) {
        // Worked out for each press, since the lines of the press before have moved the bubble.
        const engine::Vec2 middle = bubble->childByName("root")->childByName("btn")->toWorldSpace({50, 50});
        engine::input().touchBegan(0, middle);
        const std::size_t before = chat()->messages.conversation.size();
        for (int i = 0; i < 2; ++i)
            say(Cake, "真热闹");
        // The finger is still down while both lines arrive, and that must not end the press.
        ASSERT_TRUE(passHere([&] { return chat()->messages.conversation.size() == before + 2; }));
        pass(seconds);
        engine::input().touchEnded(0, middle);
        pass(0.1);
    };
    pressWhileOthersSpeak(0.1);
    EXPECT_THAT(takeOrders(), ElementsAre("offerRoom 100200"));
    // At 0 the list stands at its newest line, so it has caught up after the finger was lifted.
    EXPECT_EQ(find<engine::ListView>("chatList")->innerPosition().y, 0) << "then he sees what they have said";
    pass(5);
    pressWhileOthersSpeak(1.5);
    EXPECT_TRUE(isShown("copy"));
}

TEST_F(InputTest, APictureThatDoesNotArriveSaysSo) {
    comeInWithAPhone();
    openChat(cake);
    tap("photoBtn");
    // The picture has been chosen but has no path yet. Its bubble already stands there as being
    // sent.
    bus()->invoke("imagePicker_callback", "imagePickerFinish");
    pass(0.5);
    EXPECT_EQ(textOf("state"), text("chat_sending"));
    bus()->invoke("imagePicker_callback", "imageUploadFail");
    pass(0.5);
    EXPECT_EQ(textOf("state"), text("chat_failed"));
    touchBubble(0, 1.5);
    EXPECT_FALSE(isShown("relay")) << "there is nothing to pass on yet";
    // The hall has never had this message, so deleting it must work on the screen alone.
    tap("delete");
    pass(0.5);
    EXPECT_THAT(bubbles(), IsEmpty());
}

TEST_F(InputTest, AVoiceEndsWithItsMessageOrByItself) {
    comeInWithAPhone();
    // The number in the text is close to the largest that a 32-bit int holds, 2,147,483,647, and a
    // thousand times as much would not fit. The voice must still start, and end when the player
    // says so.
    const int id =
        say(Cake, "u:" + std::to_string(self()), {.type = "audio", .text = "[语音] 2000000000", .attachment = "one"});
    openChat(cake);
    takeOrders();
    touchBubble(0, 0.1);
    bus()->invoke("audioPlayer_callback", "playing one");
    frame();
    // Without this report the next tap would count as the one that stops the voice.
    bus()->invoke("audioPlayer_callback", "finish one");
    frame();
    touchBubble(0, 0.1);
    EXPECT_THAT(takeOrders(),
                ElementsAre(StartsWith("platform audioPlayer start"), StartsWith("platform audioPlayer start")))
        << "one tap is enough to hear it again";
    // The second voice is still playing when its author takes the message back, and so it has to
    // fall silent.
    server.visit([&](hall::Hall& hall) { hall.chats.remove(Cake, id); });
    settle();
    EXPECT_THAT(takeOrders(), ElementsAre("platform audioPlayer stop"));
}

TEST_F(InputTest, APictureArrivesAndIsLookedAtLarge) {
    comeInWithAPhone();
    say(Cake, "u:" + std::to_string(self()), {.type = "image", .text = "[图片]", .attachment = upload()});
    openChat(cake);
    const auto* picture = find<engine::Sprite>("imgSprite");
    // The sprite is given its message when the picture has arrived; until then a tap would have
    // nothing to show.
    ASSERT_TRUE(passHere([&] { return picture->userData<std::shared_ptr<ChatMessage>>() != nullptr; }));
    touchBubble(0, 0.1);
    const auto* preview = find<engine::Sprite>("preview");
    ASSERT_TRUE(preview);
    // The picture is 800 wide, so more than 600 means that the large one is shown.
    EXPECT_TRUE(passHere([&] { return preview->contentSize().width > 600; }));
    tap("close");
    // Closing takes away the preview and leaves the chat beneath it open.
    EXPECT_FALSE(find("preview"));
    EXPECT_TRUE(find("chatList"));
}

TEST_F(InputTest, PicturesOfAnySizeStandBesideTheirPortrait) {
    comeInWithAPhone();
    openChat(cake);
    const auto* list = find<engine::ListView>("chatList");
    // One like a screen, one smaller than a portrait might be, one tall and one flat, so that both
    // width and height are put to the test.
    for (const engine::Size size : {engine::Size{1334, 750}, {40, 40}, {300, 900}, {2000, 200}}) {
        const hall::ChatMessage message{.type = "image", .text = "[图片]", .attachment = upload(size)};
        // Own bubbles are laid out apart from those of others, so both sides send each size. The
        // key names the partner, hence the two different ones.
        for (const auto& [sender, key] : {std::pair{Cake, "u:" + std::to_string(self())}, {self(), cake}}) {
            say(sender, key, message);
            settle();
            const engine::Node* item = list->item(list->itemCount() - 1);
            const engine::Node* root = item->children().front()->childByName("root");
            const engine::Node* picture = root->childByName("imgSprite");
            ASSERT_TRUE(passHere([&] { return picture->userData<std::shared_ptr<ChatMessage>>() != nullptr; }));
            // This box is measured within root. The position of root is added below to compare it
            // with the height of the whole item.
            const engine::Rect place = picture->boundingBox();
            EXPECT_FALSE(place.intersects(root->childByName("avatar")->boundingBox())) << size.width;
            EXPECT_GE(root->position().y + place.y, 0);
            EXPECT_LE(root->position().y + place.y + place.height, item->contentSize().height);
            look("chat-picture-" + std::to_string(int(size.width)) + (sender == Cake ? "" : "-own"));
        }
    }
}

TEST_F(InputTest, AGroupShowsItsMembersAndItsOwnerChangesThem) {
    comeInWithAPhone();
    int group = 0;
    server.visit([&](hall::Hall& hall) { group = hall.groups.create(self(), "周末牌局", {Cake, Zhou}); });
    say(Cake, "g:" + std::to_string(group), {.text = "周六见"});
    openChat("g:" + std::to_string(group));
    EXPECT_EQ(textOf("curSessionName"), "周末牌局");
    EXPECT_TRUE(isShown("groupAddBtn"));
    // The owner counts as well: he, Cake and Zhou make three.
    EXPECT_EQ(find<engine::ListView>("memberList")->itemCount(), 3u);
    EXPECT_EQ(find<engine::ListView>("memberList")->contentSize().height, 380);
    server.visit([&](hall::Hall& hall) { hall.groups.remove(group, Zhou); });
    closeChat();
    // The first answer about the members breaks off, so the right number can only come from a
    // second request.
    server.misbehave("/rest/group2/Group/" + std::to_string(group) + "/members", hall::Fault::cut());
    openChat("g:" + std::to_string(group));
    pass(6); // a silent hall is asked again
    settle();
    EXPECT_EQ(find<engine::ListView>("memberList")->itemCount(), 2u) << "he has left meanwhile";
    server.visit([&](hall::Hall& hall) { hall.groups.remove(group, Cake); });
    // The hall has changed the group by itself; this callback is what makes the open chat fetch
    // its members again.
    bus()->invoke("refreshList_callback", "remove");
    settle();
    EXPECT_EQ(find<engine::ListView>("memberList")->itemCount(), 1u);

    // Whoever is no longer in it hears why nothing arrives.
    server.visit([&](hall::Hall& hall) { hall.groups.remove(group, self()); });
    type("还有我吗");
    settle();
    // The refusal stands in the chat without ">", so it is not shown as something he said.
    EXPECT_THAT(bubbles(), ElementsAre("周六见", StartsWith("这条消息没有发出去")));
    touchBubble(1, 1.5);
    EXPECT_TRUE(isShown("copy"));
    EXPECT_FALSE(isShown("delete")) << "the hall does not keep it";
}

TEST_F(InputTest, NoticesTakeTurnsAboveTheMessages) {
    comeInWithAPhone();
    openChat(cake);
    const std::vector<Message*>& notices = session()->notices[Message::ChatKind];
    // With a single notice the next one would be the same, and the turns below would prove
    // nothing.
    ASSERT_EQ(notices.size(), 3u);
    // Finds the notice by its text, and gives the end of the list if the label shows none of them.
    const auto shown = [&] { return std::ranges::find(notices, textOf("noticeLabel"), &Message::content); };
    auto notice = shown();
    // After the last one the first has its turn again.
    const auto next = [&] { return notice + 1 == notices.end() ? notices.begin() : notice + 1; };
    ASSERT_NE(notice, notices.end());
    passQuickly(10);
    EXPECT_EQ(shown(), next());
    // Remembered before they are switched off, since the turns go on from here afterwards.
    notice = shown();
    session()->setBoolForKey("enable_chat_notice", false);
    pass(1);
    EXPECT_FALSE(isShown("noticeNode"));
    session()->setBoolForKey("enable_chat_notice", true);
    passQuickly(10);
    // Hiding them has not set them back to the first: the one after the last shown comes next.
    EXPECT_EQ(shown(), next());
}
