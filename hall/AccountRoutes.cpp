// Signing in and out, and what belongs to the account.
#include "hall/Names.h"
#include "hall/Routes.h"
#include "hall/Terminal.h"

#include "wire/user2.h"

#include <openssl/evp.h>

#include <cstdlib>
#include <utility>

namespace hall {

namespace json = boost::json;

namespace {

bool isForRegistration(const std::string& name) {
    return Account::kindOf(name) == Account::Kind::Password && !readableName(name).empty();
}

std::string decodeBase64(const std::string& text) {
    std::string bytes(text.size(), '\0');
    const int length = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                       reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
    const std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    bytes.resize(length < 0 ? 0 : std::size_t(length) - padding);
    return bytes;
}

// Whoever signs in again stays in the same session.
std::string sessionOf(const Call& call, const Account* account) { return call.account == account ? call.session : ""; }

// A new session for somebody who has proved who he is. `program` is the number by which his program was known before.
std::string openSession(Hall& hall, const Account& account, const std::string& program) {
    std::string session = hall.accounts.signIn(account);
    hall.knownPrograms.know(account.id, session, program);
    return session;
}

std::string cookieOf(const std::string& session) {
    return "JSESSIONID=" + session + "; Path=/; HttpOnly; Max-Age=2592000";
}

// A program from which nobody has signed in yet gets the number of no session, by which it is known again.
Reply autoLogin(Call& call) {
    json::object more = {{user2::SignedIn, call.account != nullptr}, {user2::Config, call.hall.world.record("config")}};
    if (call.account) return signIn(call.hall, *call.account, call.session, std::move(more));
    Reply answer = reply(more);
    if (call.session.empty()) answer.cookie = cookieOf(Accounts::newToken());
    return answer;
}

bool isGuest(const Account* account) {
    return account && account->password.empty() && account->kind() == Account::Kind::Guest;
}

// Of accounts that cost nothing, for all programs together: whoever makes thousands of them could do as much as all of
// them may. It is over soon, so that others do not stay out for long.
constexpr Limit Newcomers{"newcomers", 100, 20};
constexpr int Everybody = 0;

Reply tooManyNewcomers() {
    return reply({{user2::Code, 1}, {user2::Message, "tip:这会儿新来的人太多，请过半分钟再来"}});
}

// A program that has missed the answer asks again with the number that it had before, which nobody else knows. It gets
// the guest who was made for it then, as long as he has not played. Null when too many have come just now.
Account* newGuest(Call& call) {
    constexpr int Nobody = 0;
    constexpr char Place[] = "guest";
    Hall& hall = call.hall;
    const std::string program = call.account ? "" : call.session;
    if (const auto before = program.empty() ? std::nullopt : hall.wishes.answerTo(Nobody, Place, program))
        if (Account* missed = hall.accounts.byId(readNumber<int>(*before)); isGuest(missed) && missed->played == 0)
            return missed;
    if (!hall.limits.take(Everybody, Newcomers)) return nullptr;
    Account& guest = hall.accounts.create(Account::nameFor(Account::Kind::Guest, Accounts::newToken()), "");
    guest.name = "游客" + std::to_string(guest.id);
    if (!program.empty()) hall.wishes.keep(Nobody, Place, program, std::to_string(guest.id));
    return &guest;
}

// The name that a guest gets is all he needs to come back, so nobody can guess it. The names of all other accounts can
// be known, and open nothing here.
Reply guestLogin(Call& call) {
    Account* account = call.hall.accounts.byAccount(call.request.text(user2::LoginName));
    if (!isGuest(account)) account = newGuest(call);
    if (!account) return tooManyNewcomers();
    return signIn(call.hall, *account, sessionOf(call, account));
}

// `otherwise` is what somebody hears who does not know the password. It is checked beside the hall's lock.
Reply openWithPassword(Call& call, const Account& account, std::string given, int otherwise) {
    if (const int seconds = call.hall.passwordTries.begin(account.id, call.session, call.hall.now()); seconds > 0)
        return reply(
            {{user2::Code, 1}, {user2::Message, "tip:密码输错次数过多，请 " + std::to_string(seconds) + " 秒后再试"}});
    return later(Helper::Passwords, [&hall = call.hall, id = account.id, program = call.session,
                                     kept = account.password, given = std::move(given), otherwise] {
        if (!Accounts::isPassword(kept, given)) return refuse(otherwise);
        Reply answer;
        hall.change([&] {
            hall.passwordTries.succeed(id, program);
            Account* account = hall.accounts.byId(id);
            answer = account->frozen ? refuse(user2::FrozenAccount)
                                     : signIn(hall, *account, openSession(hall, *account, program));
        });
        return answer;
    });
}

Reply nameLogin(Call& call) {
    const Account* account = call.hall.accounts.byAccount(call.request.text(user2::LoginName));
    return account ? openWithPassword(call, *account, call.request.text(user2::Password), user2::WrongSecret)
                   : refuse(user2::UnknownAccount);
}

bool isFree(Hall& hall, const std::string& name) {
    constexpr std::size_t Longest = 32; // characters, as the forms take them
    return countCharacters(name) <= Longest && isForRegistration(name) && !isNameOfTheHouse(name) &&
           !hall.accounts.byAccount(name);
}

// Who knows the password of a name that is taken has registered it himself, and missed the answer.
Reply registerAccount(Call& call) {
    const std::string name = call.request.text(user2::LoginName);
    const std::string password = decodeBase64(call.request.text(user2::Password));
    if (password.empty() || password.find('\0') != password.npos) return refuse(400);
    if (const Account* own = call.hall.accounts.byAccount(name))
        return openWithPassword(call, *own, password, user2::NameTaken);
    if (!isFree(call.hall, name)) return refuse(user2::NameTaken);
    return later(Helper::Passwords, [&hall = call.hall, name, password, program = call.session] {
        const std::string kept = Accounts::keepPassword(password);
        Reply answer = refuse(user2::NameTaken); // maybe since a moment ago
        hall.change([&] {
            if (!isFree(hall, name)) return;
            if (!hall.limits.take(Everybody, Newcomers)) return void(answer = tooManyNewcomers());
            Account& account = hall.accounts.create(name, name);
            account.password = kept;
            answer = signIn(hall, account, openSession(hall, account, program));
        });
        return answer;
    });
}

// The module of an outside account brings a key and its proof; the hall takes any that has both. Nobody else reads the
// key: with it he could sign in.
Reply thirdLogin(Call& call) {
    const std::string key = call.request.text(user2::ThirdKey);
    const std::string name = Account::nameFor(Account::Kind::ThirdParty, key);
    constexpr std::size_t LongestKey = 256; // bytes; theirs are much shorter
    Account* account = call.hall.accounts.byAccount(name);
    if (key.empty() || call.request.text(user2::ThirdProof).empty() || (!account && key.size() > LongestKey))
        return reply({{user2::Code, 1}, {user2::Message, "tip:第三方登录失败，请重试"}});
    if (!account && !call.hall.limits.take(Everybody, Newcomers)) return tooManyNewcomers();
    if (!account) account = &call.hall.accounts.create(name, "");
    if (account->name == readableName(key))
        account->name = "牌友" + std::to_string(account->id); // as it was once shown
    return signIn(call.hall, *account, sessionOf(call, account));
}

Reply sendPhoneCode(Call& call) {
    const std::string phone = PhoneCodes::readPhone(call.request.text(user2::Phone));
    if (phone.empty()) return reply({{user2::Code, 1}, {user2::Message, "tip:手机号码有误，请核对"}});
    const std::string program = call.session.empty() ? Accounts::newToken() : call.session;
    constexpr Limit Phones{"phones", 5, 60 * 60}; // nobody has more of them
    const bool isNew = !call.hall.phoneCodes.isSent(phone, program, call.hall.now());
    if (isNew && call.hall.limits.secondsToWait(program, Phones) > 0)
        return reply({{user2::Code, 1}, {user2::Message, "tip:您试了很多手机号码，请过一小时再来"}});
    using Asker = PhoneCodes::Asker;
    const Account* owner = call.hall.accounts.byPhone(phone);
    const Asker asker = !owner                                                ? Asker::Stranger
                        : call.hall.knownPrograms.isKnown(owner->id, program) ? Asker::Player
                                                                              : Asker::ForPlayer;
    const std::string code = call.hall.phoneCodes.create(phone, program, call.hall.now(), asker);
    if (code.empty()) return reply({{user2::Code, 1}, {user2::Message, "tip:现在要验证码的人太多，请稍后再试"}});
    if (isNew) call.hall.limits.count(program, Phones);
    terminal().say("验证码 " + phone + " -> " + code); // the phone network of this hall
    Reply answer = reply({{user2::Code, 0}});
    if (call.session.empty()) answer.cookie = cookieOf(program);
    return answer;
}

// The phone that the code was sent to; "" when it was another one.
std::string readCode(Call& call, const char* number, const char* code) {
    const std::string phone = PhoneCodes::readPhone(call.request.text(number));
    if (phone.empty()) return "";
    return call.hall.phoneCodes.take(phone, call.session, call.request.text(code), call.hall.now());
}

Reply phoneLogin(Call& call) {
    const std::string phone = readCode(call, user2::Phone, user2::PhoneCode);
    if (phone.empty()) return refuse(user2::WrongSecret);
    Account* account = call.hall.accounts.byPhone(phone);
    if (!account) {
        account = &call.hall.accounts.create(Account::nameFor(Account::Kind::Phone, phone),
                                             "牌友" + phone.substr(phone.size() - 4));
        account->phone = phone;
    }
    if (account->frozen) return refuse(user2::FrozenAccount);
    const std::string session = sessionOf(call, account);
    return signIn(call.hall, *account, session.empty() ? openSession(call.hall, *account, call.session) : session);
}

Reply bindPhone(Call& call) {
    const std::string phone = readCode(call, user2::BoundPhone, user2::Proof);
    if (phone.empty()) return refuse(user2::WrongSecret);
    const Account* owner = call.hall.accounts.byPhone(phone);
    if (owner && owner != call.account) return refuse(user2::AlreadyBound); // else he has missed the answer
    call.account->phone = phone;
    call.hall.knownPrograms.know(call.account->id, call.session);
    call.account->binders.insert(user2::binding::Phone);
    return reply({{user2::Code, 0}});
}

// Old cards have 15 digits. New ones have 18, of which the last one follows from the others, so that one notices a
// slip.
bool isCardNumber(const std::string& number) {
    const std::size_t digits = std::min(number.find_first_not_of("0123456789"), number.size());
    if (number.size() == 15) return digits == 15;
    if (number.size() != 18 || digits < 17) return false;
    int sum = 0;
    int weight = 1;
    for (int i = 16; i >= 0; --i) {
        weight = weight * 2 % 11;
        sum += weight * (number[std::size_t(i)] - '0');
    }
    const char last = number.back() == 'x' ? 'X' : number.back();
    return last == "10X98765432"[sum % 11];
}

// A name and its number. The hall looks at them and keeps neither.
Reply bindIdCard(Call& call) {
    const std::string name = call.request.text(user2::CardName);
    if (!isCardNumber(call.request.text(user2::Proof)) || name.empty() || name.find_first_of("0123456789") != name.npos)
        return reply({{user2::Code, 1}, {user2::Message, "tip:姓名或证件号码有误，请核对"}});
    call.account->binders.insert(user2::binding::IdentityCard);
    return reply({{user2::Code, 0}});
}

Reply bind(Call& call) {
    const int type = call.request.number(user2::Kind);
    if (type == user2::binding::Phone) return bindPhone(call);
    if (type == user2::binding::IdentityCard) return bindIdCard(call);
    if (type != user2::binding::Outside || call.request.text(user2::Proof).empty()) return refuse(400);
    call.account->binders.insert(user2::binding::Outside);
    return reply({{user2::Code, 0}});
}

Reply listBinders(Call& call) {
    json::array binders;
    for (const int binder : call.account->binders)
        binders.push_back({{user2::Binding, binder}, {user2::BindingState, 0}});
    return reply(binders);
}

json::object ownRecord(Hall& hall, const Account& account, const std::string& session) {
    json::object record = userRecord(account, session);
    record[user2::Memberships] = hall.memberships.list(account.id);
    json::object& preferences = record[user2::Preferences].as_object();
    preferences[preference::Recommendations] = int(!hall.world.records("applications").empty());
    for (const auto& [key, limit] : coinLimits(account))
        preferences[key] = limit;
    return record;
}

Reply wealth(Call& call) {
    const json::object user = ownRecord(call.hall, *call.account, call.session);
    json::object part;
    for (const char* key : {user2::Name, user2::Avatar, user2::Gender, user2::Coins, user2::Level, user2::LevelName,
                            user2::Memberships, user2::Medals, user2::Medal, user2::Won, user2::RunAway, user2::Played})
        part[key] = user.at(key);
    part[user2::Preferences] = coinLimits(*call.account); // what a round can change of his preferences
    return reply(part);
}

Reply profile(Call& call) { return reply(ownRecord(call.hall, *call.account, call.session)); }

Reply logout(Call& call) {
    const Account* account = call.account;
    const bool canComeBack = account && !(account->password.empty() && account->phone.empty());
    if (canComeBack)
        call.hall.knownPrograms.know(account->id, call.session); // he may be here since before that was kept
    call.hall.accounts.signOut(call.session);
    return reply({{user2::Code, 0}});
}

constexpr RequestKeys Credentials{user2::LoginName, user2::Password};

constexpr Route routes[] = {
    {"POST", "/rest/user2/login/auto", user2::FewDetails, false, autoLogin},
    {"POST", "/rest/user2/login/guest", RequestKeys{user2::LoginName} + user2::AllDetails, false, guestLogin},
    {"POST", "/rest/user2/login/third", RequestKeys{user2::ThirdKey, user2::ThirdProof} + user2::AllDetails, false,
     thirdLogin},
    {"POST", "/rest/user2/login/name", Credentials + user2::DetailsWithoutLocation, false, nameLogin},
    {"POST", "/rest/user2/user", Credentials + user2::AllDetails, false, registerAccount},
    {"POST", "/rest/user2/login/mobile/verify", {user2::Phone}, false, sendPhoneCode},
    {"POST", "/rest/user2/login/mobile", RequestKeys{user2::Phone, user2::PhoneCode} + user2::AllDetails, false,
     phoneLogin},
    {"POST", "/rest/user2/binder", {maybe(user2::CardName), user2::Proof, user2::Kind}, true, bind},
    {"GET", "/rest/user2/binders", {}, true, listBinders},
    {"GET", "/rest/user2/user/wealth", {}, true, wealth},
    {"GET", "/rest/user2/user", {}, true, profile},
    {"POST", "/rest/user2/logout", {}, true, logout},
};

// Who comes for the first time finds a gift in his mail, and a word of the customer service that leads there.
void welcome(Hall& hall, Account& account) {
    if (account.rewards.contains("welcome")) return;
    account.rewards["welcome"] = today(hall);
    sendMail(hall, account.id, {"欢迎来到牌厅", "送您 3000 金币，祝您玩得开心。", 3000});
    hall.items.welcome(account.id);
    hall.inhabitants.welcome(account.id);
}

} // namespace

std::span<const Route> accountRoutes() { return routes; }

Reply signIn(Hall& hall, Account& account, std::string session, json::object more) {
    if (session.empty())
        session = hall.accounts.signIn(account);
    else
        hall.leaveTables(session); // who signs in sits at none: a line that he still has there is dead
    welcome(hall, account);
    hall.whereabouts.signIn(account.id);
    json::object body = ownRecord(hall, account, session);
    // The lobby marks the chats when one of them has something new.
    if (const auto unseen = hall.chats.unseen(account.id, 0))
        body[user2::Preferences].as_object()["push_msg_session"] = unseen->key;
    body[user2::Once] = Wishes::Header; // whoever names his wishes there may ask again
    for (const auto& [key, value] : more)
        body[key] = value;
    Reply signedIn = reply(body);
    signedIn.cookie = cookieOf(session);
    return signedIn;
}

} // namespace hall
