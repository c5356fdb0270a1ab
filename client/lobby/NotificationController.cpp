#include "lobby/NotificationController.h"

#include "engine/scene/Notifications.h"
#include "ui/ShortText.h"

namespace {

constexpr const char* ChatSpeaks = "chatSpeaks"; // again

} // namespace

void NotificationController::onEnter() {
    QELController::onEnter();
    ui::setShortText(reader->find<engine::Label>("detail"), owner()->userText());
    reader->addClickEventListener("visit", [this] {
        const engine::Ref<engine::Node> popup = owner();
        fn::FunctionFactory::getInstance()->invoke("show", chat_.empty() ? "social" : "social " + chat_);
        popup->removeFromParent();
    });
    reader->addClickEventListener("delete", [this] { owner()->removeFromParent(); });
    engine::notifications().observe(
        "chatOpens", [this](const std::any&) { owner()->removeFromParent(); }, this);
    qel::QELDirector::getInstance()->playEffect("sound/new_msg.mp3");
}

void NotificationController::onExit() {
    engine::notifications().removeAll(this);
    QELController::onExit();
}

void NotificationController::setChat(const std::string& key) {
    chat_ = key;
    engine::notifications().post(ChatSpeaks, key);
    const auto giveWay = [this](const std::any& speaking) {
        if (std::any_cast<std::string>(speaking) == chat_) owner()->removeFromParent();
    };
    for (const char* reason : {ChatSpeaks, "chatIsSeen"})
        engine::notifications().observe(reason, giveWay, this);
}
