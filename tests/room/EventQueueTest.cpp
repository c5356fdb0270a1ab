/*
 * Checks that the event queue keeps its order while two threads fill it, and that dropping a
 * room's events spares the others. Pings stand for what a room server sends, GameMessage notices
 * for what the platform reports. Both go in through in() and come out one at a time through out(),
 * which gives null when nothing waits.
 */
#include "room/EventManager.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

std::unique_ptr<GameEvent> ping(int time) {
    auto message = std::make_unique<protocol::RMessageWrapper>();
    message->set_messagetype(protocol::RMessageWrapper::RPing);
    message->mutable_ping()->set_time(time);
    return std::make_unique<GameEvent>(std::move(message));
}

TEST(EventQueue, KeepsTheOrderOfTwoThreadsAtOnce) {
    constexpr int each = 20000;
    EventManager events;
    EXPECT_EQ(events.out(), nullptr);

    std::thread server([&] {
        for (int i = 0; i < each; ++i) {
            events.in(ping(i));
        }
    });
    std::thread platform([&] {
        for (int i = 0; i < each; ++i) {
            events.in(GameMessage(GAME_MESSAGE_AVATAR_CHANGE, std::to_string(i)));
        }
    });
    // Each counter is also the number expected next from its thread: the two kinds may mix freely,
    // but ping 5 has to come before ping 6.
    int messages = 0;
    int notices = 0;
    while (messages + notices < 2 * each) {
        const std::unique_ptr<GameEvent> event = events.out();
        if (!event) {
            std::this_thread::yield();
        } else if (event->getGameEventType() == GAME_EVENT_ROOM_MESSAGE) {
            ASSERT_EQ(event->getRoomMessage()->ping().time(), messages++);
        } else {
            ASSERT_EQ(event->getGameMessage()->getMessageBody(), std::to_string(notices++));
        }
    }
    server.join();
    platform.join();
    EXPECT_EQ(events.out(), nullptr);
}

TEST(EventQueue, ForgetsOnlyWhatBelongsToTheOldRoom) {
    EventManager events;
    events.in(ping(1));
    events.in(GameMessage(GAME_MESSAGE_ROOM_CONNECTED));
    events.in(GameMessage(GAME_MESSAGE_REMOVE_CHARGE_LOADING));
    events.in(GameMessage(GAME_MESSAGE_ROOM_DISCONNECTED, "true"));
    events.in(GameMessage(GAME_MESSAGE_ROOM_CONNECT_FAILED));
    events.in(GameMessage(GAME_MESSAGE_WEIXIN_PAY_SUCCESS, "order 7"));
    // Of the six events the ping and the three notices about the connection go; the other two stay
    // in their order.
    events.dropRoomEvents();

    EXPECT_EQ(events.out()->getGameMessage()->getMessageType(), GAME_MESSAGE_REMOVE_CHARGE_LOADING);
    EXPECT_EQ(events.out()->getGameMessage()->getMessageBody(), "order 7");
    EXPECT_EQ(events.out(), nullptr);
}

} // namespace
