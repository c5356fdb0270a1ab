/*
 * Gives downloads names from which their address can be read back, and holds their total size near
 * a budget. pathOf() makes the name, use() claims a file for this run, and arrive() counts new
 * bytes until a sweep by makeRoom() is due on another thread. The sweep knows downloads by
 * decoding their names, and the set of claimed paths, guarded by the mutex, keeps it off files in
 * use.
 */
#include "framework/DownloadedFiles.h"

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/store/Files.h"
#include "framework/Digest.h"
#include "framework/StringUtil.h"

#include <openssl/evp.h>

#include <algorithm>
#include <filesystem>
#include <utility>
#include <vector>

namespace fs = std::filesystem;

namespace qel {

namespace {

// A file system takes names of 255 bytes; the rest is for the ending of a file that is still being written.
constexpr std::size_t LongestName = 200;

std::uintmax_t sizeOf(const std::string& path) {
    std::error_code error;
    const std::uintmax_t size = fs::file_size(path, error);
    return error ? 0 : size;
}

// What base64 has made this name of, "" when it was something else.
std::string readName(std::string name) {
    // Base64 has no dot, so the first one begins the ending.
    name.resize(std::min(name.find('.'), name.size()));
    std::ranges::replace(name, '_', '/');
    std::string text(name.size(), '\0');
    const int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                     reinterpret_cast<const unsigned char*>(name.data()), int(name.size()));
    // EVP_DecodeBlock counts padding as bytes: "aHR0cA==" gives 6, less two signs is 4, "http".
    // Its -1 for bad input ends as "".
    text.resize(std::size_t(std::max<std::ptrdiff_t>(size - std::ranges::count(name, '='), 0)));
    return text;
}

// The name says an address, or is the digest of a long one.
bool isDownload(const std::string& name) {
    constexpr std::size_t BytesOfDigest = 32;
    const std::string text = readName(name);
    const bool isAddress = (text.starts_with('/') || text.starts_with("http")) &&
                           std::ranges::all_of(text, [](char character) { return character > ' ' && character < 127; });
    return isAddress || text.size() == BytesOfDigest;
}

} // namespace

// Base64 makes 4 characters of 3 bytes, so with ".png" a url of 147 bytes just fits (196 + 4) and
// a longer one is named by its digest. isDownload() must recognise whatever is built here.
std::string DownloadedFiles::pathOf(const std::string& url, const std::string& address) {
    const std::string ending = '.' + StringUtil::getFileExtName(address);
    std::string name = StringUtil::base64(url) + ending;
    if (name.size() > LongestName) name = digest(url) + ending.substr(0, 16);
    std::ranges::replace(name, '/', '_');
    return engine::files().writablePath() + name;
}

bool DownloadedFiles::use(const std::string& path) {
    const std::lock_guard lock(mutex_);
    // Claimed even when the file is missing, so that the sweep spares it once it comes. Its time
    // is renewed only on the first use, as used_ protects it for the rest of the run.
    const bool isNew = used_.insert(path).second;
    if (sizeOf(path) == 0) return false;
    std::error_code ignored;
    if (isNew) fs::last_write_time(path, fs::file_time_type::clock::now(), ignored);
    return true;
}

// arrived_ is not behind the mutex, so calls must come from one thread. The object has to outlive
// the sweep.
void DownloadedFiles::arrive(const std::string& path) {
    arrived_ += sizeOf(path);
    if (arrived_ < Often) return;
    arrived_ = 0;
    engine::runAside([this, folder = fs::path(path).parent_path()] { makeRoom(folder); });
}

void DownloadedFiles::makeRoom(const std::string& folder) {
    struct File {
        fs::file_time_type used;
        std::uintmax_t size;
        std::string path;
    };
    std::vector<File> files;
    std::uintmax_t size = 0;
    std::error_code error;
    for (fs::directory_iterator place(folder, error), end; !error && place != end; place.increment(error)) {
        // Kept apart from error, so that a file that vanishes meanwhile does not end the walk.
        std::error_code isGone;
        if (!isDownload(place->path().filename()) || !place->is_regular_file(isGone)) continue;
        files.push_back({place->last_write_time(isGone), sizeOf(place->path()), place->path()});
        size += files.back().size;
    }
    std::ranges::sort(files, {}, &File::used);
    for (const File& file : files) {
        if (size <= Budget) return;
        // A claimed file stays and still counts, so newer ones may go in its place.
        if (remove(file.path)) size -= file.size;
    }
}

bool DownloadedFiles::remove(const std::string& path) {
    // Held over both check and deletion, or use() could claim the file in between.
    const std::lock_guard lock(mutex_);
    std::error_code error;
    return !used_.contains(path) && fs::remove(path, error);
}

} // namespace qel
