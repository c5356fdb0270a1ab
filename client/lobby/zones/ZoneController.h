// The zones of one game: a card for each, from the ones for beginners up to the tables of the rich. Leaving a table
// leads back here.
#pragma once

#include "framework/QELController.h"

#include <cstdint>

namespace engine {
class ListView;
}

class ZoneController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;
    // One card for each zone, as the user's score has it now.
    void initListView();
    void httpZoneData();

    int zoneType = 1; // the game

    QEL_COMPONENT(ZoneController)

private:
    void showBackground();
    void countPlayers();

    engine::ListView* listView = nullptr;
    bool requestIdle = true;
    std::int64_t shownScore_ = 0;
};
