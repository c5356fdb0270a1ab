// How a room message carries what is said at a table.
#pragma once

#include "room/RoomMessage.pb.h"
#include "wire/tablemessage.h"

namespace protocol {

struct Speaker {
    std::int64_t id = 0;
    std::string name;
    int gender = 0; // 1: a woman
};

RMessageWrapper wrap(const TableMessage& message, const Speaker& speaker);
// Who has said it is told by the line over which it came.
TableMessage unwrap(const RGameMessage& message);

} // namespace protocol
