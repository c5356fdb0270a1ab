/*
 * Works out how many coins the user lacks, asks the server for the free ways open right now, and
 * then shows both in one confirm window. The window waits for the answer, and a failed request
 * opens it too, with the missing amount alone.
 */
#include "ui/MissingCoins.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/ServiceCall.h"
#include "session/UserManager.h"
#include "ui/ConfirmController.h"
#include "ui/Texts.h"

void ui::tellMissingCoins(std::int64_t needed) {
    // With 500 needed and a score of 380, 120 are missing.
    const std::int64_t missing = needed - UserManager::getInstance()->user.score;
    const auto tell = [missing](const std::string& freeWays) {
        const std::string text =
            qel::StringUtil::fill(ui::text("missing_coins"), qel::StringUtil::getNumberByEurope(missing));
        ConfirmController::special("poor", text + freeWays, [](engine::Widget*) {
            fn::FunctionFactory::getInstance()->invoke("show", std::string("activity"));
        });
    };
    service::ask({.method = service::Method::Get,
                  .path = "/rest/game2/freecoins",
                  .onSuccess = [tell](const service::Reply& reply) { tell(JsonUtil::getString(reply.body, "q")); },
                  .failureTip = nullptr,
                  .onFailed = [tell] { tell(""); }});
}
