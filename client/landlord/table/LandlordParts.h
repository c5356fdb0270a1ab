// What the landlord table adds to the pieces that every card table is put together from.
#pragma once

#include "room/RoomMessage.pb.h"
#include "tables/TableParts.h"

namespace tables {

constexpr int TitleInPlay = 225; // the opacity of a player's title
constexpr int DimAnswer = 110;   // and of a button that does not do what stands on it

constexpr const char* PartOfResult = "result"; // what goes when the table is cleared
std::string resource(const char* key);

// Sends a request of the table; `fill` writes its payload.
template <class Fill>
void send(protocol::RMessageWrapper::RMessageType type, Fill fill);
void send(const protocol::RMessageWrapper& message);

template <class Fill>
void send(protocol::RMessageWrapper::RMessageType type, Fill fill) {
    protocol::RMessageWrapper message;
    message.set_messagetype(type);
    fill(message);
    send(message);
}

// The number that a node carries, and 0 when it carries none.
int numberOf(const engine::Node* node);

} // namespace tables
