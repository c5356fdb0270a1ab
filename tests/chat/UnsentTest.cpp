// What a player has paid for, said or picked reaches its chat, also when its answer is lost and he comes back later.
#include "ChatTest.h"

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// Drives the chat window against a test hall and a pretended phone, and compares what the hall has
// stored with what the player did. Most tests enter through comeInWithAPhone(), open a chat, then
// disturb the hall with a fault, a cut line or a visit() that keeps it busy while the player acts.
// comeBackLater() plays his return; mail() holds what is still waiting and empties as the hall
// takes it. said() and coins() read the hall's own records, so a message sent twice or a gift paid
// twice shows up there even if the screen looks right.
class UnsentTest : public ChatTest {
protected:
    UnsentTest() {
        const auto answer = [this](const std::string& order) {
            // Questions whether the phone can do something are answered but not recorded, so tests
            // can compare orders with exactly the work the phone was given.
            if (order.starts_with("check") || order.ends_with("check")) return std::string("yes");
            orders.push_back(order);
            // Stopping the recorder yields the path of the recording, which must come back at the
            // end of a later upload order.
            return order.starts_with("audioRecorder stop") ? std::string("/voices/1.wav") : std::string();
        };
        for (const char* module : {"platform", "imagePicker"})
            bus()->addHandler(module, answer, phone_);
    }
    // The handler writes to members of this fixture, so its owner leaves before they are
    // destroyed.
    ~UnsentTest() override { phone_.leave(); }

    void comeInWithAPhone() {
        openWindow();
        startUp({.game = server.url(), .upload = server.url(), .download = server.url()});
        signIn();
        loadGameData();
        server.visit([this](hall::Hall& hall) {
            hall.chats.onWritten = nullptr;
            hall.accounts.byId(self())->played = 100;
            // The hall chooses the number, so friendKey() is of use only after this; before it,
            // the key would be "u:0".
            friendId = hall.accounts.create("guest-x", "阿明").id;
            hall.friends.request(self(), friendId, "");
            hall.friends.accept(friendId, self());
        });
        runScene();
        director()->addNode("layout/sheets.qel");
        frame();
    }
    // The program has ended meanwhile, or he has signed out.
    void comeBackLater() {
        // What the session knew is copied before emptyUser() and put back afterwards, so the same
        // player returns. The chat closes in between, while nobody is signed in.
        const User player = session()->user;
        const bool hallKnowsWishes = session()->hallKnowsWishes;
        session()->emptyUser();
        if (chat()) closeChat();
        session()->user = player;
        session()->hallKnowsWishes = hallKnowsWishes;
        // Called for its effect, with the player in place again: waiting messages are taken up
        // without a chat being open. The voice test expects the new upload order as soon as this
        // returns.
        mail();
    }
    // The first emote that nobody has for nothing.
    void tapEmote() {
        tap("expChatBtn");
        settle();
        tap(findBelow(find<engine::ListView>("listView")->item(0)->children().back(), "btn"));
    }
    void giveCoins() {
        // Passes by the gift dialog and hands the gift straight to mail(). A chat must be open,
        // since its current session is used, and it should be friendKey()'s, since the coins go to
        // friendId in any case.
        mail().give(*chat()->currentSession,
                    {{"a", "give_score"}, {"v", std::to_string(friendId)}, {"x", "score=200"}, {"y", friendKey()}},
                    text("social_givescore_content"), nullptr);
    }
    std::string friendKey() const { return "u:" + std::to_string(friendId); }
    // Text and attachment are joined, so a picture or voice can be recognised by the end of its
    // line. What others have said in the chat is left out.
    std::vector<std::string> said(const std::string& key) {
        std::vector<std::string> texts;
        server.visit([&](hall::Hall& hall) {
            for (const hall::ChatMessage& line : hall.chats.read(self(), key, 0, 100))
                if (line.sender == self() && line.id > 0) texts.push_back(line.text + line.attachment);
        });
        return texts;
    }
    std::int64_t coins() {
        std::int64_t score = 0;
        server.visit([&](hall::Hall& hall) { score = hall.accounts.byId(self())->score; });
        return score;
    }
    void tapBubble(std::size_t place) {
        const engine::Node* bubble = find<engine::ListView>("chatList")->item(place)->children().front();
        // The place is worked out before the touch, because the frames that follow may change the
        // list.
        const engine::Vec2 middle = bubble->childByName("root")->childByName("btn")->toWorldSpace({50, 50});
        engine::input().touchBegan(0, middle);
        frame();
        engine::input().touchEnded(0, middle);
        frame();
    }

    const std::string cake = "u:" + std::to_string(Cake);
    const std::string zhou = "u:" + std::to_string(Zhou);
    int friendId = 0;
    std::vector<std::string> orders; // to the phone

private:
    const qel::Owner phone_ = qel::Owner::makeNew();
};

