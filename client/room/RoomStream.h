// The byte stream of a room connection. A message travels as its size in bytes, written as a varint32, followed by the
// serialized envelope. Chunks may end anywhere; whatever they complete goes to the event queue.
//
// Chunks arrive on one thread, while another one may already start the next connection.
#pragma once

#include "room/GameEvent.h"

#include <cstddef>
#include <mutex>
#include <string>

class RoomStream {
public:
    // No room message comes near this size. A greater one means that the stream has lost its step.
    static constexpr std::size_t MOST_BYTES = 1 << 20;

    // The bytes that carry a message to the server.
    static std::string frame(const protocol::RMessageWrapper& message);

    // Forgets the beginning of a message that never arrived whole, and hears nothing more until start(). An earlier
    // connection may still have something to say while the next one is being made.
    void stop();
    void start();

    // A connection is being made. It can open or fail, but what else is heard is still the earlier one's.
    void expect();

    // Takes the next chunk. False once, when the stream turns out to be broken: from there on no message can be found
    // in it any more, and the rest is ignored.
    bool receive(const void* data, std::size_t length);

    // Tell the table that the expected connection is open, or has come to nothing, and that one has ended. A connection
    // that nobody waits for tells nothing.
    void open(GameMessage notice);
    void end(GameMessage notice);

    bool isBroken() const;

private:
    enum class State { Running, Broken, Stopped, Expected };

    bool takeMessage(std::size_t& position);
    bool giveUp(const char* reason);

    mutable std::mutex mutex_;
    State state_ = State::Running;
    std::string pending_;
};
