#include "hall/Files.h"

#include "engine/draw/Photo.h"
#include "engine/sound/Voice.h"
#include "engine/store/PartFile.h"
#include "engine/store/ResourceFolder.h"
#include "hall/Accounts.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

namespace hall {

namespace {

constexpr char Picture[] = ".jpg";
constexpr char Voice[] = ".wav";

// Heights go up in steps: each is a file that is made once.
constexpr int HeightStep = 50;
constexpr int TallestThumbnail = 1000;

// The phones make pictures smaller before they send them, and write them in one pass.
constexpr engine::PhotoLimits SentPicture{Files::Largest, 2048, 16};

std::string read(const fs::path& path) {
    std::stringstream bytes;
    bytes << std::ifstream(path, std::ios::binary).rdbuf();
    return bytes.str();
}

bool consistsOf(const std::string& name, std::string_view letters, std::string_view ending) {
    return name.ends_with(ending) && name.size() > ending.size() &&
           name.find_first_not_of(letters) == name.size() - ending.size();
}

// A name as keep() makes them, and nothing that leads elsewhere.
bool isName(const std::string& name, std::string_view ending) {
    return name.size() == 32 + ending.size() && consistsOf(name, "0123456789abcdef", ending);
}

// Of a path that players tell each other.
std::string nameIn(const std::string& path) {
    return path.starts_with(Files::Folder) ? path.substr(Files::Folder.size()) : "";
}

std::string thumbnailName(const std::string& name, int height) { return std::to_string(height) + "-" + name; }

bool isWord(const std::string& name, std::string_view ending) {
    return consistsOf(name, "abcdefghijklmnopqrstuvwxyz", ending);
}

engine::Image decode(const std::string& bytes, const engine::PhotoLimits& limits = {}) {
    return engine::decodePhoto({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()}, limits);
}

// A file is there as a whole or not at all. The last room on the disk is for the accounts, and for whose machine it is.
bool write(const fs::path& path, const std::string& bytes) {
    constexpr std::uintmax_t LastRoom = 100 << 20;
    std::error_code unknown; // then it is tried
    if (fs::space(path.parent_path(), unknown).available < LastRoom) return false;
    std::string error;
    return engine::PartFile::write(path, bytes, 0600, error);
}

} // namespace

Files::~Files() {
    std::error_code ignored;
    if (isForOneRun_) fs::remove_all(folder_, ignored);
}

void Files::open(const fs::path& folder) {
    const std::lock_guard lock(mutex_);
    use(folder);
}

void Files::use(const fs::path& folder) {
    std::error_code error;
    fs::create_directories(folder, error);
    if (!error) fs::permissions(folder, fs::perms::owner_all, error);
    if (error) throw StoreError(folder.string() + ": " + error.message());
    folder_ = folder;
}

fs::path Files::folder() {
    const std::lock_guard lock(mutex_);
    if (folder_.empty()) {
        use(fs::temp_directory_path() / ("hall-" + Accounts::newToken()));
        isForOneRun_ = true;
    }
    return folder_;
}

std::string Files::keep(const std::string& bytes) {
    const bool isVoice = engine::isVoice(bytes);
    // A picture is written anew, so that nothing of the file goes on to others but what can be seen: photos tell where
    // they were taken.
    const std::string picture = isVoice ? "" : engine::toJpeg(decode(bytes, SentPicture));
    if (!isVoice && picture.empty()) return "";
    const std::string name = Accounts::newToken() + (isVoice ? Voice : Picture);
    if (!write(folder() / name, isVoice ? bytes : picture)) throw StoreError("no room for a file of a player");
    return std::string(Folder) + name;
}

bool Files::hasPicture(const std::string& path) { return has(path, Picture); }

bool Files::hasVoice(const std::string& path) { return has(path, Voice); }

bool Files::has(const std::string& path, std::string_view ending) {
    const std::string name = nameIn(path);
    return isName(name, ending) && fs::exists(folder() / name);
}

void Files::removePicture(const std::string& path) {
    const std::string name = nameIn(path);
    if (!isName(name, Picture)) return;
    std::error_code ignored; // it may be gone already
    fs::remove(folder() / name, ignored);
    for (int height = HeightStep; height <= TallestThumbnail; height += HeightStep)
        fs::remove(folder() / thumbnailName(name, height), ignored);
}

// Null for a file that is not there, or empty.
Files::Content Files::share(const fs::path& file) {
    const auto find = [&] {
        const std::lock_guard lock(mutex_);
        const auto held = held_.find(file);
        return held == held_.end() ? nullptr : held->second.lock();
    };
    if (Content content = find()) return content;
    std::string bytes = read(file); // which nobody else waits for
    if (bytes.empty()) return nullptr;
    if (Content content = find()) return content;
    const auto content = std::make_shared<const std::string>(std::move(bytes));
    const std::lock_guard lock(mutex_);
    std::erase_if(held_, [](const auto& each) { return each.second.expired(); });
    held_[file] = content;
    return content;
}

Files::Content Files::thumbnail(const std::string& name, int height) {
    const fs::path whole = isName(name, Picture)   ? folder() / name
                           : isWord(name, Picture) ? engine::resourceFolder() / "main_resources/posts" / name
                                                   : fs::path();
    if (!fs::exists(whole)) return nullptr;
    const int steps = (std::clamp(height, 1, TallestThumbnail) + HeightStep - 1) / HeightStep;
    const fs::path small = folder() / thumbnailName(name, steps * HeightStep);
    if (fs::exists(small)) return share(small);
    std::string picture = engine::toJpeg(decode(read(whole)).fitInto(4 * TallestThumbnail, steps * HeightStep));
    if (!picture.empty()) write(small, picture); // without room for it, it is made again the next time
    return picture.empty() ? nullptr : std::make_shared<const std::string>(std::move(picture));
}

Files::Content Files::voice(const std::string& name) { return isName(name, Voice) ? share(folder() / name) : nullptr; }

} // namespace hall
