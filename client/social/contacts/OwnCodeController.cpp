#include "social/contacts/OwnCodeController.h"

#include "session/UserManager.h"

void OwnCodeController::onEnter() {
    QELController::onEnter();
    const auto config = [](const char* key) {
        return fn::FunctionFactory::getInstance()->invoke("config", std::string("get ") + key);
    };
    const std::string pages = config("HOST_DL");
    const std::string id = std::to_string(UserManager::getInstance()->getUser()->id);
    owner()->setUserData((pages.empty() ? config("HOST") : pages) + "/mobile/userinfo.jsp?userid=" + id);
}
