// What is written here reaches the others, and what they write appears here, each in its place.
#include "ChatTest.h"

#include "engine/ui/Widget.h"
#include "hall/people/ChatLines.h"
#include "social/SocialDialog.h"
#include "ui/MainUtil.h"

#include <atomic>

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;

namespace {

class MessagesTest : public ChatTest {
protected:
    // Each text is its own number, so a gap, a doublet or a wrong order can be read straight from
    // the bubbles and compared with numbers().
    void sayNumbers(int first, int last) {
        for (int i = first; i <= last; ++i)
            say(Cake, std::to_string(i));
    }
    // Asks the hall's own store and not the screen, so it tells what has really arrived. The key
    // is seen from the given player's side: said(self(), cake) and said(Cake, "u:" and the number
    // of self()) read the same conversation.
    std::vector<std::string> said(int player, const std::string& key) {
        std::vector<std::string> texts;
        server.visit([&](hall::Hall& hall) {
            for (const hall::ChatMessage& line : hall.chats.read(player, key, 0, 100))
                texts.push_back(line.text);
        });
        return texts;
    }
    static engine::ListView* list() { return find<engine::ListView>("chatList"); }
    // The finger pulls the list down by that much.
    void pull(float way) {
        // The y axis points up, so a pull down by way ends at -way. The path is cut into ten moves
        // with a frame after each, because the list has to see a drag and not a jump: pull(140)
        // moves 14 in every frame.
        const engine::Vec2 from = middleOf(list());
        engine::input().touchBegan(0, from);
        for (int step = 1; step <= 10; ++step) {
            engine::input().touchMoved(0, from + engine::Vec2(0, -way) * (float(step) / 10));
            frame();
        }
        engine::input().touchEnded(0, from + engine::Vec2(0, -way));
        frame();
    }
    // Finds the row by the key of the session it carries, not by its place, since news reorder the
    // rows. The result is null when the chat has no row, and isMarked() and lastText() use it
    // unchecked, so ask them only about chats that are listed.
    static engine::Node* row(const std::string& key) {
        for (engine::Node* item : find<engine::ListView>("friendList")->items())
            if ((*item->userData<std::shared_ptr<ChatSession>>())->key == key) return item;
        return nullptr;
    }
    static bool isMarked(const std::string& key) { return row(key)->childByName("dot")->isVisible(); }
    static std::string lastText(const std::string& key) {
        return engine::as<engine::Label>(row(key)->childByName("content"))->text();
    }
    // Waits until the hall itself counts nobody as present, so that what is said afterwards cannot
    // slip through the old line. A failed ASSERT in here leaves only this helper, and the test
    // that called it goes on.
    void cutLine() {
        server.chatLines().cut();
        ASSERT_TRUE(passHere([&] { return server.chatLines().playersThere().empty(); }));
        pass(0.5);
    }
    // The hall knowing the player again is only half of it: settle() then gives the app time to
    // send what it kept and to read what it missed.
    void waitForLine() {
        ASSERT_TRUE(passQuickly([&] { return !server.chatLines().playersThere().empty(); }));
        settle();
    }
    // The number of messages already held is where the next page begins, counted from the newest.
    // With 9 held, as after a removal, the next ten are the 10th to the 19th from the end, so
    // nothing is skipped or read twice.
    void loadOlder() {
        chat()->loadMessageList(false, false, int(chat()->messages.conversation.size()));
        settle();
    }
    static std::vector<std::string> numbers(int first, int last) {
        std::vector<std::string> texts;
        for (int i = first; i <= last; ++i)
            texts.push_back(std::to_string(i));
        return texts;
    }
    const std::string cake = "u:" + std::to_string(Cake);
    const std::string zhou = "u:" + std::to_string(Zhou);
};

} // namespace

TEST_F(MessagesTest, ShowsWhatWasSaidInItsOrder) {
    comeIn();
    sayNumbers(1, 14);
    openChat();
    // A page has ten messages, so of fourteen the chat opens with 5 to 14.
    EXPECT_THAT(bubbles(), ElementsAre("5", "6", "7", "8", "9", "10", "11", "12", "13", "14"));
    // Typed is 他说"好" \o/ with quotes and a backslash. Both kinds of sign are dropped before
    // sending, which leaves 他说好 o/ on the player's screen and in the hall alike. The ">" in
    // bubbles() marks the player's own words.
    type("他说\"好\" \\o/");
    settle();
    say(Cake, "15");
    settle();
    EXPECT_THAT(bubbles(), testing::IsSupersetOf({"14", ">他说好 o/", "15"}));
    EXPECT_EQ(bubbles().back(), "15");
    EXPECT_THAT(said(Cake, "u:" + std::to_string(self())), testing::Contains("他说好 o/"))
        << "the service takes no quotes, and he sees what the others read";
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "");
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(MessagesTest, OlderMessagesComeWhenOneScrollsUp) {
    comeIn();
    sayNumbers(1, 23);
    openChat();
    pull(1000);
    settle();
    EXPECT_EQ(bubbles().size(), 10u) << "a pull that begins at the end only scrolls";
    // The node itself is kept over the loading, so the older messages must be put in above it
    // without building it anew. Its place is compared in world space, because its place inside the
    // list changes when the list grows.
    const engine::Node* read = list()->item(0);
    const float place = read->toWorldSpace({}).y;
    pull(140);
    EXPECT_TRUE(isShown("pullToRefreshNode"));
    settle();
    EXPECT_EQ(bubbles().size(), 20u);
    EXPECT_NEAR(read->toWorldSpace({}).y, place, 100)
        << "what was read stays before the eyes, where the pull has left it";
    engine::input().wheelTurned(middleOf(list()), {0, -5000}); // which cannot pull
    settle();
    EXPECT_EQ(bubbles().front(), "1");
    EXPECT_EQ(bubbles().size(), 23u);
    // All 23 messages are there by now, so a pull from the top can bring nothing more. It has to
    // say so, and must not add a page a second time.
    for (int i = 0; i < 2; ++i) {
        list()->jumpToTop();
        pull(140);
        settle();
    }
    EXPECT_EQ(textOf("pullToRefreshLabel"), text("pulltorefresh_nodata"));
    EXPECT_EQ(bubbles().size(), 23u);
}

