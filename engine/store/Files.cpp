/*
 * Turns names into paths, reads whole files and writes them, relative names into one writable
 * folder. find() tries the search paths beneath the root, and the reading methods go through it;
 * write() hands its bytes to PartFile, which moves them into place when they are whole. Root,
 * search paths and writable folder share one lock: readers hold it together, setters alone. The
 * writable folder is chosen at the first question for it, unless setWritablePath() came before.
 */
#include "engine/store/Files.h"

#include "engine/core/Log.h"
#include "engine/store/PartFile.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <shared_mutex>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace engine {

namespace {

std::string withSlash(std::string folder) {
    // "" stays "", so that an empty search path means the root itself and not "/".
    if (!folder.empty() && folder.back() != '/') folder += '/';
    return folder;
}

bool isFile(const std::string& path) {
    struct stat status;
    return ::stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

// The user's data folder; where that holds a blank, a folder that nobody else can have prepared.
std::string defaultWritablePath() {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    std::string folder;
    if (data && *data == '/')
        folder = withSlash(data) + "cardhall/";
    else if (home && *home == '/')
        folder = withSlash(home) + ".local/share/cardhall/";
    // HOME is not tried when XDG_DATA_HOME is absolute but holds a blank; the way then leads to a
    // folder such as /var/tmp/cardhall-1000.
    if (!folder.empty() && folder.find(' ') == std::string::npos) return folder;

    folder = "/var/tmp/cardhall-" + std::to_string(::getuid());
    ::mkdir(folder.c_str(), 0700);
    struct stat status;
    // mkdir() may have failed because the folder is there from an earlier run. lstat() does not
    // follow a link, so a link or another user's folder of that name leads on to a fresh random
    // name.
    if (::lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == ::getuid())
        return folder + "/";
    std::string own = folder + "-XXXXXX";
    return ::mkdtemp(own.data()) ? own + "/" : std::string();
}

// The folder for what the program writes. A new one is for this user alone: it holds his secrets.
bool openWritable(const std::string& folder) {
    std::error_code error;
    const fs::path path = fs::path(withSlash(folder)).parent_path(); // without the slash
    fs::create_directories(path.parent_path(), error);
    if (!error && ::mkdir(path.c_str(), 0700) != 0) error.assign(errno, std::generic_category());
    std::error_code isMissing;
    // An existing folder makes mkdir() fail with EEXIST, which does not count as long as it is a
    // folder.
    if (error && !fs::is_directory(path, isMissing)) {
        log("Cannot create the folder %s: %s", folder.c_str(), error.message().c_str());
        return false;
    }
    PartFile::removeAbandoned(folder);
    return true;
}

template <class Content>
Content read(const std::string& path) {
    Content content;
    // Opened at the end, so that tellg() gives the size.
    std::ifstream stream(path, std::ios::binary | std::ios::ate);
    if (!stream) return content;
    const std::streamoff size = stream.tellg();
    if (size <= 0) return content;
    content.resize(std::size_t(size));
    stream.seekg(0);
    stream.read(reinterpret_cast<char*>(content.data()), size);
    // A file that shrank since its size was taken gives fewer bytes; the zeros behind them are cut
    // off.
    content.resize(std::size_t(stream.gcount()));
    return content;
}

} // namespace

struct Files::State {
    mutable std::shared_mutex mutex;
    // Ends in a slash after setRoot() too, as names are joined to it directly.
    std::string root = "./";
    std::vector<std::string> paths = {""};
    std::string writable;

    // The search paths as folders of the file system.
    std::vector<std::string> folders() const {
        std::shared_lock lock(mutex);
        std::vector<std::string> folders;
        for (const std::string& path : paths)
            folders.push_back(path.starts_with('/') ? withSlash(path) : root + withSlash(path));
        return folders;
    }
};

Files::Files()
    : state_(std::make_unique<State>()) {}

Files::~Files() = default;

void Files::setRoot(const std::string& folder) {
    std::unique_lock lock(state_->mutex);
    state_->root = folder.empty() ? "./" : withSlash(folder);
}

std::string Files::root() const {
    std::shared_lock lock(state_->mutex);
    return state_->root;
}

void Files::setSearchPaths(std::vector<std::string> paths) {
    std::unique_lock lock(state_->mutex);
    state_->paths = std::move(paths);
}

std::vector<std::string> Files::searchPaths() const {
    std::shared_lock lock(state_->mutex);
    return state_->paths;
}

std::string Files::find(const std::string& file) const {
    if (file.empty()) return {};
    if (file.front() == '/') return isFile(file) ? file : std::string();
    std::shared_lock lock(state_->mutex);
    std::string path;
    // With the root "data/" and the paths "" and "img", "a.png" is tried as data/a.png, then as
    // data/img/a.png; the first regular file wins.
    for (const std::string& folder : state_->paths) {
        path = folder.starts_with('/') ? std::string() : state_->root;
        path += folder;
        if (!path.ends_with('/')) path += '/';
        path += file;
        if (isFile(path)) return path;
    }
    return {};
}

std::string Files::readText(const std::string& file) const { return read<std::string>(find(file)); }

std::vector<std::uint8_t> Files::readBytes(const std::string& file) const {
    return read<std::vector<std::uint8_t>>(find(file));
}

bool Files::isOwn(const std::string& file) const {
    std::string path = find(file);
    if (path.empty()) return false;
    std::error_code error;
    const fs::path resolved = fs::canonical(path, error);
    if (error) return false;
    std::vector<std::string> folders = state_->folders();
    folders.push_back(writablePath());
    // Compared part by part and not as text: /a/bc does not lie in /a/b, though it begins with the
    // same letters. A folder that does not exist is passed over.
    return std::any_of(folders.begin(), folders.end(), [&](const std::string& folder) {
        std::error_code missing;
        const fs::path home = fs::canonical(folder, missing);
        return !missing &&
               std::mismatch(home.begin(), home.end(), resolved.begin(), resolved.end()).first == home.end();
    });
}

std::string Files::writablePath() const {
    {
        std::shared_lock lock(state_->mutex);
        if (!state_->writable.empty()) return state_->writable;
    }
    std::unique_lock lock(state_->mutex);
    // Asked again, since another thread may have set the folder between the two locks.
    if (state_->writable.empty()) {
        state_->writable = defaultWritablePath();
        openWritable(state_->writable);
        ::chmod(state_->writable.c_str(), 0700); // nobody else has anything to look for there
    }
    return state_->writable;
}

bool Files::setWritablePath(const std::string& folder) {
    if (folder.empty() || folder.find(' ') != std::string::npos) {
        log("The writable folder's path may hold no blank: %s", folder.c_str());
        return false;
    }
    // Done before the lock is taken, as the search for abandoned files goes through the whole
    // folder; readers need not wait for it.
    if (!openWritable(folder)) return false;
    std::unique_lock lock(state_->mutex);
    state_->writable = withSlash(folder);
    return true;
}

bool Files::write(const std::string& path, const std::string& bytes) {
    const std::string target = path.starts_with('/') ? path : writablePath() + path;
    std::string error;
    if (PartFile::write(target, bytes, 0644, error)) return true;
    log("Cannot write %s: %s", target.c_str(), error.c_str());
    return false;
}

Files& files() {
    static Files files;
    return files;
}

} // namespace engine
