// What the landlord table adds to the pieces that every card table is put together from.
#pragma once

#include "room/RoomMessage.pb.h"
#include "tables/TableParts.h"

namespace tables {

constexpr engine::Color3 LevelColor{250, 250, 200};
inline const engine::Color4 LevelEdge{22, 62, 58, 255}; // it stands on the pale felt as well as before the lake

constexpr int LevelInPlay = 70; // its opacity

// What a round has brought a seat: "+120" in gold, "-300" in grey.
engine::Label* resultText(int change);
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