TEST_F(MessagesTest, WhatIsTypedWithoutALineArrivesLater) {
    comeIn();
    say(Zhou, "〇");
    sayNumbers(1, 3);
    openChat(cake);
    server.chatLines().cut();
    ASSERT_TRUE(passHere([&] { return server.chatLines().playersThere().empty(); }));
    pass(0.5);
    type("四");
    EXPECT_TRUE(passHere([] { return textOf("msg") == text("chat_waits"); }));
    // Said while 四 still waits, so the hall receives 五 first. The bubbles have to follow the order
    // of the hall: 四 was typed earlier and yet ends up below 五.
    say(Cake, "五");
    say(Zhou, "六");
    type("七");
    ASSERT_TRUE(passQuickly([&] { return !server.chatLines().playersThere().empty(); })) << "the line heals by itself";
    settle();
    EXPECT_THAT(bubbles(), ElementsAre("1", "2", "3", "五", ">四", ">七"));
    pass(1);
    settle();
    EXPECT_TRUE(isMarked(zhou)) << "he has said something meanwhile";
    EXPECT_FALSE(isMarked(cake));

    // Also when the chat closes meanwhile, and because he is signed out.
    cutLine();
    type("八");
    // Text that was not sent is a draft of this chat. It must not turn up in the chat with Zhou,
    // and must be there again when this one is reopened.
    find<engine::EditBox>("editBox")->setText("写到一半");
    const User player = session()->user;
    // The user is emptied only while the chat closes and put back afterwards. What waits must
    // outlive both, and 八 is then expected in the hall although another chat is the one that
    // opens.
    session()->emptyUser();
    closeChat();
    session()->user = player;
    openChat(zhou);
    EXPECT_THAT(said(self(), cake), ElementsAre("1", "2", "3", "五", "四", "七", "八"));
    EXPECT_THAT(bubbles(), ElementsAre("〇", "六"));
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "");
    closeChat();
    openChat(cake);
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "写到一半");
}

TEST_F(MessagesTest, WhatIsTypedWithoutALineArrivesThoughACardLeadsToAnotherChat) {
    comeIn();
    say(Zhou, "1");
    say(Cake, "2");
    openChat(cake);
    cutLine();
    type("3");
    // Built by hand to stand for the player whose card is opened. The key has to be the one the
    // hall uses, since the button on the card leads to the chat of that key.
    const auto player = std::make_shared<ChatSession>();
    player->id = Zhou;
    player->type = "u";
    player->key = zhou;
    player->marker = "chat";
    chat()->showSocialInfoDialog(player);
    pass(0.5);
    // Written while the card lies over the chat, so it is a draft for Cake although the next chat
    // is Zhou's. It is looked for at the end, when Cake's chat is opened again.
    find<engine::EditBox>("editBox")->setText("写到一半");
    tap("blockBtn"); // which the chat hears when the card closes
    ASSERT_TRUE(passHere([] { return !engine::http().isWaiting(); }));
    tap("chatBtn");
    waitForLine();
    // The 3 was meant for Cake and is sent while Zhou's chat is open. It must go to the chat it
    // was typed in, and leave no bubble in the one on the screen.
    EXPECT_THAT(bubbles(), ElementsAre("1"));
    EXPECT_THAT(said(self(), cake), ElementsAre("2", "3"));
    closeChat();
    // Closing once must be enough: the chat reached through the card has taken the place of the
    // first and does not lie on top of it.
    EXPECT_FALSE(chat());
    openChat(cake);
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "写到一半");
}

// A hall that knows no wishes.
TEST_F(MessagesTest, OneChatThatFailsHoldsUpNoOther) {
    comeIn();
    session()->hallKnowsWishes = false;
    say(Zhou, "1");
    say(Cake, "1");
    openChat("u:1900000000\xff");
    EXPECT_EQ(chat()->currentSession->key, cake) << "that is no chat, so the newest one opens";
    // Zhou's messages are refused again and again, so his chat cannot be read. The 2 is typed
    // there and the 3 in Cake's chat, which must get through regardless: with the 1 from before,
    // two messages then stand in the hall.
    server.misbehave("/rest/message2/chat/session/" + zhou + "/messages", hall::Fault::refuse(500), 1000);
    tap(row(zhou)->childByName("btn"));
    type("2");
    tap(row(cake)->childByName("btn"));
    type("3");
    ASSERT_TRUE(passQuickly([&] { return said(self(), cake).size() == 2; }));
    server.misbehave("/rest/message2/chat/session/" + zhou + "/messages", hall::Fault::late(0), 0);
}

TEST_F(MessagesTest, WhatIsWrittenDuringACutArrivesInOrderThoughTheChatCloses) {
    comeIn();
    // Forty messages are sent in one go when the line returns. The limit is raised above that, so
    // that the hall's brake on fast writers plays no part here.
    server.visit([](hall::Hall& hall) { hall.chats.mostInARow = 100; });
    openChat(cake);
    cutLine();
    for (int i = 1; i <= 40; ++i)
        type(std::to_string(i));
    passQuickly(2);
    EXPECT_EQ(bubbles().size(), 40u) << "they stand there, and say that they are on their way";
    EXPECT_EQ(textOf("state"), text("chat_sending"));
    closeChat();
    // The mail is asked and not the chat, which is closed by then. It keeps the waiting messages
    // and goes on sending them without a screen.
    ASSERT_TRUE(passQuickly([] { return mail().isEmpty(); }));
    EXPECT_EQ(said(self(), cake), numbers(1, 40));
}

