// Gives a group another name. Its user data is the group, a std::shared_ptr<Contact>.
#pragma once

#include "social/SocialBaseController.h"
#include "social/chat/ChatSession.h"

#include <memory>

class SocialRenameController : public SocialBaseController {
public:
    void onEnter() override;
    void postRename(const std::string& name);

    QEL_COMPONENT(SocialRenameController)

private:
    void enableSubmit(bool enabled);

    std::shared_ptr<Contact> group;
};
