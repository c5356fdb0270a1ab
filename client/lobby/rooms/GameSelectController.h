// A room for friends in one tap: a picture for each game, and the room gets what the form would begin with. Where there
// is one game only, the room is asked for at once. A layout may choose the games, by a picture for each of them:
// "gameBtn_<type>".
#pragma once

#include "framework/QELController.h"
#include "session/GameData.h"
#include "ui/RowList.h"

#include <string>
#include <utility>
#include <vector>

class GameSelectController : public qel::QELController {
public:
    void onEnter() override;
    // The friend zone of that game, or none.
    void getZoneData(int gameType);
    // One at a time: until the hall has answered, and a moment longer, further taps do nothing.
    void postCreateRoom();

    QEL_COMPONENT(GameSelectController)

private:
    void showInColumns(const std::vector<std::pair<int, std::string>>& pictures);
    void choose(int gameType);

    Zone* zone = nullptr;
    bool isAsking_ = false;
    ui::RowList games_;
};
