// The hall's resources without our own additions: another owner's art lacks these frames, fonts and layouts, and has to
// be enough. What a layout of ours shows comes with that layout and stays.
#pragma once

#include "engine/draw/SpriteFrame.h"
#include "engine/store/Files.h"
#include "engine/store/ResourceFolder.h"

#include <fnmatch.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

namespace plain_art {

// What another owner's art lacks.
constexpr const char* DecorativeFrames[] = {
    // clang-format off
    "?_nongming_[23]", "avatar_frame", "avatar_mask", "card_back", "card_bk_table", "card_done", "card_figure_*",
    "card_large_*", "card_rim", "card_tail", "card_wild", "dot_off", "dot_on", "even_coin", "fnongming_[23]_*",
    "game_big_button_no", "game_big_button_no_hover", "game_even", "game_s_button_no", "game_s_button_no_hover",
    "no_cards", "nongming_[23]_*", "picture_rim", "plate_*", "progress_fill*", "scroll_thumb", "scroll_track",
    "turn_halo",
    // clang-format on
};
constexpr const char* DecorativeFonts[] = {"font_over_lost"};

inline bool isOneOf(const auto& names, const std::string& name) {
    return std::ranges::any_of(names,
                               [&](const std::string& known) { return fnmatch(known.c_str(), name.c_str(), 0) == 0; });
}

inline std::string readAll(const std::filesystem::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

// Puts such resources together in this folder, and uses them. These layouts are left out too.
inline void use(const std::filesystem::path& folder, const std::vector<std::string>& decorativeLayouts) {
    namespace fs = std::filesystem;
    const fs::path ours = engine::resourceFolder();
    std::string layouts;
    for (const auto& file : fs::directory_iterator(ours / "main_resources/layout"))
        layouts += readAll(file.path());
    for (const auto& entry : fs::recursive_directory_iterator(ours)) {
        const fs::path place = folder / fs::relative(entry.path(), ours);
        const std::string name = entry.path().stem().string();
        const std::string kind = entry.path().parent_path().filename().string();
        if (entry.is_directory())
            fs::create_directories(place);
        else if (!(kind == "font" && isOneOf(DecorativeFonts, name)) &&
                 !(kind == "layout" && isOneOf(decorativeLayouts, name)))
            fs::create_symlink(entry.path(), place);
    }
    engine::files().setRoot(folder.string());

    engine::spriteFrames().removeAll();
    for (const auto& file : fs::directory_iterator(ours / "main_resources/ui")) {
        if (file.path().extension() != ".plist") continue;
        const std::string sheet = "ui/" + file.path().filename().string();
        const std::string list = readAll(file.path());
        const fs::path place = folder / "main_resources" / sheet;
        fs::remove(place); // the link to ours
        std::ofstream plain(place);
        constexpr std::string_view Begin = "<key>", End = ".png</key>\n<dict>", Last = "</dict>\n";
        std::size_t from = 0;
        for (std::size_t key; (key = list.find(End, from)) != list.npos;) {
            const std::size_t name = list.rfind(Begin, key) + Begin.size();
            const std::size_t next = list.find(Last, key) + Last.size();
            const std::string frame = list.substr(name, key - name);
            const bool isShown = layouts.find(sheet + "/" + frame + ".png") != layouts.npos;
            const bool stays = isShown || !isOneOf(DecorativeFrames, frame);
            plain << list.substr(from, (stays ? next : name - Begin.size()) - from);
            from = next;
        }
        plain << list.substr(from);
    }
}

} // namespace plain_art
