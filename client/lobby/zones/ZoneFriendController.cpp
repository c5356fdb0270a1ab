/*
 * Opens the window for inviting others, with the room's number in its argument: room 7 gives "room
 * 7 0 0".
 */
#include "lobby/zones/ZoneFriendController.h"

#include "framework/StringUtil.h"

void ZoneFriendController::onInviteClicked(int roomId, engine::Node* parent) {
    qel::QELDirector::getInstance()->addNode(parent, "layout/invitetype.qel",
                                             qel::StringUtil::fill("room %d 0 0", roomId));
}
