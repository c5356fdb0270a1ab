// The session of a player: in, out, and the messages that reach him meanwhile.
#include "session/GameServices.h"

#include "engine/scene/Scheduler.h"
#include "framework/JsonUtil.h"
#include "session/ServiceCall.h"
#include "session/SuppliedFunction.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"

namespace {

constexpr float SecondsToLobby = 1;
constexpr float SecondsOfTransition = 0.5f;
constexpr float SecondsBetweenPolls = 300;
constexpr const char* PollTimer = "checkNewPushMsg";
constexpr const char* LastPushMessage = "push_msg_id";

qel::QELDirector* director() { return qel::QELDirector::getInstance(); }

// The command that shows the message takes a text without blanks; these look the same.
std::string withFixedBlanks(std::string text) {
    // The replacement contains no plain blank, so the search can go on from the same place.
    for (std::size_t blank = text.find(' '); blank != text.npos; blank = text.find(' ', blank))
        text.replace(blank, 1, "\u00A0");
    return text;
}

void showPushMessage(const rapidjson::Document& message) {
    const int id = JsonUtil::getInt(message, "b");
    // Without a valid id there is nothing new to show.
    if (id < 1) return;
    const std::string label = JsonUtil::getString(message, "x");
    // Label "News" and text "Hello" give "[News]Hello"; without a label there are no brackets.
    const std::string text = (label.empty() ? "" : "[" + label + "]") + JsonUtil::getString(message, "y");
    const std::string session = JsonUtil::getString(message, "g");
    // The one plain blank left parts the text from the session, which is how the command tells its
    // two words apart.
    fn::FunctionFactory::getInstance()->invoke("showNotification", withFixedBlanks(text) + " " + session);
    // The next poll sends this id, so the server knows which message was shown last. It is kept
    // for each user.
    UserManager::getInstance()->setIntegerForKey(LastPushMessage, id);
}

} // namespace

void GameServices::onLoginSuccess() {
    SuppliedFunction::makeAll(SuppliedFunction::When::SignIn);
    pendingActivityId.clear(); // of the user before
    // From here until the lobby is up, whenSignedIn puts tasks aside even if the session id is
    // already known.
    isEntering_ = true;
    const auto enter = [this] {
        director()->schedule([this](float) { enterLobby(); }, 0, 0, SecondsToLobby, {}, "enter lobby");
    };
    const auto complain = [] { MessageController::tipRes("main", "msg3"); };
    // The lobby is built from the game data, so enter is scheduled only once that has loaded; a
    // failed request shows a tip instead.
    UserManager::getInstance()->loadGameData("/rest/game2/data", {}, enter, complain);
}

void GameServices::enterLobby() {
    if (UserManager::getInstance()->user.sessionId.empty()) return; // the user has left again
    director()->replaceScene("layout/main.qel", "TransitionMoveInL", SecondsOfTransition);
    // The lobby is on screen from the next frame on.
    const auto runWaiting = [this](float) {
        // Cleared before the tasks run: one that calls whenSignedIn again is then served at once
        // and not put aside.
        isEntering_ = false;
        // The list is emptied before the first task starts, so a task may add to it without
        // disturbing this loop.
        for (const auto& [name, task] : std::exchange(waiting_, {}))
            task();
    };
    director()->schedule(runWaiting, 0, 0, 0, {}, "lobby entered");
}

// Runs the task at once when a user is signed in and the lobby is up, else keeps it until then. A
// later task of the same name replaces the waiting one, so repeated requests run once.
void GameServices::whenSignedIn(const std::string& name, std::function<void()> task) {
    if (!isEntering_ && !UserManager::getInstance()->user.sessionId.empty()) return task();
    engine::log("%s waits for the player to sign in", name.c_str());
    waiting_[name] = std::move(task);
}

void GameServices::doLogout() {
    service::ask({.path = "/rest/user2/logout",
                  .keys = service::Account,
                  .onSuccess = [this](const service::Reply&) { endSession(); },
                  .failureTip = nullptr,
                  .onFailed =
                      [this] {
                          // The server still knows the session, and the cookie would bring the user back in.
                          engine::http().clearCookies();
                          // The user wanted to leave, so a request that failed ends the session on
                          // this side all the same.
                          endSession();
                      }});
}

// The order matters. The setting is stored under the user's id, and emptyUser resets that id to 0;
// after it the lookup would read the settings of user 0. The outside login module, if one was
// used, is told while the user is still in the model.
void GameServices::endSession() {
    UserManager* session = UserManager::getInstance();
    // Read first: this is a setting of the user who leaves.
    const std::string module = session->getStringForKey("thirdlogin_type");
    if (!module.empty()) fn::FunctionFactory::getInstance()->invoke(module, "logouted");
    session->emptyUser();
    director()->replaceScene("layout/login.qel", "TransitionMoveInR", SecondsOfTransition);
}

void GameServices::startPushPoll() {
    engine::log("HttpCheckNewPushMsg");
    // A second call leaves the running timer as it is, so its 300 seconds do not start anew.
    if (engine::scheduler().isScheduled(this, PollTimer)) return;
    engine::scheduler().schedule(
        this, PollTimer, [this](float seconds) { checkNewPushMsg(seconds); }, SecondsBetweenPolls,
        engine::Scheduler::Forever, 0);
}

void GameServices::checkNewPushMsg(float) {
    UserManager* session = UserManager::getInstance();
    // endSession does not stop the timer, so a poll can come while nobody is signed in.
    if (session->user.sessionId.empty()) return;
    // Sends the id of the last message shown, 0 if there was none. The player did not ask for this
    // request, so its failure shows no tip.
    service::ask({.method = service::Method::Get,
                  .path = "/rest/message2/new",
                  .values = {{"b", std::to_string(session->getIntegerForKey(LastPushMessage))}},
                  .onSuccess = [](const service::Reply& reply) { showPushMessage(reply.body); },
                  .failureTip = nullptr});
}
