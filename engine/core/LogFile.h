// A file for the platform log, for programs whose terminal is read by people.
#pragma once

#include <cstddef>
#include <string>

namespace engine {

// The log's lines go to this file from now on, and no longer to standard error. At `limit` bytes the file begins anew;
// what stood there until then is kept beside it, as "<file>.old". False when it cannot be written.
bool logToFile(const std::string& file, std::size_t limit);

} // namespace engine
