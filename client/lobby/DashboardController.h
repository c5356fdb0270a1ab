// The strip of games, two in a column, that scrolls sideways. A tap on a game opens the list of its zones; some tiles
// lead to a screen of the hall instead. An arrow tells that there is more to the right.
#pragma once

#include "framework/QELController.h"

#include <vector>

namespace engine {
class Button;
class ListView;
} // namespace engine

struct Game;

class DashboardController : public qel::QELController {
public:
    void onEnter() override;

    engine::Weak<engine::Node> arrow;
    bool clickEnabled = true; // false for a moment after a tap, so that two taps do not open two screens

    QEL_COMPONENT(DashboardController)

private:
    void buildStrip(engine::ListView* strip, const std::vector<const Game*>& games);
    engine::Button* createTile(const Game* game, bool isHigh);
    void openGame(engine::Widget* tile, int gameType);
    void updateArrow(const engine::ListView* strip);
};
