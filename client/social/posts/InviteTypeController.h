// The ways by which an invitation or a picture leaves the game: a row of those that this phone and this hall offer.
//
// The popup's user data says what is shared, in words:
//   room <id> 0 0                      come and play in this friend room
//   friend <id> 0 0                    become a friend of this user
//   game <caption> <site> <picture>    a picture of a result
//   earn <caption> <link> <picture>    the link of the programme that rewards invitations
//   new <word> <link>                  a link from outside
#pragma once

#include "social/SocialBaseController.h"

#include <string>
#include <vector>

class InviteTypeController : public SocialBaseController {
public:
    // Whether there is any way at all for what is shared: "room", "game", ...
    static bool isOffered(const std::string& kind) { return !channels(kind).empty(); }

    void onEnter() override;
    // Shares by that way, and closes the popup.
    void inviteFriend(const std::string& channel);

    QEL_COMPONENT(InviteTypeController)

private:
    static std::vector<std::string> channels(const std::string& kind);
    void showChannels(const std::vector<std::string>& offered);
    std::string wechatOrder(const std::string& app, const std::string& site) const;
    std::string timelineOrder(const std::string& app) const;
    std::string smsOrder(const std::string& app, const std::string& site) const;
    std::string link(const std::string& site) const;

    std::string argument_;
    std::string kind_;
    std::string id_;
    std::string text_;
    std::string extra_;
    std::string action_; // what the link makes the invited one's game do: "joinRoom" or "requestFriend"
};
