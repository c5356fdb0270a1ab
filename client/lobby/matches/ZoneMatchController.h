// The matches: the player signs up for one, goes to its tables while it runs, and looks at the results of those that
// are over. Opened from a zone it shows the matches of that zone alone.
#pragma once

#include "framework/QELController.h"
#include "session/GameData.h"
#include "ui/RowList.h"

class ZoneMatchController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;
    void loadZoneMatch();
    void loadZoneMatchResult(const rapidjson::Document& reply);
    void postApplyMatch(int matchId);

    QEL_COMPONENT(ZoneMatchController)

private:
    struct Match;
    void fillRow(qel::QELReader* row, const rapidjson::Value& record);
    void onTapped(const Match& match);

    const Zone* zone = nullptr;
    ui::RowList matches_;
};
