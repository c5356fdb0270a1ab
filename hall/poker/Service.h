// The poker room's lines, which carry JSON.
#pragma once

#include "hall/poker/Room.h"
#include "hall/tables/Service.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

namespace hall::poker {

class Wire {
public:
    static void send(Socket& socket, const Message& message) { socket.send(boost::json::serialize(message)); }
    // Null, or why it cannot be read.
    template <class Hear>
    const char* read(const std::string& data, Hear hear) {
        boost::system::error_code error;
        const boost::json::value message = boost::json::parse(data, error);
        if (error || !message.is_object()) return "a message";
        hear(message.as_object());
        return nullptr;
    }
};

class Service : public tables::Service<Room, Wire> {
public:
    using tables::Service<Room, Wire>::Service;
};

} // namespace hall::poker
