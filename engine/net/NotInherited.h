// Programs that are started from this one (a browser, a dialog of the desktop) inherit its connections, and hold them
// open when it has closed them: the other side would wait for an end that doesn't come.
#pragma once

#include <fcntl.h>

namespace engine {

inline void keepFromPrograms(int socket) { ::fcntl(socket, F_SETFD, FD_CLOEXEC); }

} // namespace engine
