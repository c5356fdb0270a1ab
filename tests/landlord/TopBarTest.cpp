// The controls round a running table: top bar, phrases, emotes, rules, and the card of another player.
#include "engine/draw/SpriteFrame.h"
#include "engine/ui/ListView.h"
#include "hall/Hall.h"
#include "landlord/TableTest.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/CardColumn.h"
#include "landlord/table/DDZGameLauncher.h"
#include "poker/table/PokerGameLauncher.h"
#include "session/services/GameServices.h"

#include <set>

using testing::HasSubstr;
using testing::IsEmpty;

// Adds what the bar needs beyond a table: its resources and handlers for the commands that its
// buttons and the red packets send over the bus. The tests act through named controls and read the
// result from the table's children.
class TopBarTest : public TableTest {
protected:
    TopBarTest() {
        director()->loadResource("ddz", "layout/ddz_resource.qel");
        // Registers a handler that gets its text as words. It answers with an empty string, as the
        // bus expects text back from each of them.
        const auto command = [this](const char* name, std::function<void(const std::vector<std::string>&)> run) {
            bus()->addHandler(
                name,
                [run](const std::string& text) {
                    run(fn::Function::splitString(text, " "));
                    return std::string();
                },
                commands);
        };
        command("property", [this](const auto& words) { services.consumeProperty(words[1], words[2]); });
        // Opening a red packet ends here, where its argument is noted instead of carried out, so a
        // test can tell exactly what was let through.
        command("doAction", [this](const auto& words) { opened.push_back(words[0]); });
        // This one takes the text whole, since the service does its own reading of it.
        bus()->addHandler(
            "give",
            [this](const std::string& text) {
                services.giveAction(text);
                return std::string();
            },
            commands);
    }
    // The handlers hold a pointer to this fixture, so they must leave the bus before it is gone.
    ~TopBarTest() override { commands.leave(); }

    void play(int zone = NormalZone) {
        openTable(zone);
        startRound();
    }
    // Starts a round and returns when the cards have been dealt. Twelve known phrases replace
    // those of the session beforehand, so a test can ask for one by its index.
    void startRound() {
        session()->chatPhrases.clear();
        for (int i = 1; i <= 12; ++i)
            session()->chatPhrases.push_back("第" + std::to_string(i) + "句：快点吧");
        ASSERT_TRUE(press(tag::Start));
        // The round counts as running while cards are still coming, hence the second condition;
        // the hand is complete when the deal is no longer scheduled.
        ASSERT_TRUE(playUntil([this] { return table() && table()->m_bRoundRunning && !table()->isScheduled("deal"); }));
    }
    // Whether something of that name comes on screen.
    bool comes(const std::string& name) {
        return playUntil([&] { return isShown(name); }, 10);
    }
    bool goes(const std::string& name) {
        return playUntil([&] { return !isShown(name); }, 10);
    }
    // What a player is saying now, or "".
    std::string wordsOf(int player) const {
        // A bubble carries the player's id in its name, and its first child is the label with the
        // words.
        const engine::Node* bubble = table()->childByName("words of " + std::to_string(player));
        return bubble ? engine::as<engine::Label>(bubble->children().front())->text() : "";
    }
    // How many emotes, thrown things and red packets are on the table.
    int itemsOnTable() const {
        int count = 0;
        // These things are told from the rest of the table by their z-order of 10000; the
        // comparison adds 1 for each of them.
        for (const auto& child : table()->children())
            count += child->zOrder() == 10000;
        return count;
    }
    // From the player's own figure. The others show what they think of it beside theirs.
    bool throwsSomething() const {
        // A thing counts as his while it is less than 100 away from his figure, so it has to be
        // caught soon after it starts.
        const engine::Vec2 from = table()->childByTag<engine::Sprite>(tag::OwnAvatar)->position();
        return std::ranges::any_of(table()->children(), [&](const auto& child) {
            return child->zOrder() == 10000 && child->position().distance(from) < 100;
        });
    }
    // Gives the table a message as if the room had sent it, past the hall and its checks. The
    // parameter "to" travels in the field called sender, and "-1" stands there when nobody is
    // named.
    void say(std::int64_t from, int code, const std::string& content = "", const std::string& to = "-1") {
        protocol::RGameMessage message;
        message.set_userid(from);
        message.set_contentidx(code);
        message.set_content(content);
        message.set_gender(0);
        message.set_sender(to);
        table()->onGameMessage(message);
    }
    int leftPlayer() const { return table()->m_arrPlayerId[table()->caclPrevPosition(table()->m_iPosition)]; }

