// Rounds at the tables with the art that another owner needs to bring, and no more.
#include "hall/Hall.h"
#include "landlord/TableTest.h"
#include "landlord/table/LandlordParts.h"
#include "plain_art/PlainArt.h"
#include "poker/PokerTest.h"

using engine::Label;

namespace {

// Something that one can see.
bool isSeen(const engine::Node* node) {
    return node && node->isVisibleInTree() && node->contentSize().width > 0 && node->contentSize().height > 0;
}

template <class Base>
class PlainTable : public Base {
protected:
    // Without these layouts, which only code asks for.
    void bringPlainArt(const std::vector<std::string>& layouts) {
        plain_art::use(this->folder() / "plain", layouts);
        this->openWindow(); // lets go of all pictures
        this->drawnFrames_ = Base::Seldom;
        for (const auto& file : std::filesystem::directory_iterator(this->folder() / "plain/main_resources/ui"))
            if (file.path().extension() == ".plist") // as the layouts of others bring them
                sheets_.emplace_back(engine::spriteFrames().addSheet("ui/" + file.path().filename().string()));
        this->signIn();
        this->loadGameData();
    }
    void readHelp() {
        this->tap("helpBtn");
        for (const char* part : {"desc", "detailBtn", "image"})
            EXPECT_TRUE(isSeen(this->find(part))) << part;
        this->tap("helpBtn");
        EXPECT_FALSE(this->find("ruleNode"));
    }

private:
    std::vector<engine::Ref<engine::SpriteSheet>> sheets_;
};

class LandlordTable : public PlainTable<TableTest> {
protected:
    void SetUp() override { bringPlainArt({"table_auto", "table_sheets", "list_ends"}); }
};
class PokerTable : public PlainTable<PokerTest> {
protected:
    void SetUp() override { bringPlainArt({"list_ends"}); } // the others are parts of the table's layout
};

TEST_F(LandlordTable, PlaysARoundToItsEnd) {
    enterTable(NormalZone);
    ASSERT_TRUE(isSeen(button(tag::Start)));
    EXPECT_TRUE(isSeen(button(tag::ShownCardsStart)));
    readHelp();
    press(tag::Start);
    const auto isPlaying = [this] {
        press(tag::RobYes);
        press(tag::NoDouble);
        return table()->m_iDizhuPosition != ::Round::NoSeat && button(tag::Play);
    };
    ASSERT_TRUE(playUntil(isPlaying));
    for (int answer : {tag::Play, tag::Pass, tag::Hint})
        EXPECT_TRUE(!button(answer) || isSeen(button(answer))) << answer;
    for (const auto& figure : table()->m_pPlayerMenu->children())
        EXPECT_TRUE(isSeen(figure->childByTag<engine::Sprite>(tag::AvatarPicture))) << "a player is invisible";
    tap("robotBtn");
    ASSERT_TRUE(isSeen(button(tag::CancelAutoPlay)));
    press(tag::CancelAutoPlay);
    EXPECT_FALSE(table()->m_bTuoguan);
    EXPECT_TRUE(isSeen(button(tag::Play)));
    pass(1.5);
    tap("robotBtn");
    ASSERT_TRUE(playUntil([this] { return !table()->m_bRoundRunning; }, 600));
    pass(2.5);
    look("plain-landlord");
    int amounts = 0;
    for (const auto& part : table()->children())
        amounts += engine::as<Label>(part.get()) && part->name() == tables::PartOfResult && isSeen(part.get());
    EXPECT_EQ(amounts, ::Round::Seats);
    pass(3);

    server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->score = 0; });
    ASSERT_TRUE(playUntil([this] { return button(tag::Start); }, 20));
    press(tag::Start);
    ASSERT_TRUE(playUntil([] { return isShown("msg"); }, 20)) << "he reads nothing of why he cannot play";
    EXPECT_TRUE(isSeen(find("msg")));
    EXPECT_NE(textOf("msg"), "");
}

TEST_F(PokerTable, PlaysAHandToItsEnd) {
    for (int zone : {TwoPlayers, FourPlayers, FastGame}) {
        SCOPED_TRACE(zone);
        launch(zone);
        ASSERT_TRUE(isSeen(find("startBtn")));
        readHelp();
        tap("startBtn");
        const auto isAsked = [this] {
            if (isShown("continueBtn")) tap("continueBtn");
            if (!button("gameb_chupai")) act();
            return button("gameb_chupai") != nullptr;
        };
        ASSERT_TRUE(playUntil(isAsked));
        EXPECT_TRUE(isSeen(button("gameb_chupai")));
        for (PokerSeat seat : PokerCardManager::getInstance()->getSeats())
            EXPECT_TRUE(isSeen(findBelow(PokerPlayerManager::getInstance()->getPlayerBySeat(seat)->view, "avatar")))
                << "a player is invisible";
        tap("robotBtn");
        ASSERT_TRUE(isSeen(find("cancelAutoBtn")));
        tap("cancelAutoBtn");
        EXPECT_FALSE(isShown("cancelAutoBtn"));
        tap("robotBtn");
        ASSERT_TRUE(playUntil([] { return !table()->table()->inHand; }, 900));
        EXPECT_TRUE(playUntil([] { return isSeen(find("nodeResult")->childByName("coin")); }, 5)) << "no verdict";
        pass(3);
        look("plain-poker-" + std::to_string(zone));
        constexpr int ChangeTag = 1000; // and the position
        for (int position = 1; position <= table()->table()->playerCount; ++position)
            EXPECT_TRUE(isSeen(find("nodeResult")->childByTag<Label>(ChangeTag + position))) << position;
        EXPECT_TRUE(isSeen(find("continueBtn")));
    }
}

} // namespace
