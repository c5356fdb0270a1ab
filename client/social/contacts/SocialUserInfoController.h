// The card of a player or a group.
#pragma once

#include "framework/QELController.h"
#include "social/chat/ChatSession.h"

#include <functional>

class SocialUserInfoController : public qel::QELController {
public:
    using Changed = std::function<void(const ChatSession& session)>;

    // Opens the card over the parent. The callback is told when the player's relation to the other one changes.
    static void showSocialInfo(engine::Node* parent, const ChatSession& session, Changed onChanged = {});

    Changed onChanged;

    QEL_COMPONENT(SocialUserInfoController)
};
