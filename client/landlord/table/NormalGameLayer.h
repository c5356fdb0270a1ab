// The landlord table under the normal rules.
#pragma once

#include "landlord/table/BaseGameLayer.h"

// The table without wildcards: it overrides just the rule questions, namely legality, following
// and hints, and takes everything else from BaseGameLayer.
class NormalGameLayer : public BaseGameLayer {
public:
    static NormalGameLayer* create(Zone* zone, int roomId, int matchId) {
        return engine::make<NormalGameLayer>(zone, roomId, matchId);
    }
    using BaseGameLayer::BaseGameLayer;

    bool isAllowed(const std::vector<int>& cards) const override;
    bool canFollow() const override;
    std::vector<int> nextHint() override;
};
