// A zone's card: what it takes to play there, who plays, and a lock when the user's coins do not reach. A tap leads to
// a table, to the rooms of friends, to the matches, or to the shop.
//
// The landlord game and the poker family differ only in the launcher that opens their tables.
#pragma once

#include "framework/QELController.h"
#include "session/GameData.h"

namespace engine {
class Button;
}

class ZoneItemController : public qel::QELController {
public:
    void onEnter() override;
    // How many play there by now.
    void showOnline();
    void setItemOpacity(int opacity);
    void selectedItemEvent();
    // Once: further taps wait until the card is built again, or until nothing came of it.
    void connectZone(Zone* zone, int roomId);

protected:
    explicit ZoneItemController(const char* launcher)
        : launcher_(launcher) {}

private:
    void showLook();
    void fillLabel(const char* name, const auto& value);

    const char* const launcher_;
    Zone* zone_ = nullptr;
    engine::Button* button_ = nullptr;
    bool connecting = false;
};

class DDZZoneItemController : public ZoneItemController {
public:
    DDZZoneItemController()
        : ZoneItemController("game_ddz") {}

    QEL_COMPONENT(DDZZoneItemController)
};

class PokerZoneItemController : public ZoneItemController {
public:
    PokerZoneItemController()
        : ZoneItemController("game_poker") {}

    QEL_COMPONENT(PokerZoneItemController)
};
