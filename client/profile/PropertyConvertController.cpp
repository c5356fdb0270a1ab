/*
 * Asks for the phone number to which an item is exchanged. The form starts with a remembered
 * number and opens the keyboard at once. Button and Enter key both lead to confirm, which checks
 * the length, remembers the number and passes the exchange to the bus as a command for "property".
 */
#include "profile/PropertyConvertController.h"

#include "engine/scene/Input.h"
#include "engine/ui/Widget.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"
#include "ui/NumInputBottomController.h"
#include "ui/Texts.h"

namespace {

constexpr int TapPause = 2; // seconds
constexpr std::size_t NumberLength = 11;
constexpr char LastNumber[] = "convert_phone_username";
constexpr char LoginNumber[] = "login_phone_username"; // of the last sign-in by phone

} // namespace

void PropertyConvertController::onEnter() {
    QELController::onEnter();
    // The creator of the form must have put the item's type into the node's text; it becomes part
    // of the command.
    propertyType_ = owner()->userText();
    const UserManager* session = UserManager::getInstance();
    const std::string last = session->getStringForKey(LastNumber);
    // The number of the last exchange comes before that of the sign-in.
    const std::string number = last.empty() ? session->getStringForKey(LoginNumber) : last;
    reader->setLabelString("mobileLabel", number);
    const auto type = [this, number] {
        NumInputBottomController::showKeyBoard(owner(), reader->find<engine::Label>("mobileLabel"), number);
    };
    reader->addClickEventListener("mobileBtn", type);
    reader->addClickDelayEventListener("okBtn", TapPause, [this] { confirm(); });
    const auto pressKey = [this](engine::KeyEvent& event) {
        if (event.key != engine::KeyCode::Enter && event.key != engine::KeyCode::KeypadEnter) return;
        // Clicks the button instead of calling confirm, so the key takes the same way as a tap.
        if (auto* button = reader->find<engine::Widget>("okBtn")) button->click();
        event.stop();
    };
    engine::input().addListener(owner(), engine::KeyListener{.onPressed = pressKey});
    type();
}

void PropertyConvertController::confirm() {
    const auto* label = reader->find<engine::Label>("mobileLabel");
    const std::string number = label ? label->text() : "";
    if (number.size() != NumberLength) {
        const char* complaint = number.empty() ? "msg18" : "phone_wrong";
        return MessageController::tip(owner(), ui::text(complaint));
    }
    // Stored before the exchange is asked for, so it is offered next time even if the hall
    // refuses.
    UserManager::getInstance()->setStringForKey(LastNumber, number);
    // The list of items closes this form when the hall agrees.
    fn::FunctionFactory::getInstance()->invoke("property", "exchange " + propertyType_ + " mobileNum=" + number);
}
