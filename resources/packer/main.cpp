// Turns drawings into the pictures that the hall loads.
//
//   art_packer [--density D] sheet ART_FOLDER OUT_FOLDER NAME FOLDER...
//       every drawing of the folders onto one sheet: NAME.png, NAME.plist
//   art_packer [--density D] picture ART_FOLDER DRAWING OUT
//       one drawing as a picture of its own, PNG or JPEG; OUT.density tells its density
//   art_packer [--density D] pictures ART_FOLDER OUT_FOLDER FOLDER
//       every drawing of the folder as a PNG picture of its own
#include "Output.h"
#include "Sheet.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <sstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

std::vector<fs::path> drawingsIn(const fs::path& folder) {
    std::vector<fs::path> drawings;
    for (const auto& entry : fs::directory_iterator(folder))
        if (entry.path().extension() == ".svg") drawings.push_back(entry.path());
    return drawings;
}

void packSheet(const fs::path& artFolder, const fs::path& outFolder, const std::string& name,
               const std::vector<std::string>& folders, double density) {
    std::vector<fs::path> drawings;
    for (const auto& folder : folders)
        for (const auto& drawing : drawingsIn(folder))
            drawings.push_back(drawing);
    const auto byName = [](const fs::path& a, const fs::path& b) { return a.stem() < b.stem(); };
    std::sort(drawings.begin(), drawings.end(), byName);
    const auto twin = std::adjacent_find(drawings.begin(), drawings.end(),
                                         [](const fs::path& a, const fs::path& b) { return a.stem() == b.stem(); });
    if (twin != drawings.end()) throw std::runtime_error(twin->string() + ": this frame is drawn twice");

    const Sheet sheet(drawAll(drawings, artFolder, density), density);
    sheet.write(outFolder, name);
    sheet.writeList(outFolder / (name + ".txt"));
}

void drawPicture(const fs::path& artFolder, const fs::path& drawing, const fs::path& out, double density) {
    writePicture(out, Picture(drawing, artFolder, density).surface());
    const auto note = fs::path(out) += ".density";
    std::ostringstream text;
    text << density << '\n';
    writeFile(note, text.str());
}

} // namespace

int main(int count, char** values) {
    std::vector<std::string> arguments(values + 1, values + count);
    double density = 1;
    if (arguments.size() >= 2 && arguments[0] == "--density") {
        density = std::atof(arguments[1].c_str());
        arguments.erase(arguments.begin(), arguments.begin() + 2);
    }
    try {
        if (arguments.size() >= 5 && arguments[0] == "sheet") {
            packSheet(arguments[1], arguments[2], arguments[3], {arguments.begin() + 4, arguments.end()}, density);
        } else if (arguments.size() == 4 && arguments[0] == "picture") {
            drawPicture(arguments[1], arguments[2], arguments[3], density);
        } else if (arguments.size() == 4 && arguments[0] == "pictures") {
            for (const fs::path& drawing : drawingsIn(arguments[3]))
                drawPicture(arguments[1], drawing, fs::path(arguments[2]) / drawing.stem() += ".png", density);
        } else {
            std::fputs("usage: art_packer [--density D] sheet ART_FOLDER OUT_FOLDER NAME FOLDER...\n"
                       "       art_packer [--density D] picture ART_FOLDER DRAWING OUT\n"
                       "       art_packer [--density D] pictures ART_FOLDER OUT_FOLDER FOLDER\n",
                       stderr);
            return 2;
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "art_packer: %s\n", error.what());
        return 1;
    }
    return 0;
}
