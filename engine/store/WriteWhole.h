// Puts a file in its place whole or not at all: it is written beside it under a name of its own, then moved.
#pragma once

#include <string>
#include <string_view>
#include <sys/types.h>

namespace engine {

// `mode` holds from the first byte, also when the old file was open to others. False with errno set.
bool writeWhole(const std::string& path, std::string_view bytes, mode_t mode);

} // namespace engine
