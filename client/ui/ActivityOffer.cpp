/*
 * Accepts an activity only if its kind names a function on the bus; "videoad" and "buy" must pass
 * a further test, and an activity without a kind is refused.
 */
#include "ui/ActivityOffer.h"

#include "framework/FunctionFactory.h"
#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "wire/game2/rewards.h"

bool ui::canOffer(const rapidjson::Value& activity) {
    const std::string kind = JsonUtil::getString(activity, game2::activity::Module);
    if (kind.empty() || !fn::FunctionFactory::getInstance()->containsFunction(kind)) return false;
    const UserManager* session = UserManager::getInstance();
    if (kind == "videoad") return session->isVideoAdReady();
    if (kind == "buy") return !session->payments.empty();
    return true;
}
