#include "ui/MessageController.h"

#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "ui/PopupText.h"

namespace {

void open(engine::Node* parent, const char* layout, const std::string& text, MessageController::Closed onClosed) {
    engine::Node* popup = qel::QELDirector::getInstance()->addNode(parent, layout, text);
    if (popup && onClosed) popup->setOnExitCallback([popup, onClosed = std::move(onClosed)] { onClosed(popup); });
}

std::string resourceText(const std::string& resource, const std::string& key) {
    return qel::QELDirector::getInstance()->getResource(resource, key);
}

} // namespace

void MessageController::tip(engine::Node* parent, const std::string& text, Closed onClosed) {
    open(parent, "layout/tip.qel", text, std::move(onClosed));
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
