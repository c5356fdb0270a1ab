#include "engine/store/PartFile.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace engine {

namespace {

constexpr std::string_view NameStart = ".cardhall-part-";

} // namespace

PartFile::PartFile(std::string path, mode_t mode)
    : path_(std::move(path)) {
    std::error_code ignored; // opening the file tells as well
    fs::create_directories(fs::path(path_).parent_path(), ignored);
    check(open() && ::fchmod(file_, mode) == 0);
}

// The lock tells other programs that somebody still writes here. One that starts just now may take the file for an
// abandoned one before it is locked; then there is another name.
bool PartFile::open() {
    for (int tries = 0; tries < 10; ++tries) {
        part_ = fs::path(path_).replace_filename(std::string(NameStart) + "XXXXXX");
        file_ = ::mkostemp(part_.data(), O_CLOEXEC);
        if (file_ < 0) return false;
        ::flock(file_, LOCK_EX);
        struct stat status;
        if (::fstat(file_, &status) == 0 && status.st_nlink > 0) return true;
        ::close(std::exchange(file_, -1));
    }
    return false;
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

void PartFile::removeAbandoned(const std::string& folder) {
    std::error_code error;
    fs::recursive_directory_iterator place(folder, fs::directory_options::skip_permission_denied, error);
    for (; !error && place != fs::recursive_directory_iterator(); place.increment(error)) {
        if (!place->path().filename().native().starts_with(NameStart)) continue;
        const int file = ::open(place->path().c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK);
        if (file < 0) continue;
        if (::flock(file, LOCK_EX | LOCK_NB) == 0) ::unlink(place->path().c_str());
        ::close(file);
    }
}

bool PartFile::check(bool done) {
    if (!done && error_.empty()) error_ = std::strerror(errno);
    return done;
}

} // namespace engine
