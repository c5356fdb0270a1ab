// The landlord room's lines, which carry frames of protocol messages.
#pragma once

#include "hall/landlord/Room.h"
#include "hall/tables/Service.h"
#include "room/protocol/RoomFrames.h"

namespace hall::landlord {

class Wire {
public:
    static void send(Socket& socket, const protocol::RMessageWrapper& message) {
        socket.sendBinary(RoomFrames::frame(message));
    }
    // Null, or why nothing can be found in the stream any more.
    template <class Hear>
    const char* read(const std::string& data, Hear hear) {
        frames_.add(data.data(), data.size());
        while (const auto body = frames_.next()) {
            const auto message = RoomFrames::read(*body);
            if (!message) return "a message";
            hear(*message);
        }
        return frames_.fault();
    }

private:
    RoomFrames frames_;
};

class Service : public tables::Service<Room, Wire> {
public:
    using tables::Service<Room, Wire>::Service;
};

} // namespace hall::landlord
