// Asks for a few words that go with a friend request. Its user data is a Greeting.
#pragma once

#include "social/SocialBaseController.h"

class SocialHelloController : public SocialBaseController {
public:
    void onEnter() override;

    QEL_COMPONENT(SocialHelloController)

private:
    void submit();
};