TEST_F(MessagesTest, WhatIsTakenBackBeforeItsAnswerGoesFromTheHallToo) {
    comeIn();
    // The hall numbers its messages one after the other, so the next one, the hasty message, will
    // be last + 1. The app cannot learn that number from an answer, but the fault below needs it.
    const int last = say(Cake, "早");
    openChat(cake);
    const auto hasty = ChatMessage::make(ChatMessage::Kind::Text, "说早了");
    // The hall is kept busy during the visit, so the message leaves the app but gets no answer
    // before the line is cut. The app cannot tell then whether the hall has it.
    server.visit([&](hall::Hall&) { // which takes it in a moment, and cannot say so
        chat()->sendMessage(hasty);
        frames(20);
        server.chatLines().cut();
    });
    ASSERT_TRUE(passQuickly([] { return !mail().line.isOpen(); }));
    ASSERT_TRUE(mail().canWithdraw(*hasty));
    chat()->deleteMessage(hasty);
    // The request to remove the message is cut off too. Taking it back must therefore be tried
    // again, or the message would stay in the hall although it has gone from the screen.
    server.misbehave("/rest/message2/chat/message/" + std::to_string(last + 1), hall::Fault::cut());
    type("这句算数");
    waitForLine();
    EXPECT_TRUE(passQuickly([&] { return said(self(), cake) == std::vector<std::string>{"早", "这句算数"}; }));
    EXPECT_THAT(bubbles(), ElementsAre("早", ">这句算数"));
}

TEST_F(MessagesTest, NothingNewDisappearsForAnOlderReading) {
    comeIn();
    sayNumbers(1, 3);
    openChat(cake);
    cutLine();
    // The answer is held back for half a second. The three frames after the line opens let the
    // request go out, and 4 and 5 then come over the line before that answer. It must be merged
    // with them: if it replaced the list, both would vanish.
    server.misbehave("/rest/message2/chat/session/" + cake + "/messages", hall::Fault::late(0.5));
    ASSERT_TRUE(passQuickly([&] { return mail().line.isOpen(); }));
    frames(3);
    sayNumbers(4, 5); // newer than the answer that is on its way
    settle();
    EXPECT_EQ(bubbles(), numbers(1, 5));
}

TEST_F(MessagesTest, WhatWasSaidWhileSomebodyWasBlockedIsReadIn) {
    comeIn();
    int group = 0;
    // A group is used because its chat stays open while one of its members is blocked or the talk
    // in it is silenced.
    server.visit([&](hall::Hall& hall) { group = hall.groups.create(Cake, "她的", {self()}); });
    const std::string key = "g:" + std::to_string(group);
    say(Cake, key, {.text = "1"});
    openChat(key);
    // Opens the card, taps the button and takes the card away again. The removal matters, since
    // the chat learns of the change only when the card closes. The first call blocks and the
    // second one lifts it.
    const auto tapBlock = [this, screen = chat()] {
        screen->showSocialInfoDialog(screen->currentSession);
        settle();
        tap("blockBtn");
        settle();
        screen->owner()->childByTag(SocialDialog::CardTag)->removeFromParent();
        settle();
    };
    tapBlock();
    say(Cake, key, {.text = "2"});
    settle();
    EXPECT_THAT(bubbles(), ElementsAre("1"));
    tapBlock();
    // By now 2 has been said but not shown. It must be fetched and put before 3, so merely letting
    // new messages through again would not be enough.
    say(Cake, key, {.text = "3"});
    settle();
    EXPECT_THAT(bubbles(), ElementsAre("1", "2", "3"));
}

TEST_F(MessagesTest, OnlyWhatWasOnTheScreenIsRead) {
    comeIn();
    say(Zhou, "在吗");
    say(Cake, "看这个");
    openChat(cake);
    // The copy has the same words as the message on the screen but goes to Zhou's chat, which is
    // not open. Writing there must not count as having read it: his row stays marked, and the hall
    // still names his chat as unseen.
    auto copy = std::make_shared<ChatMessage>();
    copy->content = "看这个";
    ChatSession other = *ChatSession::ofKey(zhou);
    mail().onWebSocketMessageSend(other, copy); // as passing it on does
    settle();
    EXPECT_TRUE(isMarked(zhou));
    server.visit([&](hall::Hall& hall) { EXPECT_EQ(hall.chats.unseen(self(), 0)->key, zhou); });
}

TEST_F(MessagesTest, WhatThePlayerSaysElsewhereAppearsAsHisOwn) {
    comeIn();
    // Written through the hall and not typed here, as from another device. Such messages have to
    // be known by their author: they get the ">" of the player's own words, and their row gets no
    // mark.
    say(self(), zhou, {.text = "1"});
    say(Cake, "2");
    openChat(cake);
    say(self(), cake, {.text = "在手机上"});
    say(self(), zhou, {.text = "也在手机上"});
    settle();
    EXPECT_THAT(bubbles(), ElementsAre("2", ">在手机上"));
    EXPECT_FALSE(isMarked(zhou)) << "he has said it himself";
}

TEST_F(MessagesTest, WhoReadsFurtherUpSeesHisOwnWords) {
    comeIn();
    sayNumbers(1, 40);
    openChat(cake);
    // Twenty messages are loaded now, enough to stand well above the end. An inner position of 0
    // is the end of the list, and negative values lie further up. A message from Cake must leave
    // the view there, while the player's own words bring it back to 0.
    loadOlder();
    list()->jumpToTop();
    say(Cake, "41");
    settle();
    EXPECT_LT(list()->innerPosition().y, -100);
    type("我也是");
    settle();
    EXPECT_EQ(list()->innerPosition().y, 0);
}

