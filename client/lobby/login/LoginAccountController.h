// Signs in by user name and password, and makes new accounts.
//
// Each of the two has a form of its own, a layout that names this controller; one takes the other's place. A new
// account is not signed in at once: the login form follows. What the user signed in with last stands in that form the
// next time, the password from the store for secrets.
#pragma once

#include "framework/QELController.h"
#include "lobby/login/LoginRequest.h"

#include <string>

class LoginAccountController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(LoginAccountController)

private:
    struct Credentials {
        std::string name;
        std::string password;
    };
    void linkFields();
    void fillIn();
    static void remember(const Credentials& credentials);

    void loginAccount();
    void RegisterAccount();
    void onRegistration(int status, const rapidjson::Document& reply, const Credentials& credentials);

    // Whether the fields can be sent; if not, a tip says what is wrong with them.
    bool check();
    std::string textOf(const char* field) const;
    void replaceBy(const char* layout);

    login::FormRequest request_{this};
};
