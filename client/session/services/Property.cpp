// Actions on the server, gifts of score, and the items that a player exchanges, buys and spends.
#include "session/services/GameServices.h"

#include "engine/scene/Notifications.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/LastAsked.h"
#include "ui/MessageController.h"
#include "wire/game2/shop.h"
#include "wire/user2.h"

namespace {

// Lower numbers are not sent as a receiver; giftForm leaves that field out for them.
constexpr int FirstUser = 2;
constexpr int AnybodyAtTheTable = -1;

void answer(const char* callback, const std::string& outcome) {
    fn::FunctionFactory::getInstance()->invoke(callback, outcome);
}

// The form of a gift "score <amount> <w> <user>".
qel::QELDirector::Params giftForm(const std::vector<std::string>& words) {
    // Reads four words unchecked, so the caller has to make sure of them. "score 500 3 42" becomes
    // the portions 3, the gift "score=500" and the receiver 42; another first word gives an empty
    // form.
    if (words[0] != "score") return {};
    qel::QELDirector::Params form{
        {user2::Action, "give_score"}, {user2::Portions, words[2]}, {user2::Gift, "score=" + words[1]}};
    const int user = qel::StringUtil::stringToInt(words[3]);
    // The gift holds a whole query of its own here. Unencoded, its "&" would end the field and
    // make "random" a field of the outer form. No receiver is added, as -1 lies below FirstUser.
    if (user == AnybodyAtTheTable) form[user2::Gift] = qel::StringUtil::urlEncode("score=" + words[1] + "&random=true");
    if (user >= FirstUser) form[user2::Receiver] = std::to_string(user);
    return form;
}

// A silent hall is asked again until it answers. When more has changed meanwhile, only the last reading counts.
void askForWealth() {
    constexpr const char* Timer = "ask for wealth";
    constexpr float Pause = 5;
    static ui::LastAsked lastAsked;
    // The state of scoreNews is noted before the request goes out, so that the answer can be told
    // from one that was overtaken by a later change.
    const auto read = [news = UserManager::getInstance()->scoreNews()](int status, rapidjson::Document& reply) {
        UserManager* session = UserManager::getInstance();
        // If a purchase changes the score while the request is under way, the answer may show the
        // coins from before it. It is thrown away unread and the question put again at once,
        // without the pause.
        if (status == 200 && session->scoreNews() != news) return askForWealth(); // this may be how it was before
        if (status == 200) {
            session->readUserScore(reply);
            engine::notifications().post("refreshData");
        } else if (status < 400 || status >= 500) {
            // A status such as 0 or 503 is tried again after five seconds. One from 400 to 499
            // ends the asking, since the same question would meet the same refusal.
            qel::QELDirector::getInstance()->schedule(session->forThisUser([](float) { askForWealth(); }), 0, 0, Pause,
                                                      {}, Timer);
        }
    };
    // A repetition that still waits is dropped, because this request replaces it; otherwise two
    // rows of questions would run side by side.
    qel::QELDirector::getInstance()->unschedule({}, Timer);
    qel::QELDirector::getInstance()->httpGetJson("/rest/user2/user/wealth",
                                                 lastAsked.only(UserManager::getInstance()->forThisUser(read)));
}

} // namespace

void GameServices::doAction(const std::string& actionId) {
    // The message is what the action does here; there is no code.
    service::ask({.path = "/rest/user2/action/{id}",
                  .id = actionId,
                  .keys = {nullptr, user2::Message},
                  .onSuccess = &service::Reply::runMessage,
                  .changesCoins = true, // there may be some in it
                  .wish = service::newWish(),
                  .showsWaiting = false});
}

