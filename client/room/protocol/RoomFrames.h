// How room messages travel, in both directions and over every transport: as a stream of bytes in which each message is
// its size, written as a varint32, followed by the serialized envelope. Chunks may end anywhere.
#pragma once

#include "room/RoomMessage.pb.h"

#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

class RoomFrames {
public:
    // No room message comes near this size. A greater one means that the stream has lost its step.
    static constexpr std::size_t MostBytes = 1 << 20;

    // The bytes that carry a message.
    static std::string frame(const protocol::RMessageWrapper& message);

    // The message in a body, or null when it cannot be read.
    static std::unique_ptr<protocol::RMessageWrapper> read(std::string_view body);

    // Takes the next chunk.
    void add(const void* data, std::size_t length);

    // The body of the next message, once all of it is there. It stays valid until the next chunk.
    std::optional<std::string_view> next();

    // Why no message can be found in the stream any more; null while all is well.
    const char* fault() const { return fault_; }

    // Starts anew, with another stream.
    void clear();

private:
    std::string pending_;
    std::size_t position_ = 0; // what lies before it is read
    const char* fault_ = nullptr;
};
