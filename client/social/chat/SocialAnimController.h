// The emotes that can be sent. The hall takes the item first; the panel stays hidden until then, and comes back when
// the hall refuses. The emote leaves also without it, see Correspondence::spend().
#pragma once

#include "social/SocialBaseController.h"

class SocialAnimController : public SocialBaseController {
public:
    void onEnter() override;

    QEL_COMPONENT(SocialAnimController)

private:
    void send(int item, int emote);
};
