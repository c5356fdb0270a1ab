#include "social/contacts/SocialUserInfoController.h"

void SocialUserInfoController::showSocialInfo(engine::Node* parent, std::shared_ptr<ChatSession> session,
                                              Changed onChanged) {
    const char* layout = session->type == "u" ? "layout/socialuserinfo.qel" : "layout/socialgroupinfo.qel";
    engine::Node* card = qel::QELDirector::getInstance()->addNode(parent, layout, std::move(session));
    if (auto* controller = qel::findController<SocialUserInfoController>(card))
        controller->onChanged = std::move(onChanged);
}
