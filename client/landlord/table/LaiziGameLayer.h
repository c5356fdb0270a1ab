// The landlord table of the wildcard game: once the landlord is decided, the four cards of one rank may stand for any
// other. Where a play can be read in two ways, the server asks which one is meant.
#pragma once

#include "landlord/table/BaseGameLayer.h"

class LaiziGameLayer : public BaseGameLayer {
public:
    static LaiziGameLayer* create(Zone* zone, int roomId, int matchId) {
        return engine::make<LaiziGameLayer>(zone, roomId, matchId);
    }
    using BaseGameLayer::BaseGameLayer;

    bool isAllowed(const std::vector<int>& cards) const override;
    bool canFollow() const override;
    std::vector<int> nextHint() override;
    int sortPoint(int card, int layout) const override;
    void showWildcard(int card) override;
    std::vector<int> ownCardsOf(const std::vector<int>& play) override;

    // Asks the player. Without an answer the first reading is played.
    void closeTurn() override;
    void onSelectCardType(const protocol::RCardTypeSelect& select);

private:
    bool isWild(int card) const;
    void showReading(engine::Node* panel, engine::Menu* rows, int index);
    void selectTypeCallback(engine::MenuItem* row);
    void selectTypeTimeout();
    void playReading(int index);

    protocol::RCardTypeSelect readings_;
    // The reading that was played last: what was sent, and the own cards that it takes.
    std::vector<int> playedCodes_;
    std::vector<int> playedOwnCards_;
};
