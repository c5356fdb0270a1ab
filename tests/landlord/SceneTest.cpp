// The table's scene where things go wrong: rooms that refuse, lines that open twice, answers that come too late.
#include "landlord/TableTest.h"
#include "landlord/table/DDZGameLauncher.h"
#include "room/EventManager.h"

class SceneTest : public TableTest {
protected:
    void wait(double seconds) {
        playUntil([] { return false; }, seconds);
    }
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
    receive(protocol::REnterResult::ROOMFULL);
    enterTable(NormalZone);
    wait(1);
    EXPECT_FALSE(isShown("popup"));
    EXPECT_FALSE(table()->m_bLeaving);
}

TEST_F(SceneTest, ATableThatIsReplacedLeavesTheBusToItsSuccessor) {
    openTable(NormalZone);
    const BaseGameLayer* first = table();
    EventManager::sharedEventManager()->in(GameMessage(GAME_MESSAGE_ROOM_CONNECTED));
    ASSERT_TRUE(playUntil([&] { return table() && table() != first; }, 10));
    wait(1);
    session()->user.score = 4321;
    bus()->invoke("property_refreshscore_callback", std::string("consumeSuccess"));
    tick();
    EXPECT_EQ(table()->childByTag<engine::Label>(tag::CoinLabel)->text(), "4,321");
}

TEST_F(SceneTest, OpensNoTableInAZoneThatNobodyKnows) {
    openTable(NormalZone);
    const BaseGameLayer* before = table();
    for (const char* argument : {"", "7", "999999 0 ws://127.0.0.1:1/room", "x y z"}) {
        EXPECT_EQ(DDZGameLauncher().invoke(argument), "");
        tick();
        EXPECT_EQ(table(), before) << argument;
    }
}

TEST_F(SceneTest, ExplainsAMultipleWithFactorsOfZero) {
    openTable(NormalZone);
    table()->m_mapBetDetail["self_dz"] = table()->m_mapBetDetail["self_wd"] = 0;
    table()->onGameBets();
    tick();
    EXPECT_EQ(textOf("self_gg"), std::to_string(table()->m_iBet));
}
