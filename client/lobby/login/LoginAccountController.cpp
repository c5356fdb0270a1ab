#include "lobby/login/LoginAccountController.h"

#include "engine/ui/TextInput.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/FieldOrder.h"
#include "ui/MessageController.h"

#include <utility>

namespace {

constexpr char LoginForm[] = "layout/login_account.qel";
constexpr char RegistrationForm[] = "layout/login_register.qel";

constexpr char StoredName[] = "login_account_username";

} // namespace

void LoginAccountController::onEnter() {
    QELController::onEnter();
    linkFields();
    if (reader->find("login")) fillIn();

    constexpr int SecondsBetweenPresses = login::FormRequest::SecondsBetweenPresses;
    reader->addClickDelayEventListener("login", SecondsBetweenPresses, [this] { loginAccount(); });
    reader->addClickDelayEventListener("register", SecondsBetweenPresses, [this] { replaceBy(RegistrationForm); });
    reader->addClickDelayEventListener("registerBegin", SecondsBetweenPresses, [this] { RegisterAccount(); });
}

void LoginAccountController::linkFields() {
    for (const char* name : {"passwordTF", "passwordTF1"})
        if (auto* field = reader->find<engine::TextInputWidget>(name)) field->setPassword(true, "●");
    ui::linkFields(reader.get(), {"usernameTF", "passwordTF", "passwordTF1"},
                   reader->find<engine::Widget>(reader->find("login") ? "login" : "registerBegin"));
}

void LoginAccountController::fillIn() {
    auto* name = reader->find<engine::TextInputWidget>("usernameTF");
    auto* password = reader->find<engine::TextInputWidget>("passwordTF");
    if (!name || !password || !name->text().empty()) return;
    const UserManager* session = UserManager::getInstance();
    name->setText(session->getStringForKey(StoredName));
    password->setText(session->getSecretForKey(UserManager::AccountPassword));
}

// The name under the user, and under nobody: that is who is signed in when the form is filled in. The password stands
// there alone, where the next sign-out finds it.
void LoginAccountController::remember(const Credentials& credentials) {
    UserManager* session = UserManager::getInstance();
    session->setStringForKey(StoredName, credentials.name);
    const int user = std::exchange(session->user.id, 0);
    session->setStringForKey(StoredName, credentials.name);
    session->setSecretForKey(UserManager::AccountPassword, credentials.password);
    session->user.id = user;
}

void LoginAccountController::loginAccount() {
    if (!check()) return;
    const Credentials credentials{textOf("usernameTF"), textOf("passwordTF")};
    request_.signIn("login/name", {{user2::LoginName, credentials.name}, {user2::Password, credentials.password}},
                    user2::DetailsWithoutLocation, [credentials] { remember(credentials); });
}

void LoginAccountController::RegisterAccount() {
    if (!check()) return;
    const Credentials credentials{textOf("usernameTF"), textOf("passwordTF")};
    request_.send(
        "user",
        {{user2::LoginName, credentials.name}, {user2::Password, qel::StringUtil::base64(credentials.password)}},
        user2::AllDetails, [this, credentials](int status, const rapidjson::Document& reply) {
            onRegistration(status, reply, credentials);
        });
}

void LoginAccountController::onRegistration(int status, const rapidjson::Document& reply,
                                            const Credentials& credentials) {
    const login::Outcome outcome = login::readReply(status, reply);
    if (outcome == login::Outcome::Failed) login::tip(owner(), status == user2::NameTaken ? "msg54" : "msg52");
    if (outcome != login::Outcome::SignedIn) return;
    remember(credentials);
    // The hall has let him in already. He comes in by the login form, and nobody is in until then.
    UserManager::getInstance()->emptyUser();
    engine::http().clearCookies();
    replaceBy(LoginForm);
    MessageController::tipRes("main", "register_ok"); // over the new form
}

bool LoginAccountController::check() {
    const bool isRegistration = reader->find("passwordTF1");
    const char* complaint = nullptr;
    if (textOf("usernameTF").empty())
        complaint = "msg12";
    else if (textOf("passwordTF").empty() || (isRegistration && textOf("passwordTF1").empty()))
        complaint = "msg13";
    else if (isRegistration && textOf("passwordTF") != textOf("passwordTF1"))
        complaint = "msg53";
    if (complaint) login::tip(owner(), complaint);
    return !complaint;
}

std::string LoginAccountController::textOf(const char* field) const {
    const auto* input = reader->find<engine::TextInputWidget>(field);
    return input ? input->text() : "";
}

void LoginAccountController::replaceBy(const char* layout) {
    engine::Node* form = owner();
    qel::QELDirector::getInstance()->addNode(form->parent(), layout);
    form->removeFromParent();
}
