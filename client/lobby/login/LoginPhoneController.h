// The form for a phone number: the user asks for a code, which comes by text message, and enters it.
//
// It signs in with the number, or, opened with the user data "BIND", binds the number to the account of the user who is
// signed in. A code can be asked for once a minute. The fields are labels that the keypad at the lower edge types into;
// a real keyboard does as well.
#pragma once

#include "engine/scene/Input.h"
#include "framework/QELController.h"
#include "lobby/login/LoginRequest.h"

#include <string>
#include <string_view>

class LoginPhoneController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

    QEL_COMPONENT(LoginPhoneController)

private:
    // Puts the keypad on a field, and marks the field.
    void focus(std::string_view field);
    void openKeypad(std::string_view name);
    void pressKey(engine::KeyEvent& event);
    // Whether the fields can be sent; if not, a tip says what is wrong with them.
    bool check(bool withCode);

    void sendCode();
    void sendCodeClock();
    void showCountdown();
    void loginAccount();
    void bindPhoneAccount();
    void onBound();

    std::string textOf(std::string_view field) const;

    login::FormRequest request_{this};
    bool bindMode_ = false;
    std::string remembered_; // the number of the last time
    double nextCodeAt_ = 0;  // by the director's clock: until then none can be asked for
    std::string_view focused_;
    engine::Input::Handle keys_ = 0;
};