    static constexpr int PokerZone = 321;
    GameServices services;
    std::vector<std::string> opened; // gifts of red packets
    const qel::Owner commands = qel::Owner::makeNew();
};

TEST_F(TopBarTest, OffersItsControlsWhileARoundRuns) {
    openTable(NormalZone);
    EXPECT_FALSE(isShown("robotBtn"));
    EXPECT_TRUE(isShown("quitBtn"));
    startRound();
    look("table");

    // They stand in a row, leftwards from the options.
    const float first = find("optionBtn")->position().x;
    int place = 0;
    for (const char* name : {"optionBtn", "chatTextBtn", "chatAnimBtn", "robotBtn", "countBtn"}) {
        ASSERT_TRUE(isShown(name)) << name;
        // Each button stands 80 further left than the one before: the options at first, the
        // counter as the fifth at first - 320. A hidden button in between must leave no gap.
        EXPECT_EQ(find(name)->position().x, first - 80 * place++) << name;
    }
    EXPECT_FALSE(isShown("rankBtn"));

    tap("countBtn");
    ASSERT_TRUE(isShown("countNode"));
    look("counter");
    // The numbers of the counter are the labels at height 28. Their sum is that of a full deck
    // with both jokers, 52 + 2, so the own hand is still included.
    int left = 0;
    for (const auto& label : find("countSprite")->children())
        if (label->position().y == 28) left += std::stoi(engine::as<engine::Label>(label)->text());
    EXPECT_EQ(left, 54) << "nothing has been played yet";
    tap("countBtn");
    EXPECT_FALSE(isShown("countNode"));
}

// A process knows one screen: by hand, let each size run by itself.
class PhonesTest : public TopBarTest, public testing::WithParamInterface<engine::Size> {};

// Everything that may cover something is brought on screen first, namely bottom cards, a notice
// and the open counter, and then compared box by box with what must stay visible.
TEST_P(PhonesTest, TheBarCoversNeitherCardsNorPlayers) {
    openTable(NormalZone, GetParam());
    startRound();
    const std::string size = std::to_string(int(GetParam().width));
    look("table-" + size);
    protocol::RCards bottom;
    for (int card : {1, 2, 3})
        bottom.add_card(card);
    table()->showBottomCards(bottom, 2);
    table()->onNotice("今晚八点，湖边开赛，欢迎来坐坐。", "");
    ASSERT_TRUE(comes("noticeNode"));
    tap("countBtn");
    look("bar-" + size);

    // Both corners are converted to the screen, so scaled parents are taken into account and nodes
    // from different parents can be compared.
    const auto boxOf = [](const engine::Node* node) {
        const engine::Vec2 corner = node->toWorldSpace({});
        const engine::Vec2 other = node->toWorldSpace(engine::Vec2(node->contentSize()));
        return engine::Rect(corner, engine::Size(other.x - corner.x, other.y - corner.y));
    };
    std::vector<const engine::Node*> free{table()->m_pPlayerMenu->childByTag(tag::LeftAvatar),
                                          table()->m_pPlayerMenu->childByTag(tag::RightAvatar),
                                          table()->childByTag<engine::Sprite>(tag::OwnAvatar)};
    for (int i = 0; i < 3; ++i)
        free.push_back(table()->childByTag(tag::BottomCard + i));
    // The three hands are asked for their cards one by one, because the box of the node that holds
    // them says nothing about where cards lie.
    for (const engine::Node* cards : std::initializer_list<const engine::Node*>{
             table()->m_pSelfCardNode, table()->m_pPrevCardNode, table()->m_pNextCardNode})
        for (const auto& card : cards->children())
            free.push_back(card);
    for (const char* name :
         {"quitBtn", "helpBtn", "titleLabel", "clockLabel", "noticeNode", "optionBtn", "countBtn", "countSprite"})
        for (const engine::Node* node : free)
            EXPECT_FALSE(boxOf(find(name)).intersects(boxOf(node))) << name;

    // Opened after the comparison: a panel the player has asked for may lie over the cards.
    tap("chatAnimBtn");
    pass(0.5);
    look("emotes-" + size);
}

