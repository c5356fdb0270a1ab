// The card of a player or a group.
#pragma once

#include "social/SocialBaseController.h"
#include "social/chat/ChatSession.h"

#include <functional>
#include <memory>

class SocialUserInfoController : public SocialBaseController {
public:
    using Changed = std::function<void(const ChatSession& session)>;

    // Opens the card over the parent. The callback is told when the player has blocked the other one, or no longer
    // does.
    static void showSocialInfo(engine::Node* parent, std::shared_ptr<ChatSession> session, Changed onChanged = {});

    Changed onChanged;

    QEL_COMPONENT(SocialUserInfoController)
};
