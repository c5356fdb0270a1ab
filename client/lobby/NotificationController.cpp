#include "lobby/NotificationController.h"

#include "ui/ShortText.h"

void NotificationController::onEnter() {
    QELController::onEnter();
    ui::setShortText(reader->find<engine::Label>("detail"), owner()->userText());
    reader->addClickEventListener("visit", [this] {
        const engine::Ref<engine::Node> popup = owner();
        fn::FunctionFactory::getInstance()->invoke("show", chat.empty() ? "social" : "social " + chat);
        popup->removeFromParent();
    });
    reader->addClickEventListener("delete", [this] { owner()->removeFromParent(); });
    qel::QELDirector::getInstance()->playEffect("sound/new_msg.mp3");
}
