/*
 * Writes the bytes to a temporary file beside the target, syncs it and renames it over the target,
 * so readers meet the old content or the new, never a part.
 */
#include "engine/store/WriteWhole.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace engine {

namespace {

bool writeAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t written = ::write(file, bytes.data(), bytes.size());
        // A signal came before anything was written, so the same bytes are tried again.
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) return false;
        bytes.remove_prefix(std::size_t(written));
    }
    return true;
}

} // namespace

bool writeWhole(const std::string& path, std::string_view bytes, mode_t mode) {
    std::string temporary = path + ".XXXXXX";
    const int file = ::mkostemp(temporary.data(), O_CLOEXEC);
    if (file < 0) return false;
    // Synced before the move, or a power cut could leave an empty file under the final name.
    bool done = ::fchmod(file, mode) == 0 && writeAll(file, bytes) && ::fdatasync(file) == 0;
    // Closes also after a failed step, and a failing close counts as failure.
    done = ::close(file) == 0 && done;
    done = done && ::rename(temporary.c_str(), path.c_str()) == 0;
    if (!done) {
        // unlink may overwrite errno, which the caller reads.
        const int reason = errno;
        ::unlink(temporary.c_str());
        errno = reason;
    }
    return done;
}

} // namespace engine
