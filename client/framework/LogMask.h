// Takes out of the log what lets somebody in or is worth money (passwords, codes, session ids, receipts), and what is
// the players' own: phone numbers, and the texts they write.
//
// The log shows every request, reply and bus call by name, with the numbers of replies and messages. Their texts become
// "***" unless the lists in LogMask.cpp name the service or the call as one that has no secrets.
#pragma once

#include <map>
#include <string>
#include <string_view>

namespace qel {

// A form as it is sent, "a=1&b=2"; `path` names the service.
std::string maskForm(std::string_view path, const std::map<std::string, std::string>& form);
std::string maskReply(std::string_view path, std::string_view json);
// What came over a WebSocket.
std::string maskMessage(std::string_view json);
// A call of the bus: "name argument" or "name:argument".
std::string maskCall(std::string_view line);

} // namespace qel
