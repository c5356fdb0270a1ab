// The rooms that the player is in: his own, and those that friends have opened. He goes back to their tables, invites
// others, and ends or leaves them. Opened from a zone it shows the rooms of that zone alone.
#pragma once

#include "framework/QELController.h"
#include "session/GameData.h"
#include "ui/RowList.h"

class ZoneFriendController : public qel::QELController {
public:
    struct FriendRoom {
        int id = 0; // its number
        int ownerId = 0;
        int gameType = 0;
        int played = 0;
        int rounds = 0; // 0: as many as they like
    };

    // Lets the player choose how to invite others to a room.
    static void onInviteClicked(int roomId, engine::Node* parent);

    void onEnter() override;
    void loadZoneFriend();
    void loadZoneFriendResult(const rapidjson::Document& reply);
    // Ends the player's own room, when he is sure; leaves that of another, who lets him in again.
    void onRemoveClicked(const FriendRoom& room);

    QEL_COMPONENT(ZoneFriendController)

private:
    void removeRoom(const FriendRoom& room);
    void fillRow(qel::QELReader* row, const rapidjson::Value& record);

    Zone* zone = nullptr;
    ui::RowList rooms_;
};
