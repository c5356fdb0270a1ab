// Signing in and out, and what belongs to the account.
#include "hall/Routes.h"

#include <openssl/evp.h>

#include <cstdio>
#include <cstdlib>
#include <utility>

namespace hall {

namespace json = boost::json;

namespace {

// What the client shows a text of its own for.
constexpr int WrongSecret = 422;
constexpr int AlreadyBound = 426;
constexpr int UnknownAccount = 431;
constexpr int FrozenAccount = 433;
constexpr int NameTaken = 409;

// The names of accounts that are opened by something else than a password begin with it. Nobody registers under one.
constexpr std::string_view Guest = "guest-";
constexpr std::string_view ThirdParty = "third-";
constexpr std::string_view Phone = "phone-";

bool isForRegistration(const std::string& name) {
    for (const std::string_view kind : {Guest, ThirdParty, Phone})
        if (name.starts_with(kind)) return false;
    return name.find_first_not_of(" \t\r\n") != name.npos;
}

std::string decodeBase64(const std::string& text) {
    std::string bytes(text.size(), '\0');
    const int length = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                       reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
    const std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    bytes.resize(length < 0 ? 0 : std::size_t(length) - padding);
    return bytes;
}

Reply autoLogin(Call& call) {
    json::object more = {{"E", call.account != nullptr}, {"F", call.hall.world.record("config")}};
    if (!call.account) return reply(more);
    return signIn(call, *call.account, std::move(more));
}

// The name that a guest gets is all he needs to come back, so nobody can guess it. The names of all other accounts can
// be known, and open nothing here.
Reply guestLogin(Call& call) {
    Accounts& accounts = call.hall.accounts;
    Account* account = accounts.byAccount(call.request.text("f"));
    if (!account || !account->password.empty() || !account->account.starts_with(Guest)) {
        account = &accounts.create(std::string(Guest) + Accounts::newToken(), "");
        account->name = "游客" + std::to_string(account->id);
    }
    return signIn(call, *account);
}

Reply nameLogin(Call& call) {
    Account* account = call.hall.accounts.byAccount(call.request.text("f"));
    if (!account) return refuse(UnknownAccount);
    if (!Accounts::isPassword(*account, call.request.text("g"))) return refuse(WrongSecret);
    if (account->frozen) return refuse(FrozenAccount);
    return signIn(call, *account);
}

// Who knows the password of a name that is taken has registered it himself, and missed the answer.
Reply registerAccount(Call& call) {
    const std::string name = call.request.text("f");
    const std::string password = decodeBase64(call.request.text("g"));
    if (!isForRegistration(name)) return refuse(NameTaken);
    if (Account* own = call.hall.accounts.byAccount(name))
        return !own->frozen && Accounts::isPassword(*own, password) ? signIn(call, *own) : refuse(NameTaken);
    Account& account = call.hall.accounts.create(name, name);
    Accounts::setPassword(account, password);
    return signIn(call, account);
}

// The module of an outside account brings a name and its proof; the hall takes any that has both.
Reply thirdLogin(Call& call) {
    const std::string name = call.request.text("H");
    const std::string key = std::string(ThirdParty) + name;
    if (name.empty() || call.request.text("G").empty()) return reply({{"D", 1}, {"A", "tip:第三方登录失败，请重试"}});
    Account* account = call.hall.accounts.byAccount(key);
    return signIn(call, account ? *account : call.hall.accounts.create(key, name));
}

// A number may come with its country in front: "852-13800138000".
bool isPhone(const std::string& number) {
    const std::string_view digits = std::string_view(number).substr(number.find('-') + 1);
    return digits.size() >= 8 && digits.find_first_not_of("0123456789") == digits.npos;
}

Reply sendPhoneCode(Call& call) {
    const std::string number = call.request.text("I");
    if (!isPhone(number)) return reply({{"D", 1}, {"A", "tip:手机号码有误，请核对"}});
    const std::string code = call.hall.phoneCodes.create(number, call.hall.now());
    if (code.empty()) return reply({{"D", 1}, {"A", "tip:验证码输错次数过多，请十分钟后再试"}});
    std::printf("验证码 %s -> %s\n", number.c_str(), code.c_str()); // the phone network of this hall
    std::fflush(stdout);
    return reply({{"D", 0}});
}

Reply phoneLogin(Call& call) {
    const std::string number = call.request.text("I");
    if (!call.hall.phoneCodes.take(number, call.request.text("J"), call.hall.now())) return refuse(WrongSecret);
    Account* account = call.hall.accounts.byPhone(number);
    if (!account) {
        account = &call.hall.accounts.create(std::string(Phone) + number, "牌友" + number.substr(number.size() - 4));
        account->phone = number;
    }
    if (account->frozen) return refuse(FrozenAccount);
    return signIn(call, *account);
}

constexpr int OutsideBinding = 8;
constexpr int PhoneBinding = 9;
constexpr int IdCardBinding = 13;

Reply bindPhone(Call& call) {
    const std::string number = call.request.text("n");
    if (!call.hall.phoneCodes.take(number, call.request.text("C"), call.hall.now())) return refuse(WrongSecret);
    if (call.hall.accounts.byPhone(number)) return refuse(AlreadyBound);
    call.account->phone = number;
    call.account->binders.insert(PhoneBinding);
    return reply({{"D", 0}});
}

// A name and its number. The hall looks at them and keeps neither.
Reply bindIdCard(Call& call) {
    const std::string number = call.request.text("C");
    const bool isNumber = (number.size() == 15 || number.size() == 18) &&
                          number.find_first_not_of("0123456789") >= number.size() - 1 &&
                          std::string_view("0123456789Xx").find(number.back()) != std::string_view::npos;
    if (!isNumber || call.request.text("n").empty()) return reply({{"D", 1}, {"A", "tip:姓名或证件号码有误，请核对"}});
    call.account->binders.insert(IdCardBinding);
    return reply({{"D", 0}});
}

Reply bind(Call& call) {
    const int type = call.request.number("t");
    if (type == PhoneBinding) return bindPhone(call);
    if (type == IdCardBinding) return bindIdCard(call);
    if (type != OutsideBinding || call.request.text("C").empty()) return refuse(400);
    call.account->binders.insert(OutsideBinding);
    return reply({{"D", 0}});
}

Reply listBinders(Call& call) {
    json::array binders;
    for (const int binder : call.account->binders)
        binders.push_back({{"40", binder}, {"N", 0}});
    return reply(binders);
}

json::object ownRecord(Call& call, const Account& account, const std::string& session) {
    json::object record = userRecord(account, session);
    record["Y"] = call.hall.memberships.list(account.id);
    record["T"].as_object()["f"] = int(!call.hall.world.records("applications").empty());
    return record;
}

Reply wealth(Call& call) {
    const json::object user = ownRecord(call, *call.account, call.session);
    json::object part;
    for (const char* key : {"U", "P", "Q", "Y", "S", "R", "M", "N", "O"})
        part[key] = user.at(key);
    return reply(part);
}

Reply profile(Call& call) { return reply(ownRecord(call, *call.account, call.session)); }

Reply logout(Call& call) {
    call.hall.accounts.signOut(call.session);
    return reply({{"D", 0}});
}

constexpr Route routes[] = {
    {"POST", "/rest/user2/login/auto", "11 k d e", false, autoLogin},
    {"POST", "/rest/user2/login/guest", "f " HALL_CLIENT_KEYS " j", false, guestLogin},
    {"POST", "/rest/user2/login/third", "H G " HALL_CLIENT_KEYS " j", false, thirdLogin},
    {"POST", "/rest/user2/login/name", "f g " HALL_CLIENT_KEYS, false, nameLogin},
    {"POST", "/rest/user2/user", "f g " HALL_CLIENT_KEYS " j", false, registerAccount},
    {"POST", "/rest/user2/login/mobile/verify", "I", false, sendPhoneCode},
    {"POST", "/rest/user2/login/mobile", "I J " HALL_CLIENT_KEYS " j", false, phoneLogin},
    {"POST", "/rest/user2/binder", "n? C t", true, bind},
    {"GET", "/rest/user2/binders", "", true, listBinders},
    {"GET", "/rest/user2/user/wealth", "", true, wealth},
    {"GET", "/rest/user2/user", "", true, profile},
    {"POST", "/rest/user2/logout", "", true, logout},
};

// Who comes for the first time finds a gift in his mail, and a word of the customer service that leads there.
void welcome(Hall& hall, Account& account) {
    if (account.rewards.contains("welcome")) return;
    account.rewards["welcome"] = today(hall);
    sendMail(hall, account.id, {"欢迎来到牌厅", "送您 3000 金币，祝您玩得开心。", 3000});
    hall.inhabitants.welcome(account.id);
}

} // namespace

std::span<const Route> accountRoutes() { return routes; }

Reply signIn(Call& call, Account& account, json::object more) {
    const std::string session = call.account == &account ? call.session : call.hall.accounts.signIn(account);
    welcome(call.hall, account);
    json::object body = ownRecord(call, account, session);
    // The lobby marks the chats when one of them has something new.
    if (const auto unseen = call.hall.chats.unseen(account.id, 0))
        body["T"].as_object()["push_msg_session"] = unseen->key;
    body["once"] = Wishes::Header; // whoever names his wishes there may ask again
    for (const auto& [key, value] : more)
        body[key] = value;
    Reply signedIn = reply(body);
    signedIn.cookie = "JSESSIONID=" + session + "; Path=/; HttpOnly; Max-Age=2592000";
    return signedIn;
}

} // namespace hall
