// Asks into which chat an invitation or a picture goes. Its user data are the words of the invitation, as
// InviteTypeController describes them; it serves those of the kinds "room" and "game".
#pragma once

#include "social/SocialBaseController.h"
#include "ui/RowList.h"

#include <string>

class InviteFriendController : public SocialBaseController {
public:
    void onEnter() override;
    void loadSessionList();
    void uploadImage(const std::string& path);
    void postInviteMsg(const std::string& sessionId, const std::string& sessionType);

    QEL_COMPONENT(InviteFriendController)

private:
    bool canBeInvited(const rapidjson::Value& session) const;
    void fillRow(qel::QELReader* row, const rapidjson::Value& session);
    void send(const std::string& toId, const std::string& toType);
    qel::QELDirector::Params messageTo(const std::string& toId, const std::string& toType) const;
    // `panel` closes when the message has arrived, if it is still there.
    static void deliver(engine::Weak<InviteFriendController> panel, const qel::QELDirector::Params& message,
                        const char* thanks);

    ui::RowList sessions_;
    std::string kind;
    std::string id;        // the room, or what the picture is called
    std::string extra;     // the picture
    std::string sessionId; // to whom it goes
    std::string sessionType;
    bool isSending_ = false;
};
