// What comes between two rounds: offers, medals, and the ranking at the end of an evening.
#include "hall/Routes.h"
#include "hall/tables/News.h"
#include "landlord/TableTest.h"
#include "room/NetworkManager.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

// Plays rounds against the test server and checks what the table, the session and the hall hold
// once they have ended. Most tests open a table through the inherited helpers; startRound then
// waits for m_bRoundRunning to rise and endRound for it to fall, so the two must be called in that
// order. Other tests need no round and hand protocol messages or calls straight to table(). The
// hall's state is read and changed inside server.visit, while session()->user is the client's own
// copy, which several tests compare with it.
class AfterRoundTest : public TableTest {
protected:
    // The handler of hearOffers captures this and is registered under application_. A destructor's
    // body runs before the members go, so the owner leaves while taken still exists.
    ~AfterRoundTest() override { application_.leave(); }

    void startRound() {
        // The room id is looked at only if the press has failed. A failed ASSERT leaves just this
        // helper, and the calling test runs on.
        ASSERT_TRUE(press(tag::Start) || table()->m_iRoomId > 0); // friends need not ask
        ASSERT_TRUE(playUntil([this] { return table() && table()->m_bRoundRunning; }));
    }
    // Signing in has to come first, because the room is opened in the name of session()->user.id.
    // The lambda writes the number into room, which enterTable reads right after the visit.
    void startRoundOfFriends(int roundsInAll) {
        openWindow();
        signIn();
        loadGameData();
        int room = 0;
        server.visit([&](hall::Hall& hall) {
            room =
                *hall.rooms.open({.owner = session()->user.id, .zone = FriendZone, .rounds = roundsInAll, .stake = 10});
        });
        enterTable(FriendZone, room);
        startRound();
    }
    // The house plays the rest.
    void endRound() {
        // The house takes over only when the deal is no longer scheduled. After that the wait for
        // the end is given a far longer limit, 900, since a whole round has to be played.
        ASSERT_TRUE(playUntil([this] { return !table()->isScheduled("deal"); }));
        table()->tuoguanCallback();
        ASSERT_TRUE(playUntil([this] { return !table()->m_bRoundRunning; }, 900));
    }
    // From here on somebody on the bus does what offers ask for, and says nothing.
    void hearOffers() {
        // The empty string is returned at once and stands for no answer. A test that wants one
        // sends it later through doActivity_callback, so it can choose the moment.
        bus()->addHandler(
            "doActivity",
            [this](const std::string& argument) {
                taken.push_back(argument);
                return std::string();
            },
            application_);
    }
    bool hasOffers() const { return table()->childByName("iconList") != nullptr; }
    void expectRankingThenHall() {
        ASSERT_TRUE(playUntil([] { return isShown("rankNum"); }, 20)) << "the ranking opens by itself";
        pass(1);
        // A start button here would mean that the table expects another round, though the last one
        // is over.
        EXPECT_FALSE(button(tag::Start));
        EXPECT_THAT(amounts(), SizeIs(Round::Seats));
        look("ranking");
        pressBack();
        EXPECT_TRUE(passHere([this] { return !table(); })) << "and leads to the hall";
        EXPECT_THAT(server.complaints(), IsEmpty());
    }

    // The arguments of doActivity in the order in which they came; a request sent twice shows as a
    // second entry.
    std::vector<std::string> taken;

private:
    const qel::Owner application_ = qel::Owner::makeNew();
};

TEST_F(AfterRoundTest, AnOfferIsAskedForOnceAndItsAnswerBringsNoButtonsToARunningRound) {
    hearOffers();
    openTable(NormalZone);
    table()->viewResultBtns();
    ASSERT_TRUE(playUntil([] { return isShown("visit"); }, 10));
    look("offers");
    tap("visit");
    // The second tap falls into the time between request and answer, when the picture is still
    // there. Without a guard against it taken would hold "21 1" twice.
    pass(3); // the hall is slow
    tap("visit");
    EXPECT_THAT(taken, ElementsAre("21 1"));

    startRound();
    // The answer comes only now, after the next round has begun. The table must not build its
    // iconList over the cards.
    bus()->invoke("doActivity_callback", std::string("doActivitySuccess"));
    pass(2);
    EXPECT_FALSE(hasOffers());
}

