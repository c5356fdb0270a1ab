#include "ui/MessageController.h"

#include "engine/scene/Action.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "ui/PopupText.h"

namespace {

engine::Node* open(engine::Node* parent, const char* layout, const std::string& text,
                   MessageController::Closed onClosed) {
    engine::Node* popup = qel::QELDirector::getInstance()->addNode(parent, layout, text);
    if (popup && onClosed) popup->setOnExitCallback([popup, onClosed = std::move(onClosed)] { onClosed(popup); });
    return popup;
}

// What moves of a tip; null for any other popup.
engine::Node* tipOf(const engine::Node* popup) {
    return qel::findController<MessageController>(popup) ? popup->childByName("tip") : nullptr;
}

// Tips that are still there rise above the new one.
void raiseEarlierTips(const engine::Node* popup) {
    constexpr float gap = 8;
    const engine::Node* newest = tipOf(popup);
    const engine::Node* panel = newest ? newest->childByName("panel") : nullptr;
    if (!panel || !popup->parent()) return;
    for (const engine::Ref<engine::Node>& other : popup->parent()->children())
        if (engine::Node* tip = tipOf(other); tip && tip != newest)
            tip->runAction(engine::moveBy(0.2f, {0, panel->contentSize().height + gap}));
}

std::string resourceText(const std::string& resource, const std::string& key) {
    return qel::QELDirector::getInstance()->getResource(resource, key);
}

} // namespace

void MessageController::tip(engine::Node* parent, const std::string& text, Closed onClosed) {
    if (const engine::Node* popup = open(parent, "layout/tip.qel", text, std::move(onClosed))) raiseEarlierTips(popup);
}

void MessageController::tipRes(const std::string& resource, const std::string& key, Closed onClosed) {
    tip(nullptr, resourceText(resource, key), std::move(onClosed));
}

void MessageController::show(engine::Node* parent, const std::string& text, Closed onClosed) {
    open(parent, "layout/message.qel", text, std::move(onClosed));
}

void MessageController::showRes(const std::string& resource, const std::string& key, Closed onClosed) {
    show(nullptr, resourceText(resource, key), std::move(onClosed));
}

void MessageController::detail(engine::Node* parent, const std::string& text, Closed onClosed) {
    open(parent, "layout/detail.qel", text, std::move(onClosed));
}

void MessageController::onEnter() {
    QELController::onEnter();
    if (const std::string* text = owner()->userData<std::string>()) ui::setPopupText(reader.get(), *text);
}