TEST_F(MessagesTest, TheNewsLeadToTheirOwnChatAlsoFromAnotherOne) {
    comeIn();
    say(Zhou, "1");
    say(Cake, "2"); // the newest
    // Zhou comes first although Cake wrote last, so a chat that merely opened the newest would
    // show 2 and fail. In the second round Zhou's chat is already open and has to give way.
    for (const auto& [key, text] : {std::pair{zhou, "1"}, {cake, "2"}}) {
        bus()->invoke("showNotification", "在吗 " + key);
        pass(0.5);
        // The stored key is overwritten after the notification has appeared. The button must go by
        // the key its own notification came with.
        session()->setStringForKey("push_msg_session", "u:10"); // of later news
        tap("visit");
        ASSERT_TRUE(passHere([this] { return hasLine(); }));
        settle();
        EXPECT_THAT(bubbles(), ElementsAre(text));
    }
    closeChat();
    EXPECT_FALSE(chat()) << "one chat lies over the other";
}

TEST_F(MessagesTest, ANewFaceShowsAlsoBesideWhatWasSaidBefore) {
    comeIn();
    int bo = 0;
    server.visit([&](hall::Hall& hall) { bo = hall.accounts.create("bo", "阿波").id; });
    say(bo, "一");
    const std::string key = "u:" + std::to_string(bo);
    openChat(key);
    // Compares the picture frame itself, so equal faces mean the very same frame and not just a
    // similar picture.
    const auto face = [](const engine::Node* place) {
        return engine::as<engine::Sprite>(findBelow(const_cast<engine::Node*>(place), "avatar"))->spriteFrame();
    };
    const engine::SpriteFrame* before = face(list()->item(0));
    EXPECT_EQ(before, face(row(key)));
    // The level decides which face is shown. The app hears of the change only with the next
    // message, and then the row, the old bubble and the new one must all show the same frame.
    server.visit([&](hall::Hall& hall) { hall.accounts.byId(bo)->level = 5; });
    say(bo, "二");
    settle();
    EXPECT_NE(face(row(key)), before);
    for (std::size_t place : {0, 1})
        EXPECT_EQ(face(list()->item(place)), face(row(key))) << place;
}

TEST_F(MessagesTest, GoesOnWhereItWasAfterATable) {
    comeIn();
    say(Zhou, "1");
    say(Cake, "2");
    openChat();
    // The chat opened with Cake, who wrote last. Going over to Zhou by hand makes the way back
    // tell whether the chosen chat is kept, and not simply the newest one.
    tap(row(zhou)->childByName("btn"));
    settle();
    cutLine();
    type("3");
    find<engine::EditBox>("editBox")->setText("写到一半");
    // The button has to stand in the same place after the other scene is gone, so coming back must
    // not move the input row.
    const engine::Vec2 place = find("expChatBtn")->position();
    director()->pushScene("layout/evening.qel");
    frames(3);
    say(Zhou, "4");
    engine::director().popScene();
    frames(3);
    waitForLine();
    // 4 reached the hall during the other scene, and 3 only when the line was back. So 3 stands
    // last, although it was typed first.
    EXPECT_THAT(bubbles(), ElementsAre("1", "4", ">3"));
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "写到一半");
    EXPECT_EQ(find("expChatBtn")->position(), place);
}

TEST_F(MessagesTest, ANewGroupHasItsOwnMessagesThoughAMatchHasTheSameNumber) {
    comeIn();
    int group = 0;
    server.visit([&](hall::Hall& hall) { group = hall.groups.create(self(), "周末牌局", {Cake}); });
    say(Cake, "g:" + std::to_string(group), {.text = "周六见"});
    // The same number behind "mm:" names another chat, which does not exist here. The whole key
    // counts and not only its number, or the note that the chat is gone would stay when the group
    // opens.
    openChat("mm:" + std::to_string(group));
    EXPECT_THAT(bubbles(), ElementsAre(text("chat_gone")));
    bus()->invoke("refreshList_callback", "create g:" + std::to_string(group));
    settle();
    EXPECT_THAT(bubbles(), ElementsAre("周六见"));
    EXPECT_EQ(textOf("curSessionName"), "周末牌局");
}

TEST_F(MessagesTest, MessagesOfOtherChatsOnlyMarkTheirRow) {
    comeIn();
    say(Zhou, "1");
    say(Cake, "2");
    openChat(cake);
    settle();
    say(Zhou, "3");
    settle();
    EXPECT_TRUE(isMarked(zhou));
    EXPECT_THAT(bubbles(), ElementsAre("2"));
    // The message reaches the open chat at once, but the list of chats gets a moment to be read
    // again before its order and last words are checked.
    pass(1);
    settle();
    EXPECT_EQ(find<engine::ListView>("friendList")->item(0), row(zhou)) << "the newest one stands above";
    EXPECT_EQ(lastText(zhou), "3");
    EXPECT_TRUE(isMarked(zhou));
    closeChat();
    openChat(cake); // the mark is remembered
    EXPECT_TRUE(isMarked(zhou));
    tap(row(zhou)->childByName("btn"));
    settle();
    EXPECT_FALSE(isMarked(zhou));
    EXPECT_THAT(bubbles(), ElementsAre("1", "3"));

    // There is no row yet that could be marked, so the list has to be read anew to get one. The
    // open chat must keep its bubbles meanwhile.
    const int snow = 1'900'000'004; // writes for the first time
    say(snow, "在吗");
    settle();
    settle();
    ASSERT_TRUE(row("u:" + std::to_string(snow)));
    EXPECT_TRUE(isMarked("u:" + std::to_string(snow)));
    EXPECT_THAT(bubbles(), ElementsAre("1", "3"));

    // These two are written while no chat is open. The marks must then come from what the hall
    // tells when the list is read, since nothing on the screen has seen the messages arrive.
    closeChat();
    say(Zhou, "4");
    say(snow, "5");
    openChat(cake);
    for (const int player : {Zhou, snow})
        EXPECT_TRUE(isMarked("u:" + std::to_string(player))) << "both have written meanwhile";
}

