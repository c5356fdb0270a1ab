// A table whose owner has drawn only what it needs.
#include "engine/draw/SpriteFrame.h"
#include "poker/ScriptedTable.h"
#include "poker/kit/PokerPlayerController.h"

namespace {

class PlainPictures : public ScriptedTable {
protected:
    // Each picture must be there before it is removed. A name that no longer exists would
    // otherwise leave the test passing without having taken anything away.
    static void leaveOut(std::initializer_list<const char*> frames) {
        for (const char* frame : frames) {
            ASSERT_TRUE(engine::spriteFrames().find(frame)) << frame;
            engine::spriteFrames().remove(frame);
        }
    }
    // The search paths lead to everything but this file.
    void leaveOutFile(const std::string& file) const {
        // Builds a second resource folder of links. For "font/font_over_lost.fnt" the root is the
        // folder above "font": its other entries are linked whole, while "font" becomes a real
        // folder, because one of its files has to be missing.
        const std::filesystem::path whole = engine::files().find(file);
        const std::filesystem::path root = whole.parent_path().parent_path();
        const std::filesystem::path part = folder() / "part";
        std::filesystem::create_directories(part / whole.parent_path().filename());
        for (const auto& entry : std::filesystem::directory_iterator(root))
            if (entry.path() != whole.parent_path())
                std::filesystem::create_symlink(entry.path(), part / entry.path().filename());
        for (const auto& entry : std::filesystem::directory_iterator(whole.parent_path()))
            if (entry.path() != whole)
                std::filesystem::create_symlink(entry.path(),
                                                part / whole.parent_path().filename() / entry.path().filename());
        // The new paths take the place of the old ones. If the original root stayed among them,
        // the file would still be found there, which the next line checks.
        engine::files().setSearchPaths({folder().string(), part.string()});
        ASSERT_FALSE(engine::files().exists(file));
    }
    // A sprite without a frame, or with one of no width, is in the tree but shows nothing, so
    // being found is not enough.
    static bool isDrawn(const engine::Node* node) {
        const auto* sprite = engine::as<const engine::Sprite>(node);
        return sprite && sprite->spriteFrame() && sprite->contentSize().width > 0;
    }
};

} // namespace

TEST_F(PlainPictures, AreEnoughForAHand) {
    // The font has to be missing before the table opens and can load it. The pictures go only
    // after sitDown(), since leaveOut() demands that they are loaded already.
    leaveOutFile("font/font_over_lost.fnt");
    sitDown();
    leaveOut({"m_nongming_2.png", "f_nongming_2.png", "game_big_button_no.png", "game_big_button_no_hover.png",
              "game_even.png", "even_coin.png"});
    say(R"({"b": 8})");
    say(R"({"b": 10, "e": 1, "K": [{"U": 1, "z": 7, "14": 5}]})");
    ASSERT_TRUE(playUntil([] { return !actions()->children().empty(); }, 10));
    const engine::Node* show = actions()->children().front().get();
    EXPECT_GT(show->contentSize().width, 200) << "the button that shows the hand";

    say(R"({"b": 9, "e": 1, "S": [1, 2, 3], "k": [1, 2, 3, 4]})");
    // The role flag of position 3 tells that the message has been carried out. Only then do the
    // avatars show the roles, and both must fall back on m_nongming.png.
    ASSERT_TRUE(playUntil([] { return PokerPlayerManager::getInstance()->getPlayerByPos(3)->roleFlag; }, 10));
    for (int position : {2, 3})
        EXPECT_EQ(engine::as<engine::Sprite>(
                      findBelow(PokerPlayerManager::getInstance()->getPlayerByPos(position)->view, "avatar"))
                      ->spriteFrame(),
                  engine::spriteFrames().find("m_nongming.png"))
            << position;

    // The amounts are nothing, a loss and a win, so that each kind of figure has to be drawn
    // without the font that was left out. Their labels are found by the tags 1001 to 1003.
    say(R"({"b": 26, "9": [{"e": 1, "11": 0}, {"e": 2, "11": -50}, {"e": 3, "11": 50}]})");
    ASSERT_TRUE(playUntil([] { return find("coin"); }, 10));
    const engine::Node* verdict = find("coin");
    EXPECT_TRUE(isDrawn(verdict));
    EXPECT_TRUE(isDrawn(verdict->children().front().get()));
    for (int position : {1, 2, 3}) {
        const auto* amount = find("nodeResult")->childByTag<engine::Label>(1000 + position);
        ASSERT_TRUE(amount);
        EXPECT_GT(amount->contentSize().width, 0) << position;
    }
}
