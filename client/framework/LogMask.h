// Takes out of the log what lets somebody in or is worth money (passwords, codes, session ids, receipts), and what is
// the players' own: phone numbers, and the texts they write.
//
// The log shows every request, reply and bus call; the lines stay, only these values become "***".
#pragma once

#include <map>
#include <string>
#include <string_view>

namespace qel {

// A form as it is sent, "a=1&b=2"; `path` names the service.
std::string maskForm(std::string_view path, const std::map<std::string, std::string>& form);
std::string maskReply(std::string_view path, std::string_view json);
// What came over a WebSocket: its texts are hidden, its numbers tell enough.
std::string maskMessage(std::string_view json);
// The argument of a bus call, or a whole command line.
std::string maskArgument(std::string_view argument);

} // namespace qel
