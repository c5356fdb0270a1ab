/*
 * Gives each running window its own folder by holding a file lock in it. take() tries the folders
 * in order until one can be locked and written to.
 */
#include "desktop/PlayerPlace.h"

#include "engine/store/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

void PlayerPlace::take(const std::string& home) {
    constexpr int MostPlayers = 100; // nobody has so many windows: nothing can be written here
    for (int number = 1; number <= MostPlayers; ++number) {
        // The first place is `home` itself, the second home + "player2/".
        const std::string folder = number == 1 ? home : home + "player" + std::to_string(number) + "/";
        if (lock(folder) && engine::files().setWritablePath(folder)) return;
    }
}

void PlayerPlace::leave() {
    if (lock_ >= 0) ::close(std::exchange(lock_, -1));
}

bool PlayerPlace::lock(const std::string& folder) {
    leave();
    ::mkdir(folder.c_str(), 0700);
    lock_ = ::open((folder + "player.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // The lock lasts as long as the descriptor is open, so lock_ keeps it; LOCK_NB makes a taken
    // place fail at once instead of waiting.
    if (lock_ >= 0 && ::flock(lock_, LOCK_EX | LOCK_NB) == 0) return true;
    leave();
    return false;
}
