// The table's scene where things go wrong: rooms that refuse, lines that open twice, answers that come too late.
#include "engine/scene/Notifications.h"
#include "framework/StringUtil.h"
#include "hall/Routes.h"
#include "hall/tables/News.h"
#include "landlord/TableTest.h"
#include "landlord/table/DDZGameLauncher.h"
#include "landlord/table/LaiziGameLayer.h"
#include "room/EventManager.h"
#include "room/NetworkManager.h"
#include "room/protocol/RoomFrames.h"
#include "session/services/GameServices.h"

#include <boost/asio/ip/tcp.hpp>

#include <atomic>

// Puts a table into situations that seldom arise by themselves and checks that the player ends up
// in the right place with the right words. Trouble is made in three ways: messages are handed to
// the EventManager as if the room had sent them, the hall's data are changed through
// server.visit(), or the line is cut or its words distorted. Results are read from the running
// scene, mostly as the number of popups, the coins shown, and whether table() is gone or another
// one.
class SceneTest : public TableTest {
protected:
    // Walks the whole tree and counts the node itself, too. The default argument is evaluated at
    // each call, so it means the scene that runs then.
    static int countPopups(const engine::Node* node = engine::director().runningScene()) {
        int count = node->name() == "popup";
        for (const auto& child : node->children())
            count += countPopups(child.get());
        return count;
    }
    std::string coins() const { return table()->childByTag<engine::Label>(tag::CoinLabel)->text(); }
    // Null for anything else than how a round stands.
    static std::unique_ptr<protocol::RMessageWrapper> readRound(const std::string& words) {
        RoomFrames frames;
        frames.add(words.data(), words.size());
        // Only the first frame in the words is looked at. If it is incomplete there is no body,
        // and the answer is null.
        const auto body = frames.next();
        auto message = body ? RoomFrames::read(*body) : nullptr;
        const bool isRound = message && message->messagetype() == protocol::RMessageWrapper::RReconnectResult;
        return isRound ? std::move(message) : nullptr;
    }
    // Passes by the hall altogether: the message goes straight to the EventManager, which takes
    // ownership of it.
    static void receive(protocol::REnterResult::REnterResultType type) {
        auto message = std::make_unique<protocol::RMessageWrapper>();
        message->set_messagetype(protocol::RMessageWrapper::REnterResult);
        message->mutable_enterresult()->set_enterresulttype(type);
        EventManager::sharedEventManager()->in(std::move(message));
    }
};

TEST_F(SceneTest, WhatARoomSaidLastDoesNotReachTheNextTable) {
    openTable(NormalZone);
    receive(protocol::REnterResult::ROOMERROR);
    ASSERT_TRUE(playUntil([this] { return !table(); }, 20)) << "the refusal leads to the hall";
    // No table is there to hear this one. It must not wait for the next table and send the player
    // away again.
    receive(protocol::REnterResult::ROOMFULL);
    enterTable(NormalZone);
    pass(1);
    EXPECT_FALSE(isShown("popup"));
    EXPECT_FALSE(table()->isLeaving);
}

// The room may have said why. Then its words are the only ones, and there is time to read them.
TEST_F(SceneTest, ARefusalIsExplainedOnce) {
    openTable(NormalZone);
    auto notice = std::make_unique<protocol::RMessageWrapper>();
    notice->set_messagetype(protocol::RMessageWrapper::RNotice);
    notice->mutable_notice()->set_type(2);
    notice->mutable_notice()->set_content("这个房间的牌局已经结束");
    EventManager::sharedEventManager()->in(std::move(notice));
    // Three messages tell of one refusal, and the notice with the reason comes first. One popup
    // may result, and the table has to stay for at least a second so that it can be read.
    receive(protocol::REnterResult::ROOMERROR);
    EventManager::sharedEventManager()->in(GameMessage(GAME_MESSAGE_ROOM_CONNECT_FAILED)); // it closes the line, too
    pass(1);
    look("refusal");
    EXPECT_EQ(countPopups(), 1);
    ASSERT_TRUE(table());
    EXPECT_TRUE(playUntil([this] { return !table(); }, 10));
}

