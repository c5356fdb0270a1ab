// The gifts of seven successive days, and the button that takes today's.
#pragma once

#include "framework/QELController.h"

#include <functional>

class DailyGiftController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;
    int getDayGoldNum(int day) const; // from 1 on; 0 for a day that has no gift

    QEL_COMPONENT(DailyGiftController)

private:
    void showGifts();
    void askAnewEachDay(std::function<void()> then); // at once while it is the same day
    void onGainClicked();
    void take();
    void leave();

    int currentDay_ = 0;
};
