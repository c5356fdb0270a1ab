/*
 * Feeds framed messages to a RoomStream in pieces of many sizes and looks at what reaches the
 * shared event queue. phrase() builds a frame, receive() hands bytes to the stream, and
 * takePhrases() empties the queue. An unreadable message costs only itself, while a broken size or
 * an overfull queue stops the stream until stop() and start(). The queue outlives each test, so a
 * test has to leave it empty for the next.
 */
#include "room/RoomStream.h"
#include "engine/core/Log.h"
#include "room/EventManager.h"

#include <gtest/gtest.h>

#include <vector>

using namespace std::string_literals;

namespace {

std::string phrase(const std::string& text) {
    protocol::RMessageWrapper message;
    message.set_messagetype(protocol::RMessageWrapper::RGameMessage);
    protocol::RGameMessage* chat = message.mutable_gamemessage();
    chat->set_userid(1);
    chat->set_content(text);
    chat->set_contentidx(0);
    chat->set_gender(1);
    chat->set_sender("Lin");
    return RoomFrames::frame(message);
}

// The texts of the messages that have been queued.
std::vector<std::string> takePhrases() {
    std::vector<std::string> texts;
    while (const auto event = EventManager::sharedEventManager()->out()) {
        texts.push_back(event->getRoomMessage()->gamemessage().content());
    }
    return texts;
}

class RoomStreamTest : public testing::Test {
protected:
    RoomStreamTest() {
        engine::setLogSink([this](const std::string& line) { log.push_back(line); });
    }
    // The sink writes to log through this, so it has to be gone before the fixture is.
    ~RoomStreamTest() override { engine::setLogSink({}); }

    bool receive(const std::string& bytes) { return stream.receive(bytes.data(), bytes.size()); }

    RoomStream stream;
    std::vector<std::string> log;
};

TEST_F(RoomStreamTest, WritesTheSizeInFrontOfAMessage) {
    protocol::RMessageWrapper message;
    message.set_messagetype(protocol::RMessageWrapper::RPing);
    message.mutable_ping()->set_time(5);
    // 0x07 is the size of the seven bytes that follow: type 29 as field 1, then field 30 with two
    // bytes, which hold the time 5.
    EXPECT_EQ(RoomFrames::frame(message), "\x07\x08\x1d\xf2\x01\x02\x08\x05"s);

    const std::string large = phrase(std::string(280, 'x'));
    // A size takes seven bits a byte, the lowest first: 0x2c + 2 * 128 = 300, and with these two
    // bytes the frame has 302.
    EXPECT_EQ(large.substr(0, 2), "\xac\x02");
    EXPECT_EQ(large.size(), 302u);
}

TEST_F(RoomStreamTest, FindsEveryMessageWhereverTheChunksEnd) {
    const std::vector<std::string> texts{"hello", std::string(300, 'x'), "", "bye"};
    std::string bytes;
    for (const std::string& text : texts) {
        bytes += phrase(text);
    }
    // One stream serves all the cuts, so a byte left over from one would spoil the next. Where
    // first and second are equal, an empty chunk is passed too.
    for (std::size_t first = 0; first <= bytes.size(); ++first) {
        for (std::size_t second = first; second <= bytes.size(); second += 1 + second % 7) {
            receive(bytes.substr(0, first));
            receive(bytes.substr(first, second - first));
            receive(bytes.substr(second));
            ASSERT_EQ(takePhrases(), texts) << "cut at " << first << " and " << second;
        }
    }
    for (const char byte : bytes.substr(0, bytes.size() - 1)) {
        receive({byte});
    }
    EXPECT_EQ(takePhrases().size(), 3u);
    receive(bytes.substr(bytes.size() - 1));
    EXPECT_EQ(takePhrases(), std::vector<std::string>{"bye"});
}

TEST_F(RoomStreamTest, PassesOverAMessageThatCannotBeRead) {
    // The suffix s keeps zero bytes that would otherwise end the text. Each entry has a correct
    // size in front, so the stream still finds where the next message begins.
    const std::string unreadable[] = {
        "\x02\x08\x05"s,             // a type that does not exist
        "\x02\x12\x00"s,             // no type
        "\x01\xff"s,                 // no message at all
        "\x00"s,                     // nothing
        "\x05\x08\x1d\xf2\x01\x00"s, // a ping without its time
    };
    for (const std::string& bytes : unreadable) {
        log.clear();
        EXPECT_TRUE(receive(phrase("before") + bytes + phrase("after")));
        EXPECT_EQ(takePhrases(), (std::vector<std::string>{"before", "after"}));
        EXPECT_EQ(log, std::vector<std::string>{"Room message phrase fail"});
    }
}

TEST_F(RoomStreamTest, GivesUpOnAStreamThatHasLostItsStep) {
    // The second size is 1 + 64 * 16384 = 1048577.
    const std::string broken[] = {
        "\xff\xff\xff\xff\x01", // a size of more than four bytes
        "\x81\x80\x40"s,        // one byte more than a message may have
    };
    for (const std::string& bytes : broken) {
        log.clear();
        EXPECT_FALSE(receive(phrase("before") + bytes));
        // A broken stream swallows what comes and returns true; false is for the call that finds
        // the break.
        EXPECT_TRUE(receive(phrase("lost"))); // reported once
        EXPECT_TRUE(stream.isBroken());
        EXPECT_EQ(takePhrases(), std::vector<std::string>{"before"});
        EXPECT_EQ(log.size(), 1u);

        stream.stop();
        stream.start();
        EXPECT_TRUE(receive(phrase("again")));
        EXPECT_EQ(takePhrases(), std::vector<std::string>{"again"});
    }
}

TEST_F(RoomStreamTest, GivesUpWhenTheTableIsFlooded) {
    std::string flood;
    // Nobody takes events meanwhile, so the queue reaches its limit within one call of receive().
    for (std::size_t i = 0; i < EventManager::MostMessages + 100; ++i) {
        flood += phrase("");
    }
    EXPECT_FALSE(receive(flood));
    EXPECT_TRUE(stream.isBroken());
    EventManager::sharedEventManager()->in(GameMessage(GAME_MESSAGE_ROOM_DISCONNECTED)); // is never lost
    std::size_t waiting = 0;
    while (const auto event = EventManager::sharedEventManager()->out()) {
        ++waiting;
    }
    EXPECT_EQ(waiting, EventManager::MostMessages + 1);
}

TEST_F(RoomStreamTest, StartsAnewWithoutTheHalfMessageOfTheLastConnection) {
    // These are 9 of the frame's 23 bytes; if they were kept, the next frame would be taken for
    // their rest.
    receive(phrase("lost").substr(0, 9));
    stream.stop();
    stream.start();
    receive(phrase("fresh"));
    EXPECT_EQ(takePhrases(), std::vector<std::string>{"fresh"});
}

} // namespace
