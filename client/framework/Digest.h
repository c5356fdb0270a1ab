// A short name for a text of any length, the same on every machine. It does not tell what the text says.
#pragma once

#include <string>
#include <string_view>

namespace qel {

std::string digest(std::string_view text);

} // namespace qel
