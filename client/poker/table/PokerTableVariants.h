// What the games of the poker family do in another way than PokerTableController has it.
#pragma once

#include "poker/table/PokerTableController.h"

// With the cards from five up, and two. Whoever becomes landlord concedes cards to the other, who wins when that few
// are left.
class PokerTable2pController : public PokerTableController {
public:
    void onEnter() override;
    void viewClearAll() override;

    QEL_COMPONENT(PokerTable2pController)

protected:
    void onBanker(const rapidjson::Value& message) override;
    void onDiscard(const Document& message) override;
    void onResult(const Document& message) override;

private:
    // Greys the cards that the other player need not get rid of.
    void rangPai();
    void hideConceded();
};

class PokerTable3pController : public PokerTableController {
    QEL_COMPONENT(PokerTable3pController)
};

// With two decks.
class PokerTable4pController : public PokerTableController {
    QEL_COMPONENT(PokerTable4pController)
};

// The fast game has no landlord, and no bets: all are peasants.
class PokerTablePdkController : public PokerTableController {
public:
    void onEnter() override;
    void viewShowBetDetail() override {}

    QEL_COMPONENT(PokerTablePdkController)

protected:
    void onBegin(const Document& message) override;
    void onBanker(const rapidjson::Value& message) override;
};
