// Code names pictures, fonts, sounds, layouts and texts, and shows or plays nothing where one is missing. This reads
// the code for those names and looks for each.
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

#include <fstream>
#include <regex>
#include <set>

namespace fs = std::filesystem;
using testing::IsEmpty;

namespace {

std::string textOf(const fs::path& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Every match of the expression's first group in a text.
std::set<std::string> matchesIn(const std::string& text, const std::string& expression) {
    std::set<std::string> names;
    const std::regex pattern(expression);
    for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match)
        names.insert((*match)[1]);
    return names;
}

// The sources of a folder, without their comments.
std::vector<std::string> sourcesIn(const std::string& folder) {
    std::vector<std::string> sources;
    for (const auto& entry : fs::recursive_directory_iterator(fs::path(SOURCE_FOLDER) / folder))
        if (entry.path().extension() == ".cpp" || entry.path().extension() == ".h")
            sources.push_back(std::regex_replace(textOf(entry.path()), std::regex("//[^\n]*"), ""));
    return sources;
}

std::set<std::string> namesIn(const std::string& folder, const std::string& expression) {
    std::set<std::string> names;
    for (const std::string& source : sourcesIn(folder))
        names.merge(matchesIn(source, expression));
    return names;
}

class NamesTest : public EngineTest {
protected:
    NamesTest() {
        useResources();
        engine::files().setSearchPaths({"main_resources"});
        const fs::path root = engine::resourceFolder() / "main_resources";
        for (const auto& entry : fs::recursive_directory_iterator(root)) {
            if (entry.is_regular_file()) known_ += fs::relative(entry.path(), root).string() + '\n';
            if (entry.path().extension() != ".plist") continue;
            const std::string sheet = textOf(entry.path());
            const std::regex frame("<key>([^<]+\\.png)</key>");
            for (std::sregex_iterator match(sheet.begin(), sheet.end(), frame), end; match != end; ++match)
                known_ += std::string((*match)[1]) + '\n';
        }
    }

    // Code may put the beginning of a name together, and fill in its number.
    bool exists(const std::string& name) const {
        const std::string ending = std::regex_replace(name, std::regex("\\."), "\\.") + "\n";
        return std::regex_search(known_, std::regex(std::regex_replace(ending, std::regex("%[0-9]*[ds]"), "[-\\w]+")));
    }

    std::string known_; // a file or a frame a line
};

TEST_F(NamesTest, WhatTheTablesShowAndPlayIsThere) {
    std::set<std::string> missing;
    // Screens that are still to come: the code looks whether they are there.
    std::set<std::string> awaited = namesIn("client", "exists\\(\"([^\"]+)\"\\)");
    awaited.insert({"font/wintext.png", "font/losetext.png"}); // only in halls that have none of ours
    for (const char* folder : {"client/landlord", "client/poker", "client/tables"})
        for (const std::string& name : namesIn(folder, "\"([^\" ]*\\w\\.(?:png|fnt|mp3|qel|jpg))\""))
            if (!exists(name) && !name.starts_with("ScreenShot") && !awaited.contains(name)) missing.insert(name);
    for (const std::string& button : namesIn("client/landlord", "(?:button|add)\\(\"((?:btn|game)\\w+)\""))
        for (const char* state : {".png", "_hover.png"})
            if (!exists(button + state)) missing.insert(button + state);
    // Whoever sits there has a voice for everything.
    const std::regex man("sound/Man_(\\S+)");
    for (std::sregex_iterator match(known_.begin(), known_.end(), man), end; match != end; ++match)
        if (!exists("Woman_" + std::string((*match)[1]))) missing.insert("Woman_" + std::string((*match)[1]));
    EXPECT_THAT(missing, IsEmpty());
}

TEST_F(NamesTest, WhatTheLandlordTableSaysIsWritten) {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->loadResource("ddz", "layout/ddz_resource.qel");
    std::set<std::string> keys = namesIn("client/landlord", "(?:resource|refuse|text|add)\\(\"(msg\\d+)\"");
    ASSERT_GT(keys.size(), 10u);
    for (int tip = 30; tip <= 48; ++tip)
        keys.insert("msg" + std::to_string(tip));
    for (int title = 50; title <= 71; ++title)
        keys.insert("msg" + std::to_string(title));
    for (int phrase = 1; phrase <= 12; ++phrase) {
        keys.insert("chat_msg" + std::to_string(phrase));
        for (int first : {999, 1999}) // spoken by a man and by a woman
            EXPECT_TRUE(exists("sound/" + std::to_string(first + phrase) + ".mp3")) << phrase;
    }
    std::erase_if(keys, [&](const std::string& key) { return !director->getResource("ddz", key).empty(); });
    EXPECT_THAT(keys, IsEmpty());
}

TEST_F(NamesTest, TheSharedButtonsHaveASound) {
    for (const std::string& layout : matchesIn(known_, "layout/(button_\\w+\\.qel)")) {
        const std::string text = engine::files().readText("layout/" + layout);
        const std::set<std::string> sounds = matchesIn(text, "\"playEffect\" target=\"(sound/\\w+\\.mp3)\"");
        EXPECT_EQ(sounds.size(), 1u) << layout;
        for (const std::string& sound : sounds)
            EXPECT_TRUE(exists(sound)) << layout;
    }
}

// A screen may be the first one that somebody opens. What every screen shares is there; the rest it brings itself, with
// its layout or with that of its rows.
TEST_F(NamesTest, EveryScreenBringsThePicturesThatItNames) {
    openCanvas();
    auto* scene = engine::Scene::create();
    engine::director().runScene(scene);
    frame();
    const auto open = [scene](const std::string& layout) {
        auto* reader = qel::QELReader::create();
        if (auto* root = reader->read<engine::Node>("layout/" + layout)) scene->addChild(root);
    };
    const std::vector<std::string> sources = sourcesIn("client");
    std::set<std::string> missing;
    const std::set<std::string> spare{"btn_room_remove.png", "btn_room_exit.png"}; // where newer ones are missing
    int screens = 0;
    for (const std::string& layout : matchesIn(known_, "layout/(\\w+\\.qel)")) {
        const std::string text = engine::files().readText("layout/" + layout);
        for (const std::string& controller : matchesIn(text, "<Component name=\"(\\w+)\"")) {
            std::string code;
            for (const std::string& source : sources)
                if (std::regex_search(source, std::regex("\\n\\w[^\\n;]* " + controller + "::\\w+\\("))) code += source;
            const std::set<std::string> pictures = matchesIn(code, "\"([^_\\W]\\w*\\.png)\"");
            if (pictures.empty()) continue;
            ++screens;
            engine::spriteFrames().removeAll();
            open("sheets.qel");
            open(layout);
            for (const std::string& row : matchesIn(code, "\"layout/(\\w+_item\\w*\\.qel)\""))
                open(row);
            for (const std::string& picture : pictures)
                if (!spare.contains(picture) && exists(picture) && !engine::spriteFrames().find(picture))
                    missing.insert(layout + ": " + picture);
            scene->removeAllChildren();
        }
    }
    EXPECT_GT(screens, 20);
    EXPECT_THAT(missing, IsEmpty());
}

} // namespace