TEST_P(PhonesTest, AMatchShowsTheRankBetweenRounds) {
    bus()->addHandler(
        "doActivity", [](const std::string&) { return std::string(); }, commands); // so there is something to offer
    openWindow(GetParam());
    signIn();
    loadGameData();
    // The answer has to be ready before the table is entered, since the rank may be asked for from
    // then on.
    answer("/rest/game2/match/7/userank", R"({"34": 12})");
    enterTable(MatchZone, -1, 7);
    table()->updateButtonStart();
    table()->refreshMatchRank();
    ASSERT_TRUE(playUntil([this] { return table()->childByTag(tag::MatchRank) && isShown("visit"); }, 10));
    pass(0.5);
    look("match-" + std::to_string(int(GetParam().width)));
    // The rank has to stand more than 15 above the upper edge of the start button, measured on the
    // screen because the two have different parents.
    const engine::Node* start = button(tag::Start);
    ASSERT_TRUE(start);
    const float top = start->toWorldSpace(engine::Vec2(start->contentSize())).y;
    EXPECT_GT(table()->childByTag(tag::MatchRank)->position().y, top + 15);

    protocol::RBeginCardResult deal;
    for (int card = 1; card <= 17; ++card)
        deal.add_cards(card);
    // A deal of 17 cards starts the next round, and the rank has to make room for it.
    table()->onBeginGame(deal);
    EXPECT_FALSE(table()->childByTag(tag::MatchRank));
    table()->refreshMatchRank(); // as if the answer came late
    pass(1);
    EXPECT_FALSE(table()->childByTag(tag::MatchRank));
}

// A wide and a much wider screen: 1334 by 750 is about 1.78 to 1, 2340 by 1080 about 2.17 to 1.
INSTANTIATE_TEST_SUITE_P(Sizes, PhonesTest, testing::Values(engine::Size{1334, 750}, engine::Size{2340, 1080}));

