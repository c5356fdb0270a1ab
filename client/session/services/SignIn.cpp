// The session of a player: in, out, and the messages that reach him meanwhile.
#include "session/services/GameServices.h"

#include "engine/scene/Director.h"
#include "engine/scene/Notifications.h"
#include "engine/scene/Scheduler.h"
#include "engine/store/Secrets.h"
#include "engine/store/Settings.h"
#include "framework/JsonUtil.h"
#include "room/NetworkManager.h"
#include "session/SuppliedFunction.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/MessageController.h"
#include "ui/WaitingController.h"
#include "wire/message2.h"

#include <algorithm>

namespace {

constexpr float SecondsToLobby = 1;
constexpr float SecondsOfTransition = 0.5f;
constexpr float SecondsToExpiry = 3;
constexpr float SecondsBetweenPolls = 300;
constexpr double SecondsBetweenNews = 3; // however much others say
constexpr const char* LoginScreen = "layout/login.qel";
constexpr const char* PollTimer = "checkNewPushMsg";
constexpr const char* NewsTimer = "news";
constexpr const char* LastPushMessage = "push_msg_id";

qel::QELDirector* director() { return qel::QELDirector::getInstance(); }

// The command that shows the message takes a text without blanks; these look the same.
std::string withFixedBlanks(std::string text) {
    for (std::size_t blank = text.find(' '); blank != text.npos; blank = text.find(' ', blank))
        text.replace(blank, 1, "\u00A0");
    return text;
}

// Earlier versions kept him under other names, and among the settings.
void forgetGuest() {
    for (const char* name : {UserManager::GuestName, "login_guest_password", "username", "password"}) {
        engine::secrets().remove(name);
        engine::settings().remove(name);
    }
}

// The hall tells what is newer than the last message that was shown, so only one question may be under way.
struct NewsQuestion {
    bool isAsked = false;
    bool isOutdated = false; // there are more news since
};

void showPushMessage(const rapidjson::Document& message) {
    const int id = JsonUtil::getInt(message, message2::news::Id);
    if (id < 1) return;
    const std::string label = JsonUtil::getString(message, message2::news::Sender);
    const std::string text =
        (label.empty() ? "" : "[" + label + "]") + JsonUtil::getString(message, message2::news::Text);
    const std::string session = JsonUtil::getString(message, message2::news::Chat);
    fn::FunctionFactory::getInstance()->invoke("showNotification", withFixedBlanks(text) + " " + session);
    UserManager::getInstance()->setIntegerForKey(LastPushMessage, id);
}

} // namespace

void GameServices::onLoginSuccess() {
    SuppliedFunction::makeAll(SuppliedFunction::When::SignIn);
    isEntering_ = true;
    const auto enter = [this] {
        director()->schedule([this](float) { enterLobby(); }, 0, 0, SecondsToLobby, {}, "enter lobby");
    };
    UserManager::getInstance()->loadGameData("/rest/game2/data", {}, enter, [this] { giveUpEntering(); });
}

// The cookie stays: who tries again from the loading screen needs no password.
void GameServices::giveUpEntering() {
    forgetUser();
    MessageController::tipRes("main", "msg3");
    engine::notifications().post(HallNotLoaded);
}

void GameServices::enterLobby() {
    if (UserManager::getInstance()->user.sessionId.empty()) return; // the user has left again
    director()->replaceScene("layout/main.qel", "TransitionMoveInL", SecondsOfTransition);
    // The lobby is on screen from the next frame on.
    const auto runWaiting = [this](float) {
        isEntering_ = false;
        for (const auto& [name, task] : std::exchange(waiting_, {}))
            task();
        tellPayments();
        service::askForKept();
    };
    director()->schedule(runWaiting, 0, 0, 0, {}, "lobby entered");
}

void GameServices::whenSignedIn(const std::string& name, std::function<void()> task) {
    if (!isEntering_ && !UserManager::getInstance()->user.sessionId.empty()) return task();
    engine::log("%s waits for the player to sign in", name.c_str());
    waiting_[name] = std::move(task);
}