TEST_F(SceneTest, TheBackKeyEndsTheWaitForASilentRoom) {
    openTable(NormalZone);
    boost::asio::io_context context;
    // Port 0 lets the system choose a free one. The system completes the connection to a listening
    // socket, but nobody accepts it here, so the greeting of the web socket is never answered.
    const boost::asio::ip::tcp::acceptor silent(context, {boost::asio::ip::address_v4::loopback(), 0});
    const std::string room = "ws://127.0.0.1:" + std::to_string(silent.local_endpoint().port()) + "/room";
    session()->setIntegerForKey("zone_type", 1);
    engine::director().runScene(GameScene::scene(session()->getZone(NormalZone), -1, room, -1));
    pass(1);
    pressBack();
    // Back in the hall, a further second shows that no late message about the failed connection
    // follows.
    EXPECT_TRUE(playUntil([&] { return find("listView"); }, 3));
    pass(1);
    EXPECT_EQ(countPopups(), 0);
}

// He need not do anything for it.
TEST_F(SceneTest, ALostLineLeadsBackToTheRound) {
    openTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    // The round runs before all cards are dealt. Waiting for the end of "deal" keeps the cut out
    // of the dealing.
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning && !table()->isScheduled("deal"); }));
    // Kept only to compare addresses. The table behind it may be gone after the line is lost.
    const BaseGameLayer* first = table();
    const int seat = table()->m_iPosition;
    server.landlord().cutLines();
    ASSERT_TRUE(playUntil([] { return isShown("ok"); }, 10));
    look("lost-line");
    // There may be no table at all for a moment, so that is asked before anything is read from it.
    ASSERT_TRUE(playUntil([&] { return table() && table() != first && table()->m_bRoundRunning; }, 20));
    pass(1);
    look("found-line");
    EXPECT_EQ(countPopups(), 0);
    EXPECT_EQ(table()->m_iPosition, seat);
    EXPECT_GT(table()->handSize(), 0);
}

// He has closed the program in the middle of it, and started it anew.
TEST_F(SceneTest, ATableOfTheSameZoneLeadsBackToTheRound) {
    openTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning && !table()->isScheduled("deal"); }));
    // Dropping the room and showing an empty scene leaves the client without line and table, while
    // the hall still keeps the round.
    NetworkManager::sharedNetworkManager()->dropRoom();
    engine::director().runScene(engine::Scene::create());
    pass(1);
    enterTable(NormalZone);
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }, 5));
    EXPECT_GT(table()->handSize(), 0);
    EXPECT_EQ(countPopups(), 0);

    // The same round is open once more, but now he enters another zone. There he is told about it
    // by a popup.
    NetworkManager::sharedNetworkManager()->dropRoom();
    enterTable(WildcardZone);
    ASSERT_TRUE(playUntil([] { return isShown("popup"); }, 5)) << "he reads where he plays";
}

// What the hall says of his round comes when the table has been there for a while.
TEST_F(SceneTest, ASlowLineLeadsBackToTheRound) {
    openTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning && !table()->isScheduled("deal"); }));
    NetworkManager::sharedNetworkManager()->dropRoom();
    engine::director().runScene(engine::Scene::create());
    pass(1);
    // Shared, since a promise can only be moved while the function that holds it may have to be
    // copied, and since the test waits here for what that function puts in.
    const auto greeting = std::make_shared<std::promise<std::unique_ptr<protocol::RMessageWrapper>>>();
    server.distort([greeting, isSaid = std::make_shared<std::atomic<bool>>()](const std::string& words) {
        auto round = readRound(words);
        // Only the first message about the round is held back and later ones pass unchanged. A
        // promise takes one value, and a second set_value would throw.
        if (!round || isSaid->exchange(true)) return words;
        greeting->set_value(std::move(round));
        return std::string();
    });
    enterTable(NormalZone);
    pass(1);
    // get() blocks until the hall's answer has been caught. By then the table has stood for a
    // second without it, and now gets it late.
    EventManager::sharedEventManager()->in(greeting->get_future().get());
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }, 5));
    // Answering a question of the round proves that the table talks to the hall again, and is not
    // merely showing old cards.
    ASSERT_TRUE(playUntil([this] { return press(tag::RobNo); }, 60));
    pass(1);
    EXPECT_THAT(server.complaints(), testing::IsEmpty()) << "the hall hears what he does";
}