TEST_F(MessagesTest, AChatOpensThoughTheListIsReadUnderTheFinger) {
    comeIn();
    say(Zhou, "1");
    say(Cake, "2");
    openChat(cake);
    // The place is remembered and not the button, because the rows may be rebuilt while the finger
    // is down. Lifting it at the same place must still open Zhou's chat.
    const engine::Vec2 place = middleOf(row(zhou)->childByName("btn"));
    engine::input().touchBegan(0, place);
    frame();
    say(Cake, "3");
    chat()->loadSessionList(false);
    // Waits until the new list has come in before the finger lifts; otherwise the two would not
    // meet.
    ASSERT_TRUE(passHere([] { return !engine::http().isWaiting(); }));
    engine::input().touchEnded(0, place);
    settle();
    EXPECT_THAT(bubbles(), ElementsAre("1"));
    EXPECT_EQ(lastText(cake), "3") << "it is read again";
}

TEST_F(MessagesTest, WhatBelongsToAChatStaysWithIt) {
    comeIn();
    int own = 0;
    int hers = 0;
    server.visit([&](hall::Hall& hall) {
        // The player founds the first group and is only a member of the second. So the first shows
        // three members and the button to add some, and neither may remain when the other chat
        // opens.
        own = hall.groups.create(self(), "我的", {Cake, Zhou});
        hers = hall.groups.create(Cake, "她的", {self()});
    });
    const std::string ownKey = "g:" + std::to_string(own);
    const std::string herKey = "g:" + std::to_string(hers);
    openChat(ownKey);
    EXPECT_EQ(find<engine::ListView>("memberList")->itemCount(), 3u);
    EXPECT_TRUE(isShown("groupAddBtn"));
    // One box serves all chats, so the pointer stays good across them. Its text has to be put away
    // and brought back with each change of chat.
    auto* box = find<engine::EditBox>("editBox");
    box->setText("只给我们看");
    // The members of her group cannot be read. The list must be emptied when the chat changes and
    // not first when an answer arrives, or the three members of the own group would stand beside
    // her name.
    server.misbehave("/rest/group2/Group/" + std::to_string(hers) + "/members", hall::Fault::refuse(500), 3);
    tap(row(herKey)->childByName("btn"));
    settle();
    EXPECT_EQ(find<engine::ListView>("memberList")->itemCount(), 0u);
    EXPECT_FALSE(isShown("groupAddBtn"));
    EXPECT_EQ(box->text(), "");
    tap(row(ownKey)->childByName("btn"));
    settle();
    EXPECT_EQ(box->text(), "只给我们看");
}

TEST_F(MessagesTest, SaysThatAChatIsClosedToThePlayer) {
    comeIn();
    openChat("g:999");
    // Half a minute is long enough for repeated requests to show. A chat that is gone is a final
    // answer, unlike a hall that fails for a moment, so asking on would be useless.
    passQuickly(30);
    EXPECT_THAT(bubbles(), ElementsAre(text("chat_gone")));
    EXPECT_LE(server.requests("/rest/message2/chat/session/g:999/messages").size(), 2u) << "once for each line";
}

TEST_F(MessagesTest, WhoHasSignedOutNeitherReadsNorWrites) {
    comeIn();
    say(Cake, "1");
    openChat(cake);
    // Only the hall ends the sign-in, and the app still holds its user. So it is the hall that
    // must keep back the 2 and refuse the 3. The store is read from Cake's side, where the 2 still
    // arrives.
    server.visit([&](hall::Hall& hall) { hall.accounts.signOut(session()->user.sessionId); });
    say(Cake, "2");
    type("3");
    pass(0.5);
    EXPECT_THAT(bubbles(), ElementsAre("1"));
    EXPECT_THAT(said(Cake, "u:" + std::to_string(self())), ElementsAre("1", "2"));
}

TEST_F(MessagesTest, ANewChatAppearsWhenTheListIsBackAtItsTop) {
    comeIn();
    int stranger = 0;
    const int first = hall::housePlayers().front().id;
    const int regretted = say(first, "说错了");
    // Fills the list with a row for each house player, so that it is long enough to be scrolled.
    // The one who wrote first stands furthest down, where the player will be looking.
    server.visit([&](hall::Hall& hall) {
        for (const hall::HousePlayer& player : hall::housePlayers())
            if (player.id != first) hall.chats.write(player.id, "u:" + std::to_string(self()), {.text = "你好"});
        stranger = hall.accounts.create("stranger", "stranger").id;
    });
    openChat(cake);
    auto* chats = find<engine::ListView>("friendList");
    chats->jumpToBottom();
    say(stranger, "在吗");
    passQuickly(3);
    settle();
    EXPECT_FALSE(row("u:" + std::to_string(stranger))) << "who looks further down is not disturbed";
    // The upper edge of the content, not its lower one. It stays the same for the eye when the
    // content grows or shrinks below, so it shows whether the list has jumped.
    const auto wayDown = [&] { return chats->innerPosition().y + chats->innerSize().height; };
    const float place = wayDown();
    server.visit([&](hall::Hall& hall) { hall.chats.remove(first, regretted); });
    settle();
    EXPECT_EQ(lastText("u:" + std::to_string(first)), "") << "what is taken back goes there too";
    EXPECT_NEAR(wayDown(), place, 1);
    // Back at the top nobody is reading further down any more, so the list that was held back may
    // be put in, and the stranger gets a row.
    chats->jumpToTop();
    pass(1.5);
    settle();
    EXPECT_TRUE(row("u:" + std::to_string(stranger)));
}

