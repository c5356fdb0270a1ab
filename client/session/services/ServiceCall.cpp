#include "session/services/ServiceCall.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "session/services/KeptWishes.h"
#include "ui/MessageController.h"
#include "ui/WaitingController.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <map>
#include <memory>
#include <random>
#include <utility>

namespace service {

namespace {

constexpr std::string_view IdMark = "{id}";
constexpr int NoAnswer = -1;
constexpr int Expired = 403; // the user hears that he has to sign in again

struct Heard {
    int status;
    const rapidjson::Document& body;
    unsigned scoreNews;
};

// What stands there says nothing about the change, or is no answer of a hall at all.
bool isLost(const Call& call, int status) {
    return status < 0 || status >= 600 || (status >= 502 && status <= 504) || (status == 500 && call.outlivesFaults);
}

void answer(const Call& call, const Heard& heard) {
    if (call.onAnswered) call.onAnswered();
    if (heard.status != 200) {
        const auto reason = call.tips.find(heard.status);
        const char* tip = reason == call.tips.end() ? call.failureTip : reason->second;
        if (tip && heard.status != Expired) MessageController::tipRes("main", tip);
        const std::function<void()>& handler = isLost(call, heard.status) && call.onLost ? call.onLost : call.onFailed;
        if (handler) handler();
        return;
    }
    Reply reply{.body = heard.body, .scoreNews = heard.scoreNews};
    if (call.keys.code) reply.code = JsonUtil::getInt(heard.body, call.keys.code);
    if (call.keys.message) reply.message = JsonUtil::getString(heard.body, call.keys.message);
    if (const auto& handler = reply.code == 0 ? call.onSuccess : call.onRefused) handler(reply);
}

const std::string& currentSession() { return UserManager::getInstance()->user.sessionId; }

// --- Waiting

// Lies over the screen while the player waits for an answer. All that he waits for share it.
class Sign {
public:
    Sign() {
        ++waits()[session_];
        WaitingController::dialog(nullptr, "waiting_global", Delay, true, "");
    }
    ~Sign() {
        if (--waits()[session_] > 0) return;
        waits().erase(session_);
        if (session_ == currentSession()) WaitingController::hideGlobalWaitting(); // else it went with its player
    }
    Sign(const Sign&) = delete;
    Sign& operator=(const Sign&) = delete;

private:
    static constexpr float Delay = 0.3f; // a quick answer needs no sign

    static std::map<std::string, int>& waits() {
        static std::map<std::string, int> bySession;
        return bySession;
    }

    const std::string session_ = currentSession();
};

// --- Wishes

constexpr std::time_t SecondsToRepeat = 24 * 60 * 60;
constexpr float LongestPause = 30; // seconds between two tries
constexpr int PatientLosses = 3;   // of answers, before the player is no longer kept waiting

// A wish from the tap to its answer, or until nobody is there any more who could be answered.
class Wish {
public:
    // By what the player wishes for: a second tap brings a new number for the same thing. Null when there is none.
    static const Wish* find(const std::string& what) {
        const std::shared_ptr<UnderWay> all = ofThePlayer();
        const auto found = all->find(what);
        return found == all->end() ? nullptr : found->second;
    }

    explicit Wish(std::string what)
        : what_(std::move(what)) {
        (*underWay_)[what_] = this;
    }
    ~Wish() { underWay_->erase(what_); }
    Wish(const Wish&) = delete;
    Wish& operator=(const Wish&) = delete;

    bool mayBeRepeated() const {
        return UserManager::getInstance()->hallKnowsWishes && std::time(nullptr) < begun + SecondsToRepeat;
    }
    // The hall has answered: the next one is another wish.
    void settle() const { kept_wishes::forget(what_); }
    // The answer is lost. Returns the seconds until the next try.
    float countLoss() { return std::min(float(1 << std::min(losses_++, 5)), LongestPause); }
    // The hall may answer what it has answered before.
    bool isRepeated() const { return isKept || losses_ > 0; }
    bool isSlow() const {
        return isToldSlow || losses_ >= PatientLosses ||
               Clock::now() - asked_ >= std::chrono::duration<float>(Patience);
    }

    bool isToldSlow = false;
    bool isKept = false;                    // from an earlier visit of the player
    std::time_t begun = std::time(nullptr); // then, too

private:
    using Clock = std::chrono::steady_clock; // which nobody sets back
    using UnderWay = std::map<std::string, const Wish*>;
    static std::shared_ptr<UnderWay> ofThePlayer() { return UserManager::getInstance()->ofThisSignIn<UnderWay>(); }

