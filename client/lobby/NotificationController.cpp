#include "lobby/NotificationController.h"

#include "engine/scene/Notifications.h"
#include "engine/scene/Scene.h"
#include "ui/FrontNode.h"
#include "ui/ShortText.h"

namespace {

constexpr const char* ChatSpeaks = "chatSpeaks";       // again
constexpr const char* MessageCovers = "messageCovers"; // those before it

// It comes down in the middle, or left of a dialog's title that stands there.
void leaveTitleFree(engine::Node* message) {
    const engine::Node* plate = ui::findFront(message->scene(), "titlePlate");
    if (!plate) return;
    const engine::Rect title = plate->nodeToWorld().apply(engine::Rect({}, plate->contentSize()));
    const engine::Size window = message->parent()->contentSize(), size = message->contentSize();
    const engine::Rect place((window.width - size.width) / 2, window.height - size.height, size.width, size.height);
    if (!title.intersects(place)) return;
    constexpr float gap = 1;
    message->setAnchorPoint({1 + (window.width / 2 - title.x + gap) / size.width, message->anchorPoint().y});
}

} // namespace

void NotificationController::onEnter() {
    QELController::onEnter();
    ui::setShortText(reader->find<engine::Label>("detail"), owner()->userText());
    leaveTitleFree(owner());
    // A dialog may have opened or closed since the earlier ones came: they lie where this one does.
    engine::notifications().post(MessageCovers, owner()->anchorPoint());
    engine::notifications().observe(
        MessageCovers, [this](const std::any& anchor) { owner()->setAnchorPoint(std::any_cast<engine::Vec2>(anchor)); },
        this);
    for (const char* button : {"visit", "words"}) // whoever reads "tap here" may tap the words
        reader->addClickEventListener(button, [this] {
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