TEST_F(MessagesTest, ALatePageStaysOutOfTheNextChat) {
    comeIn();
    say(Zhou, "老周");
    say(Cake, "桂花糕");
    openChat(cake);
    // Zhou's page comes 0.3 seconds late, when Cake's chat is already open again. An answer has to
    // be checked against the chat it was asked for before it is shown.
    server.misbehave("/rest/message2/chat/session/" + zhou + "/messages", hall::Fault::late(0.3));
    tap(row(zhou)->childByName("btn"));
    tap(row(cake)->childByName("btn"));
    settle();
    EXPECT_THAT(bubbles(), ElementsAre("桂花糕"));
}

TEST_F(MessagesTest, AsksAgainWhenTheHallDoesNotAnswer) {
    comeIn();
    say(Cake, "早");
    // The list and the messages fail separately, so both have to be asked again on their own. The
    // player reads that loading waits, and needs to do nothing.
    server.misbehave("/rest/message2/chat/sessions", hall::Fault::refuse(500));
    server.misbehave("/rest/message2/chat/session/" + cake + "/messages", hall::Fault::refuse(500), 2);
    director()->addNode("layout/social.qel");
    EXPECT_TRUE(passHere([] { return textOf("msg") == text("load_waits"); }));
    EXPECT_TRUE(passQuickly([] { return !bubbles().empty(); }));
    EXPECT_THAT(bubbles(), ElementsAre("早"));
}

TEST_F(MessagesTest, TakesBackWhatItsAuthorTakesBack) {
    comeIn();
    say(Zhou, "早");
    // This is Zhou's last message and his chat is not open. Taking it back must still reach his
    // row, which falls back to the words before it.
    const int elsewhere = say(Zhou, "我也说错了");
    const int regretted = say(Cake, "说错了");
    say(Cake, "对不起");
    openChat(cake);
    type("没关系");
    settle();
    server.visit([&](hall::Hall& hall) {
        EXPECT_TRUE(hall.chats.remove(Cake, regretted));
        EXPECT_TRUE(hall.chats.remove(Zhou, elsewhere));
    });
    settle();
    EXPECT_THAT(bubbles(), ElementsAre("对不起", ">没关系"));
    EXPECT_EQ(lastText(zhou), "早");
    EXPECT_EQ(lastText(cake), "没关系");
    // The player's own message was the newest, so the row must fall back to 对不起, the last one left
    // in the chat.
    chat()->deleteMessage(chat()->messages.conversation.messages().back());
    settle();
    EXPECT_EQ(lastText(cake), "对不起");
}

TEST_F(MessagesTest, ARefusedMessageLeavesTheOthersInOrder) {
    comeIn();
    int group = 0;
    server.visit([&](hall::Hall& hall) { group = hall.groups.create(Cake, "她的", {self()}); });
    const std::string key = "g:" + std::to_string(group);
    // Hides the helper of the same name, since these numbers have to go to the group and not to
    // the player alone.
    const auto sayNumbers = [&](int first, int last) {
        for (int i = first; i <= last; ++i)
            say(Cake, key, {.text = std::to_string(i)});
    };
    sayNumbers(1, 30);
    openChat(key);
    type("  ");
    type("\\\"");
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "\\\"") << "nothing is left of it to send";
    // From here on the player is no member, so the hall refuses each message. Every refusal leaves
    // a note among the bubbles and puts the words back into the box.
    server.visit([&](hall::Hall& hall) { hall.groups.remove(group, self()); });
    for (int i = 0; i < 12; ++i) {
        type("等等我");
        settle();
    }
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "等等我") << "nobody types it twice";
    // During the visit the hall cannot answer, so both messages are on their way when the first
    // refusal comes. The second must not overwrite the first in the box: they are joined with a
    // space.
    server.visit([&](hall::Hall&) { // who is quick has written the next one before he hears of the first
        type("一");
        type("二");
    });
    settle();
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "一 二");
    EXPECT_THAT(bubbles().back(), testing::HasSubstr("不在"));
    const auto withoutNotes = [] {
        std::vector<std::string> texts = bubbles();
        std::erase_if(texts, [](const std::string& text) { return text.starts_with("这条消息没有发出去"); });
        return texts;
    };
    // Thirty messages were said and the last ten were shown. One more page must give 11 to 30, so
    // the notes in between may not shift where that page begins.
    server.visit([&](hall::Hall& hall) { hall.groups.add(group, self()); });
    loadOlder();
    EXPECT_EQ(withoutNotes(), numbers(11, 30));
    cutLine();
    sayNumbers(31, 32);
    waitForLine();
    loadOlder();
    EXPECT_EQ(withoutNotes(), numbers(1, 32));
    // 32 numbers, and a note for each refused message: twelve from the loop and one each for 一 and
    // 二.
    EXPECT_EQ(bubbles().size(), 32u + 14u);
}