    const std::shared_ptr<UnderWay> underWay_ = ofThePlayer();
    const std::string what_;
    const Clock::time_point asked_ = Clock::now();
    int losses_ = 0;
};

// --- The way there and back

// A call from the question to its answer.
struct Exchange {
    Call call;
    std::string path;
    unsigned scoreNews = UserManager::getInstance()->scoreNews();
    std::function<void(const Heard&)> tellScreen = {}; // once
    bool isScreenTold = false;
    std::unique_ptr<Sign> sign = {}; // null: nobody waits
    std::unique_ptr<Wish> wish = {}; // null: it may be done twice
};

// What the player reads of a purchase that was made when nobody waited for it any more: else he would buy again.
const char* newsOf(std::string_view path) {
    const bool isPurchase = path.starts_with("/rest/game2/property/buy/") || path.starts_with("/rest/game2/style/");
    return isPurchase ? "buy_property_success" : nullptr;
}

// The same call when nobody waits for its answer: he is told of what he has bought and of what does not come true, and
// finds his words again.
Call unwatched(Call call) {
    const auto giveBack = [draft = call.draft] { keepDraft(draft); };
    call.onAnswered = {};
    call.onSuccess = [news = newsOf(call.path)](const Reply& reply) {
        if (!reply.message.empty()) reply.runMessage();
        if (news) MessageController::tipRes("main", news);
    };
    call.onRefused = [giveBack](const Reply& reply) {
        giveBack();
        reply.runMessage();
    };
    call.onFailed = giveBack;
    call.onLost = {};
    call.owner = {};
    return call;
}

bool isRefused(int status) { return status >= 400 && status < 500; }

void finishChange(Exchange& change, const Heard& heard) {
    change.sign.reset(); // it would lie over what the answer shows
    // Rounds may have been played since the hall has first said how many there are.
    const bool areCoinsOld = change.wish && change.wish->isRepeated();
    if (change.wish && !isLost(change.call, heard.status)) change.wish->settle();
    change.wish.reset();
    const bool isTooLate = change.isScreenTold;
    change.tellScreen(heard);
    if (!change.isScreenTold && change.call.outlivesProgram) answer(unwatched(change.call), heard);
    const bool isKnown = change.isScreenTold && !isTooLate && (heard.status == 200 || isRefused(heard.status));
    if (change.call.changesCoins || areCoinsOld || !isKnown) GameServices::refreshScore();
}

void sendChange(const std::shared_ptr<Exchange>& change);

// The player may go on, and reads that it will be done later.
void letGoOn(Exchange& change) {
    change.sign.reset();
    if (!std::exchange(change.wish->isToldSlow, true)) MessageController::tipRes("main", "wish_waits");
}

// He may go on, and what comes of it later reaches nobody: he may be elsewhere by then. After such a wait he reads why
// nothing happens, also where a quick failure says nothing.
void giveUp(Exchange& exchange) {
    exchange.sign.reset();
    exchange.tellScreen({NoAnswer, rapidjson::Document(), exchange.scoreNews});
    const bool isSilent = !exchange.call.failureTip && !exchange.call.onFailed;
    if (exchange.isScreenTold && isSilent) MessageController::tipRes("main", "msg3");
}

// A hall may also take the question and say nothing.
void watchPatience(const std::shared_ptr<Exchange>& exchange) {
    static int count = 0; // each has a timer of its own
    const auto end = [asked = std::weak_ptr(exchange)](float) {
        const std::shared_ptr<Exchange> exchange = asked.lock();
        if (exchange && exchange->sign) exchange->wish ? letGoOn(*exchange) : giveUp(*exchange);
    };
    qel::QELDirector::getInstance()->schedule(UserManager::getInstance()->forThisUser(end), 0, 0,
                                              exchange->call.patience, {}, "patience " + std::to_string(++count));
}

void sendAgain(const std::shared_ptr<Exchange>& change) {
    const float pause = change->wish->countLoss();
    if (change->wish->isSlow()) letGoOn(*change);
    const auto again = UserManager::getInstance()->forThisUser([change](float) { sendChange(change); });
    const std::string timer = "wish " + change->call.wish;
    qel::QELDirector::getInstance()->unschedule({}, timer); // of the same wish before the player left and came back
    qel::QELDirector::getInstance()->schedule(again, 0, 0, pause, {}, timer);
}

void sendChange(const std::shared_ptr<Exchange>& change) {
    const Call& call = change->call;
    const auto reply = UserManager::getInstance()->forThisUser([change](int status, rapidjson::Document& body) {
        if (isLost(change->call, status) && change->wish && change->wish->mayBeRepeated()) return sendAgain(change);
        if (status == Expired && change->wish) return; // which says nothing about the wish
        finishChange(*change, {status, body, change->scoreNews});
    });
    qel::QELDirector* director = qel::QELDirector::getInstance();
    if (call.method == Method::Delete) return director->httpDeleteGetJson(change->path, call.values, reply);
    std::vector<std::string> headers;
    if (!call.wish.empty()) headers.push_back(std::string(user2::WishHeader) + ": " + call.wish);
    director->httpPostGetJson(change->path, call.values, reply, {}, std::move(headers));
}

void sendReading(const std::shared_ptr<Exchange>& reading) {
    const auto reply = UserManager::getInstance()->forThisUser([reading](int status, rapidjson::Document& body) {
        reading->sign.reset();
        reading->tellScreen({status, body, reading->scoreNews});
    });
    const Call& call = reading->call;
    qel::QELDirector::getInstance()->httpGetJson(reading->path, call.values, reply, call.owner, call.useCache);
}

// Each family of services has its own.
Keys keysOf(std::string_view path) {
    constexpr std::pair<std::string_view, Keys> Families[] = {
        {"/rest/user2/", Account}, {"/rest/game2/", Game}, {"/rest/sns2/", Posts}};
    const auto* family = std::ranges::find_if(Families, [&](const auto& each) { return path.starts_with(each.first); });
    return family == std::end(Families) ? Keys() : family->second;
}

std::string describe(const std::string& path, const Call& wish) {
    std::string what = path;
    for (const auto& [key, value] : wish.values)
        what += '&' + key + '=' + value;
    return wish.wishFor.empty() ? what : what + " for " + wish.wishFor;
}

} // namespace

void Reply::runMessage() const { fn::FunctionFactory::getInstance()->invoke(message, fn::Source::Server); }

void Reply::takeScore(const char* key) const {
    const long long score = JsonUtil::getLong(body, key);
    if (score >= 1 && !UserManager::getInstance()->takeScore(score, scoreNews)) GameServices::refreshScore();
}

std::string newWish() {
    std::random_device device;
    std::string number;
    for (int i = 0; i < 4; ++i)
        number += qel::StringUtil::formatInt("%08x", int(device()));
    return number;
}

std::string pathSegment(std::string_view text) {
    std::string segment = qel::StringUtil::urlEncode(text);
    for (std::size_t plus = segment.find('+'); plus != segment.npos; plus = segment.find('+', plus))
        segment.replace(plus, 1, "%20"); // only a query writes blanks as "+"
    return segment;
}

void ask(Call call) {
    std::string path = call.path;
    if (const std::size_t mark = path.find(IdMark); mark != path.npos) {
        if (call.id.empty() || call.id == "." || call.id == "..") {
            engine::log("No id for %s", path.c_str());
            return;
        }
        path.replace(mark, IdMark.size(), pathSegment(call.id));
    }
    for (const auto& [key, text] : call.texts)
        call.values[key] = qel::StringUtil::urlEncode(text);

    const bool isWish = !call.wish.empty();
    const std::string what = isWish ? describe(path, call) : "";
    if (const Wish* first = isWish ? Wish::find(what) : nullptr) {
        engine::log("%s is under way already", path.c_str());
        if (first->isSlow()) MessageController::tipRes("main", "wish_waits");
        if (call.onAnswered) call.onAnswered(); // his screen may have been opened anew, and the answer is the old one's
        return;
    }
    const auto exchange = std::make_shared<Exchange>(Exchange{std::move(call), std::move(path)});
    if (exchange->call.showsWaiting.value_or(isWish)) exchange->sign = std::make_unique<Sign>();
    if (isWish) exchange->wish = std::make_unique<Wish>(what);
    const bool hallKnowsWishes = UserManager::getInstance()->hallKnowsWishes;
    if (isWish && hallKnowsWishes && exchange->call.outlivesProgram) {
        const Call& wish = exchange->call;
        const kept_wishes::Entry kept = kept_wishes::keep({what, wish.wish, exchange->wish->begun, wish.draft});
        exchange->wish->isKept = kept.number != std::exchange(exchange->call.wish, kept.number);
        exchange->wish->begun = kept.time;
    }
    if (exchange->sign && (hallKnowsWishes || !isWish)) watchPatience(exchange);

    // The answer to a change matters to others than its screen, so the screen leaves the change itself alone.
    const std::function<void(const Heard&)> tell = [exchange = exchange.get()](const Heard& heard) {
        if (!std::exchange(exchange->isScreenTold, true)) answer(exchange->call, heard);
    };
    exchange->tellScreen = qel::QELDirector::getInstance()->whileOwned(exchange->call.owner, tell);
    exchange->call.method == Method::Get ? sendReading(exchange) : sendChange(exchange);
}

void keepDraft(const Draft& draft) {
    if (draft.setting.empty()) return;
    const std::string before = takeDraft(draft.setting);
    const std::string all = before.empty() ? draft.words : before + ' ' + draft.words;
    UserManager::getInstance()->setStringForKey(draft.setting.c_str(), all);
}

std::string takeDraft(const std::string& setting) {
    std::string words = UserManager::getInstance()->getStringForKey(setting.c_str());
    if (!words.empty()) UserManager::getInstance()->setStringForKey(setting.c_str(), "");
    return words;
}

void askForKept() {
    if (!UserManager::getInstance()->hallKnowsWishes) return;
    for (const kept_wishes::Entry& kept : kept_wishes::all()) {
        const std::vector<std::string> parts = qel::StringUtil::splitString(kept.wish, "&");
        Call call{.path = parts.front(),
                  .keys = keysOf(parts.front()),
                  .onSuccess = {},
                  .failureTip = nullptr,
                  .changesCoins = true,
                  .wish = kept.number,
                  .outlivesFaults = true,
                  .outlivesProgram = true,
                  .draft = kept.draft,
                  .showsWaiting = false};
        for (auto part = parts.begin() + 1; part != parts.end(); ++part)
            call.values[part->substr(0, part->find('='))] = part->substr(part->find('=') + 1);
        ask(unwatched(std::move(call)));
    }
}

} // namespace service
