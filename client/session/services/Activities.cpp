// Activities: what they ask for, their part outside, and the claim of the reward.
#include "session/services/GameServices.h"

#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/ConfirmController.h"
#include "wire/game2/rewards.h"

namespace {

// What follows once the module was asked to do its part.
constexpr int ClaimAtOnce = 1;
constexpr int ClaimWhenDone = 2;

constexpr int ShowMarketLater = 3; // a code of the refused claim
constexpr float SecondsToMarket = 3;

void answer(const char* outcome) { fn::FunctionFactory::getInstance()->invoke("doActivity_callback", outcome); }

void answerFault() { answer("doActivityFault"); }

void showMarketLater() {
    const auto show = [](float) { fn::FunctionFactory::getInstance()->invoke("showMarket"); };
    qel::QELDirector::getInstance()->unschedule({}, "show market"); // it may be that of a user who has left
    qel::QELDirector::getInstance()->schedule(UserManager::getInstance()->forThisUser(show), 0, 0, SecondsToMarket, {},
                                              "show market");
}

void takeReward(const service::Reply& reply) {
    reply.takeScore(game2::Coins);
    answer(JsonUtil::getBool(reply.body, game2::activity::HasMore) ? "doActivitySuccess reload" : "doActivitySuccess");
    reply.runMessage();
}

void hearRefusal(const service::Reply& reply) {
    if (reply.code == ShowMarketLater) showMarketLater();
    answerFault();
    reply.runMessage();
}

} // namespace

void GameServices::doActivity(const std::string& activityId, const std::string& flag) {
    qel::Owner& question = activities_[activityId];
    if (!question) question = qel::Owner::makeNew();
    if (qel::QELDirector::getInstance()->isValidTarget(question)) return; // tapped again, as the hall is slow
    const auto start = [this, activityId,
                        here = engine::Weak(engine::director().runningScene())](const service::Reply& reply) {
        if (here.get() != engine::director().runningScene()) return;
        const auto run = [this, activityId, module = JsonUtil::getString(reply.body, game2::activity::Module),
                          command = JsonUtil::getString(reply.body, game2::activity::Argument),
                          mode = JsonUtil::getInt(reply.body, game2::activity::Mode)] {
            executeActivity(activityId, module, command, mode);
        };
        const std::string question = JsonUtil::getString(reply.body, game2::activity::Question);
        const std::string kind = JsonUtil::getString(reply.body, game2::activity::Look);
        const auto confirmed = [run](engine::Widget*) { run(); };
        if (question.empty())
            run();
        else if (kind == "vip" || kind == "package" || kind == "charge")
            ConfirmController::special(kind, "", confirmed);
        else
            ConfirmController::confirm(question, confirmed);
    };
    service::ask({.method = service::Method::Get,
                  .path = "/rest/game2/activity/{id}",
                  .id = activityId,
                  .values = {{game2::activity::Place, flag}},
                  .onSuccess = start,
                  .failureTip = nullptr,
                  .onFailed = answerFault,
                  .owner = question});
}

void GameServices::executeActivity(const std::string& activityId, const std::string& module, const std::string& command,
                                   int mode) {
    pendingActivityId = mode == ClaimWhenDone ? activityId : "";
    if (!module.empty()) fn::FunctionFactory::getInstance()->invoke(module, command);
    if (mode == ClaimAtOnce) executeActivity(activityId, {});
}

void GameServices::onActivityCallback(bool ok, const std::map<std::string, std::string>& parameters) {
    if (ok && !pendingActivityId.empty()) return executeActivity(pendingActivityId, parameters);
    pendingActivityId.clear();
    answerFault();
}

void GameServices::executeActivity(const std::string& activityId,
                                   const std::map<std::string, std::string>& parameters) {
    // Another activity may have begun meanwhile: its own part is still awaited.
    const auto settle = [this, activityId] {
        if (pendingActivityId == activityId) pendingActivityId.clear();
    };
    const auto settled = [settle](auto handle) {
        return [settle, handle](const service::Reply& reply) {
            settle();
            handle(reply);
        };
    };
    service::ask({.path = "/rest/game2/activity/{id}",
                  .id = activityId,
                  .values = parameters,
                  .keys = service::Game,
                  .onSuccess = settled(takeReward),
                  .onRefused = settled(hearRefusal),
                  .onFailed = settle,
                  .wish = service::newWish(),
                  .showsWaiting = false}); // it may be claimed beside a round
}
