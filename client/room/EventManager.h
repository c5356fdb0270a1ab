// The queue between the room connection and the table. The connection appends from whatever thread it hears from the
// server on; the table takes one event a frame, in the order in which they came. Nobody waits for the other: the queue
// is locked for a single append or removal only.
#pragma once

#include "room/GameEvent.h"

#include <deque>
#include <memory>
#include <mutex>

class EventManager {
public:
    // A table that is used hardly lets one message wait, and an app that comes back from the background finds some
    // hundreds. A server that goes beyond this is talking nonsense.
    static constexpr std::size_t MostMessages = 4096;

    // Kept until the process ends.
    static EventManager* sharedEventManager();

    void in(std::unique_ptr<GameEvent> event);
    void in(GameMessage message) { in(std::make_unique<GameEvent>(std::move(message))); }

    // The same for a message of the server. False when too many events wait already; the message is then lost.
    bool in(std::unique_ptr<protocol::RMessageWrapper> message);

    // The oldest event, or null when there is none.
    std::unique_ptr<GameEvent> out();

    // Forgets what an earlier room connection has left behind: its messages, and the notices that it opened, closed or
    // failed. The next table would take them for its own. Answers of the platform stay.
    void dropRoomEvents();

private:
    std::mutex mutex_;
    std::deque<std::unique_ptr<GameEvent>> events_;
};
