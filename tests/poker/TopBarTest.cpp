// The controls round a poker table while a hand runs: what players say and throw, the rules, and the way out.
#include "engine/ui/ListView.h"
#include "poker/PokerTest.h"
#include "session/services/GameServices.h"

// The fixture plays the part of the app behind the command bus: "property" and "give" go to its
// own GameServices. holdItems() and takeItem() put a pause between a tap and the hall's answer, so
// that a test can do something in between.
class PokerBarTest : public PokerTest, public testing::WithParamInterface<engine::Size> {
protected:
    PokerBarTest() {
        // The bus wants handlers that return a string. This wraps those that have nothing to say
        // and puts them all under one owner.
        const auto command = [this](const char* name, std::function<void(const std::string&)> run) {
            bus()->addHandler(
                name,
                [run](const std::string& text) {
                    run(text);
                    return std::string();
                },
                commands);
        };
        // The first word is the verb, as in "consume"; the service gets the two words after it.
        command("property", [this](const std::string& text) {
            const auto words = fn::Function::splitString(text, " ");
            services.consumeProperty(words[1], words[2]);
        });
        command("give", [this](const std::string& text) { services.giveAction(text); });
    }
    // The handlers hold this, so their owner leaves before the members that they use are gone.
    ~PokerBarTest() override { commands.leave(); }

    bool comes(const std::string& name) {
        return playUntil([&] { return isShown(name); }, 10);
    }
    void picture(const std::string& name) { look("poker-" + name + "-" + std::to_string(int(GetParam().width))); }
    // A player who says nothing has no bubble and gives an empty string, so a test can simply wait
    // until it is no longer empty.
    static std::string wordsOf(int player) {
        const engine::Node* bubble = find("words of " + std::to_string(player));
        return bubble ? engine::as<engine::Label>(bubble->children().front())->text() : "";
    }
    // Emotes, thrown things and red packets.
    static int itemsOnTable(const engine::Node* node = engine::director().runningScene()) {
        // Such things are known only by their zOrder of 10000. The comparison counts as 0 or 1,
        // and the sum runs over the whole tree below the node.
        int count = node->zOrder() == 10000;
        for (const auto& child : node->children())
            count += itemsOnTable(child.get());
        return count;
    }

    // The hall takes its time with an item, until takeItem().
    void holdItems() {
        // The words are only kept in spent_, and nothing is consumed. A second item would
        // overwrite the first, so one is held at a time.
        bus()->addHandler(
            "property",
            [this](const std::string& text) {
                spent_ = fn::Function::splitString(text, " ");
                return std::string();
            },
            commands);
    }
    void takeItem() {
        // Fails here if the tap never reached the bus, instead of reading words that are not
        // there.
        ASSERT_GE(spent_.size(), 3u);
        ASSERT_EQ(spent_[0], "consume");
        services.consumeProperty(spent_[1], spent_[2]);
    }

    GameServices services;
    const qel::Owner commands = qel::Owner::makeNew();
    std::vector<std::string> spent_;
};

TEST_P(PokerBarTest, PlayersTalkThrowThingsReadTheRulesAndGo) {
    openTable(ThreePlayers, GetParam());
    EXPECT_FALSE(isShown("robotBtn"));
    tap("startBtn");
    ASSERT_TRUE(playUntil([] { return table() && table()->table()->inHand; }));
    // The button was hidden before the hand. Six seconds into it the table must offer it.
    pass(6);
    ASSERT_TRUE(isShown("robotBtn"));
    tap("robotBtn");
    ASSERT_TRUE(isShown("nodeAuto"));
    picture("auto");
    tap("cancelAutoBtn");
    EXPECT_FALSE(isShown("nodeAuto"));
    tap("countBtn");
    picture("counter");
    tap("countBtn");

    tap("chatTextBtn");
    ASSERT_TRUE(isShown("textListView"));
    picture("phrases");
    // The second phrase is taken. It has to come back as a bubble over the player himself, and the
    // choice must close the list without another tap.
    tap(findBelow(find<engine::ListView>("textListView")->items()[1], "btn"));
    EXPECT_TRUE(playUntil([] { return !wordsOf(session()->user.id).empty(); }, 10));
    EXPECT_FALSE(isShown("textListView"));

    tap("chatAnimBtn");
    auto* emotes = find<engine::ListView>("animListView");
    ASSERT_TRUE(emotes);
    // The list opens empty and is filled later, so neither the picture nor a tap makes sense
    // before the first item is there.
    ASSERT_TRUE(playUntil([&] { return emotes->itemCount() > 0; }, 10));
    picture("emotes");
    tap("chatAnimBtn");
    pass(0.5);
    EXPECT_FALSE(isShown("animListView"));

    const PokerPlayer* other = PokerPlayerManager::getInstance()->getPlayerBySeat(SEAT_LEFT);
    ASSERT_TRUE(other);
    tap(findBelow(other->view, "btn"));
    ASSERT_TRUE(comes("avatarBg"));
    auto* items = find<engine::ListView>("listView");
    ASSERT_TRUE(items);
    ASSERT_TRUE(playUntil([&] { return items->itemCount() > 0; }, 10));
    pass(0.5);
    picture("card");
    // Here the item is consumed at once, as holdItems() has not been called.
    tap(findBelow(items->item(1), "btn"));
    EXPECT_TRUE(playUntil([] { return itemsOnTable() > 0; }, 10));

    tap("helpBtn");
    ASSERT_TRUE(isShown("ruleNode"));
    picture("rules");
    tap("helpBtn");
    EXPECT_TRUE(playUntil([] { return !isShown("ruleNode"); }, 10));

    tap("quitBtn");
    ASSERT_TRUE(comes("ok"));
    picture("quit");
    tap("cancel");
    // Gives a departure that was not cancelled the time to show itself before the table is looked
    // for.
    pass(1);
    ASSERT_TRUE(table());
    tap("quitBtn");
    ASSERT_TRUE(comes("ok"));
    tap("ok");
    EXPECT_TRUE(playUntil([] { return !table(); }, 10));
}

