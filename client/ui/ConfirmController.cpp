/*
 * Opens question popups from their layouts and leaves the callbacks in the controller that sits on
 * the popup. The text travels as the root's user data and is shown when the popup enters. Both
 * buttons and the "cancel" command end in close().
 */
#include "ui/ConfirmController.h"

#include "engine/store/Files.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "ui/PopupText.h"
#include "ui/Texts.h"

namespace {

std::string layoutOf(const std::string& kind) { return "layout/confirm_" + kind + ".qel"; }

} // namespace

engine::Node* ConfirmController::confirm(engine::Node* parent, const std::string& text, Pressed onOk,
                                         Pressed onCancel) {
    engine::Node* popup = qel::QELDirector::getInstance()->openWindow(parent, "layout/confirm.qel", text);
    // The click handlers read these members only when a button is pressed, so it does no harm to
    // fill them after the window was opened.
    if (auto* controller = qel::findController<ConfirmController>(popup)) {
        controller->confirmCallback = std::move(onOk);
        controller->cancelCallback = std::move(onCancel);
    }
    return popup;
}

void ConfirmController::confirmRes(const std::string& resource, const std::string& key, Pressed onOk) {
    confirm(nullptr, ui::text(resource, key), std::move(onOk));
}

engine::Node* ConfirmController::special(engine::Node* parent, const std::string& kind, const std::string& text,
                                         Pressed onOk) {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    engine::Node* popup = director->openWindow(parent, layoutOf(kind), text);
    if (!popup) return nullptr;
    if (auto* controller = qel::findController<ConfirmController>(popup)) controller->confirmCallback = std::move(onOk);
    // The box is in the popup's coordinates, as "bg" is its direct child. A layout without "bg"
    // hands over an empty rectangle.
    const engine::Node* background = popup->childByName("bg");
    director->enableDialogMode(popup, background ? background->boundingBox() : engine::Rect(), true);
    return popup;
}

engine::Node* ConfirmController::ask(const std::string& kind, const std::string& text, Pressed onOk) {
    // The file decides, not a list of kinds: "room" gets its own look as soon as
    // layout/confirm_room.qel exists.
    const bool hasPopup = engine::files().exists(layoutOf(kind));
    return hasPopup ? special(nullptr, kind, text, std::move(onOk)) : confirm(nullptr, text, std::move(onOk));
}

void ConfirmController::onEnter() {
    QELController::onEnter();
    // Without user data the layout keeps the text it came with.
    if (const std::string* text = owner()->userData<std::string>()) ui::setPopupText(reader.get(), *text);
    if (auto* ok = reader->find<engine::Widget>("ok"))
        ok->setOnClick([this](engine::Widget* button) { close(button, confirmCallback); });
    if (auto* cancel = reader->find<engine::Widget>("cancel"))
        cancel->setOnClick([this](engine::Widget* button) { close(button, cancelCallback); });
}

void ConfirmController::onCommand(const std::string& command) {
    // A layout may have no "cancel" button; the callback then gets null and must be ready for it.
    if (command == "cancel") close(reader->find<engine::Widget>("cancel"), cancelCallback);
}

// The callback is taken by value on purpose: removing the popup may destroy this controller and
// its members, and the copy must outlive them.
void ConfirmController::close(engine::Widget* button, Pressed callback) {
    owner()->removeFromParent();
    if (callback) callback(button);
}
