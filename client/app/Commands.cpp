/*
 * Puts a table of named commands on the bus and carries each one out when it is invoked. A handler
 * wraps the text in a CommandCall, splits it at single blanks, and passes it to run(), which drops
 * calls with too few words. The call then goes straight to the table's function or, for delayed
 * commands, to whenSignedIn() first. The functions in between mostly choose among methods of the
 * application by the first word or by the number of words.
 */
#include "app/Commands.h"

#include "app/GameApplication.h"
#include "app/PlatformCommands.h"
#include "app/ScreenCommands.h"
#include "engine/device/Device.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Director.h"
#include "framework/FunctionFactory.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/MissingCoins.h"
#include "social/chat/Correspondence.h"
#include "ui/BrowserController.h"
#include "ui/MessageController.h"

namespace {

using Call = CommandCall;

// Decides two things: how registerCommands() puts the command on the bus, and whether run()
// carries it out itself or leaves it to whenSignedIn().
enum class Kind {
    Direct,
    Posted,  // from any thread, and done in the next frame
    Delayed, // waits for the player to sign in: somebody may open the app by a link that says where to go
    PushOnly,
};

// One row of the table. The function is a plain pointer, so the lambdas in the table can capture
// nothing; all they need comes with the call.
struct Command {
    const char* name;
    // A minimum, not an exact count. Functions may index that many words without a check, and must
    // check for themselves before they read further ones.
    std::size_t words; // how many it needs
    void (*run)(const Call& call);
    Kind kind = Kind::Direct;
};

UserManager* session() { return UserManager::getInstance(); }

// --- Commands that hand their text, its first word, or the number there to a service

template <auto Service>
void passText(const Call& call) {
    (call.application.*Service)(call.text);
}

// Reads words[0] unchecked, so a command that uses this needs at least 1 in the table. Further
// words are ignored, while passText hands them on.
template <auto Service>
void passWord(const Call& call) {
    (call.application.*Service)(call.words[0]);
}

template <auto Service>
void passId(const Call& call) {
    // Ids start at 1. A word that begins with no number reads as 0 and is dropped here, as are
    // negative ones.
    if (call.number(0) >= 1) (call.application.*Service)(call.number(0));
}

// --- Commands that do a little more

void buy(const Call& call) {
    // The payment picker sends a product and a method, as in "p1 card", which takes the second
    // branch. A product alone, "p1", takes the first.
    if (call.words.size() == 1)
        call.application.doBuy(call.words[0]);
    else
        call.application.doBuy(call.words[0], call.words[1]);
}

void doActivity(const Call& call) {
    call.application.doActivity(call.words[0], call.words.size() > 1 ? call.words[1] : "0");
}

// "<launcher>  <its argument>"
void launch(const Call& call) {
    // Two blanks part the launcher from its argument, so the argument may itself hold single
    // blanks. The words of the call are split at single ones and would not do, which is why the
    // table asks for none and the count is checked here.
    const std::vector<std::string> parts = fn::Function::splitString(call.text, "  ");
    if (parts.size() != 2) return;
    call.application.arrive();
    fn::FunctionFactory::getInstance()->invoke(parts[0], parts[1]);
    if (session()->getBoolForKey("need_clear_texture")) engine::textures().removeUnused();
}

// "<game> over" comes from the hall for who wanted to go on with a round that has ended.
void showZones(const Call& call) {
    // "7 over" calls showZones(7, "round_over"); "7" alone, or with another second word, passes
    // null.
    const bool isOver = call.words.size() > 1 && call.words[1] == "over";
    call.application.showZones(call.number(0), isOver ? "round_over" : nullptr);
}

void match(const Call& call) {
    // The id is the second word, as in "join 12". Anything below 1 stops both branches.
    const int id = call.number(1);
    if (id < 1) return;
    if (call.words[0] == "join") call.application.joinMatch(id);
    if (call.words[0] == "apply") call.application.applyMatch(id);
}

void block(const Call& call) {
    if (call.words[0] == "add") call.application.addBlock(call.words[1]);
    if (call.words[0] == "delete") call.application.deleteBlock(call.words[1]);
}

// "consume <tag> <id> [<for whom>]"
void consume(const Call& call) {
    // Checks the first word and the count again, because "property" guarantees only two words and
    // sends everything through here, whatever its first word is.
    if (call.words[0] == "consume" && call.words.size() > 2)
        call.application.consumeProperty(call.words[1], call.words[2], call.words.size() > 3 ? call.words[3] : "");
}

void property(const Call& call) {
    const std::vector<std::string>& words = call.words;
    // "exchange 5 2" passes "5" and "2", "exchange 5" passes "5" and an empty text, and a fourth
    // word makes the command do nothing.
    if (words[0] == "exchange" && words.size() <= 3)
        call.application.exchangeProperty(words[1], words.size() == 3 ? words[2] : "");
    if (words[0] == "buy") call.application.buyPropertyTypes(words[1]);
    consume(call);
}

// The score is fetched anew for every word, even an empty or unknown one. Only the three words in
// the list also show a tip.
void refreshWealth(const std::string& what) {
    GameServices::refreshScore();
    for (const auto& [word, tip] : {std::pair{"score", "msg56"}, {"property", "msg57"}, {"noad", "msg58"}})
        if (what == word) MessageController::tipRes("main", tip);
}

void user(const Call& call) {
    if (call.words[0] == "refresh") refreshWealth(call.words.size() > 1 ? call.words[1] : "");
    if (call.words[0] == "logined") {
        call.application.onLoginSuccess();
        Correspondence::ofThePlayer(); // what he wrote last time goes on its way
    }
    // Compares the whole text, not the second word: "logout guest" forgets the guest, while
    // "logout" or "logout guest now" forgets the password.
    if (call.words[0] == "logout")
        call.application.doLogout(call.text == "logout guest" ? GameServices::Forget::Guest
                                                              : GameServices::Forget::Password);
    if (call.words[0] == "expired") call.application.expireSession();
}

// A row without a kind is Direct. Handlers keep references to these rows, which works because the
// table lives as long as the program. A new row must ask for as many words as its function reads
// unchecked.
constexpr Command Commands[] = {
    {"invite", 0, [](const Call&) {}},
    {"fbinviter", 0, enterInviter},
    {"alert", 0, [](const Call& call) { MessageController::show(nullptr, call.text); }, Kind::Posted},
    {"tip", 0, [](const Call& call) { MessageController::tip(call.text); }, Kind::Posted},
    {"showVideoAd", 0, [](const Call&) { session()->showVideoAd(); }},
    {"show", 1, show},
    {"replaceScene", 1, replaceScene},
    {"pushScene", 1, pushScene},
    {"popScene", 0, [](const Call&) { engine::director().popScene(); }},
    {"showNotification", 0, showNotification, Kind::Posted},
    {"push_callback", 1, hearPushService, Kind::PushOnly},
    {"buy", 1, buy},
    {"doActivity", 1, doActivity},
    {"showMarket", 0, showMarket},
    {"missingCoins", 1, [](const Call& call) { service::tellMissingCoins(call.number(0)); }},
    {"showZones", 1, showZones},
    {"weixinqrcodepay", 0, showPaymentCode},
    {"iap_callback", 1, hearStore},
    {"share_callback", 1, hearShare},
    {"pay_callback", 1, hearPayment},
    {"innerbrowser", 0, [](const Call& call) { BrowserController::show(nullptr, call.text); }},
    {"browser", 0, [](const Call& call) { engine::device::openAddress(call.text); }},
    {"appstore", 0, [](const Call&) { fn::FunctionFactory::getInstance()->invoke("platform", "appstore"); }},
    {"appstore_callback", 0, [](const Call& call) { call.application.onActivityCallback(true); }},
    {"videoad", 0, [](const Call&) { session()->showVideoAd(); }},
    {"videoad_callback", 1,
     [](const Call& call) { call.application.onActivityCallback(call.words[0] == "videoPlaySuccess"); }},
    {"notice", 0,
     [](const Call& call) {
         if (call.text == "buy") GameServices::refreshScore();
     }},
    {"ad_click", 0, [](const Call& call) { session()->setInterstitialClicked(call.text); }},
    {"auth5", 1, openSignedIn},
    {"launcher", 0, launch},
    {"joinRoom", 1, passText<&GameServices::joinRoom>, Kind::Delayed},
    {"showChat", 1, [](const Call& call) { openWithText("social", call); }, Kind::Delayed},
    {"showShare", 0, [](const Call& call) { openWithText("socialsharelist", call); }},
    {"showFriend", 0, [](const Call& call) { openWithText("socialfriendlist", call); }},
    {"createShare", 0, [](const Call& call) { openWithText("socialsharecreate", call); }, Kind::Delayed},
    {"joinMatch", 1, passId<&GameServices::joinMatch>, Kind::Delayed},
    {"match", 2, match, Kind::Delayed},
    {"property", 2, property},
    {"propertyGive", 3, consume},
    {"requestFriend", 0, requestFriend},
    {"acceptRelation", 1, passWord<&GameServices::acceptRelation>},
    {"acceptFriend", 1, passWord<&GameServices::acceptFriend>},
    {"deleteRelation", 1, passText<&GameServices::deleteRelation>},
    {"refuseFriend", 1, passText<&GameServices::refuseFriend>},
    {"block", 2, block},
    {"doAction", 1, passWord<&GameServices::doAction>},
    {"showResult", 0, [](const Call& call) { openWithText("zonematchresult", call); }, Kind::Delayed},
    {"offerRoom", 1, passId<&GameServices::offerRoom>},
    {"offerMatch", 1, passId<&GameServices::offerMatch>},
    {"offerPage", 1, offerPage},
    {"user", 1, user},
    {"reportAd", 1, passId<&GameServices::reportAd>},
    {"showDetail", 1, passText<&GameServices::showDetail>, Kind::Delayed},
    {"give", 1, passText<&GameServices::giveAction>},
    {"share", 0, [](const Call& call) { openWithText("invitetype", call); }},
    {"adItemAction", 1, passWord<&GameServices::adItemAction>},
};

// The count is checked before anything waits, so a delayed call that is too short is dropped at
// once. The lambda copies the call, since the handler's own one is gone by the time the player has
// signed in; the row is held by reference.
void run(const Command& command, const Call& call) {
    if (call.words.size() < command.words) return;
    if (command.kind == Kind::Delayed)
        call.application.whenSignedIn(command.name, [&command, call] { command.run(call); });
    else
        command.run(call);
}

} // namespace

// Does not check the index. Callers rely on the minimum in the table: match() reads word 1 and its
// row asks for 2.
int CommandCall::number(std::size_t word) const { return qel::StringUtil::stringToInt(words[word]); }

// The handlers hold the application by reference, so it must outlive their place on the bus.
void registerCommands(GameApplication& application, bool hasPushService) {
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    for (const Command& command : Commands) {
        if (command.kind == Kind::PushOnly && !hasPushService) continue;
        const auto handler = [&command, &application](const std::string& text) {
            run(command, {application, text, fn::Function::splitString(text, " ")});
            return std::string();
        };
        // Delayed commands have their own way onto the bus. Of the others, only Posted ones wait
        // for the next frame; PushOnly ones run at once like Direct ones.
        if (command.kind == Kind::Delayed)
            bus->addDelayFunction(command.name, handler);
        else
            bus->addHandler(command.name, handler, {},
                            command.kind == Kind::Posted ? fn::Runs::NextFrame : fn::Runs::AtOnce);
    }
}