// Nobody is dealt cards for which he has not asked.
TEST_F(SceneTest, WhoseRoundIsGoneDecidesWhetherHeWantsAnother) {
    openTable(NormalZone);
    server.visit([](hall::Hall& hall) {
        // The account still has coins at stake from a round that no longer exists, and calling off
        // the rounds settles that before the table asks for it.
        hall.accounts.byId(session()->user.id)->atStake = 10;
        hall.accounts.write();
        hall::tables::callOffRounds(hall);
    });
    table()->returnToRound();
    ASSERT_TRUE(playUntil([] { return isShown("tip"); }, 10));
    look("called-off");
    // Ten seconds without a touch show that he is not seated by himself: Start is still offered
    // and there is no table number.
    pass(10);
    EXPECT_TRUE(button(tag::Start));
    EXPECT_EQ(table()->m_iTableId, 0);
    EXPECT_THAT(server.complaints(), testing::IsEmpty());
}

TEST_F(SceneTest, AHallThatEndsSaysSo) {
    openTable(NormalZone);
    // Without this second the hall might end before it knows of the table.
    pass(1); // he has said where he is
    endHall();
    EXPECT_TRUE(playUntil([this] { return !table(); }, 20));
}

// The others would wait for him, and the end of the line must not lead back from the login screen.
TEST_F(SceneTest, ASignOutLeavesTheTable) {
    openTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }));
    GameServices services;
    services.endSession();
    // Time enough for the end of the line to be noticed. It must neither bring a popup nor lead
    // away from the login screen.
    pass(3);
    EXPECT_TRUE(isShown("btnPos0"));
    EXPECT_EQ(countPopups(), 0);
}

TEST_F(SceneTest, ShowsCoinsWhereverTheyComeFrom) {
    openTable(NormalZone);
    // First way: the session already holds the new score and the notification only makes the label
    // read it.
    session()->user.score = 4321; // read from the answer that brought them
    engine::notifications().post("refreshData");
    EXPECT_EQ(coins(), "4,321");

    // Second way: only the hall knows the new score. It is read back inside the visit, so the
    // expected text follows whatever earn() has made of the account.
    std::int64_t score = 0;
    server.visit([&](hall::Hall& hall) {
        hall::Account& account = *hall.accounts.byId(session()->user.id);
        account.earn(1000, "领取红包");
        score = account.score;
    });
    GameServices::refreshScore();
    EXPECT_TRUE(playUntil([&] { return coins() == qel::StringUtil::getNumberByEurope(score); }, 10)) << coins();
}

TEST_F(SceneTest, ATableThatIsReplacedLeavesTheBusToItsSuccessor) {
    openTable(NormalZone);
    const BaseGameLayer* first = table();
    // Being told of a connection while a table stands brings up a second table. Both use the same
    // names on the bus, so the old one must not take the handlers of the new one with it when it
    // goes.
    EventManager::sharedEventManager()->in(GameMessage(GAME_MESSAGE_ROOM_CONNECTED));
    ASSERT_TRUE(playUntil([&] { return table() && table() != first; }, 10));
    pass(1);
    session()->user.score = 4321;
    // Only a handler that is still registered can bring the new score to the label.
    bus()->invoke("property_refreshscore_callback", std::string("consumeSuccess"));
    tick();
    EXPECT_EQ(coins(), "4,321");
}