void GameServices::giveAction(const std::string& argument) {
    const std::vector<std::string> words = fn::Function::splitString(argument, " ");
    // giftForm reads the words up to words[3], so a shorter argument must not get that far.
    if (words.size() < 4) return;
    service::ask({.path = "/rest/user2/action",
                  .values = giftForm(words),
                  .keys = service::Account,
                  .onSuccess =
                      [argument](const service::Reply& reply) {
                          // The callback gets the number from the answer in front of the whole
                          // argument: 17 for "score 500 3 42" arrives as "17 score 500 3 42".
                          const int gift = JsonUtil::getInt(reply.body, user2::Number);
                          answer("give_callback", qel::StringUtil::format("%d %s", 128, gift, argument));
                      },
                  .changesCoins = true,
                  .wish = service::newWish(),
                  .showsWaiting = false});
}

void GameServices::refreshScore() {
    UserManager* session = UserManager::getInstance();
    // Set before the notification, so that whoever hears "refreshData" finds it in place already.
    session->needRefresh = true;
    engine::notifications().post("refreshData"); // what an answer has told already is shown at once
    // Without a session there is nobody to ask for, and the refresh stays with what is known here.
    // Otherwise askForWealth posts "refreshData" a second time once the new score is read.
    if (!session->user.sessionId.empty()) askForWealth();
}

void GameServices::exchangeProperty(const std::string& propertyId, const std::string& detail) {
    qel::QELDirector::Params values;
    // The field is sent when there is something in it; an exchange without a detail goes out with
    // no values.
    if (!detail.empty()) values[game2::item::Phone] = detail;
    service::ask({.path = "/rest/game2/property/exchange/{id}",
                  .id = propertyId,
                  .values = std::move(values),
                  .keys = service::Game,
                  .onSuccess =
                      [](const service::Reply& reply) {
                          reply.runMessage();
                          answer("property_callback", "exchangeSuccess");
                      },
                  .changesCoins = true,
                  .wish = service::newWish(),
                  .outlivesProgram = true});
}

void GameServices::buyPropertyTypes(const std::string& propertyId) {
    service::ask({.path = "/rest/game2/property/buy/{id}",
                  .id = propertyId,
                  .keys = service::Game,
                  .onSuccess =
                      [](const service::Reply& reply) {
                          reply.runMessage();
                          // The new score is taken before "buySuccess" goes out, so that a screen
                          // that redraws on it finds the coins that are left.
                          reply.takeScore(game2::Coins);
                          MessageController::tipRes("main", "buy_property_success");
                          answer("property_callback", "buySuccess");
                      },
                  .changesCoins = true,
                  .wish = service::newWish(),
                  .outlivesProgram = true});
}

void GameServices::consumeProperty(const std::string& tag, const std::string& propertyId, const std::string& forWhom) {
    // Notification and callback carry the same words, the outcome and then the tag, as in
    // "consumeSuccess 5", so that the listener knows which use of an item is meant.
    const auto tell = [tag](const std::string& outcome) {
        engine::notifications().post(ItemAnswered, outcome + ' ' + tag);
        answer("property_callback", outcome + ' ' + tag);
    };
    // Refusal and failure look alike to the listeners: both come as "consumeFault" with the tag.
    const auto offerAgain = [tell] { tell("consumeFault"); };
    service::ask({.path = "/rest/game2/property/consume/{id}",
                  .id = propertyId,
                  .keys = service::Game,
                  .onSuccess =
                      [tell](const service::Reply& reply) {
                          reply.takeScore(game2::Coins);
                          tell("consumeSuccess");
                          // Goes out without the tag, after the score has been taken and the
                          // outcome told.
                          answer("property_refreshscore_callback", "consumeSuccess");
                      },
                  .onRefused =
                      [offerAgain](const service::Reply& reply) {
                          // A refusal may bring a score as well, which is taken before the
                          // listeners hear of the outcome.
                          reply.takeScore(game2::Coins);
                          offerAgain();
                          reply.runMessage();
                      },
                  .onFailed = offerAgain,
                  .wish = service::newWish(),
                  .wishFor = forWhom,
                  .showsWaiting = false}); // the game goes on
}
