// The developers' console: a layout names it, and each of its buttons sends one command word. For every word it tries
// one thing that needs the platform or a server: an ad network, a share, a recorder, a call.
#pragma once

#include "framework/QELController.h"

class TestController : public qel::QELController {
public:
    void onCommand(const std::string& command) override;

    QEL_COMPONENT(TestController)
};