TEST_F(SceneTest, OpensNoTableInAZoneThatNobodyKnows) {
    openTable(NormalZone);
    const BaseGameLayer* before = table();
    // Nothing at all, a zone alone, a complete argument with an unknown zone, and words where
    // numbers belong. Each has to leave the present table standing.
    for (const char* argument : {"", "7", "999999 0 ws://127.0.0.1:1/room", "x y z"}) {
        EXPECT_EQ(DDZGameLauncher().invoke(argument), "");
        tick();
        EXPECT_EQ(table(), before) << argument;
    }
}

TEST_F(SceneTest, ExplainsAMultipleWithFactorsOfZero) {
    openTable(NormalZone);
    // With both factors at zero the panel still has to open, and self_gg shows the whole bet.
    table()->m_mapBetDetail["self_dz"] = table()->m_mapBetDetail["self_wd"] = 0;
    table()->onGameBets();
    tick();
    EXPECT_EQ(textOf("self_gg"), std::to_string(table()->m_iBet));
}

TEST_F(SceneTest, HearsNothingOfAnActivityOnceThePlayerHasGone) {
    // Stands in for the application's side of the offer. It has to be registered before the offers
    // are shown, and leaves the bus at the end.
    const qel::Owner application = qel::Owner::makeNew();
    bus()->addHandler(
        "doActivity", [](const std::string&) { return std::string(); }, application);
    openTable(NormalZone);
    table()->viewResultBtns();
    ASSERT_TRUE(playUntil([] { return find("visit"); }, 10));
    pass(0.5);
    tap("visit");
    // The callback exists once the offer is tapped. This makes sure that its absence further down
    // means something.
    EXPECT_TRUE(bus()->containsFunction("doActivity_callback"));
    engine::director().replaceScene(engine::Scene::create());
    pass(0.1);
    for (const char* name : {"doActivity_callback", "buy_callback", "audioPlayer_callback", "ad_callback"})
        EXPECT_FALSE(bus()->containsFunction(name)) << name;
    application.leave();
}

TEST_F(SceneTest, OwnWildcardsStayGoldenWhateverTheyStandFor) {
    openTable(WildcardZone);
    auto* layer = engine::as<LaiziGameLayer>(table());
    // The two queens are 13 apart, the same rank in two suits. He holds one of them, and the eight
    // stands for the other.
    constexpr int Eight = 8, Queen = 12, OtherQueen = 25;
    layer->m_iPosition = 0;
    layer->wildcard = Eight;
    layer->m_arrCards = {Queen, Eight};
    protocol::RCardTypeSelect meant;
    // The codes go into one reading as pairs of what is meant and what is held: 12 is played as
    // 12, and 8 as 25. The first turn creates the reading and the others add to it.
    for (int code : {Queen, Queen, OtherQueen, Eight})
        (meant.cardchu_size() ? meant.mutable_cardchu(0) : meant.add_cardchu())->add_card(code);
    layer->onSelectCardType(meant);
    protocol::RCardActionResult played;
    played.set_end(true);
    played.set_isfirstcard(true);
    played.set_cardtype(CT_PAIR);
    for (int code : {OtherQueen, Queen})
        played.mutable_cardchu()->add_card(code);
    layer->onCardActionResult(played);
    // The room names the cards as queens, yet the eight has to leave the hand. Otherwise one card
    // would remain.
    EXPECT_EQ(layer->handSize(), 0);

    EXPECT_EQ(golden(tag::PlayedCards + POS_SELF), std::vector{OtherQueen});
    layer->onEndGame({});
    EXPECT_EQ(golden(tag::OwnLeftOver), std::vector{OtherQueen}) << "his last play";
}

