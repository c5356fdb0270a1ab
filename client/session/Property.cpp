// Actions on the server, gifts of score, and the items that a player exchanges, buys and spends.
#include "session/GameServices.h"

#include "engine/scene/Notifications.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/ServiceCall.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"

namespace {

// Smaller numbers name no single user, so giftForm adds no "v" for them.
constexpr int FirstUser = 2;
constexpr int AnybodyAtTheTable = -1;

void answer(const char* callback, const std::string& outcome) {
    fn::FunctionFactory::getInstance()->invoke(callback, outcome);
}

// The form of a gift "score <amount> <w> <user>".
qel::QELDirector::Params giftForm(const std::vector<std::string>& words) {
    // Any other kind of gift gets an empty form. The words up to words[3] are read without a check
    // here; giveAction has counted them before.
    if (words[0] != "score") return {};
    // "score 500 hello 17" becomes a=give_score, w=hello, x="score=500" and v=17.
    qel::QELDirector::Params form{{"a", "give_score"}, {"w", words[2]}, {"x", "score=" + words[1]}};
    const int user = qel::StringUtil::stringToInt(words[3]);
    // The "&" belongs to the value of "x". Encoded as %26 it cannot be taken for the start of
    // another field.
    if (user == AnybodyAtTheTable) form["x"] = qel::StringUtil::urlEncode("score=" + words[1] + "&random=true");
    if (user >= FirstUser) form["v"] = std::to_string(user);
    return form;
}

} // namespace

// The id takes the place of "{id}" in the path. What comes back under "A" is run as a command on
// the bus.
void GameServices::doAction(const std::string& actionId) {
    // The message is what the action does here; there is no code.
    service::ask({.path = "/rest/user2/action/{id}",
                  .id = actionId,
                  .keys = {nullptr, "A"},
                  .onSuccess = &service::Reply::runMessage});
}

void GameServices::giveAction(const std::string& argument) {
    const std::vector<std::string> words = fn::Function::splitString(argument, " ");
    // giftForm needs all four words, so a shorter argument sends nothing.
    if (words.size() < 4) return;
    service::ask({.path = "/rest/user2/action",
                  .values = giftForm(words),
                  .keys = service::Account,
                  .onSuccess = [argument](const service::Reply& reply) {
                      refreshScore();
                      const int gift = JsonUtil::getInt(reply.body, "b");
                      // The listener gets the number of the gift and then the argument as it was
                      // given, so it can tell which request this answers: "7 score 500 hello 17"
                      // for gift 7.
                      answer("give_callback", qel::StringUtil::format("%d %s", 128, gift, argument));
                  }});
}

// Loads nothing by itself: it marks the user's wealth as out of date and tells whoever listens.
void GameServices::refreshScore() {
    // Set before the post, so that a listener which looks at the flag already finds it raised.
    UserManager::getInstance()->needRefresh = true;
    engine::notifications().post("refreshData");
}

// As the call changes coins, service::ask raises needRefresh before it sends and calls
// refreshScore after the answer, even after a refusal or a failure.
void GameServices::exchangeProperty(const std::string& propertyId, const std::string& detail) {
    qel::QELDirector::Params values;
    // Without a detail the field is left out instead of being sent empty.
    if (!detail.empty()) values["36"] = detail;
    service::ask({.path = "/rest/game2/property/exchange/{id}",
                  .id = propertyId,
                  .values = std::move(values),
                  .keys = service::Game,
                  .onSuccess =
                      [](const service::Reply& reply) {
                          // The server's command runs first, and only then does the screen hear
                          // that the exchange is done.
                          reply.runMessage();
                          answer("property_callback", "exchangeSuccess");
                      },
                  .changesCoins = true});
}

void GameServices::buyPropertyTypes(const std::string& propertyId) {
    service::ask({.path = "/rest/game2/property/buy/{id}",
                  .id = propertyId,
                  .keys = service::Game,
                  .onSuccess =
                      [](const service::Reply& reply) {
                          reply.runMessage();
                          UserManager* session = UserManager::getInstance();
                          session->user.score = JsonUtil::getLong(reply.body, "25", session->user.score);
                          MessageController::tipRes("main", "buy_property_success");
                          answer("property_callback", "buySuccess");
                      },
                  .changesCoins = true});
}

// Not marked as changing coins: ask starts no refresh here, and the score comes out of the answer
// itself.
void GameServices::consumeProperty(const std::string& tag, const std::string& propertyId) {
    // Shared by both handlers, since a refusal can bring a score as well.
    const auto takeScore = [](const service::Reply& reply) {
        const long long score = JsonUtil::getLong(reply.body, "25");
        if (score >= 1) UserManager::getInstance()->user.score = score;
    };
    service::ask({.path = "/rest/game2/property/consume/{id}",
                  .id = propertyId,
                  .keys = service::Game,
                  .onSuccess =
                      [tag, takeScore](const service::Reply& reply) {
                          // Before the callbacks, so that their listeners already read the new
                          // score.
                          takeScore(reply);
                          // The tag comes back to the caller unchanged and tells what was spent;
                          // the second callback is for those who care about the score alone and
                          // gets no tag.
                          answer("property_callback", "consumeSuccess " + tag);
                          answer("property_refreshscore_callback", "consumeSuccess");
                      },
                  .onRefused =
                      [takeScore](const service::Reply& reply) {
                          takeScore(reply);
                          reply.runMessage();
                      }});
}