void GameServices::doLogout(Forget forget) {
    const auto leave = [this, forget] {
        const bool isKeptGuest =
            engine::secrets().get(UserManager::GuestName) == UserManager::getInstance()->user.account;
        // Earlier versions kept it under his own id too.
        engine::secrets().remove(UserManager::getInstance()->getNewKey(UserManager::AccountPassword));
        endSession();
        UserManager::getInstance()->setSecretForKey(UserManager::AccountPassword, "");
        if (forget == Forget::Guest && isKeptGuest) forgetGuest(); // another account leaves him his name
    };
    const auto leaveSmoothly = [leave, session = UserManager::getInstance()->user.sessionId] {
        director()->prepare(LoginScreen, [leave, session](const std::string&) {
            if (UserManager::getInstance()->user.sessionId == session) leave(); // else he has left already
        });
    };
    WaitingController::showGlobalWaitting("");
    director()->prepare(LoginScreen);
    service::ask({.path = "/rest/user2/logout",
                  .keys = service::Account,
                  .onSuccess = [leaveSmoothly](const service::Reply&) { leaveSmoothly(); },
                  .onRefused =
                      [](const service::Reply& reply) {
                          WaitingController::hideGlobalWaitting();
                          reply.runMessage();
                      },
                  .failureTip = nullptr,
                  .onFailed =
                      [leaveSmoothly] {
                          // The server still knows the session, and the cookie would bring the user back in.
                          engine::http().clearCookies();
                          leaveSmoothly();
                      }});
}

// Several requests of a screen may find the session expired; the user hears of it once.
void GameServices::expireSession() {
    if (hasExpired_ || UserManager::getInstance()->user.sessionId.empty()) return;
    hasExpired_ = true;
    director()->prepare(LoginScreen);
    const auto close = [this](engine::Node*) {
        if (hasExpired_) endSession();
    };
    const auto tell = [this, close](float) {
        if (hasExpired_) MessageController::tipRes("main", "msg55", close);
    };
    director()->schedule(tell, 0, 0, SecondsToExpiry, {}, "session expired");
}

void GameServices::endSession() {
    // Read first: this is a setting of the user who leaves.
    const std::string module = UserManager::getInstance()->getStringForKey("thirdlogin_type");
    if (!module.empty()) fn::FunctionFactory::getInstance()->invoke(module, "logouted");
    forgetUser();
    NetworkManager::sharedNetworkManager()->dropRoom(); // others at the table would wait for him
    director()->replaceAllScenes(LoginScreen, "TransitionMoveInR", SecondsOfTransition);
}

void GameServices::forgetUser() {
    hasExpired_ = false;
    pendingActivityId.clear();
    director()->muteRequests();
    UserManager::getInstance()->emptyUser();
}

void GameServices::startPushPoll() {
    engine::log("HttpCheckNewPushMsg");
    if (engine::scheduler().isScheduled(this, PollTimer)) return;
    engine::scheduler().schedule(
        this, PollTimer, [this](float seconds) { checkNewPushMsg(seconds); }, SecondsBetweenPolls,
        engine::Scheduler::Forever, 0);
    engine::notifications().remove(NewsWait, this);
    engine::notifications().observe(
        NewsWait, [this](const std::any&) { askForNewsSoon(); }, this);
}

void GameServices::askForNewsSoon() {
    if (engine::scheduler().isScheduled(this, NewsTimer)) return;
    const double pause = newsAskedAt_ + SecondsBetweenNews - engine::director().time();
    const auto ask = [this](float) {
        newsAskedAt_ = engine::director().time();
        checkNewPushMsg(0);
    };
    engine::scheduler().schedule(this, NewsTimer, ask, 0, 0, float(std::max(pause, 0.0)));
}

void GameServices::checkNewPushMsg(float) {
    UserManager* session = UserManager::getInstance();
    if (session->user.sessionId.empty()) return;
    const auto question = session->ofThisSignIn<NewsQuestion>();
    if (question->isAsked) {
        question->isOutdated = true;
        return;
    }
    *question = {.isAsked = true};
    service::ask({.method = service::Method::Get,
                  .path = "/rest/message2/new",
                  .values = {{message2::news::Id, std::to_string(session->getIntegerForKey(LastPushMessage))}},
                  .onAnswered =
                      [this, question] {
                          question->isAsked = false;
                          if (question->isOutdated) askForNewsSoon();
                      },
                  .onSuccess = [](const service::Reply& reply) { showPushMessage(reply.body); },
                  .failureTip = nullptr});
}
