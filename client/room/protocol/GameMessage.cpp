#include "room/protocol/GameMessage.h"

#include <algorithm>
#include <charconv>

namespace protocol {

namespace {

constexpr char ForNobody[] = "-1";

// A phrase carries its speaker's name, a voice message his id, and all else the id of the player whom it is for.
std::string senderField(const TableMessage& message, const Speaker& speaker) {
    if (message.code >= 1) return speaker.name;
    if (message.code == TableMessage::Voice) return std::to_string(speaker.id);
    return message.to == TableMessage::Nobody ? ForNobody : std::to_string(message.to);
}

} // namespace

RMessageWrapper wrap(const TableMessage& message, const Speaker& speaker) {
    RMessageWrapper wrapper;
    wrapper.set_messagetype(RMessageWrapper::RGameMessage);
    RGameMessage& talk = *wrapper.mutable_gamemessage();
    talk.set_userid(speaker.id);
    talk.set_content(message.text);
    talk.set_contentidx(message.code);
    talk.set_gender(speaker.gender);
    talk.set_sender(senderField(message, speaker));
    return wrapper;
}

TableMessage unwrap(const RGameMessage& message) {
    int to = TableMessage::Nobody;
    const std::string& sender = message.sender();
    if (message.contentidx() < 0 && message.contentidx() != TableMessage::Voice)
        std::from_chars(sender.data(), sender.data() + sender.size(), to);
    return {message.contentidx(), message.content(), std::max(TableMessage::Nobody, to)};
}

} // namespace protocol
