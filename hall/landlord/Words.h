// Messages that the landlord room and its tables both say.
#pragma once

#include "room/RoomMessage.pb.h"

#include <string>

namespace hall::landlord {

// As clients number them: one that stays at the top of the table, one that is closed, one that goes by itself.
enum class Notice { InTheBar = 0, Message = 1, Tip = 2 };

inline protocol::RMessageWrapper notice(Notice type, const std::string& words) {
    protocol::RMessageWrapper message;
    message.set_messagetype(protocol::RMessageWrapper::RNotice);
    message.mutable_notice()->set_type(int(type));
    message.mutable_notice()->set_content(words);
    message.mutable_notice()->set_action("");
    return message;
}

} // namespace hall::landlord
