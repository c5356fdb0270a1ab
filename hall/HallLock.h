// Who runs the hall of a file when several programs want to. One of them sits; the others read where he listens, and
// wait for his place. The lock is free when he leaves it or ends, whatever ended him.
#pragma once

#include <string>

namespace hall {

class HallLock {
public:
    HallLock() = default;
    ~HallLock(); // leaves it
    HallLock(const HallLock&) = delete;
    HallLock& operator=(const HallLock&) = delete;

    // False while somebody else sits there, or when the file cannot be written: then `errno` is not EWOULDBLOCK.
    bool take(const std::string& file);
    void leave();
    // He waits from now on, until he sits there or leaves.
    void wait(const std::string& file);
    // Whether somebody does, who would go on with the hall.
    static bool isAwaited(const std::string& file);
    // Where the hall listens; while nobody has said so since take(), where it did the last time. For who sits.
    unsigned short lastPort() const { return lastPort_; }
    void tell(unsigned short port);
    // Where the hall of who sits there listens. He may have sat down this moment: waits a little for him to tell. 0
    // when he does not.
    static unsigned short waitForPort(const std::string& file);

private:
    int file_ = -1;
    int queue_ = -1; // all who wait share the lock of a second file
    unsigned short lastPort_ = 0;
};

} // namespace hall