TEST_F(AfterRoundTest, WhatWasTakenTodayIsNoButtonAnyMore) {
    hearOffers();
    openTable(NormalZone);
    // Set before viewResultBtns is called, so that the hall already counts the offer as taken when
    // the buttons are made. The key "21" is the number that the request in the test above begins
    // with.
    server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->rewards["21"] = hall::today(hall); });
    table()->viewResultBtns();
    ASSERT_TRUE(playUntil([] { return isShown("visit"); }, 10));
    look("taken");
    // The picture called visit is still shown, as the wait above requires; what must be gone is
    // its effect, so the tap may send nothing.
    tap("visit");
    EXPECT_THAT(taken, IsEmpty());
}

// He may have taken a gift meanwhile, or paid for the room.
TEST_F(AfterRoundTest, TheCoinsOfTheOthersAreThoseThatTheRoomTells) {
    openTable(NormalZone);
    const int seat = table()->caclNextPosition(table()->m_iPosition);
    protocol::RPlayerJoin other;
    other.set_positionid(seat);
    other.set_userid(7);
    // Chosen so that adding up gives another result than reading: 15200 and the 300 won make
    // 15500, but the room tells 16500. Only a table that takes totalscore shows 16,500.
    other.set_score(15200);
    table()->onPlayerEnter(other);
    protocol::RCardEndResult end;
    auto* entry = end.add_scoreend();
    entry->set_positionid(seat);
    entry->set_score(300);
    entry->set_totalscore(16500);
    table()->onEndGame(end);
    pass(2.1);
    const auto* label = table()->m_pPlayerNode->childByTag<engine::Label>(sideAt(table()->caclPosition(seat)).score);
    ASSERT_TRUE(label);
    EXPECT_EQ(label->text(), "16,500");
}

// First the last play, then who sits there, then what each has won or lost: one sees who has paid whom.
TEST_F(AfterRoundTest, TheSettlementIsToldInSteps) {
    openTable(NormalZone);
    protocol::RCardEndResult end;
    for (int seat = 0; seat < Round::Seats; ++seat) {
        protocol::RPlayerJoin other;
        other.set_positionid(seat);
        other.set_userid(7 + seat);
        table()->onPlayerEnter(other);
        table()->updateOtherPlayerBeforeRob(seat);
        auto* entry = end.add_scoreend();
        entry->set_positionid(seat);
        // One seat pays 600 and the two others get 300 each, so the round adds up to nothing.
        entry->set_score(seat == 0 ? -600 : 300);
    }
    table()->onEndGame(end);

    const auto showsNames = [this] { return table()->m_pPlayerNode->childByTag(tag::LeftName)->isVisible(); };
    // Hides the fixture's amounts(), which gives the texts. This one counts children at that
    // height which are fully opaque, so an amount still fading in does not count.
    const auto amounts = [this] {
        constexpr int AmountZ = 899;
        return std::ranges::count_if(table()->children(), [](const auto& child) {
            return child->zOrder() == AmountZ && child->opacity() == 255;
        });
    };
    // The waits add up: at 1 the names are hidden, at 1.4 they are visible without amounts, and at
    // 2.4 an amount stands for each seat.
    pass(1);
    EXPECT_FALSE(showsNames());
    pass(0.4);
    EXPECT_TRUE(showsNames());
    EXPECT_EQ(amounts(), 0);
    pass(1);
    EXPECT_EQ(amounts(), Round::Seats);
}

// One reads them for as long as one likes.
TEST_F(AfterRoundTest, TheAmountsStayUntilThePlayerGoesOn) {
    openTable(NormalZone);
    // Each entry is one event that has to clear the amounts away. They run one after another at
    // the same table, so each also starts from what the one before has left.
    const struct {
        const char* name;
        std::function<void()> happens;
    } ends[] = {
        {"a new seat",
         [this] {
             protocol::REnterResult seat;
             seat.set_enterresulttype(protocol::REnterResult::ROOMOK);
             table()->onRoomEnter(seat);
         }},
        {"cards",
         [this] {
             protocol::RBeginCardResult deal;
             for (int card = 1; card <= Round::DealtCards; ++card)
                 deal.add_cards(card);
             table()->onBeginGame(deal);
         }},
        {"a start button", [this] { EXPECT_TRUE(press(tag::Start)); }},
    };
    for (const auto& end : ends) {
        SCOPED_TRACE(end.name);
        tellRound({-600, 300, 300});
        // Long enough to catch amounts that would go by a timer; only the event that follows may
        // remove them.
        pass(10);
        EXPECT_THAT(amounts(), UnorderedElementsAre(session()->user.realName + " -600", "小明 +300", "阿福 +300"));
        end.happens();
        EXPECT_THAT(amounts(), IsEmpty());
    }
}