constexpr const char* Tomato = "/rest/game2/property/consume/2";

} // namespace

TEST_F(UnsentTest, APaidEmoteArrivesInTheChatInWhichItWasTapped) {
    comeInWithAPhone();
    say(Zhou, "在吗");
    openChat(cake);
    tap("expChatBtn");
    settle();
    const std::int64_t before = coins();
    // The hall answers nothing until this visit returns, so the player changes to another chat
    // while his payment is still open.
    server.visit([&](hall::Hall&) { // it is slow
        tap(findBelow(find<engine::ListView>("listView")->item(0)->children().back(), "btn"));
        for (engine::Node* row : find<engine::ListView>("friendList")->items())
            if ((*row->userData<std::shared_ptr<ChatSession>>())->key == zhou) tap(findBelow(row, "btn"));
    });
    settle();
    EXPECT_EQ(chat()->currentSession->key, zhou);
    EXPECT_THAT(said(cake), ElementsAre(StartsWith("表情")));
    EXPECT_THAT(said(zhou), IsEmpty());

    closeChat();
    openChat(cake);
    tap("expChatBtn");
    settle();
    // The same again, but now the whole window closes before the answer; mail() has to finish the
    // work without it.
    server.visit([&](hall::Hall&) {
        tap(findBelow(find<engine::ListView>("listView")->item(0)->children().back(), "btn"));
        closeChat();
    });
    ASSERT_TRUE(passHere([] { return mail().isEmpty(); }));
    EXPECT_EQ(said(cake).size(), 2u);
    // Two emotes at 200 coins each.
    EXPECT_EQ(coins(), before - 400);
}

TEST_F(UnsentTest, WhatIsPaidIsSentWhenThePlayerComesBack) {
    comeInWithAPhone();
    openChat(friendKey());
    const std::int64_t before = coins();
    std::size_t count = said(friendKey()).size();
    // Two faults with two wishes each make four rounds, and each round must add exactly one line
    // to the chat.
    for (const hall::Fault& fault : {hall::Fault::cut(), hall::Fault::refuse(403)}) { // the second: his session is over
        const struct {
            const char* path;
            std::function<void()> wish;
        } wishes[] = {{Tomato, [this] { tapEmote(); }}, {"/rest/user2/action", [this] { giveCoins(); }}};
        for (const auto& [path, wish] : wishes) {
            // Counted before the wish, so that the wait below sees this round's request and not
            // one of an earlier round.
            const std::size_t asked = server.requests(path).size();
            server.misbehave(path, fault);
            wish();
            ASSERT_TRUE(passHere([&] { return server.requests(path).size() > asked && !engine::http().isWaiting(); }));
            EXPECT_EQ(said(friendKey()).size(), count) << path;
            comeBackLater();
            ASSERT_TRUE(passHere([] { return mail().isEmpty(); })) << path;
            EXPECT_EQ(said(friendKey()).size(), ++count) << path;
            // Coming back has closed the chat, and the next wish needs it open.
            openChat(friendKey());
        }
    }
    EXPECT_EQ(coins(), before - 4 * 200) << "once each";
}

TEST_F(UnsentTest, AGiftThatWaitsStandsInItsChat) {
    comeInWithAPhone();
    openChat(friendKey());
    server.misbehave("/rest/user2/action", hall::Fault::cut(), 2);
    giveCoins();
    ASSERT_TRUE(passHere([] { return isShown("state"); }));
    EXPECT_EQ(textOf("state"), text("chat_sending"));
    EXPECT_EQ(bubbles().back(), ">送出 一份礼物");
    EXPECT_FALSE(mail().canWithdraw(*mail().waiting(friendKey()).back())) << "the hall may have taken the coins";
    ASSERT_TRUE(passHere([] { return mail().isEmpty(); }));
    // The general words of the waiting gift give way to the hall's line, which names the amount.
    settle();
    EXPECT_THAT(bubbles().back(), testing::HasSubstr("200 金币"));
}

TEST_F(UnsentTest, AGiftWithoutAnAnswerStaysInItsChatWhereTheHallKnowsNoWishes) {
    comeInWithAPhone();
    // Without this knowledge a lost gift is not repeated unasked: it is shown as failed until the
    // player taps it. comeBackLater() keeps the setting.
    session()->hallKnowsWishes = false;
    openChat(friendKey());
    server.misbehave("/rest/user2/action", hall::Fault::refuse(502));
    giveCoins();
    ASSERT_TRUE(passHere([] { return textOf("state") == text("chat_failed"); }));
    EXPECT_EQ(bubbles().back(), ">" + text("gift_unanswered"));
    look("gift-unanswered");
    comeBackLater();
    openChat(friendKey());
    ASSERT_TRUE(passHere([] { return isShown("state"); }));
    tapBubble(bubbles().size() - 1);
    settle();
    EXPECT_THAT(bubbles().back(), testing::HasSubstr("200 金币")) << "he has decided so";
}

