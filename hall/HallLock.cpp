#include "hall/HallLock.h"

#include <chrono>
#include <cstdlib>
#include <fcntl.h>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

namespace hall {

namespace {

unsigned short readPort(const std::string& file) {
    char text[8] = {};
    const int open = ::open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (open < 0) return 0;
    const ssize_t size = ::read(open, text, sizeof text - 1);
    ::close(open);
    return size > 0 ? static_cast<unsigned short>(std::atoi(text)) : 0;
}

} // namespace

HallLock::~HallLock() { leave(); }

bool HallLock::take(const std::string& file) {
    leave();
    file_ = ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file_ < 0 || ::flock(file_, LOCK_EX | LOCK_NB) != 0) {
        leave();
        return false;
    }
    lastPort_ = readPort(file);
    return ::ftruncate(file_, 0) == 0;
}

void HallLock::leave() {
    if (file_ >= 0) ::close(file_);
    file_ = -1;
}

void HallLock::tell(unsigned short port) {
    const std::string text = std::to_string(port);
    if (::pwrite(file_, text.data(), text.size(), 0) == ssize_t(text.size())) lastPort_ = port;
}

unsigned short HallLock::waitForPort(const std::string& file) {
    unsigned short port = readPort(file);
    for (int tries = 0; port == 0 && tries < 250; ++tries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        port = readPort(file);
    }
    return port;
}

} // namespace hall
