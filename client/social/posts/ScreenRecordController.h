// A button that a layout may show for recording the screen. It does nothing by itself: where a phone can record,
// whoever shows the button gives it its work.
#pragma once

#include "engine/ui/Button.h"
#include "framework/QELController.h"

class ScreenRecordController : public qel::QELController {
public:
    void onEnter() override {
        QELController::onEnter();
        btn = reader->find<engine::Button>("btn");
    }

    engine::Weak<engine::Button> btn;

    QEL_COMPONENT(ScreenRecordController)
};
