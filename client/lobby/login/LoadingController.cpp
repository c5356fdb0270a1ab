#include "lobby/login/LoadingController.h"

#include "engine/scene/Action.h"
#include "engine/scene/Director.h"
#include "engine/scene/Notifications.h"
#include "framework/ConfigFunction.h"
#include "framework/JsonUtil.h"
#include "lobby/login/Entrance.h"
#include "lobby/login/LoginRequest.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "ui/BrowserController.h"

namespace {

constexpr const char* Timeout = "loading_timeout";
constexpr float LongestLoading = 30;
constexpr float WaitWhenOff = 3;
constexpr float WaitAfterRefusal = 5;
constexpr double HttpTimeout = 20;

void showLogin() { qel::QELDirector::getInstance()->replaceScene("layout/login.qel", "", 0.5f); }

void setServers() {
    auto* director = qel::QELDirector::getInstance();
    if (const std::string host = fn::config("HOST"); !host.empty()) director->httpBaseUrl = host;
    director->downloadBaseUrl = fn::config("HOST_DL");
    BrowserController::trustServers();
}

} // namespace

void LoadingController::onEnter() {
    QELController::onEnter();
    if (fn::config("HOST").empty()) engine::director().end();
    setServers();
    engine::http().setConnectTimeout(HttpTimeout);
    engine::http().setReadTimeout(HttpTimeout);

    startLoading();
    login::showHall(reader.get());
    // This screen leads to the login or the lobby.
    qel::QELDirector::getInstance()->prepare("layout/login.qel");
    login::prepareLobby();
    owner()->scheduleOnce(
        Timeout,
        [](float) {
            setTimeout();
            showLogin();
        },
        LongestLoading);
    const auto offerAnotherTry = [this](const std::any&) {
        reader->setNodeVisiable("busy", false);
        reader->setNodeVisiable("offline", true);
    };
    engine::notifications().observe(GameServices::HallNotLoaded, offerAnotherTry, this);
}

void LoadingController::onExit() {
    QELController::onExit();
    engine::notifications().removeAll(this);
}

void LoadingController::setTimeout() {
    qel::QELDirector::getInstance()->httpStatusHandlers[403] = [](int) {
        fn::FunctionFactory::getInstance()->invoke("user", "expired");
    };
}

void LoadingController::startLoading() {
    if (fn::config("LOGIN_AUTO") == "false") {
        showLoginAfter(WaitWhenOff);
        setTimeout();
        return;
    }
    login::post(
        "login/auto", {}, user2::FewDetails,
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
    if (!JsonUtil::getBool(reply, user2::SignedIn) || !login::readUser(reply)) return showLoginAfter(WaitAfterRefusal);
    owner()->unschedule(Timeout); // he is in: nobody else may sign in here while the hall is loaded

    if (const std::string module = session->getStringForKey("thirdlogin_type"); !module.empty())
        fn::FunctionFactory::getInstance()->invoke(module, "logined");
    login::enterHall();
}

void LoadingController::showLoginAfter(float seconds) {
    owner()->runAction(engine::sequence({engine::wait(seconds), engine::call(showLogin)}));
}
