/*
 * Puts the address with the player's id into the node's user data, on HOST when HOST_DL is empty;
 * playerOf in AddMenu.cpp reads such an address back.
 */
#include "social/contacts/OwnCodeController.h"

#include "framework/ConfigFunction.h"
#include "session/UserManager.h"

void OwnCodeController::onEnter() {
    QELController::onEnter();
    const std::string pages = fn::config("HOST_DL");
    const std::string id = std::to_string(UserManager::getInstance()->getUser()->id);
    owner()->setUserData((pages.empty() ? fn::config("HOST") : pages) + "/mobile/userinfo.jsp?userid=" + id);
}
