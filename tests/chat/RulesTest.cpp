// What a chat is, without a screen or a hall.
#include "social/chat/Outbox.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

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

std::vector<std::string> texts(Outbox& outbox) {
    std::vector<std::string> texts;
    for (const Outbox::Letter& letter : outbox.letters())
        texts.push_back(letter.message->content);
    return texts;
}

// Sends all that waits, from that number on.
void sendAll(Outbox& outbox, int number, int newestKnown) {
    for (Outbox::Letter& letter : outbox.letters()) {
        letter.message->id = number++;
        letter.after = newestKnown;
    }
}

} // namespace

TEST(ConversationTest, HasEachMessageOnceAndInOrderWhereverItComesFrom) {
    using Side = Conversation::Side;
    Conversation conversation;
    EXPECT_EQ(conversation.add(message(7), Side::Bottom), 0u);
    EXPECT_EQ(conversation.add(message(9), Side::Bottom), 1u);
    EXPECT_EQ(conversation.add(message(8), Side::Bottom), 1u) << "it was on its way for longer";
    EXPECT_FALSE(conversation.add(message(9), Side::Top));
    for (int id : {6, 5, 4})
        EXPECT_EQ(conversation.add(message(id), Side::Top), 0u);
    EXPECT_THAT(ids(conversation), ElementsAre(4, 5, 6, 7, 8, 9));
    EXPECT_TRUE(conversation.remove(6));
    EXPECT_FALSE(conversation.remove(6));
    EXPECT_THAT(ids(conversation), ElementsAre(4, 5, 7, 8, 9));
}

TEST(OutboxTest, SendsAgainOnlyWhatTheHistoryDoesNotShow) {
    Outbox outbox;
    for (const char* text : {"哈哈", "哈哈", "在吗", "哈哈"})
        outbox.add({message(0, text), "u:1"});
    outbox.add({message(0, "大家好"), "g:12"});
    sendAll(outbox, 1, 40);
    ASSERT_TRUE(outbox.confirm(1, 41)); // the line is cut before the others are confirmed
    EXPECT_THAT(outbox.doubts(), IsEmpty());
    outbox.loseLine();
    ASSERT_EQ(outbox.doubts().size(), 2u);
    EXPECT_EQ(outbox.doubts()[0].after, 41);
    EXPECT_FALSE(outbox.confirm(2, 50)) << "that number means nothing any more";

    // The second one has arrived as well. The first is no proof of it, and neither is what the other one says.
    outbox.settle("u:1", {message(41, "哈哈", 1), message(42, "在吗", 0), message(43, "哈哈", 1)});
    EXPECT_THAT(texts(outbox), ElementsAre("在吗", "哈哈", "大家好"));
    ASSERT_EQ(outbox.doubts().size(), 1u);
    outbox.settle("g:12", {});
    EXPECT_THAT(outbox.doubts(), IsEmpty());
}

TEST(OutboxTest, KeepsWhatWaitsForTheNextTime) {
    Outbox outbox;
    EXPECT_EQ(outbox.write(), "");
    outbox.add({message(0, "他说\"好\"\n"), "u:1"});
    sendAll(outbox, 1, 40);
    outbox.add({message(0, "还没有发"), "u:1"});
    outbox.loseLine();

    Outbox later;
    later.read(outbox.write());
    EXPECT_THAT(texts(later), ElementsAre("他说\"好\"\n", "还没有发"));
    ASSERT_EQ(later.doubts().size(), 1u);
    EXPECT_EQ(later.doubts()[0].after, 40);
    for (const char* broken : {"", "[", "{}", "[1, null, {}]"})
        Outbox().read(broken);
}