TEST_F(UnsentTest, AFileThatDidNotArriveGoesOutAgain) {
    comeInWithAPhone();
    openChat(cake);
    tap("photoBtn");
    // Forgets what the button ordered, so the one order expected below is the upload that the tap
    // on the failed picture causes.
    orders.clear();
    // The path contains a space, so it has to be taken as the whole rest of the message and passed
    // on uncut.
    bus()->invoke("imagePicker_callback", "imagePickerFinish /my pictures/lake.png");
    bus()->invoke("imagePicker_callback", "imageUploadFail");
    ASSERT_TRUE(passHere([] { return textOf("state") == text("chat_failed"); }));
    tapBubble(0);
    EXPECT_THAT(orders, ElementsAre(EndsWith(" /my pictures/lake.png")));
    const std::string lake = upload();
    bus()->invoke("upload_callback", lake);
    settle();
    EXPECT_THAT(said(cake), ElementsAre(EndsWith(lake)));

    // He signs out while a voice is on its way.
    speak();
    frame();
    orders.clear();
    comeBackLater();
    ASSERT_THAT(orders.back(), testing::AllOf(StartsWith("upload "), EndsWith(" /voices/1.wav")));
    bus()->invoke("audioRecorder_callback", ""); // the first upload: nobody is signed in for it
    // Answers the upload ordered on his return, which reports through another callback than the
    // recorder's own.
    bus()->invoke("upload_callback", "/upload/1.wav");
    ASSERT_TRUE(passHere([] { return mail().isEmpty(); }));
    EXPECT_THAT(said(cake), ElementsAre(EndsWith(lake), EndsWith("/upload/1.wav")));
}

TEST_F(UnsentTest, AFileThatThePhoneDoesNotKeepIsShownAsNotSent) {
    comeInWithAPhone();
    openChat(cake);
    tap("photoBtn");
    // No path follows the word, so there is nothing that could be uploaded again later.
    bus()->invoke("imagePicker_callback", "imagePickerFinish");
    frame();
    comeBackLater();
    openChat(cake);
    ASSERT_TRUE(passHere([] { return textOf("state") == text("chat_failed"); }));
    tapBubble(0);
    EXPECT_TRUE(passHere([] { return textOf("msg") == text("chat_no_file"); }));
}

// Two messages of the same words, one of which he takes back: the other one stays.
TEST_F(UnsentTest, OfTwoThatAreAlikeTheOneThatWasTakenBackGoes) {
    comeInWithAPhone();
    openChat(cake);
    say(Cake, "早");
    settle();
    // Equal words in two separate messages: deleting must go by the message itself, not by its
    // text.
    const auto first = ChatMessage::make(ChatMessage::Kind::Text, "在吗");
    const auto second = ChatMessage::make(ChatMessage::Kind::Text, "在吗");
    server.visit([&](hall::Hall&) {
        chat()->sendMessage(first);
        frames(20);
        // The first message has had 20 frames to go out; the second is sent after the cut.
        server.chatLines().cut();
        chat()->sendMessage(second);
    });
    ASSERT_TRUE(passHere([] { return !mail().line.isOpen(); }));
    chat()->deleteMessage(second);
    // Goes on for 20 rounds whatever happens, so that a message wrongly sent again would have time
    // to arrive.
    for (int i = 0; i < 20; ++i) {
        pass(1);
        settle();
    }
    EXPECT_TRUE(mail().isEmpty());
    EXPECT_THAT(said(cake), ElementsAre("在吗"));
}

TEST_F(UnsentTest, WhatWasTakenBackGoesAlsoWhenTheProgramEndsBefore) {
    comeInWithAPhone();
    openChat(cake);
    const int last = say(Cake, "早");
    settle();
    const auto hasty = ChatMessage::make(ChatMessage::Kind::Text, "说早了");
    server.visit([&](hall::Hall&) {
        chat()->sendMessage(hasty);
        frames(20);
        server.chatLines().cut();
    });
    ASSERT_TRUE(passHere([] { return !mail().line.isOpen(); }));
    const std::string path = "/rest/message2/chat/message/" + std::to_string(last + 1);
    // The hall's own code is not reached here, so the line stays until the deletion is asked for
    // again.
    server.answer(path, [](const hall::Request&) { return hall::Reply{502, ""}; });
    chat()->deleteMessage(hasty);
    // Nearly always the hall had it when the line was cut, and is asked in vain to delete it.
    passHere([&] { return !server.requests(path).empty(); }, 1);
    settle();
    server.answer(path, {});
    // The wish to delete must outlast the signing out, just as a message does.
    comeBackLater();
    for (int i = 0; i < 20; ++i) {
        pass(1);
        settle();
    }
    EXPECT_THAT(said(cake), IsEmpty());
    EXPECT_TRUE(mail().isEmpty());
}
