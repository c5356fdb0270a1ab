/*
 * Takes reports already split into words, picks success or failure by the first word, and passes
 * the outcome to the application and to named callbacks on the bus. A purchase must first be
 * claimed through takePayment, and one that it refuses ends as a log line. When the application
 * has a pending activity, the outcomes of hearPayment and hearShare also reach it through
 * endActivityStep.
 */
#include "app/PlatformCommands.h"

#include "app/GameApplication.h"
#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "framework/FunctionFactory.h"
#include "session/UserManager.h"
#include "ui/WaitingController.h"

namespace {

void tell(const char* name, const std::string& outcome) { fn::FunctionFactory::getInstance()->invoke(name, outcome); }

// An activity may have asked for the purchase or the share.
void endActivityStep(GameApplication& application, bool ok) {
    if (!application.pendingActivityId.empty()) application.onActivityCallback(ok);
}

} // namespace

void hearStore(const CommandCall& call) {
    if (call.words[0] != "paysuccess") return tell("pay_callback", "payFault");
    // Checked before takePayment, so an incomplete report does not claim the payment; words[1] and
    // words[2] are read further down.
    if (call.words.size() < 3) return engine::log("The store reports a purchase without its receipt");
    // The store reports it again until it is confirmed.
    if (!call.application.takePayment()) return engine::log("The store reports a purchase for a user who has left");
    UserManager::getInstance()->adEnabled = false;
    call.application.onPaySuccess(call.words[1], call.words[2]);
}

void hearPayment(const CommandCall& call) {
    if (!call.application.takePayment()) return engine::log("A purchase ends for a user who has left");
    const bool isPaid = call.words[0] == "paySuccess";
    if (isPaid) {
        GameServices::refreshScore();
        UserManager::getInstance()->adEnabled = false;
    }
    tell("buy_callback", isPaid ? "buySuccess" : "buyFault");
    endActivityStep(call.application, isPaid);
    engine::post(WaitingController::hideGlobalWaitting);
}

void hearShare(const CommandCall& call) {
    const bool isShared = call.words[0] == "shareSuccess";
    // With another first word neither the activity nor the share callback hears anything.
    if (!isShared && call.words[0] != "shareFault") return;
    endActivityStep(call.application, isShared);
    tell("sharegame_callback", call.text);
}

void hearPushService(const CommandCall& call) {
    if (call.words[0] != "registerSuccess") call.application.startPushPoll();
}