TEST_F(MessagesTest, WhatIsSaidTooFastWaitsInTheLine) {
    comeIn();
    openChat(cake);
    // Two are taken and the third is held back. It must neither be lost nor returned to the box,
    // as a refused one would be, but wait until the hall will have it.
    server.visit([](hall::Hall& hall) { hall.chats.mostInARow = 2; });
    for (int i = 1; i <= 3; ++i)
        type(std::to_string(i));
    const auto taken = [this] { return said(self(), cake).size(); };
    ASSERT_TRUE(passHere([&] { return taken() == 2; }));
    pass(0.5);
    EXPECT_EQ(taken(), 2u);
    server.chatLines().cut(); // the next line is not in a row with it
    server.visit([](hall::Hall& hall) { hall.chats.mostInARow = 30; });
    waitForLine();
    EXPECT_THAT(said(self(), cake), ElementsAre("1", "2", "3"));
}

TEST_F(MessagesTest, SendsWhatWasKeptThoughTheSameWasSaidBefore) {
    comeIn();
    // The hall already has a 好 from the player when the second one is typed. Comparing only the
    // text would take the waiting message for delivered, and it would be lost.
    say(self(), cake, {.text = "好"});
    sayNumbers(1, 2);
    openChat(cake);
    cutLine();
    type("好");
    closeChat();
    // The next line ends before the hall has taken anything.
    std::atomic<bool> isLost = false; // said by the hall's thread
    hall::SocketService service;
    service.opened = [](std::shared_ptr<hall::Socket>, const hall::Request&) {};
    // Frames without "b":1, are passed over. At the first one that has it the socket is cut, so
    // the app has sent its message and gets no answer. It must keep it until the real service is
    // back.
    service.received = [&](hall::Socket& socket, const std::string& data, bool) {
        if (data.find("\"b\":1,") == data.npos) return;
        isLost = true;
        socket.cut();
    };
    service.closed = [](hall::Socket&) {};
    server.answerSockets("/socket/json/im/0", service);
    director()->addNode("layout/social.qel", cake);
    ASSERT_TRUE(passHere([&] { return bool(isLost); }));
    server.answerSockets("/socket/json/im/0", server.chatLines().sockets());
    waitForLine();
    // Exactly one more 好 than before: the first attempt must not have dropped the message, nor the
    // second doubled it.
    EXPECT_THAT(said(self(), cake), ElementsAre("好", "1", "2", "好"));
    EXPECT_TRUE(mail().isEmpty());
}

TEST_F(MessagesTest, MissesNothingWhenThePageIsSlowerThanTheLine) {
    comeIn();
    say(Zhou, "〇");
    sayNumbers(1, 3);
    openChat(zhou);
    cutLine();
    // The page takes 1.5 seconds. The 4 is said after it was asked for and before the line is
    // back, so it falls between the two, and only 5 comes over the new line. The gap has to be
    // closed by reading again.
    server.misbehave("/rest/message2/chat/session/" + cake + "/messages", hall::Fault::late(1.5));
    tap(row(cake)->childByName("btn"));
    pass(0.2);
    server.misbehave("/rest/message2/chat/sessions", hall::Fault::late(2), 3); // which would open the chat again
    say(Cake, "4");
    ASSERT_TRUE(passQuickly([&] { return !server.chatLines().playersThere().empty(); }));
    pass(0.2);
    say(Cake, "5");
    ASSERT_TRUE(passHere([&] { return bubbles().size() >= 4; }));
    settle();
    EXPECT_EQ(bubbles(), numbers(1, 5));
}

TEST_F(MessagesTest, WhatIsTakenBackWhileThereIsNoLineGoesToo) {
    comeIn();
    const int first = say(Cake, "早就说错了");
    sayNumbers(1, 60);
    const int second = say(Cake, "说错了");
    sayNumbers(61, 65);
    openChat(cake);
    cutLine();
    server.visit([&](hall::Hall& hall) { hall.chats.remove(Cake, second); });
    waitForLine();
    // The last page held ten: 57 to 60, the regretted one, and 61 to 65. Without it nine are left,
    // and the next ten begin at 56, which gives 47 to 65.
    EXPECT_EQ(bubbles(), numbers(57, 65));
    loadOlder();
    EXPECT_EQ(bubbles(), numbers(47, 65));

    // Further up than one looks back, whether the player reads there or not.
    sayNumbers(66, 70);
    const int third = say(Cake, "又说错了");
    sayNumbers(71, 130);
    settle();
    // All there is: the first message, the numbers 1 to 130 and the third regretted one make 132.
    // The loop ends only when that many are held.
    while (chat()->messages.conversation.size() < 132)
        loadOlder();
    list()->jumpToBottom();
    cutLine();
    server.visit([&](hall::Hall& hall) { hall.chats.remove(Cake, third); });
    waitForLine();
    EXPECT_EQ(bubbles(), numbers(81, 130)) << "the others come when he scrolls up";
    while (chat()->messages.conversation.size() < 131)
        loadOlder();
    // Now the player stands at the very top, so the old messages may not be dropped as they were
    // above. All of them must remain, and only the one that was taken back may go, which leaves 1
    // to 130.
    list()->jumpToTop();
    cutLine();
    server.visit([&](hall::Hall& hall) { hall.chats.remove(Cake, first); });
    waitForLine();
    EXPECT_EQ(bubbles(), numbers(1, 130));
}

TEST_F(MessagesTest, WhatTheHallFailsToKeepIsSentAgain) {
    comeIn();
    say(Cake, "1");
    openChat(cake);
    server.visit([&](hall::Hall& hall) {
        // While the trigger stands, each new message fails in the database. The hall then drops
        // the line instead of refusing, so the app may not treat the 2 as answered. It sends it
        // again, and before the 3.
        hall.store.run(
            "CREATE TRIGGER full BEFORE INSERT ON chat_messages BEGIN SELECT RAISE(ABORT, 'disk full'); END");
    });
    type("2");
    ASSERT_TRUE(passHere([&] { return server.chatLines().playersThere().empty(); }));
    server.visit([&](hall::Hall& hall) { hall.store.run("DROP TRIGGER full"); });
    type("3");
    waitForLine();
    EXPECT_THAT(bubbles(), ElementsAre("1", ">2", ">3"));
}

