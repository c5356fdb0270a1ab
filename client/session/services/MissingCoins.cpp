/*
 * Turns a lack of coins into words and a way out of it. askForWords prepares the question to the
 * hall, tellMissingCoins shows the answer in a dialog that leads on to showFreeCoins, and
 * describeMissingCoins hands the words to its caller. Where hallKnowsWishes is false the hall is
 * not asked, and the shop, the caller's own step or silence takes the place of the answer.
 * explainRefusal picks the right way by the code of a refusal.
 */
#include "session/services/MissingCoins.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/ConfirmController.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "wire/game2/rewards.h"

namespace {

// Sends nothing yet: the callers add an owner and their own settings before they pass the call to
// ask.
service::Call askForWords(std::int64_t needed, std::function<void(const std::string& words)> tell) {
    // With 1000 needed and a score of 800 the text names 200. An unknown need of 0 gives no
    // positive number, so the general text is used.
    const std::int64_t missing = needed - UserManager::getInstance()->user.score;
    const std::string first =
        missing > 0 ? qel::StringUtil::fill(ui::text("missing_coins"), qel::StringUtil::getNumberByEurope(missing))
                    : ui::text("match_text_score_low");
    return {.method = service::Method::Get,
            .path = "/rest/game2/freecoins",
            .onSuccess =
                [tell, first](const service::Reply& reply) {
                    tell(first + JsonUtil::getString(reply.body, game2::freecoins::Words));
                },
            .failureTip = nullptr,
            .onFailed = [tell, first] { tell(first); }};
}

} // namespace

void service::offerShop(const char* text) {
    const auto showMarket = [](engine::Node*) { fn::FunctionFactory::getInstance()->invoke("showMarket", ""); };
    MessageController::tipRes("main", text, UserManager::getInstance()->forThisUser(showMarket));
}

void service::tellMissingCoins(std::int64_t needed, const std::function<void()>& otherwise) {
    if (!UserManager::getInstance()->hallKnowsWishes)
        return otherwise ? otherwise() : offerShop("match_text_score_low");
    service::Call call = askForWords(needed, [](const std::string& words) {
        ConfirmController::ask("poor", words, [](engine::Widget*) { showFreeCoins(); });
    });
    // One owner for all calls, since a new one each time could not show that an earlier question
    // is still open.
    static const qel::Owner question = qel::Owner::makeNew();
    if (qel::QELDirector::getInstance()->isValidTarget(question)) return; // a second tap would open a second dialog
    call.owner = question;
    call.onAnswered = [] { qel::QELDirector::getInstance()->cancelHttpRequest(question); }; // or given up
    call.showsWaiting = true;
    service::ask(std::move(call));
}

void service::describeMissingCoins(std::int64_t needed, std::function<void(const std::string& words)> tell,
                                   qel::Owner owner) {
    // tell is not called at all then, so a popup has to be complete without these words.
    if (!UserManager::getInstance()->hallKnowsWishes) return;
    service::Call call = askForWords(needed, std::move(tell));
    call.owner = owner;
    service::ask(std::move(call));
}

// An answer without a screen and a failed request both end at "activity", as both hand an empty
// name to show.
void service::showFreeCoins() {
    const auto show = [](const std::string& screen) {
        fn::FunctionFactory::getInstance()->invoke("show", screen.empty() ? "activity" : screen);
    };
    if (!UserManager::getInstance()->hallKnowsWishes) return show("charge");
    service::ask(
        {.method = service::Method::Get,
         .path = "/rest/game2/freecoins",
         .onSuccess =
             [show](const service::Reply& reply) { show(JsonUtil::getString(reply.body, game2::freecoins::Screen)); },
         .failureTip = nullptr,
         .onFailed = [show] { show(""); },
         .showsWaiting = true});
}

void service::explainRefusal(const Reply& refusal) {
    if (refusal.code == ScoreTooLow) return tellMissingCoins(JsonUtil::getLong(refusal.body, game2::Needed));
    refusal.code == ItemsMissing ? offerShop("match_text_props_low") : refusal.runMessage();
}
