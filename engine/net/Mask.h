// Takes the session id out of what is about to be logged.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// ";jsessionid=..." becomes ";jsessionid=***", wherever it stands.
std::string maskSession(std::string_view text);

} // namespace engine
