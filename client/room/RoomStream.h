// What a room connection hears. Every message that its bytes complete goes to the event queue.
//
// Chunks arrive on one thread, while another one may already start the next connection.
#pragma once

#include "room/GameEvent.h"
#include "room/protocol/RoomFrames.h"

#include <cstddef>
#include <mutex>

class RoomStream {
public:
    // Forgets the beginning of a message that never arrived whole, and hears nothing more until start(). An earlier
    // connection may still have something to say while the next one is being made.
    void stop();
    void start();

    // A connection is being made. It can open or fail, but what else is heard is still the earlier one's.
    void expect();

    // Takes the next chunk. False once, when the stream turns out to be broken: from there on no message can be found
    // in it any more, or the table cannot keep up with them, and the rest is ignored.
    bool receive(const void* data, std::size_t length);

    // Tell the table that the expected connection is open, or has come to nothing, and that one has ended. A connection
    // that nobody waits for tells nothing.
    void open(GameMessage notice);
    void end(GameMessage notice);

    bool isBroken() const;

private:
    enum class State { Running, Broken, Stopped, Expected };

    const char* queueMessages();

    mutable std::mutex mutex_;
    State state_ = State::Running;
    RoomFrames frames_;
};
