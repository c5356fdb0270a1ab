// Takes secrets out of what is about to be logged: the session id in an address and the named values of a form.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// ";jsessionid=..." becomes ";jsessionid=***", wherever it stands.
std::string maskSession(std::string_view text);

} // namespace engine
