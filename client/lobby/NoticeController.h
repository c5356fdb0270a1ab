// A notice on a board of its own. The user data is the kind of notice; the first one of that kind is shown.
#pragma once

#include "framework/QELController.h"

class NoticeController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(NoticeController)
};
