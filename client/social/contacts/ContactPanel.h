// Base of the panels beside the contact list. Each shows one entry of it, asks the hall for the rest, and offers what
// can be done. The panel's user data is the entry.
#pragma once

#include "engine/ui/Button.h"
#include "social/SocialBaseController.h"
#include "social/contacts/FriendSession.h"

#include <rapidjson/document.h>

#include <functional>
#include <memory>
#include <string>

class SocialFriendListController;

class ContactPanel : public SocialBaseController {
public:
    void onEnter() override;

    // It has taken the place of another panel, and nobody has asked for it. The player may still be tapping there.
    bool comesByItself = false;

protected:
    // Shows what the hall has under "<path><the entry's id>". Until then the panel is empty. Where the hall knows
    // nothing of it any more, the contact list hears so.
    void load(const std::string& path, const qel::QELDirector::Params& values,
              std::function<void(const rapidjson::Document& reply)> show);

    // The contact list that the panel stands on, or null.
    SocialFriendListController* list() const;
    // It shows an entry that is none any more.
    void onGone() const;
    // The button opens the chat with the entry, in the place of the contact list.
    void offerChat(const char* button, const char* type);
    // The button keeps the messages of that chat away, or lets them in again.
    void offerBlock(const char* button);

    static void call(const char* name, const std::string& argument) {
        fn::FunctionFactory::getInstance()->invoke(name, argument);
    }

    std::shared_ptr<FriendSession> entry; // null when there is none to show

private:
    void showBlock(); // on the button, as the entry has it now

    engine::Weak<engine::Button> blockButton_;
};