// No round runs, so the hall complains of each play that reaches it.
TEST_F(SceneTest, AQuestionForTheMeaningOfAPlayIsAnsweredOnce) {
    openTable(WildcardZone);
    protocol::RCardTypeSelect question;
    // Two readings with every card meant as itself, a pair of nines and a pair of the same rank a
    // suit further.
    for (int card : {9, 22}) {
        protocol::RCards* reading = question.add_cardchu();
        for (int code : {card, card})
            reading->add_card(code);
    }
    const auto ask = [&] { engine::as<LaiziGameLayer>(table())->onSelectCardType(question); };
    ask();
    pass(25); // nobody answers
    // One complaint more means that exactly one play was sent, here by the table itself after the
    // time had run out.
    EXPECT_TRUE(frameUntil([&] { return server.complaints().size() == 1; }));

    ask();
    // Has to be called anew after each question, and needs one on the screen, as the menu belongs
    // to that question.
    const auto rowsOfQuestion = [this] {
        const engine::Menu* rows = nullptr;
        for (const auto& child : table()->childByTag(tag::ReadingChoice)->children())
            if (const auto* menu = engine::as<engine::Menu>(child.get())) rows = menu;
        return rows;
    };
    const engine::Menu* rows = rowsOfQuestion();
    ASSERT_TRUE(rows);
    tap(rows->children()[0].get());
    // The second tap and the 25 seconds after it must not send another play, so the count goes
    // from 1 to 2 and not further.
    tap(rows->children()[1].get());
    pass(25);
    EXPECT_TRUE(frameUntil([&] { return server.complaints().size() == 2; }));

    question.clear_cardchu();
    // Six cards in each: four nines with two eights, three nines with three eights, and pairs of
    // ten, nine and eight. Each makes a row of its own.
    for (const std::vector<int>& meant :
         {std::vector{9, 22, 35, 48, 8, 21}, {9, 22, 35, 8, 21, 34}, {10, 23, 9, 22, 8, 21}}) {
        protocol::RCards* reading = question.add_cardchu();
        for (int code : meant) {
            reading->add_card(code);
            reading->add_card(code);
        }
    }
    ask();
    frame();
    look("readings");
    EXPECT_EQ(rowsOfQuestion()->children().size(), 3u);
    // Removes two readings from index 1 on, and only the first remains. It is sent within a
    // second, without waiting for a choice.
    question.mutable_cardchu()->DeleteSubrange(1, 2);
    ask();
    pass(1);
    EXPECT_TRUE(frameUntil([&] { return server.complaints().size() == 3; }))
        << "what can only be meant in one way needs no question";

    question.clear_cardchu();
    ask();
    pass(25);
    EXPECT_TRUE(frameUntil([&] { return server.complaints().size() == 3; })) << "there was nothing to choose";
}

TEST_F(SceneTest, WhatADealHasRaisedGoesWhenNobodyWantsIt) {
    openTable(NormalZone);
    // The bet starts at 15, the fourfold stake makes it 60, and the draw has to bring it back to
    // 15.
    table()->startBet(1);
    protocol::RDuboResult shown;
    shown.set_dubo(4);
    table()->onDuboResult(shown);
    EXPECT_EQ(table()->m_iBet, 60);
    table()->doDraw();
    // The factors by cause must multiply to the bet itself, so the draw has to take back the cause
    // along with the number.
    int product = 1;
    for (const auto& [cause, factor] : table()->m_mapBetDetail)
        product *= factor;
    EXPECT_EQ(table()->m_iBet, 15);
    EXPECT_EQ(product, 15) << "the panel tells the same";
}

TEST_F(SceneTest, WhoeverCallsWhileTheCardsAreDealtGetsThemAll) {
    openTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }));
    pass(1);
    protocol::RRobEndResult result;
    result.set_robpositionid(table()->m_iPosition);
    // Takes the three lowest codes that are not in his hand, since a card that he holds already
    // would make the count meaningless.
    for (int card = 1; result.dipai().card_size() < 3; ++card)
        if (!CardUtils::contain({table()->m_arrCards.begin(), table()->m_arrCards.end()}, card))
            result.mutable_dipai()->add_card(card);
    table()->onRobEndResult(result);
    frame(5); // the hall knows nothing of it, and stays silent
    int sprites = 0;
    for (int slot = 0; slot < HandSlots; ++slot)
        sprites += table()->m_arrCards[std::size_t(slot)] != 0 && table()->m_pSelfCardNode->card(slot);
    EXPECT_EQ(sprites, 20);
    EXPECT_FALSE(button(tag::RobYes));
}
