// The login screen: one button for each way of signing in that the server has switched on.
//
// Guests and outside accounts sign in from here, everybody else through a form over this screen. An outside account is
// a module of the Java side: it is asked to sign its user in, and answers whenever it is done. While a request is under
// way, the layout's "waiting" node is shown and the buttons do nothing.
//
// The screen may stand for hours, and what moves on it is slow: without a graphics chip it is drawn half as often.
#pragma once

#include "framework/QELController.h"
#include "lobby/login/LoginRequest.h"

#include <string>
#include <vector>

class LoginController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;

    // A button for each way of signing in that the server offers now.
    void onInitBtns();
    // Starts signing in by that type, as its button does.
    void clickLogin(const std::string& type);

    QEL_COMPONENT(LoginController)

private:
    void addButton(const std::string& type, int index, int count);
    void showHint(const std::vector<std::string>& types);

    void loginGuest();
    // The module of an outside account has signed its user in and tells of him by two values.
    void onModuleAnswer(const std::string& answer);
    void loginThird(const std::string& first, const std::string& second);
    void finish(login::Outcome outcome);

    bool isWaiting() const;
    void setWaiting(bool isWaiting);

    float intervalBefore_ = 0; // of the frames
};