TEST_F(AfterRoundTest, EachUserHasMedalsOfHisOwn) {
    // The object is constexpr and cannot change, so the counts are kept outside it and told apart
    // by session()->user.id, which the loop sets before each call.
    constexpr tables::Records records{"wins", "multiple"};
    const struct {
        int user;
        bool hasWon;
        int multiple;
        tables::Medal::Kind kind;
    } rounds[] = {
        {1, true, 400, tables::Medal::None},         {1, true, 15, tables::Medal::None},
        {2, true, 401, tables::Medal::BestMultiple}, {2, true, 401, tables::Medal::None},
        {1, true, 15, tables::Medal::WinStreak},     {1, true, 30, tables::Medal::None},
        {1, true, 15, tables::Medal::WinStreak},     {2, false, 999, tables::Medal::None},
        {2, true, 500, tables::Medal::BestMultiple},
    };
    for (const auto& round : rounds) {
        session()->user.id = round.user;
        EXPECT_EQ(records.count(round.hasWon, round.multiple).kind, round.kind) << &round - rounds;
    }
}

TEST_F(AfterRoundTest, ARoomOfFriendsEndsWithItsRanking) {
    startRoundOfFriends(2);
    endRound();
    // After the first of two rounds either sign will do, the button or the popup.
    ASSERT_TRUE(playUntil([this] { return button(tag::Start) || table()->childByTag(tag::WinPopup); }, 20))
        << "there is another round to play";
    startRound();
    endRound();
    expectRankingThenHall();
}

// Friends get ready by themselves, but not before they have seen how the last round ended.
TEST_F(AfterRoundTest, AFriendWhoComesBackSeesTheResult) {
    startRoundOfFriends(4);
    // Kept only to be compared with the table that comes later; it must not be dereferenced, since
    // the old table may be gone by then.
    const BaseGameLayer* first = table();
    // Cuts again until a call returns zero, and lets posted work run in between, so that a line
    // opened anew meanwhile is cut too.
    while (server.landlord().cutLines() > 0)
        engine::waitForPosted(0.01);
    // Lets the server's round run to its end while the player is away.
    server.landlord().advance(900);
    ASSERT_TRUE(playUntil([&] { return table() && table() != first && table()->isScheduled("restart"); }, 30));
    pass(3);
    look("result-after-return");
    EXPECT_TRUE(table()->isScheduled("restart"));
}

TEST_F(AfterRoundTest, AMatchEndsWithItsRanking) {
    openWindow();
    signIn();
    loadGameData();
    const int me = session()->user.id;
    int match = 0;
    server.visit([&](hall::Hall& hall) {
        const auto next = hall.matches.visibleTo(me, hall.now()).back();
        match = next.id;
        hall.matches.join(match, me);
        // The clock moves to just after the beginning only when the player has joined. The time is
        // copied into the lambda, because next ends with this visit and the hall goes on using the
        // clock.
        hall.now = [begins = next.begins] { return begins + 1; };
        // Counts every round but one, so that the round played at the table is the last. With
        // three rounds the loop runs twice and leaves the player 20 coins.
        for (int round = 1; round < next.number("rounds"); ++round)
            hall.matches.countRound(match, {{me, 10}});
    });
    enterTable(MatchZone, -1, match);
    startRound();
    // Copied while the round runs, to pick these three out of the places afterwards.
    const auto players = table()->m_arrPlayerId;
    endRound();
    server.visit([&](hall::Hall& hall) {
        const auto places = hall.matches.places(*hall.matches.find(match), hall.now());
        std::int64_t won = 0; // by all three, who have played for each other's coins
        for (const auto& place : places)
            if (std::ranges::count(players, place.player) > 0) won += place.score;
        // What one of the three wins at the table another loses, so their sum stays at the coins
        // counted beforehand: 20 for a match of three rounds.
        EXPECT_EQ(won, 10 * (hall.matches.find(match)->number("rounds") - 1)) << "the ranking contradicts the table";
    });
    expectRankingThenHall();
}

