// The emotes that can be sent. The hall takes the item first; the chat gets the message once that is done.
#pragma once

#include "social/SocialBaseController.h"

class SocialAnimController : public SocialBaseController {
public:
    void onEnter() override;

    QEL_COMPONENT(SocialAnimController)

private:
    void onProperty(const std::string& answer);
};