// The hall answers in its own time: a card that is opened meanwhile takes nothing away from the one before.
TEST_P(PokerBarTest, AThingReachesWhomItWasThrownAt) {
    openTable(ThreePlayers, GetParam());
    tap("startBtn");
    ASSERT_TRUE(playUntil([] { return table() && table()->table()->inHand; }));
    holdItems();
    // Waits until the list is both visible and filled, since the tap that follows needs an item.
    const auto openCard = [this](PokerSeat seat) {
        tap(findBelow(PokerPlayerManager::getInstance()->getPlayerBySeat(seat)->view, "btn"));
        EXPECT_TRUE(playUntil([] { return isShown("listView") && find<engine::ListView>("listView")->itemCount(); }));
    };
    openCard(SEAT_LEFT);
    tap(findBelow(find<engine::ListView>("listView")->item(1), "btn"));
    // The order is the point: the item thrown to the left is still on its way when the card of the
    // right player opens. The late answer must neither lose its target nor close the new card.
    openCard(SEAT_RIGHT);
    takeItem();
    EXPECT_TRUE(playUntil([] { return itemsOnTable() > 0; }, 10));
    EXPECT_TRUE(isShown("listView")) << "the second card must stay";
}

// Nothing seems to happen at first, so he taps the button once more.
TEST_P(PokerBarTest, AnEmoteOfAnImpatientPlayerIsSeen) {
    openTable(ThreePlayers, GetParam());
    tap("startBtn");
    ASSERT_TRUE(playUntil([] { return table() && table()->table()->inHand; }));
    ASSERT_TRUE(playUntil([] { return isShown("chatAnimBtn"); }));
    holdItems();
    tap("chatAnimBtn");
    const auto* emotes = find<engine::ListView>("animListView");
    ASSERT_TRUE(playUntil([&] { return emotes->itemCount() > 0; }, 10));
    tap(findBelow(emotes->item(0), "btn"));
    // The second tap comes while the hall still holds the emote. What it does to the list must not
    // swallow the emote that takeItem() then lets through.
    tap("chatAnimBtn");
    takeItem();
    EXPECT_TRUE(playUntil([] { return itemsOnTable() > 0; }, 10));
}

// The two widths differ, and picture() puts the width into the name, so neither screen overwrites
// the pictures of the other.
INSTANTIATE_TEST_SUITE_P(Phones, PokerBarTest, testing::Values(engine::Size{1334, 750}, engine::Size{2340, 1080}));

// Ours asks for the title's end.
TEST_F(PokerTest, TheClockStandsWhereALayoutHasIt) {
    std::ifstream bar(engine::resourceFolder() / "main_resources/layout/table_bar.qel");
    std::string layout{std::istreambuf_iterator(bar), {}};
    const std::string wish = R"(<Property key="clockAfterTitle" value="true"/>)";
    // Without the property there would be nothing to erase, and the test would not see the other
    // place of the clock.
    ASSERT_NE(layout.find(wish), layout.npos);
    layout.erase(layout.find(wish), wish.size());
    std::filesystem::create_directories(folder() / "layout");
    // The changed copy must be on the disk before the table opens. The stream is a temporary, so
    // it is closed at the end of this statement.
    std::ofstream(folder() / "layout/table_bar.qel") << layout;
    openTable(TwoPlayers);
    // The clock is measured once the title has its text, since only then could it have been moved
    // to the title's end.
    ASSERT_TRUE(playUntil([] { return !textOf("titleLabel").empty(); }, 10));
    EXPECT_EQ(find("clockLabel")->position().x, 330);
}