// The hall lets nobody write that much. Here it comes all the same.
TEST_F(MessagesTest, AFloodOfLongMessagesDoesNotHoldUpTheScreen) {
    comeIn();
    openChat("g:1");
    constexpr std::size_t Many = 900;
    server.visit([&](hall::Hall& hall) {
        // Written straight into the store in one visit, so they reach the app close together: 900
        // messages of 4000 letters each.
        for (std::size_t i = 0; i < Many; ++i)
            hall.chats.write(Cake, "g:1", {.text = std::string(4000, 'x')});
    });
    ASSERT_TRUE(passHere([&] { return chat()->messages.conversation.size() == Many; }));
    frames(3);
    const auto items = list()->items();
    // Items far from the view stay empty and only those near it have children. Building all 900 at
    // once would stop the screen. The last one is in view and must be built.
    EXPECT_LT(std::ranges::count_if(items, [](auto* item) { return item->childCount() > 0; }), 100);
    EXPECT_EQ(list()->innerPosition().y, 0) << "who reads the newest goes on with them";
    EXPECT_GT(items.back()->childCount(), 0u);

    // Scrolled to, they get their bubbles, and what is read stays.
    list()->setInnerPosition({0, -20000});
    frames(3);
    // The first frames may still correct heights, as items get their bubbles only now. After that
    // the position must hold, or the text would drift while being read.
    const float place = list()->innerPosition().y;
    frames(3);
    EXPECT_EQ(list()->innerPosition().y, place);
}

TEST_F(MessagesTest, OnlyTheHallDecidesHowLargeItsWordsAre) {
    comeIn();
    std::string markup;
    // Each piece has 61 characters, so the loop stops after 64 of them, at 3904. If the stated
    // sizes were obeyed, 64 pictures of 1024 would stand about 65500 high, far beyond the 4000
    // allowed below.
    while (markup.size() < 3900)
        markup += "<img src='bubble_other.png' width='1024' height='1024'/><br/>";
    say(Cake, "u:" + std::to_string(self()), {.type = "text/html", .text = markup});
    openChat(cake);
    EXPECT_LT(list()->item(0)->contentSize().height, 4000);
    EXPECT_TRUE(engine::as<engine::Widget>(findBelow(list()->item(0), "btn"))->isEnabled()) << "it can be deleted";
    // The same markup from number 10, whose chat has its own rules: its pictures are held to the
    // same height, but its messages cannot be deleted, so their button is off.
    say(10, "u:" + std::to_string(self()), {.type = "text/html", .text = markup});
    say(10, "u:" + std::to_string(self()), {.type = "text/html", .text = "<b>欢迎</b>"});
    closeChat();
    openChat("u:10");
    for (const engine::Node* item : list()->items())
        EXPECT_LT(item->contentSize().height, 4000);
    EXPECT_FALSE(engine::as<engine::Widget>(findBelow(list()->items().back(), "btn"))->isEnabled());
}

// Whatever a broken or hostile service sends ends nothing and runs nothing.
TEST_F(MessagesTest, OutlivesSenselessFrames) {
    std::shared_ptr<hall::Socket> line;
    hall::SocketService service;
    service.opened = [&](std::shared_ptr<hall::Socket> socket, const hall::Request&) {
        if (!line) line = std::move(socket); // on a thread of the hall: a later one leaves it alone
    };
    // Set before the player comes in, so that the app's first line already leads to this service.
    server.answerSockets("/socket/json/im/0", service);
    comeIn();
    hasLines = false;
    say(Cake, "早");
    openChat(cake);
    ASSERT_TRUE(line);
    std::vector<std::string> calls;
    // Each handler only notes its name and returns an empty text. They write into a local vector,
    // so they have to be removed before the test ends.
    for (const char* name : {"give", "property", "user", "block", "joinRoom"})
        bus()->addHandler(name, [&calls, name](const std::string&) { return calls.emplace_back(name), ""; });

    const std::string megabyte(1 << 20, 'x');
    std::vector<std::string> frames = {"",
                                       "{",
                                       "[]",
                                       "null",
                                       "{}",
                                       R"({"b":"2"})",
                                       R"({"b":5,"a":-1,"g":1e99})",
                                       R"({"b":3,"g":0})",
                                       R"({"b":99,"f":{"f":[]}})"};
    // Seven types, three texts and five attachments make 105 frames, which follow the nine
    // malformed ones. 35 of them carry a whole megabyte of text.
    for (const std::string type : {"", "text/plain", "text/html", "exp", "image", "audio", "hologram"})
        for (const std::string& text : {megabyte, std::string("<a href='give:1'><b>"), std::string("%s%n 99999999999")})
            for (const std::string attachment : {"", "-100", "-2147483648", "99999999999", "/upload/../../etc/passwd"})
                frames.push_back(R"({"b":2,"a":0,"f":")" + cake + R"(","i":-5,"l":")" + type + R"(","k":")" + text +
                                 R"(","m":"give:1000 100201","o":")" + attachment + R"("})");
    for (const std::string& sent : frames)
        line->send(sent);
    settle();
    settle();
    // Clicking comes last, since a message may look harmless until it is tapped. Neither showing
    // nor clicking one may reach a handler.
    for (const auto& message : chat()->messages.conversation.messages())
        chat()->clickMessage(*message);
    EXPECT_THAT(calls, IsEmpty()) << "nobody gives away what is not his";
    closeChat();
    for (const char* name : {"give", "property", "user", "block", "joinRoom"})
        bus()->removeFunction(name);
}
