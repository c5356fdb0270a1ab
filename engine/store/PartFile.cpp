#include "engine/store/PartFile.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace engine {

PartFile::PartFile(std::string path, mode_t mode)
    : path_(std::move(path))
    , part_(path_ + ".XXXXXX") {
    std::error_code ignored; // opening the file tells as well
    std::filesystem::create_directories(std::filesystem::path(path_).parent_path(), ignored);
    file_ = ::mkostemp(part_.data(), O_CLOEXEC);
    check(file_ >= 0 && ::fchmod(file_, mode) == 0);
}

PartFile::~PartFile() {
    if (file_ < 0) return;
    ::close(file_);
    ::unlink(part_.c_str());
}

bool PartFile::write(std::string_view bytes) {
    while (!bytes.empty() && error_.empty()) {
        const ssize_t written = ::write(file_, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (check(written >= 0)) bytes.remove_prefix(std::size_t(written));
    }
    return error_.empty();
}

bool PartFile::finish() {
    // Synced before the move, or a power cut could leave an empty file in the place.
    if (!error_.empty() || !check(::fdatasync(file_) == 0 && ::rename(part_.c_str(), path_.c_str()) == 0)) return false;
    ::close(std::exchange(file_, -1));
    return true;
}

bool PartFile::write(const std::string& path, std::string_view bytes, mode_t mode, std::string& error) {
    PartFile file(path, mode);
    const bool done = file.write(bytes) && file.finish();
    error = file.error();
    return done;
}

bool PartFile::check(bool done) {
    if (!done && error_.empty()) error_ = std::strerror(errno);
    return done;
}

} // namespace engine
