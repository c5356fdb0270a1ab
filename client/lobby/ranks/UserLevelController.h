// Tells the player that he has risen: a line runs from the level that he has seen last to the new one, below a figure
// for each level. He can ask not to be told again.
#pragma once

#include "framework/QELController.h"

namespace engine {
class CheckBox;
}

class UserLevelController : public qel::QELController {
public:
    void onEnter() override;
    // Whether the next rise is told as well. The lobby looks for it under the check box's name.
    void selectedEvent(const engine::CheckBox* box, bool isSelected);

    QEL_COMPONENT(UserLevelController)

private:
    void runLine(int from, int to);
    void showFigures(int reached);
    void showSwitch();
};
