// The one place that looks at what the room server sends before the table relies on it: seats, cards and their number.
#pragma once

#include "room/RoomMessage.pb.h"

// What is wrong with the message, or null when the table can take it. Only what a handler reads is looked at.
const char* faultOf(const protocol::RMessageWrapper& message);
