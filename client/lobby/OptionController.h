// The settings panel: volumes, the user's own switches, and the ways to "about", feedback and backgrounds. Every change
// is stored at once. The text "main" as user data says that the lobby opened it: only there the background can be
// changed, as that leaves the screen.
#pragma once

#include "engine/ui/CheckBox.h"
#include "engine/ui/Slider.h"
#include "framework/QELController.h"

class OptionController : public qel::QELController {
public:
    void onEnter() override;

    void sliderEvent(engine::Slider* slider, int percent);
    // A check box is named after the setting that it switches.
    void selectedEvent(engine::CheckBox* box, bool selected);

    QEL_COMPONENT(OptionController)

private:
    void showVolumes();
    void showSwitches();
    void leaveFor(const char* layoutFile);
};
