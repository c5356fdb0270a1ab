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

    void onSelectCardType(const protocol::RCardTypeSelect& select) {}
};
