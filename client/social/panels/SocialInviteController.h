// Invites whoever hears the chat into a friend room of the player. He can open a new one for it, or go to another's.
#pragma once

#include "social/panels/ChatPanel.h"

class SocialInviteController : public ChatPanel {
public:
    void onEnter() override;
    void refreshListView() override;
    void onInviteClicked(int roomId);

    QEL_COMPONENT(SocialInviteController)

private:
    engine::Node* createRoom(int id, int gameType);
    engine::Node* createNew();
};