// Whoever pays for a double reads it. One of the others holds all that he needs for it.
TEST_F(AfterRoundTest, TheMultipleIsTheOneThatIsPaid) {
    constexpr int DearerZone = 102; // in the other one a round costs less than this
    openWindow();
    signIn();
    loadGameData();
    server.visit([](hall::Hall& hall) {
        hall::Account& account = *hall.accounts.byId(session()->user.id);
        account.earn(250000, "领取红包");
        // The session's copy has to follow the account, since the difference at the end is taken
        // from it.
        session()->user.score = account.score;
    });
    enterTable(DearerZone);
    const std::int64_t before = session()->user.score;
    ASSERT_TRUE(press(tag::Start));
    // The hands below are laid out from the player's own seat, so the seat must be settled first.
    ASSERT_TRUE(playUntil([this] { return table()->m_arrPlayerId[std::size_t(table()->m_iPosition)] != 0; }));
    const int me = table()->m_iPosition;
    hall::landlord::Deal deal;
    deal.hands[std::size_t((me + 1) % 3)] = {54, 53, 2, 15, 28, 41, 3, 16, 29, 42};
    deal.hands[std::size_t((me + 2) % 3)] = {1, 14, 27, 40, 4, 17, 30, 43};
    deal.bottom = {5, 22, 39};
    std::size_t next = 0;
    for (int card = 1; card <= 52; ++card) {
        // Skips the sixteen cards of the four ranks already given out above, and the bottom. That
        // leaves 33 cards for 33 free places, 17, 7 and 9, so the inner loop finds a hand with
        // room for each of them.
        if ((card - 1) % 13 < 4 || CardUtils::contain(deal.bottom, card)) continue;
        while (deal.hands[next % 3].size() >= 17)
            ++next;
        deal.hands[next++ % 3].push_back(card);
    }
    server.landlord().dealNext(deal);
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }));
    ASSERT_TRUE(playUntil([this] {
        // Pressed at every look, because the turn to bid may come at any time and more than once.
        press(tag::RobYes);
        return !table()->isScheduled("deal") && table()->m_iDizhuPosition >= 0;
    }));
    pass(6);
    look("doubled");
    table()->onGameBets();
    frame(0.5f);
    look("multiple");
    EXPECT_GT(table()->m_mapBetDetail["self_dz"], table()->isLandlord(me) ? 2 : 1) << "somebody has doubled";
    endRound();
    // He may have won or lost, hence the absolute value. With a baseScore of 100 and an m_iBet of
    // 12 his coins must have moved by 1200. The product is made in 64 bits, where two ints cannot
    // overflow.
    EXPECT_EQ(std::abs(session()->user.score - before), std::int64_t{table()->m_pZone->baseScore} * table()->m_iBet);
}

// Over a line that holds the hall knows that he has heard it.
TEST_F(AfterRoundTest, AResultThatWasHeardIsNoNews) {
    openTable(NormalZone);
    startRound();
    endRound();
    pass(0.5);
    // The empty scene takes the place of the table, and the lines are cut only after it, so the
    // result has reached the client while the line still held.
    engine::director().runScene(engine::Scene::create());
    while (server.landlord().cutLines() > 0)
        engine::waitForPosted(0.01);
    server.visit([](hall::Hall& hall) { EXPECT_EQ(hall::tables::takeNews(hall, session()->user.id), ""); });
}

