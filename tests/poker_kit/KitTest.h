// The cards and players of a poker table on the real pictures, without a server to deal them.
#pragma once

#include "engine/draw/Sprite.h"
#include "framework/QELVisibleRect.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerCardSprite.h"
#include "poker/kit/PokerPlayerController.h"
#include "poker/kit/PokerPlayerManager.h"
#include "support/ScreenTest.h"
#include "tables/TableParts.h"

// Gives tests a scene with a background, a felt and a node for the cards, plus players who sit
// around it, all made locally. openTable has to run before seat, because a player's controller is
// created on `room`. Card batches and players live in two shared managers, so the destructor
// empties both and one test leaves nothing to the next.
class KitTest : public ScreenTest {
protected:
    using Cards = PokerCardGroup::Cards;
    static constexpr int Me = 7;

    KitTest() { session()->user.id = Me; }
    ~KitTest() override {
        players()->clear();
        manager()->clear();
        manager()->setLaizis({});
    }

    static PokerCardManager* manager() { return PokerCardManager::getInstance(); }
    static PokerPlayerManager* players() { return PokerPlayerManager::getInstance(); }

    // An empty table; the cards go to `cards`.
    void openTable(int playerCount, int handSize, engine::Size pixels = {1334, 750}) {
        openWindow(pixels);
        manager()->setPlayerCount(playerCount);
        manager()->setCardData(54, handSize);
        room = runScene();
        director()->addNode(room, "layout/table_sheets.qel");
        room->addChild(tables::background());
        felt = tables::felt(qel::QELVisibleRect::getVisibleSize().height - 250);
        room->addChild(felt, 5);
        cards = engine::Node::create();
        room->addChild(cards, 10, "nodeCard");
    }

    // The player at that position of the server. The own one comes first.
    PokerPlayer* seat(int position, const std::string& name, long long score) {
        PokerPlayer* player = PokerPlayer::create();
        // The first call gets the session's id 7 and later ones 100 + position, so position 3
        // becomes 103. Whoever is seated first is the own player, whatever the position.
        player->id = players()->getPlayers().empty() ? Me : 100 + position;
        player->position = position;
        player->level = position * 2;
        player->levelName = "小财主";
        player->gender = position % 2;
        player->nickname = name;
        player->score = score;
        players()->addPlayer(player);
        // Places are counted from the own player, so he must be in the list before this call, even
        // when he is the one being seated. The controller below is then created for a player who
        // knows his place.
        player->seat = players()->getPlayerSeat(position);
        PokerPlayerController::create(room, player);
        return player;
    }

    static const std::vector<engine::Ref<engine::Sprite>>& hand(PokerSeat seat = SEAT_ME) {
        return manager()->getCardBatchData(seat, BATCH_INHAND)->sprites;
    }
    static PokerCardSprite* card(std::size_t index) { return engine::as<PokerCardSprite>(hand()[index]); }

    engine::Ref<engine::Scene> room;
    engine::Ref<engine::Node> felt;
    engine::Ref<engine::Node> cards;
};
