#include "hall/Files.h"

#include "engine/draw/Texture.h"
#include "engine/store/Files.h"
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

bool isWord(const std::string& name, std::string_view ending) {
    return consistsOf(name, "abcdefghijklmnopqrstuvwxyz", ending);
}

engine::Image decode(const std::string& bytes) {
    return engine::Image::decodeForeign({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
}

// Sound as it is, of one channel with 16 bits: what every player can play.
bool isVoice(const std::string& bytes) {
    constexpr std::string_view OneChannel("WAVEfmt \x10\0\0\0\x01\0\x01\0", 16);
    return bytes.size() > 44 && bytes.starts_with("RIFF") && bytes.compare(8, OneChannel.size(), OneChannel) == 0 &&
           bytes[34] == 16 && bytes.compare(36, 4, "data") == 0;
}

} // namespace

Files::~Files() {
    std::error_code ignored;
    if (isForOneRun_) fs::remove_all(folder_, ignored);
}

void Files::open(const fs::path& folder) {
    folder_ = folder;
    fs::create_directories(folder_);
    fs::permissions(folder_, fs::perms::owner_all);
}

fs::path Files::folder() {
    if (folder_.empty()) {
        open(fs::temp_directory_path() / ("hall-" + Accounts::newToken()));
        isForOneRun_ = true;
    }
    return folder_;
}

std::string Files::keep(const std::string& bytes) {
    const std::string name = Accounts::newToken() + (isVoice(bytes) ? Voice : Picture);
    if (isVoice(bytes)) {
        std::ofstream file(folder() / name, std::ios::binary);
        if (!file.write(bytes.data(), std::streamsize(bytes.size())).flush()) throw StoreError("no room for a voice");
    } else {
        // Written anew, so that nothing of the file goes on to others but what can be seen: photos tell where they were
        // taken.
        const engine::Image picture = decode(bytes);
        if (picture.empty()) return "";
        if (!picture.save(folder() / name)) throw StoreError("no room for a picture");
    }
    return std::string(Folder) + name;
}

bool Files::hasPicture(const std::string& path) const {
    const std::string name = path.starts_with(Folder) ? path.substr(Folder.size()) : "";
    return isName(name, Picture) && fs::exists(folder_ / name);
}

std::string Files::thumbnail(const std::string& name, int height) {
    const fs::path whole = isName(name, Picture)   ? folder() / name
                           : isWord(name, Picture) ? fs::path(engine::files().find("posts/" + name))
                                                   : fs::path();
    if (!fs::exists(whole)) return "";
    const int steps = std::clamp((height + HeightStep - 1) / HeightStep, 1, TallestThumbnail / HeightStep);
    const fs::path small = folder() / (std::to_string(steps * HeightStep) + "-" + name);
    if (!fs::exists(small)) decode(read(whole)).fitInto(4 * TallestThumbnail, steps * HeightStep).save(small);
    return read(small);
}

std::string Files::voice(const std::string& name) const { return isName(name, Voice) ? read(folder_ / name) : ""; }

} // namespace hall
