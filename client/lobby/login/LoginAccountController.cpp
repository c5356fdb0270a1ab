#include "lobby/login/LoginAccountController.h"

#include "engine/ui/TextInput.h"
#include "framework/StringUtil.h"
#include "lobby/login/LoginRequest.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"
#include "ui/WaitingController.h"

namespace {

constexpr char LoginForm[] = "layout/login_account.qel";
constexpr char RegistrationForm[] = "layout/login_register.qel";

constexpr char StoredName[] = "login_account_username";

constexpr int SecondsBetweenPresses = 2;

} // namespace

void LoginAccountController::onEnter() {
    QELController::onEnter();
    linkFields();
    if (reader->find("login")) fillIn();

    reader->addClickDelayEventListener("login", SecondsBetweenPresses, [this] { loginAccount(); });
    reader->addClickDelayEventListener("register", SecondsBetweenPresses, [this] { replaceBy(RegistrationForm); });
    reader->addClickDelayEventListener("registerBegin", SecondsBetweenPresses, [this] { registerAccount(); });
}

// The return key leads from one field to the next, and from the last one to the button.
void LoginAccountController::linkFields() {
    auto* next = reader->find<engine::Widget>(reader->find("login") ? "login" : "registerBegin");
    for (const char* name : {"passwordTF1", "passwordTF", "usernameTF"}) {
        auto* field = reader->find<engine::TextInputWidget>(name);
        if (!field) continue;
        field->setPassword(std::string_view(name) != "usernameTF", "●");
        field->setOnEvent([next](engine::TextInputWidget* sender, engine::TextInputWidget::Event event) {
            if (event != engine::TextInputWidget::Event::Returned) return;
            sender->endEditing();
            if (auto* input = engine::as<engine::TextInputWidget>(next))
                input->beginEditing();
            else if (next)
                next->click();
        });
        next = field;
    }
}

void LoginAccountController::fillIn() {
    auto* name = reader->find<engine::TextInputWidget>("usernameTF");
    auto* password = reader->find<engine::TextInputWidget>("passwordTF");
    if (!name || !password || !name->text().empty()) return;
    const UserManager* session = UserManager::getInstance();
    name->setText(session->getStringForKey(StoredName));
    password->setText(session->getSecretForKey(UserManager::AccountPassword));
}

// Under the user, and under nobody: that is who is signed in when the form is filled in.
void LoginAccountController::remember(const Credentials& credentials) {
    UserManager* session = UserManager::getInstance();
    const int user = session->user.id;
    for (const int id : {0, user}) {
        session->user.id = id;
        session->setStringForKey(StoredName, credentials.name);
        session->setSecretForKey(UserManager::AccountPassword, credentials.password);
    }
}

void LoginAccountController::loginAccount() {
    if (!check()) return;
    const Credentials credentials{textOf("usernameTF"), textOf("passwordTF")};
    WaitingController::showDataWaiting(owner());
    login::post(
        "login/name", {{"f", credentials.name}, {"g", credentials.password}}, login::Details::WithoutLocation,
        [this, credentials](int status, const rapidjson::Document& reply) { onLogin(status, reply, credentials); },
        this);
}

void LoginAccountController::onLogin(int status, const rapidjson::Document& reply, const Credentials& credentials) {
    switch (login::readReply(status, reply)) {
    case login::Outcome::SignedIn:
        remember(credentials);
        return login::enterHall();
    case login::Outcome::Refused: // the server's message stands there, and the waiting ends by itself
        return;
    case login::Outcome::Failed:
        WaitingController::hideDataWaiting(owner());
        return tip(login::failureKey(status));
    }
}

void LoginAccountController::registerAccount() {
    if (!check()) return;
    const Credentials credentials{textOf("usernameTF"), textOf("passwordTF")};
    WaitingController::showDataWaiting(owner());
    login::post(
        "user", {{"f", credentials.name}, {"g", qel::StringUtil::base64(credentials.password)}}, login::Details::All,
        [this, credentials](int status, const rapidjson::Document& reply) {
            onRegistration(status, reply, credentials);
        },
        this);
}

void LoginAccountController::onRegistration(int status, const rapidjson::Document& reply,
                                            const Credentials& credentials) {
    WaitingController::hideDataWaiting(owner());
    const login::Outcome outcome = login::readReply(status, reply);
    if (outcome == login::Outcome::Failed) tip(status == 409 ? "msg54" : "msg52");
    if (outcome != login::Outcome::SignedIn) return;
    remember(credentials);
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
    if (complaint) tip(complaint);
    // One request at a time.
    return !complaint && !qel::QELDirector::getInstance()->isValidTarget(this);
}

std::string LoginAccountController::textOf(const char* field) const {
    const auto* input = reader->find<engine::TextInputWidget>(field);
    return input ? input->text() : "";
}

void LoginAccountController::tip(const char* key) {
    MessageController::tip(owner(), qel::QELDirector::getInstance()->getResource("main", key));
}

void LoginAccountController::replaceBy(const char* layout) {
    engine::Node* form = owner();
    qel::QELDirector::getInstance()->addNode(form->parent(), layout);
    form->removeFromParent();
}