// A table waits for who has lost his line, and for nobody who has gone.
TEST_F(AfterRoundTest, TheHallKnowsWhoHasLeftForTheLobby) {
    const auto isInTheLobby = [this] {
        bool isThere = false;
        server.visit([&](hall::Hall& hall) { isThere = hall.whereabouts.isInLobby(session()->user.id); });
        return isThere;
    };
    openTable(NormalZone);
    startRound();
    server.landlord().cutLines();
    while (server.landlord().cutLines() > 0)
        engine::waitForPosted(0.01);
    // A cut line alone does not count as leaving.
    EXPECT_FALSE(isInTheLobby());
    engine::director().runScene(engine::Scene::create());
    pass(0.1);
    enterTable(NormalZone);
    // No start button is pressed here: the round he was cut from is still running and takes him
    // back.
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }, 5));
    // This time he leaves the room himself before the scene goes, and the hall has to put him in
    // the lobby.
    NetworkManager::sharedNetworkManager()->dropRoom();
    engine::director().runScene(engine::Scene::create());
    EXPECT_TRUE(passHere(isInTheLobby));
}

// He was away when the round ended, and has been given coins since.
TEST_F(AfterRoundTest, AMissedResultIsToldWithTheCoinsOfToday) {
    openTable(NormalZone);
    startRound();
    // With a landlord known the bidding is over, so the round will be played out and settled while
    // he is away.
    ASSERT_TRUE(playUntil([this] { return table()->m_iDizhuPosition >= 0; }));
    server.landlord().cutLines();
    while (server.landlord().cutLines() > 0)
        engine::waitForPosted(0.01);
    server.landlord().advance(900);
    std::int64_t coins = 0;
    server.visit([&](hall::Hall& hall) {
        hall::Account& account = *hall.accounts.byId(session()->user.id);
        EXPECT_EQ(account.played, 1);
        // Earned after the settlement, so the coins in the hall differ by 777 from those the round
        // ended with. The client must arrive at the newer number.
        account.earn(777, "礼物");
        coins = account.score;
    });
    engine::director().runScene(engine::Scene::create());
    pass(0.1);
    enterTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    EXPECT_TRUE(playUntil([&] { return session()->user.score == coins; }, 20));
    pass(1);
    look("missed");
    EXPECT_FALSE(table()->m_bRoundRunning);
    for (int rest : {tag::OwnLeftOver, tag::LeftLeftOver, tag::RightLeftOver})
        EXPECT_TRUE(table()->childByTag<CardShowSprite>(rest)) << "what somebody still held, or has ended it with";
    pass(6);
    look("missed-later");
    ASSERT_TRUE(playUntil([this] { return button(tag::Start); }, 20));
    startRound();
    EXPECT_THAT(server.complaints(), IsEmpty());
}

// His friends play, or read how they have played. Else he would see everybody ready, and nothing happen.
TEST_F(AfterRoundTest, WhoComesInTheMiddleOfARoundSeesThatOthersPlay) {
    startRoundOfFriends(4);
    endRound();
    pass(5);
    const auto areShown = [this](bool isPlaying) {
        protocol::REnterResult result;
        result.set_enterresulttype(protocol::REnterResult::ROOMOK);
        result.set_positionid(1);
        // Left unset instead of set to false, as in a message that says nothing about it.
        if (isPlaying) result.set_isplaying(true);
        protocol::RPlayerJoin& other = *result.mutable_otherplayer()->add_player();
        other.set_positionid(2);
        other.set_nickname("小明");
        other.set_score(12345);
        table()->onRoomEnter(result);
        pass(1);
        look(isPlaying ? "others-play" : "others-wait");
        std::vector<bool> shown;
        // A mark that does not exist counts as hidden. These three hang on the table itself, the
        // next three on its m_pPlayerNode.
        for (const int mark : {tag::RoomNotice, tag::InviteButton, tag::OwnReadyMark})
            shown.push_back(table()->childByTag(mark) && table()->childByTag(mark)->isVisible());
        for (const int mark : {tag::RightName, tag::RightReadyMark, tag::RightScore})
            shown.push_back(table()->m_pPlayerNode->childByTag(mark) &&
                            table()->m_pPlayerNode->childByTag(mark)->isVisible());
        return shown;
    };
    // While others play, only the notice and the neighbour's name are seen. The second call uses
    // the same table, so it also shows that the hidden marks come back.
    EXPECT_THAT(areShown(true), ElementsAre(true, false, false, true, false, false));
    EXPECT_THAT(areShown(false), ElementsAre(true, true, true, true, true, true));
}
