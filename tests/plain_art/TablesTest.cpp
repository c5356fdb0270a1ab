// Rounds at the tables with the art that another owner needs to bring, and no more.
#include "hall/Hall.h"
#include "landlord/TableTest.h"
#include "plain_art/PlainArt.h"
#include "poker/PokerTest.h"

using engine::Label;

namespace {

// Plays whole rounds at both kinds of table with the resources of PlainArt.h, and fails if a
// player would miss something. WithPlainArt prepares the art, the client and the server for either
// fixture, and gathers from the log every complaint about a missing resource until TearDown
// demands that there be none. Its helpers readHelp and ruin are shared by both tables. The tests
// look at what is really visible, play on by the robot, and finally try to play without a coin.
constexpr int Comments = 12;

float bottomOf(const engine::Node* node) { return node->toWorldSpace({}).y; }
// Goes through toWorldSpace, so that nodes with different parents can be compared.
float topOf(const engine::Node* node) { return node->toWorldSpace({0, node->contentSize().height}).y; }

// Something that one can see.
bool isSeen(const engine::Node* node) {
    // Having no size counts as unseen, because a picture that wasn't found may leave a node that
    // is visible but empty.
    return node && node->isVisibleInTree() && node->contentSize().width > 0 && node->contentSize().height > 0;
}

template <class Base>
class WithPlainArt : public Base {
protected:
    // The order matters: the art has to be in place before the window loads anything, and the sink
    // has to listen before that too, or early complaints would be lost. Signing in and loading the
    // data come last, as they need the client's commands and the server.
    void SetUp() override {
        plain_art::use(this->folder() / "plain");
        engine::setLogSink([this](const std::string& line) {
            // Only lines that begin like this count; anything else in the log is ignored here.
            for (const char* missing : {"there is no frame", "can't find", "cannot find"})
                if (line.starts_with(missing)) {
                    const std::lock_guard lock(mutex_);
                    // A set, so a picture missed in every frame is reported once.
                    missing_.insert(line);
                }
        });
        this->openWindow();                                                 // lets go of all pictures
        waiting_ = engine::spriteFrames().addSheet("ui/own_waiting.plist"); // as the lobby of others holds it
        startUp({.game = this->server.url()});
        registerCommands(*GameApplication::getInstance(), true);
        this->signIn();
        this->loadGameData();
        this->server.visit([](hall::Hall& hall) {
            // Each article of the hall that exists gets twelve comments, enough to make the list
            // in readHelp scroll. Numbers without a post are skipped by the find in the inner
            // loop.
            for (int article = 1; article <= hall::Post::LastOfTheHall; ++article)
                for (int i = 0; i < Comments && hall.posts.find(article); ++i)
                    hall.posts.write({.group = 3, .parent = article, .author = 100'001, .text = "说得好"});
        });
    }
    // The base is torn down first, so complaints made while closing still count. The sink is then
    // removed, because it holds a pointer to this fixture.
    void TearDown() override {
        Base::TearDown();
        engine::setLogSink({});
        EXPECT_THAT(missing_, testing::IsEmpty()) << "nobody has to bring these";
    }
    // The rules, and the post that tells more, down to what others have said about it.
    void readHelp() {
        this->tap("helpBtn");
        for (const char* part : {"desc", "detailBtn", "image"})
            EXPECT_TRUE(isSeen(this->find(part))) << part;
        this->tap("detailBtn");
        auto* list = this->template find<engine::ListView>("sharesInfoList");
        ASSERT_TRUE(list);
        // The post itself takes a place in the list, so it has to hold more items than there are
        // comments.
        ASSERT_TRUE(this->playUntil([&] { return list->itemCount() > Comments; }, 10));
        list->jumpToBottom();
        this->pass(0.5);
        this->look("plain-post");
        engine::Node* last = list->item(list->itemCount() - 1);
        EXPECT_EQ(engine::as<Label>(this->findBelow(last, "content"))->text(), "说得好");
        // The last comment has to end above the upper edge of the input box, or it would be hidden
        // behind it.
        EXPECT_GE(bottomOf(last), topOf(this->find("editBox"))) << "it can be read";
        engine::input().keyPressed(engine::KeyCode::Back);
        engine::input().keyReleased(engine::KeyCode::Back);
        this->pass(1);
        EXPECT_FALSE(this->find("sharesInfoList"));
        this->tap("helpBtn"); // a touch beside the rules closes them
        this->pass(0.5);
        EXPECT_FALSE(this->find("ruleNode"));
    }
    // Without a coin.
    void ruin() {
        // Changes only the score that the server keeps. The client's copy in the session stays as
        // it was.
        this->server.visit([](hall::Hall& hall) { hall.accounts.byId(Base::session()->user.id)->score = 0; });
    }

private:
    std::mutex mutex_; // any thread logs
    std::set<std::string> missing_;
    // Holding the reference keeps the sheet loaded for the whole test.
    engine::Ref<engine::SpriteSheet> waiting_;
};

// Runs for one zone at a time, which enterTable gets as the parameter.
class LandlordTable : public WithPlainArt<TableTest>, public testing::WithParamInterface<int> {
protected:
    void SetUp() override {
        WithPlainArt::SetUp();
        drawnFrames_ = Seldom;
        // As the layouts of others bring them.
        for (const auto& file : std::filesystem::directory_iterator(folder() / "plain/main_resources/ui"))
            if (file.path().extension() == ".plist")
                sheets_.emplace_back(engine::spriteFrames().addSheet("ui/" + file.path().filename().string()));
        // The name has the prefix because use() renames layout files that aren't on the list; the
        // texts inside it are unchanged.
        director()->loadResource("ddz", "layout/own_ddz_resource.qel");
    }

private:
    // Keeps the sheets loaded as long as the fixture lives.
    std::vector<engine::Ref<engine::SpriteSheet>> sheets_;
};

class PokerTable : public WithPlainArt<PokerTest> {
protected:
    void SetUp() override {
        WithPlainArt::SetUp();
        drawnFrames_ = Seldom;
    }
};

TEST_P(LandlordTable, PlaysARoundToItsEnd) {
    enterTable(GetParam());
    ASSERT_TRUE(isSeen(button(tag::Start)));
    EXPECT_TRUE(isSeen(button(tag::ShownCardsStart)));
    readHelp();
    press(tag::Start);
    // The condition plays as well: each time it is asked it bids and declines to double, until a
    // landlord is settled and the player may play a card.
    const auto isPlaying = [this] {
        press(tag::RobYes);
        press(tag::NoDouble);
        return table()->m_iDizhuPosition != ::Round::NoSeat && button(tag::Play);
    };
    ASSERT_TRUE(playUntil(isPlaying));
    // Not every answer is offered at every turn, so a missing button is fine, but one that is
    // there has to be visible.
    for (int answer : {tag::Play, tag::Pass, tag::Hint})
        EXPECT_TRUE(!button(answer) || isSeen(button(answer))) << answer;
    for (const auto& figure : table()->m_pPlayerMenu->children())
        EXPECT_TRUE(isSeen(figure->childByTag<engine::Sprite>(tag::AvatarPicture))) << "a player is invisible";
    // The robot is switched on, off and on again: first to see that it can be cancelled, then to
    // let it play the round to its end.
    tap("robotBtn");
    ASSERT_TRUE(isSeen(button(tag::CancelAutoPlay)));
    press(tag::CancelAutoPlay);
    EXPECT_FALSE(table()->m_bTuoguan);
    EXPECT_TRUE(isSeen(button(tag::Play)));
    pass(1.5);
    tap("robotBtn");
    ASSERT_TRUE(playUntil([this] { return !table()->m_bRoundRunning; }, 600));
    pass(2.5);
    look("plain-landlord-" + std::to_string(GetParam()));
    int amounts = 0;
    // Adds one for each child that is a label, has the right name and can be seen; a result is due
    // for every seat.
    for (const auto& part : table()->children())
        amounts += engine::as<Label>(part.get()) && part->name() == Amounts::Amount && isSeen(part.get());
    EXPECT_EQ(amounts, ::Round::Seats);
    pass(3);

    // The round is over by now, so having no coins can only hinder the next start.
    ruin();
    ASSERT_TRUE(playUntil([this] { return button(tag::Start); }, 20));
    press(tag::Start);
    ASSERT_TRUE(playUntil([] { return isShown("msg"); }, 20)) << "he reads nothing of why he cannot play";
    EXPECT_TRUE(isSeen(find("msg")));
    EXPECT_NE(textOf("msg"), "");
}

INSTANTIATE_TEST_SUITE_P(Zone, LandlordTable, testing::Values(TableTest::NormalZone, TableTest::WildcardZone));

TEST_F(PokerTable, PlaysAHandToItsEnd) {
    for (int zone : {TwoPlayers, FourPlayers, FastGame}) {
        SCOPED_TRACE(zone);
        launch(zone);
        ASSERT_TRUE(isSeen(find("startBtn")));
        readHelp();
        tap("startBtn");
        // Deals with what may come first, such as a further hand or another question, and stops as
        // soon as the button for playing cards is there.
        const auto isAsked = [this] {
            if (isShown("continueBtn")) tap("continueBtn");
            if (!button("gameb_chupai")) act();
            return button("gameb_chupai") != nullptr;
        };
        ASSERT_TRUE(playUntil(isAsked));
        EXPECT_TRUE(isSeen(button("gameb_chupai")));
        // Goes by the seats in use, since their number differs from zone to zone.
        for (PokerSeat seat : PokerCardManager::getInstance()->getSeats())
            EXPECT_TRUE(isSeen(findBelow(PokerPlayerManager::getInstance()->getPlayerBySeat(seat)->view, "avatar")))
                << "a player is invisible";
        tap("robotBtn");
        ASSERT_TRUE(isSeen(find("cancelAutoBtn")));
        tap("cancelAutoBtn");
        EXPECT_FALSE(isShown("cancelAutoBtn"));
        tap("robotBtn");
        // Now the robot plays the rest of the hand, so the test only waits.
        ASSERT_TRUE(playUntil([] { return !table()->table()->inHand; }, 900));
        EXPECT_TRUE(playUntil([] { return isSeen(find("nodeResult")->childByName("coin")); }, 5)) << "no verdict";
        pass(3);
        look("plain-poker-" + std::to_string(zone));
        constexpr int ChangeTag = 1000; // and the position
        // Positions start at 1, so a table for two is expected to have labels with the tags 1001
        // and 1002.
        for (int position = 1; position <= table()->table()->playerCount; ++position)
            EXPECT_TRUE(isSeen(find("nodeResult")->childByTag<Label>(ChangeTag + position))) << position;
        EXPECT_TRUE(isSeen(find("continueBtn")));
    }

    ruin();
    // ruin changes the server's score alone; the client's own copy has to follow for both to agree
    // that he has nothing.
    session()->user.score = 0;
    tap("continueBtn");
    pass(1);
    look("plain-poker-refused");
    EXPECT_TRUE(isSeen(find("msg")));
    EXPECT_NE(textOf("msg"), "") << "he reads nothing of why he cannot play";
    for (const char* answer : {"ok", "cancel"})
        EXPECT_TRUE(isSeen(find(answer))) << answer;
    tap("cancel");
    // Declining has to take him away from the table.
    EXPECT_TRUE(playUntil([] { return !table(); }, 10));

    // Started directly, with no table open; a message has to appear all the same and must not be
    // empty.
    PokerGameLauncher().invoke(std::to_string(ThreePlayers) + " -1 " + session()->getZone(ThreePlayers)->address);
    ASSERT_TRUE(passHere([] { return isShown("msg"); }));
    look("plain-poker-no-seat");
    EXPECT_NE(textOf("msg"), "");
}

} // namespace
