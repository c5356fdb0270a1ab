// Turns drawings into the pictures that the hall loads.
//
//   art_packer sheet ART_FOLDER OUT_FOLDER NAME FOLDER...   every drawing of the folders onto one sheet: NAME.png,
//   NAME.plist art_packer picture ART_FOLDER DRAWING OUT.png           one drawing as a picture of its own
#include "Sheet.h"

#include <algorithm>
#include <cstdio>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

void packSheet(const fs::path& artFolder, const fs::path& outFolder, const std::string& name,
               const std::vector<std::string>& folders) {
    std::vector<fs::path> drawings;
    for (const auto& folder : folders)
        for (const auto& entry : fs::directory_iterator(folder))
            if (entry.path().extension() == ".svg") drawings.push_back(entry.path());
    const auto byName = [](const fs::path& a, const fs::path& b) { return a.stem() < b.stem(); };
    std::sort(drawings.begin(), drawings.end(), byName);
    const auto twin = std::adjacent_find(drawings.begin(), drawings.end(),
                                         [](const fs::path& a, const fs::path& b) { return a.stem() == b.stem(); });
    if (twin != drawings.end()) throw std::runtime_error(twin->string() + ": this frame is drawn twice");

    const Sheet sheet(drawAll(drawings, artFolder));
    sheet.write(outFolder, name);
    sheet.writeList(outFolder / (name + ".txt"));
}

} // namespace

int main(int count, char** values) {
    const std::vector<std::string> arguments(values + 1, values + count);
    try {
        if (arguments.size() >= 5 && arguments[0] == "sheet") {
            packSheet(arguments[1], arguments[2], arguments[3], {arguments.begin() + 4, arguments.end()});
        } else if (arguments.size() == 4 && arguments[0] == "picture") {
            writePng(Picture(arguments[2], arguments[1]).surface(), arguments[3]);
        } else {
            std::fputs("usage: art_packer sheet ART_FOLDER OUT_FOLDER NAME FOLDER...\n"
                       "       art_packer picture ART_FOLDER DRAWING OUT.png\n",
                       stderr);
            return 2;
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "art_packer: %s\n", error.what());
        return 1;
    }
    return 0;
}