TEST_F(TopBarTest, HandsOverToTheHallAndTakesBack) {
    play();
    tap("robotBtn");
    ASSERT_TRUE(table()->m_bTuoguan);
    look("auto-play");
    // This tap follows at once and changes nothing. After the second that passes below, the same
    // button takes the hand back.
    tap("robotBtn");
    EXPECT_TRUE(table()->m_bTuoguan) << "a double tap means one";
    pass(1);
    tap("robotBtn");
    EXPECT_FALSE(table()->m_bTuoguan);
    EXPECT_FALSE(isShown("cancelAutoBtn"));
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(TopBarTest, AsksBeforeARunningRoundIsLeft) {
    play();
    tap("quitBtn");
    ASSERT_TRUE(isShown("ok"));
    look("quit");
    tap("cancel");
    pass(1);
    ASSERT_TRUE(table());

    // The back key has to ask the same question as the button, and this time the answer is yes.
    pressBack();
    ASSERT_TRUE(comes("ok"));
    tap("ok");
    EXPECT_TRUE(playUntil([this] { return !table(); }, 10));
}

// A friend's invitation lies one tap away, in the chat over the table.
TEST_F(TopBarTest, AsksBeforeAnotherTableTakesThePlaceOfARunningRound) {
    play();
    // Cutting four letters off "http" and putting "ws" in front keeps the rest of the address, so
    // "https" becomes "wss". With the zone before it, the launcher gets zone, friend room (-1 for
    // none) and room address.
    const std::string rooms = " -1 ws" + server.url().substr(4) + "/room/";
    // Another landlord table is refused with a tip while the round runs; the question further down
    // comes for the poker table.
    DDZGameLauncher().invoke(std::to_string(WildcardZone) + rooms + "landlord");
    pass(0.5);
    EXPECT_TRUE(isShown("tip")) << "nobody would let him in";
    ASSERT_TRUE(table());
    // First he stays, then he goes. The second pass would fail at once if "cancel" had closed the
    // table.
    for (const char* answer : {"cancel", "ok"}) {
        PokerGameLauncher().invoke(std::to_string(PokerZone) + rooms + "poker");
        ASSERT_TRUE(comes("ok"));
        EXPECT_TRUE(table());
        pass(0.5);
        tap(answer);
        pass(0.5);
    }
    EXPECT_FALSE(table());
    EXPECT_TRUE(playUntil([this] { return server.landlord().cutLines() == 0; }, 10)) << "he would be dealt cards there";
}

TEST_F(TopBarTest, AsksNobodyWhetherHeLeavesARoundThatHasEnded) {
    play();
    tap("quitBtn");
    ASSERT_TRUE(isShown("ok"));
    // He does nothing for the whole round, so the hall has to play his cards whenever his time is
    // over; that explains the long limit. The open question must vanish by itself, as its reason
    // is gone.
    EXPECT_TRUE(playUntil([this] { return !table()->m_bRoundRunning; }, 900));
    EXPECT_FALSE(isShown("ok"));
}

TEST_F(TopBarTest, TheBackKeyClosesPanelsFirst) {
    play();
    // With a panel open the key belongs to the panel. Were it to reach the table as well, the
    // question about leaving would appear too, which the last check rules out.
    for (const auto& [button, panel] :
         {std::pair{"chatTextBtn", "textListView"}, {"chatAnimBtn", "animListView"}, {"helpBtn", "ruleNode"}}) {
        tap(button);
        ASSERT_TRUE(isShown(panel)) << panel;
        pressBack();
        pass(0.5);
        EXPECT_FALSE(isShown(panel)) << panel;
        EXPECT_FALSE(isShown("ok")) << panel;
    }
}

// Who comes back into a round has not seen what was played; of the next one he sees everything.
TEST_F(TopBarTest, CountsAgainFromTheNextDealOn) {
    openWindow();
    signIn();
    loadGameData();
    enterTable(FriendZone, 555555);
    GameBarLayer* bar = table()->topBar();
    // The bar goes through its states by hand here: a round, a return into it, the next round.
    // After the return the counter is hidden, as its numbers would be wrong, and the following
    // doPlaying() brings it back.
    bar->doPlaying();
    bar->doReconnection();
    EXPECT_FALSE(isShown("countBtn"));
    bar->doPlaying();
    std::set<float> places;
    for (const char* name : {"optionBtn", "chatTextBtn", "chatAnimBtn", "robotBtn", "countBtn", "rankBtn"}) {
        EXPECT_TRUE(isShown(name)) << name;
        // insert() reports false for a value that is there already, so two buttons at the same x
        // are found. This table has the rank button too, which makes six.
        EXPECT_TRUE(places.insert(find(name)->position().x).second) << name << " lies over another one";
    }
}

TEST_F(TopBarTest, ShowsNoticesOfTheRoom) {
    play();
    // The long tail must be cut or shrunk away: the label may take two lines at most, and its
    // beginning has to remain readable.
    table()->onNotice("今晚八点，湖边开赛。" + std::string(3000, 'x'), "");
    pass(1.1); // a piece of advice gives way to it
    EXPECT_TRUE(isShown("noticeNode"));
    EXPECT_THAT(textOf("noticeLabel"), HasSubstr("今晚八点"));
    EXPECT_LE(find<engine::Label>("noticeLabel")->lineCount(), 2);
    look("notice");
    // An empty notice takes the current one off the screen.
    table()->onNotice("", "");
    EXPECT_FALSE(isShown("noticeNode"));
}

TEST_F(TopBarTest, SaysPhrasesThatEverybodyHears) {
    play();
    tap("chatTextBtn");
    ASSERT_TRUE(isShown("textListView"));
    look("phrases");
    // The rows lie in columns, so both levels are searched for the label with the phrase at index
    // 5. The list owns the row, and it is tapped while the panel is still open.
    const engine::Node* sixth = nullptr;
    for (const auto& column : find<engine::ListView>("textListView")->items())
        for (const auto& row : column->children())
            if (auto* label = engine::as<engine::Label>(row->childByName("name")))
                if (label->text() == session()->chatPhrases[5]) sixth = row;
    tap(sixth);
    // Within 10 seconds the phrase has to stand in the bubble of his own figure.
    EXPECT_TRUE(playUntil([this] { return wordsOf(session()->user.id) == session()->chatPhrases[5]; }, 10));
    // The other two speak as well, so that the picture shows three bubbles at once.
    say(leftPlayer(), 2);
    say(table()->m_arrPlayerId[table()->caclNextPosition(table()->m_iPosition)], 3);
    look("talk");
    EXPECT_FALSE(isShown("textListView"));

    tap("chatTextBtn"); // and a touch beside the panel closes it
    ASSERT_TRUE(isShown("textListView"));
    tap("clockLabel");
    EXPECT_TRUE(goes("textListView"));
}

TEST_F(TopBarTest, ShowsEmotesToTheTable) {
    play();
    tap("chatAnimBtn");
    auto* list = find<engine::ListView>("animListView");
    // The list is filled after the panel has opened, so it may still be empty when it is found;
    // item(0) needs the wait.
    ASSERT_TRUE(playUntil([&] { return list->itemCount() > 0; }, 10));
    look("emotes");
    const auto button = findBelow(list->item(0), "btn");
    tap(button);
    EXPECT_TRUE(playUntil([this] { return itemsOnTable() > 0; }, 10));
    look("emote");
    // An emote must go by itself, or the next check for things on the table would find the old
    // one.
    EXPECT_TRUE(playUntil([this] { return itemsOnTable() == 0; }, 20));
    say(leftPlayer(), -1);
    pass(0.5);
    look("animation");
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(TopBarTest, ThrowsThingsAtAPlayerFromHisCard) {
    play();
    tap(table()->m_pPlayerMenu->childByTag(tag::LeftAvatar));
    ASSERT_TRUE(comes("avatar"));
    auto* items = find<engine::ListView>("listView");
    ASSERT_TRUE(items);
    // Seven things can be sent. The tests rely on this order: index 1 is the tomato, index 6 the
    // red packet.
    ASSERT_EQ(items->itemCount(), 7u);
    pass(0.5);
    look("player-card");
    // Noted before the tap, because buying and throwing are one step: 200 coins are gone as soon
    // as the tomato is on its way.
    const std::int64_t score = session()->user.score;
    tap(findBelow(items->item(1), "btn")); // a tomato, of which a new player has none
    ASSERT_TRUE(playUntil([this] { return itemsOnTable() > 0; }, 10));
    EXPECT_EQ(session()->user.score, score - 200);
    pass(0.5);
    look("tomato-flies");
    pass(0.8);
    look("tomato");
    // The card of the player has closed, so it does not hide where the tomato lands.
    EXPECT_FALSE(isShown("listView"));
    EXPECT_TRUE(playUntil([this] { return itemsOnTable() == 0; }, 10));
}

// The hall takes the coins over another line than the table's.
TEST_F(TopBarTest, ThrowsWhatWasPaidWhileTheLineWasAway) {
    play();
    // Kept for comparison alone. After the line is cut another table takes its place, and a
    // different address shows that this has happened.
    const BaseGameLayer* first = table();
    tap(table()->m_pPlayerMenu->childByTag(tag::LeftAvatar));
    ASSERT_TRUE(comes("avatar"));
    pass(0.5);
    // Cut before the tap, so the throw cannot go out over the old line although the coins are
    // taken.
    server.landlord().cutLines();
    tap(findBelow(find<engine::ListView>("listView")->item(1), "btn"));
    // Waits for the new table and for something near his own figure there: what he has paid for
    // has to be made up for after the return.
    ASSERT_TRUE(playUntil([&] { return table() && table() != first && throwsSomething(); }, 30));
    // The first throw must have left the table, or the check below would see it again and take it
    // for a second one.
    EXPECT_TRUE(playUntil([this] { return itemsOnTable() == 0; }, 10));
    EXPECT_FALSE(playUntil([this] { return throwsSomething(); }, 3)) << "once";
}

TEST_F(TopBarTest, GivesCoinsInARedPacket) {
    play();
    const int player = leftPlayer();
    answer("/rest/user2/action", R"({"D": 0, "b": 1, "9": "1000 金币"})"); // as if he was not of the house
    tap(table()->m_pPlayerMenu->childByTag(tag::LeftAvatar));
    ASSERT_TRUE(comes("avatar"));
    // Puts the gift on sale inside the hall itself, so there is something the red packet can
    // contain.
    server.visit([](hall::Hall& hall) { hall.items.sellToShow(session()->user.id, "doAction:1"); });
    tap(findBelow(find<engine::ListView>("listView")->item(6), "btn"));
    ASSERT_TRUE(playUntil([this] { return itemsOnTable() > 0; }, 10));
    pass(1.5);
    look("red-packet");
    const auto gifts = server.requests("/rest/user2/action");
    // Exactly one request may arrive, since each would cost coins. The check stops the test before
    // gifts[0] is read from an empty list.
    ASSERT_EQ(gifts.size(), 1u);
    // The gift has to name the player whose card was open, which is the left one.
    EXPECT_EQ(gifts[0].text("v"), std::to_string(player));
}

// What is in a packet comes from another player.
TEST_F(TopBarTest, OpensGiftsInRedPacketsAndNothingElse) {
    play();
    // Four contents, of which the last is a gift with a plain number. A path, another command and
    // a missing number must come to nothing when they are tapped, though their packets appear and
    // vanish like a real one.
    for (const char* content : {"doAction:../logout", "user:logout", "doAction:", "doAction:17"}) {
        say(leftPlayer(), -301, content);
        pass(1.2);
        look("red-packet-for-all");
        const engine::Node* packet = nullptr;
        for (const auto& child : table()->children())
            if (child->zOrder() == 10000) packet = child;
        ASSERT_TRUE(packet);
        tap(packet);
        EXPECT_TRUE(playUntil([this] { return itemsOnTable() == 0; }, 10)) << content;
    }
    // Holds the arguments that reached the handler, in order. The single "17" shows that the first
    // three were stopped before it.
    EXPECT_THAT(opened, testing::ElementsAre("17"));
}

TEST_F(TopBarTest, ExplainsTheRules) {
    play(WildcardZone);
    tap("helpBtn");
    ASSERT_TRUE(isShown("ruleNode"));
    look("rules");
    pass(1); // a tap so near to the last one would belong to it
    // A touch outside the rules closes them, and the clock is simply a place beside them.
    tap("clockLabel");
    EXPECT_TRUE(goes("ruleNode"));
}

// Sends the table every combination of 23 codes, three senders and three texts, 207 messages
// without a frame in between. Surviving them is what is asked for, not a particular reaction.
TEST_F(TopBarTest, OutlivesWhateverOthersSay) {
    play();
    constexpr int Least = std::numeric_limits<int>::min();
    constexpr int Most = std::numeric_limits<int>::max();
    // The codes lie on and beside round limits such as -100, -200, -300, -400 and -1000, where a
    // comparison that is off by one would show, with both ends of int around them.
    for (int code : {Least, -1001, -1000, -401, -400, -399, -301, -300, -299, -250, -206, -200,
                     -199,  -150,  -101,  -100, -99,  -50,  -1,   0,    1,    13,   Most})
        for (std::int64_t from : {std::int64_t(0), std::int64_t(leftPlayer()), std::int64_t(session()->user.id)})
            for (const char* text : {"", "99999999999 f", "x"})
                say(from, code, text, text);
    pass(2);
    ASSERT_TRUE(table());

    // With this setting off, what another player says must leave no bubble.
    session()->setBoolForKey("enable_recvmesg", false);
    say(leftPlayer(), 1);
    pass(13);
    EXPECT_EQ(wordsOf(leftPlayer()), "");
}

// Everything that is open, asked for or on its way goes with the table.
TEST_F(TopBarTest, CanBeLeftInTheMiddleOfAnything) {
    for (const char* open : {"chatTextBtn", "chatAnimBtn", "helpBtn", "countBtn", "optionBtn"}) {
        play();
        // A message aimed at him and the request for a player's card are both under way when the
        // next control is tapped, 0.1 seconds later.
        say(leftPlayer(), -202, "", std::to_string(session()->user.id));
        tap(table()->m_pPlayerMenu->childByTag(tag::LeftAvatar));
        pass(0.1);
        tap(open);
        // Leaves at once, without the question that the button on the bar would ask.
        table()->topBar()->quit();
        ASSERT_TRUE(playUntil([this] { return !table(); }, 10)) << open;
        // Gives late answers and delayed actions time to arrive when the table is gone; one that
        // still pointed to it would fail here. Then the loop opens a new table for the next
        // control.
        pass(1);
    }
}
