#include "lobby/login/LoadingController.h"

#include "engine/scene/Action.h"
#include "engine/scene/Director.h"
#include "framework/JsonUtil.h"
#include "lobby/login/Entrance.h"
#include "lobby/login/LoginRequest.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"

namespace {

constexpr float LongestLoading = 30;
constexpr float WaitWhenOff = 3;
constexpr float WaitAfterRefusal = 5;
constexpr float WaitAfterExpiry = 3;
constexpr double HttpTimeout = 20;

void showLogin() { qel::QELDirector::getInstance()->replaceScene("layout/login.qel", "", 0.5f); }

void setServers() {
    auto* director = qel::QELDirector::getInstance();
    if (const std::string host = login::config("HOST"); !host.empty()) director->httpBaseUrl = host;
    director->downloadBaseUrl = login::config("HOST_DL");
}

// Several requests of a screen may find the session expired; the user hears of it once. Who has signed in again by then
// stays where he is.
void announceExpiry() {
    static std::weak_ptr<int> announcement;
    if (!announcement.expired()) return;
    const auto current = std::make_shared<int>();
    announcement = current;

    const auto isSignedInAgain = [expired = UserManager::getInstance()->user.sessionId] {
        const std::string& session = UserManager::getInstance()->user.sessionId;
        return !session.empty() && session != expired;
    };
    const auto close = [current, isSignedInAgain](engine::Node*) {
        if (isSignedInAgain()) return;
        UserManager::getInstance()->emptyUser();
        showLogin();
    };
    const auto tell = [close, isSignedInAgain](float) {
        if (!isSignedInAgain()) MessageController::tipRes("main", "msg55", close);
    };
    qel::QELDirector::getInstance()->schedule(tell, 0, 0, WaitAfterExpiry, {}, "session expired");
}

} // namespace

void LoadingController::onEnter() {
    QELController::onEnter();
    if (login::config("HOST").empty()) engine::director().end();
    setServers();
    engine::http().setConnectTimeout(HttpTimeout);
    engine::http().setReadTimeout(HttpTimeout);

    startLoading();
    login::showHall(reader.get());
    owner()->scheduleOnce(
        "loading_timeout",
        [](float) {
            setTimeout();
            showLogin();
        },
        LongestLoading);
}

void LoadingController::setTimeout() {
    qel::QELDirector::getInstance()->httpStatusHandlers[403] = [](int) { announceExpiry(); };
}

void LoadingController::startLoading() {
    if (login::config("LOGIN_AUTO") == "false") {
        showLoginAfter(WaitWhenOff);
        setTimeout();
        return;
    }
    login::post(
        "login/auto", {}, login::Details::Few,
        [this](int, const rapidjson::Document& reply) {
            readReply(reply);
            setTimeout();
        },
        this);
}

void LoadingController::readReply(const rapidjson::Document& reply) {
    UserManager* session = UserManager::getInstance();
    session->readConfig(reply);
    setServers();
    if (!JsonUtil::getBool(reply, "E") || !login::readUser(reply)) return showLoginAfter(WaitAfterRefusal);

    if (const std::string module = session->getStringForKey("thirdlogin_type"); !module.empty())
        fn::FunctionFactory::getInstance()->invoke(module, "logined");
    login::enterHall();
}

void LoadingController::showLoginAfter(float seconds) {
    owner()->runAction(engine::sequence({engine::wait(seconds), engine::call(showLogin)}));
}
