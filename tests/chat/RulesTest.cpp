// What a chat is, without a screen or a hall.
#include "framework/JsonUtil.h"
#include "social/chat/Outbox.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// The variant tells whose message it is: 1 marks the player's own, 0 what the other one says. The
// outbox tests rely on that.
std::shared_ptr<ChatMessage> message(int id, const std::string& text = {}, int variant = 0) {
    auto made = std::make_shared<ChatMessage>();
    made->id = id;
    made->content = made->sendText = text;
    made->variant = variant;
    return made;
}

std::vector<int> ids(const Conversation& conversation) {
    std::vector<int> ids;
    for (const auto& each : conversation.messages())
        ids.push_back(each->id);
    return ids;
}

std::vector<std::string> texts(const Outbox& outbox) {
    std::vector<std::string> texts;
    for (const Letter& letter : outbox.letters())
        texts.push_back(letter.message->content);
    return texts;
}

// Sends all that waits, from that number on.
void sendAll(Outbox& outbox, int number, int newestKnown) {
    // Gives the letters consecutive numbers and one common "after", the newest message known when
    // they left. That id is what doubt() returns once the line is lost.
    for (Letter& letter : outbox.letters()) {
        letter.number = number++;
        letter.after = newestKnown;
    }
}

} // namespace

TEST(ConversationTest, HasEachMessageOnceAndInOrderWhereverItComesFrom) {
    using Side = Conversation::Side;
    Conversation conversation;
    // The result is the place where the message went in: 7 at 0, 9 at 1, and the late 8 pushes 9
    // back and takes 1 itself. A refused message has no place at all, which is not the same as
    // place 0.
    EXPECT_EQ(conversation.add(message(7), Side::Bottom), 0u);
    EXPECT_EQ(conversation.add(message(9), Side::Bottom), 1u);
    EXPECT_EQ(conversation.add(message(8), Side::Bottom), 1u) << "it was on its way for longer";
    EXPECT_FALSE(conversation.add(message(9), Side::Top));
    for (int id : {6, 5, 4})
        EXPECT_EQ(conversation.add(message(id), Side::Top), 0u);
    EXPECT_THAT(ids(conversation), ElementsAre(4, 5, 6, 7, 8, 9));
    EXPECT_TRUE(conversation.remove(6));
    EXPECT_FALSE(conversation.remove(6));
    // There is no 3 to remove, but the conversation remembers the id, and so refuses it when it
    // comes with an older page.
    EXPECT_FALSE(conversation.remove(3));
    EXPECT_FALSE(conversation.add(message(3), Side::Top)) << "it was taken back while the page was on its way";
    EXPECT_THAT(ids(conversation), ElementsAre(4, 5, 7, 8, 9));

    EXPECT_EQ(conversation.readUpTo(), 9);
    conversation.openGap();
    conversation.add(message(12), Side::Bottom);
    // A second gap behind 12 must not move the mark: reading still ends at 9, before the first
    // one. Closing the gap lets it go on to 12.
    conversation.openGap();
    EXPECT_EQ(conversation.readUpTo(), 9) << "10 and 11 may be missing";
    conversation.closeGap();
    EXPECT_EQ(conversation.readUpTo(), 12);
}

TEST(OutboxTest, SendsAgainOnlyWhatTheHistoryDoesNotShow) {
    Outbox outbox;
    // The same text three times, so that a match by text alone has to count how often it was sent.
    for (const char* text : {"哈哈", "哈哈", "在吗", "哈哈"})
        outbox.add({message(0, text)});
    sendAll(outbox, 1, 40);
    ASSERT_TRUE(outbox.findOnItsWay(1));
    // Taking the first letter as message 41 also moves the others' starting point from 40 to 41.
    outbox.take(outbox.findOnItsWay(1), 41); // the line is cut before the others are confirmed
    EXPECT_FALSE(outbox.doubt());
    outbox.loseLine(false);
    EXPECT_EQ(outbox.doubt(), 41);
    EXPECT_FALSE(outbox.findOnItsWay(2)) << "that number means nothing any more";

    // The second one has arrived as well. The first is no proof of it, and neither is what the other one says.
    outbox.settle({message(41, "哈哈", 1), message(42, "在吗", 0), message(43, "哈哈", 1)});
    // Of the letters 2, 3 and 4, message 43 settles the second. Message 41 is not newer than the
    // doubt and 42 is not his own, so 3 and 4 stay to be sent again.
    EXPECT_THAT(texts(outbox), ElementsAre("在吗", "哈哈"));
    EXPECT_FALSE(outbox.doubt());

    sendAll(outbox, 5, 43);
    outbox.loseLine(true);
    EXPECT_FALSE(outbox.doubt()) << "the hall itself knows what it has taken";
    // Without doubt the letters still have to go out again, so they must not count as sent.
    EXPECT_FALSE(outbox.letters().front().isOnItsWay());
}

TEST(OutboxTest, KeepsWhatWaitsForTheNextTime) {
    Outbox outbox;
    outbox.add({message(0, "他说\"好\"\n"), "a1", 1'800'000'000});
    // Sent before the others are added, so the first letter alone carries the 40 that doubt() must
    // give after reading.
    sendAll(outbox, 1, 40);
    outbox.add({message(0, "5 金币"), "b2", 1'800'000'000, {{"a", "give_score"}, {"x", "score=5"}}});
    outbox.add({message(0, "[图片]"), "c3"});
    outbox.letters().back().awaitsFile = true;
    outbox.letters().back().file = "/my pictures/lake.png";

    rapidjson::Document list(rapidjson::kArrayType);
    outbox.write("u:1", false, list);
    // Goes through a string and back, so the quotes, the line break and the gift have to survive
    // the escaping.
    const rapidjson::Document kept = JsonUtil::getDocument(JsonUtil::docToString(list));
    Outbox later;
    for (const rapidjson::Value& record : JsonUtil::getArray(kept)) {
        EXPECT_EQ(JsonUtil::getString(record, "to"), "u:1");
        later.add(Outbox::read(record));
    }
    EXPECT_THAT(texts(later), ElementsAre("他说\"好\"\n", "5 金币", "[图片]"));
    EXPECT_EQ(later.doubt(), 40);
    EXPECT_EQ(later.letters().front().wish, "a1");
    EXPECT_EQ(later.letters()[1].gift, outbox.letters()[1].gift);
    EXPECT_TRUE(later.letters().back().awaitsFile);
    EXPECT_EQ(later.letters().back().file, "/my pictures/lake.png");
    // A record that is no object must do no harm; there is nothing else to expect of it.
    Outbox::read(rapidjson::Value());
}

TEST(ChatSessionTest, OnlyWhatReadsBackAsItselfNamesAChat) {
    for (const char* key : {"u:100201", "g:1", "r:100200", "mm:3"})
        EXPECT_TRUE(ChatSession::ofKey(key)) << key;
    // Some of these hold a number that a lenient parser would accept: "u:01" and "u:1 " would both
    // be read as 1 but written back as "u:1". The long one does not fit an integer.
    for (const char* key : {"", "u", "u:", "u:0", "u:-3", "u:1900000000\xff", "u:1 ", "u:01", "x:1", ":1", "../u:1",
                            "u:99999999999999999999", "100201"})
        EXPECT_FALSE(ChatSession::ofKey(key)) << key;
}
