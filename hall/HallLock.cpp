/*
 * Settles by a lock on a file which program runs the hall, and uses the text of that file to pass
 * on its port. Taking the lock empties the file, so readers find 0 until the new port is told.
 * Those who wait share a lock on a second file, and a failed try for it alone shows that they are
 * there.
 */
#include "hall/HallLock.h"

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <fcntl.h>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

namespace hall {

namespace {

// O_CLOEXEC keeps a program started from here from inheriting the descriptor, and the lock with
// it.
int openLock(const std::string& file) { return ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600); }

std::string queueOf(const std::string& file) { return file + ".next"; }

void close(int& file) {
    if (file >= 0) ::close(file);
    file = -1;
}

unsigned short readPort(const std::string& file) {
    // One byte stays zero to end the text for atoi().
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
    close(file_);
    file_ = openLock(file);
    if (file_ < 0 || ::flock(file_, LOCK_EX | LOCK_NB) != 0) {
        // Closing may change errno, which the caller reads.
        const int why = errno;
        close(file_);
        errno = why;
        return false;
    }
    close(queue_);
    // Has to come before the file is emptied.
    lastPort_ = readPort(file);
    return ::ftruncate(file_, 0) == 0;
}

void HallLock::leave() {
    close(file_);
    close(queue_);
}

void HallLock::wait(const std::string& file) {
    if (queue_ < 0) queue_ = openLock(queueOf(file));
    if (queue_ >= 0) ::flock(queue_, LOCK_SH); // isAwaited() may have it for this moment
}

bool HallLock::isAwaited(const std::string& file) {
    int queue = openLock(queueOf(file));
    const bool isEmpty = queue < 0 || ::flock(queue, LOCK_EX | LOCK_NB) == 0;
    close(queue);
    return !isEmpty;
}

void HallLock::tell(unsigned short port) {
    const std::string text = std::to_string(port);
    if (::pwrite(file_, text.data(), text.size(), 0) == ssize_t(text.size())) lastPort_ = port;
}

unsigned short HallLock::waitForPort(const std::string& file) {
    unsigned short port = readPort(file);
    // At most 250 * 20 ms, five seconds.
    for (int tries = 0; port == 0 && tries < 250; ++tries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        port = readPort(file);
    }
    return port;
}

} // namespace hall
