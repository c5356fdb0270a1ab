#include "hall/Accounts.h"

#include "hall/Message.h"
#include "hall/Names.h"

#include "wire/user2.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>
#include <boost/json/value_from.hpp>
#include <boost/json/value_to.hpp>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <fstream>
#include <sstream>

namespace hall {

namespace json = boost::json;

namespace {

constexpr std::time_t Day = 24 * 60 * 60;

// Sessions go by the machine's clock, like the cookies of the programs that have them.
constexpr std::time_t LongestPause = 30 * Day;
std::time_t machineTime() { return std::time(nullptr); }

std::string toHex(const unsigned char* bytes, std::size_t count) {
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (std::size_t i = 0; i < count; ++i) {
        text += digits[bytes[i] >> 4];
        text += digits[bytes[i] & 15];
    }
    return text;
}

std::string hash(const std::string& password, const std::string& salt) {
    unsigned char key[32];
    PKCS5_PBKDF2_HMAC(password.data(), int(password.size()), reinterpret_cast<const unsigned char*>(salt.data()),
                      int(salt.size()), 50000, EVP_sha256(), sizeof key, key);
    return toHex(key, sizeof key);
}

// How the names of accounts begin that are opened by something else than a password.
constexpr std::pair<Account::Kind, std::string_view> Beginnings[] = {
    {Account::Kind::ThirdParty, "third-"}, {Account::Kind::Phone, "phone-"}, {Account::Kind::Guest, "guest-"}};

// The columns of the table, beside the members they stand for.
template <class Self, class Visit>
void eachField(Self& account, Visit visit) {
    visit("id", account.id);
    visit("account", account.account);
    visit("password", account.password);
    visit("phone", account.phone);
    visit("name", account.name);
    visit("score", account.score);
    visit("avatar", account.avatar);
    visit("gender", account.gender);
    visit("level", account.level);
    visit("levelName", account.levelName);
    visit("medals", account.medals);
    visit("medal", account.medal);
    visit("won", account.won);
    visit("run", account.run);
    visit("played", account.played);
    visit("frozen", account.frozen);
    visit("gift", account.gift);
    visit("rewards", account.rewards);
    visit("binders", account.binders);
    visit("blocked", account.blocked);
    visit("atStake", account.atStake);
}

// Lists are kept as JSON.
template <class Member>
Value toValue(const Member& member) {
    if constexpr (std::is_constructible_v<Value, Member>)
        return member;
    else
        return json::serialize(json::value_from(member));
}

template <class Member>
void read(const Row& row, std::size_t column, Member& member) {
    if constexpr (std::is_arithmetic_v<Member>)
        member = static_cast<Member>(row.number(column));
    else if constexpr (std::is_same_v<Member, std::string>)
        member = row.text(column);
    else
        member = json::value_to<Member>(json::parse(row.text(column)));
}

// "id, account, ..." or "?, ?, ..."
std::string listColumns(bool asValues) {
    std::string list;
    const Account any;
    eachField(any, [&](const char* name, const auto&) {
        list += list.empty() ? "" : ", ";
        list += asValues ? "?" : name;
    });
    return list;
}

void store(Store& store, const Account& account) {
    static const std::string statement =
        "INSERT OR REPLACE INTO accounts(" + listColumns(false) + ") VALUES(" + listColumns(true) + ")";
    std::vector<Value> values;
    eachField(account, [&](const char*, const auto& member) { values.push_back(toValue(member)); });
    store.runWith(statement.c_str(), values);
}

} // namespace

Account::Kind Account::kindOf(const std::string& account) {
    for (const auto& [kind, beginning] : Beginnings)
        if (account.starts_with(beginning)) return kind;
    return Kind::Password;
}

std::string Account::nameFor(Kind kind, const std::string& key) {
    const auto known = std::ranges::find(Beginnings, kind, &std::pair<Kind, std::string_view>::first);
    return (known == std::end(Beginnings) ? "" : std::string(known->second)) + key;
}

void Account::earn(std::int64_t amount, std::string reason) {
    if (amount <= 0) return;
    score += amount;
    changes.push_back({std::move(reason), amount});
}

bool Account::pay(std::int64_t amount, std::string reason) {
    if (amount < 0 || amount > free()) return false;
    if (amount == 0) return true;
    score -= amount;
    changes.push_back({std::move(reason), -amount});
    return true;
}

Account& Accounts::create(const std::string& name, const std::string& shownName) {
    constexpr int firstId = 100201;
    Account account;
    account.id = int(store_.run("SELECT max(id) + 1 FROM accounts").front().number(0));
    if (account.id < firstId) account.id = firstId;
    account.account = name;
    account.name = readableName(shownName);
    if (account.name.empty()) account.name = "牌友" + std::to_string(account.id);
    account.gender = account.id % 2;
    store(store_, account);
    Loaded& loaded = loaded_.insert_or_assign(account.id, Loaded{account, account}).first->second;
    loaded.stored.score = 0; // the history begins with what everybody is given
    loaded.now.changes.push_back({"新人礼金", account.score});
    return loaded.now;
}

Account* Accounts::byId(int id) {
    if (const auto loaded = loaded_.find(id); loaded != loaded_.end()) return &loaded->second.now;
    static const std::string statement = "SELECT " + listColumns(false) + " FROM accounts WHERE id = ?";
    const std::vector<Row> rows = store_.run(statement.c_str(), id);
    if (rows.empty()) return nullptr;
    Account account;
    std::size_t column = 0;
    eachField(account, [&](const char*, auto& member) { read(rows.front(), column++, member); });
    return &loaded_.emplace(id, Loaded{account, account}).first->second.now;
}

Account* Accounts::byAccount(const std::string& name) {
    return find("SELECT id FROM accounts WHERE account = ? ORDER BY id LIMIT 1", name);
}

Account* Accounts::byPhone(const std::string& phone) {
    return find("SELECT id FROM accounts WHERE phone = ? ORDER BY id LIMIT 1", phone);
}

Account* Accounts::find(const char* statement, const std::string& value) {
    if (value.empty()) return nullptr;
    write();
    const std::vector<Row> rows = store_.run(statement, value);
    return rows.empty() ? nullptr : byId(int(rows.front().number(0)));
}

std::set<int> Accounts::whoBlocks(const std::string& chat, const std::vector<int>& players) {
    write();
    std::set<int> blockers;
    for (const Row& row : store_.run("SELECT id FROM accounts WHERE id IN (SELECT value FROM json_each(?)) "
                                     "AND EXISTS(SELECT 1 FROM json_each(blocked) WHERE value = ?)",
                                     json::serialize(json::value_from(players)), chat))
        blockers.insert(int(row.number(0)));
    return blockers;
}

std::string Accounts::keepPassword(const std::string& password) {
    const std::string salt = newToken();
    return salt + "$" + hash(password, salt);
}

bool Accounts::isPassword(const std::string& kept, const std::string& password) {
    const std::size_t end = kept.find('$');
    if (end == std::string::npos) return false;
    const std::string given = hash(password, kept.substr(0, end));
    const std::string right = kept.substr(end + 1);
    return given.size() == right.size() && CRYPTO_memcmp(given.data(), right.data(), right.size()) == 0;
}

std::string Accounts::newToken() {
    unsigned char bytes[16];
    RAND_bytes(bytes, sizeof bytes);
    return toHex(bytes, sizeof bytes);
}

std::string Accounts::fingerprint(const std::string& token) {
    unsigned char bytes[32];
    EVP_Digest(token.data(), token.size(), bytes, nullptr, EVP_sha256(), nullptr);
    return toHex(bytes, sizeof bytes);
}

std::string Accounts::signIn(const Account& account) {
    const std::string session = newToken();
    store_.run("DELETE FROM sessions WHERE used <= ?", machineTime() - LongestPause);
    store_.run("INSERT INTO sessions(id, account, used) VALUES(?, ?, ?)", session, account.id, machineTime());
    return session;
}

void Accounts::signOut(const std::string& session) {
    store_.run("DELETE FROM sessions WHERE id = ?", session);
    if (onSignOut) onSignOut(session);
}

Account* Accounts::bySession(const std::string& session) {
    const std::time_t now = machineTime();
    const std::vector<Row> rows =
        store_.run("SELECT account, used FROM sessions WHERE id = ? AND used > ?", session, now - LongestPause);
    if (rows.empty()) return nullptr;
    if (rows.front().number(1) <= now - Day) store_.run("UPDATE sessions SET used = ? WHERE id = ?", now, session);
    return byId(int(rows.front().number(0)));
}

void Accounts::write() {
    for (auto& [id, account] : loaded_)
        if (account.now != account.stored) {
            store(store_, account.now);
            writeHistory(account);
            account.now.changes.clear();
            account.stored = account.now;
        }
}

// The amounts add up to the score, whoever has changed it.
void Accounts::writeHistory(const Loaded& account) {
    std::int64_t total = account.stored.score;
    const auto write = [&](const std::string& reason, std::int64_t amount) {
        total += amount;
        store_.run("INSERT INTO score_changes(account, time, reason, amount, total) VALUES(?, ?, ?, ?, ?)",
                   account.now.id, now_(), reason, amount, total);
    };
    std::int64_t unexplained = account.now.score - account.stored.score;
    for (const Account::Change& change : account.now.changes)
        unexplained -= change.amount;
    if (unexplained != 0) write("其他", unexplained);
    for (const Account::Change& change : account.now.changes)
        write(change.reason, change.amount);
}

void Accounts::freeStakes() { store_.run("UPDATE accounts SET atStake = 0 WHERE atStake != 0"); }

bool Accounts::isEmpty() const { return store_.run("SELECT id FROM accounts LIMIT 1").empty(); }

void Accounts::takeOver(const std::string& jsonFile) {
    std::stringstream text;
    text << std::ifstream(jsonFile).rdbuf();
    json::parse_options options;
    options.allow_invalid_utf8 = true; // names were not looked at in those days
    const json::value root = json::parse(text.str(), {}, options);
    for (const json::value& record : root.at("accounts").as_array()) {
        if (!isText(json::serialize(record))) continue;
        Account account;
        eachField(account, [&](const char* name, auto& member) {
            if (const json::value* value = record.as_object().if_contains(name))
                member = json::value_to<std::decay_t<decltype(member)>>(*value);
        });
        store(store_, account);
    }
    for (const auto& [session, account] : root.at("sessions").as_object())
        store_.run("INSERT INTO sessions(id, account, used) VALUES(?, ?, ?)", std::string(session),
                   account.to_number<int>(), machineTime());
}

json::object userRecord(const Account& account, const std::string& session) {
    return {{user2::Number, account.id},
            {user2::Session, session},
            {user2::Account, account.account},
            {user2::Name, account.name},
            {user2::Coins, account.score},
            {user2::Avatar, account.avatar},
            {user2::Gender, account.gender},
            {user2::Kind, int(account.kind())},
            {user2::Won, account.won},
            {user2::RunAway, account.run},
            {user2::Played, account.played},
            {user2::LevelName, account.levelName},
            {user2::Level, account.level},
            {user2::Medals, json::value_from(account.medals)},
            {user2::Medal, account.medal},
            {user2::Memberships, json::array()},
            {user2::Preferences,
             {{preference::Rankings, 1},
              {preference::AddMenu, 1},
              {preference::GivesItems, 1},
              {preference::ItemShop, 1},
              {preference::Recommendations, 1},
              {preference::Earnings, 1}}}};
}

} // namespace hall
