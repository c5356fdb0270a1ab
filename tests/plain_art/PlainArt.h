// The hall's resources as somebody else would bring them: what every look has goes by its name (Names.h), and what is
// our own addition by one that the client doesn't know. Our layouts still find it, as others find theirs.
#pragma once

#include "engine/draw/SpriteFrame.h"
#include "engine/store/Files.h"
#include "engine/store/ResourceFolder.h"
#include "plain_art/Names.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>
#include <string>

namespace plain_art {

// Builds a second resource folder in which everything that isn't on the lists of Names.h goes by a
// name with "own_" before it. The Names objects decide which names stay, the two rename functions
// apply that to the attributes of a layout, and use() walks through our resources, writing changed
// copies of layouts and sheets and linking the rest. File names, frame names and the references to
// them all pass through the same objects, which is what keeps them in step. At its end use()
// points the engine to the new folder.
class Names {
public:
    // The words are parted by any white space; a word that comes twice counts once.
    explicit Names(const char* words) {
        std::istringstream list(words);
        for (std::string name; list >> name;)
            known_.insert(name);
    }
    // The name that it goes by here.
    std::string operator()(const std::string& name) const {
        // A name stays if it is listed itself or if its series is: "lamp_12" is kept by "lamp_12"
        // as well as by "lamp_#", and otherwise becomes "own_lamp_12". An empty name stays empty.
        return name.empty() || known_.contains(name) || known_.contains(seriesOf(name)) ? name : "own_" + name;
    }

private:
    // Puts one '#' in the place of each run of digits, so that one word on a list covers a
    // numbered series: "lamp_12" gives "lamp_#".
    static std::string seriesOf(const std::string& name) {
        std::string series;
        for (std::size_t i = 0; i < name.size(); ++i) {
            const auto isDigit = [&](std::size_t at) { return at < name.size() && name[at] >= '0' && name[at] <= '9'; };
            // A minus sign before a digit belongs to the number, so "lamp-3" gives "lamp#"; any
            // other minus is kept as a letter.
            if (!isDigit(i) && !(name[i] == '-' && isDigit(i + 1)))
                series += name[i];
            else if (series.empty() || series.back() != '#')
                series += '#';
        }
        return series;
    }
    std::set<std::string> known_;
};

// Sheets have no list here, since renameSheet knows the only exception.
inline const Names frames(Frames), fonts(Fonts), layouts(Layouts), nodes(Nodes), properties(Properties),
    components(Components);

inline std::string readAll(const std::filesystem::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

// Only the common one has a name that everybody knows.
inline std::string renameSheet(const std::string& file) {
    // Without a slash rfind gives npos, and adding one wraps it to 0, so the whole value is then
    // the file's name.
    const std::size_t name = file.rfind('/') + 1;
    return file.substr(name) == "common.plist" ? file : file.substr(0, name) + "own_" + file.substr(name);
}

// Whatever an attribute of a layout names.
inline std::string rename(const std::string& element, const std::string& attribute, const std::string& value) {
    // "ui/icons.plist/icon_image_index.png" falls into the place "ui/icons.plist/", the stem
    // "icon_image_index" and the ending ".png". The rules below go from the particular to the
    // general, and the first that fits decides.
    const std::size_t slash = value.rfind('/') + 1;
    const std::size_t dot = value.rfind('.');
    const std::string place = value.substr(0, slash);
    const bool isOnSheet = place.ends_with(".plist/");
    const std::string ending = dot == value.npos ? "" : value.substr(dot);
    const std::string stem = value.substr(slash, dot == value.npos ? dot : dot - slash);
    if (ending == ".qel" && place == "layout/") return place + layouts(stem) + ending;
    if (ending == ".plist") return renameSheet(value);
    // The sheet and the frame are renamed separately, each by its own rule; slash - 1 drops the
    // slash that ends the place.
    if (isOnSheet) return renameSheet(place.substr(0, slash - 1)) + '/' + frames(stem) + ending;
    // A picture without a folder is a frame too. One in an ordinary folder falls through to the
    // rules below.
    if (ending == ".png" && place.empty()) return frames(stem) + ending;
    // Fonts are looked up with their ending, just as use() does when it links the files.
    if (place == "font/") return place + fonts(stem + ending);
    if (element == "Property" && attribute == "key") return properties(value);
    const bool isNode = element != "Action" && element != "KeyboardEvent" && element != "Resource";
    if (attribute == "name" && isNode) return nodes(value);
    const bool isWord = std::ranges::all_of(value, [](char letter) { return std::isalnum(letter) || letter == '_'; });
    // A target may be a component or a node. A listed component keeps its name; any other single
    // word is renamed as the node's own name attribute is, so that the two still meet.
    if (attribute == "target" && isWord && components(value) != value) return nodes(value);
    return value;
}

constexpr const char* Nothing = "Nothing"; // an element that builds none

// Works on the bare text: finds each ="value", copies what lies before it unchanged and puts the
// new value in. Indentation, comments and order therefore survive.
inline std::string rename(const std::string& layout) {
    std::string renamed;
    std::size_t from = 0;
    for (std::size_t quote; (quote = layout.find("=\"", from)) != layout.npos;) {
        const std::size_t end = layout.find('"', quote + 2);
        const std::size_t attribute = layout.find_last_of(" \n", quote) + 1;
        const std::string value = layout.substr(quote + 2, end - quote - 2);
        renamed += layout.substr(from, quote + 2 - from);
        const std::size_t begin = layout.rfind('<', quote) + 1;
        const std::string element = layout.substr(begin, layout.find_first_of(" \n", begin) - begin);
        // A component that isn't listed loses its element name and its value: <Component
        // name="X"/> becomes <Nothing name=""/>. The last "Component" copied so far is the one
        // replaced, so the text before the value must have been added already.
        if (element != "Component")
            renamed += rename(element, layout.substr(attribute, quote - attribute), value);
        else if (components(value) == value)
            renamed += value;
        else
            renamed.replace(renamed.rfind("Component"), 9, Nothing);
        // The closing quote is not copied yet; it comes along with the next piece, or with the
        // rest at the end.
        from = end;
    }
    return renamed + layout.substr(from);
}

// Puts such resources together in this folder, and uses them.
inline void use(const std::filesystem::path& folder) {
    namespace fs = std::filesystem;
    const fs::path ours = engine::resourceFolder();
    for (const auto& entry : fs::recursive_directory_iterator(ours)) {
        const fs::path place = folder / fs::relative(entry.path(), ours);
        const std::string stem = entry.path().stem().string();
        const std::string ending = entry.path().extension().string();
        if (entry.is_directory()) {
            // The iterator gives a folder before what is in it, so the files below always find
            // their place.
            fs::create_directories(place);
        } else if (ending == ".qel") {
            // The contents of these are copied as they are, though a file in the layout folder may
            // still get another name.
            const bool hasTexts = stem.ends_with("resource") || stem == "imagenum";
            const bool isLayout = place.parent_path().filename() == "layout";
            const std::string name = isLayout ? layouts(stem) : stem;
            std::string text = readAll(entry.path());
            if (!hasTexts) text = rename(text);
            // An addition that moves by code of its own is not there at all.
            if (name != stem && text.find('<' + std::string(Nothing)) != text.npos) text = "<Node/>";
            std::ofstream(place.parent_path() / (name + ending)) << text;
        } else if (ending == ".fnt") {
            fs::create_symlink(entry.path(), place.parent_path() / fonts(stem + ending));
        } else if (ending == ".plist") {
            // The <dict> on the next line tells a frame's key from other keys that end in .png.
            constexpr std::string_view Begin = "<key>", End = ".png</key>\n<dict>";
            std::string list = readAll(entry.path());
            for (std::size_t end = 0; (end = list.find(End, end)) != list.npos; end += End.size()) {
                const std::size_t begin = list.rfind(Begin, end) + Begin.size();
                const std::string frame = frames(list.substr(begin, end - begin));
                list.replace(begin, end - begin, frame);
                // The new name may be longer, which moves all that follows: "lamp" to "own_lamp"
                // shifts it by four. The search has to go on from the new place of the ending.
                end = begin + frame.size();
            }
            std::ofstream(renameSheet(place.string())) << list;
        } else {
            // create_symlink throws if the name is taken, so the folder has to be a fresh one.
            fs::create_symlink(entry.path(), place);
        }
    }
    engine::files().setRoot(folder.string());
    // Frames that are loaded already still go by the old names and pictures, so they have to go
    // once the root has changed.
    engine::spriteFrames().removeAll();
}

} // namespace plain_art
