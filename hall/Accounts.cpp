#include "hall/Accounts.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>
#include <boost/json/value_from.hpp>
#include <boost/json/value_to.hpp>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace hall {

namespace json = boost::json;

namespace {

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

template <class Find>
Account* find(std::map<int, Account>& accounts, Find matches) {
    for (auto& [id, account] : accounts)
        if (matches(account)) return &account;
    return nullptr;
}

// Names in the file, beside the members they stand for.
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
}

} // namespace

Account& Accounts::create(const std::string& account, const std::string& name) {
    Account& created = accounts_[++lastId_];
    created.id = lastId_;
    created.account = account;
    created.name = name;
    created.gender = lastId_ % 2;
    return created;
}

Account* Accounts::byId(int id) {
    const auto account = accounts_.find(id);
    return account == accounts_.end() ? nullptr : &account->second;
}

Account* Accounts::byAccount(const std::string& name) {
    if (name.empty()) return nullptr;
    return find(accounts_, [&](const Account& account) { return account.account == name; });
}

Account* Accounts::byPhone(const std::string& phone) {
    if (phone.empty()) return nullptr;
    return find(accounts_, [&](const Account& account) { return account.phone == phone; });
}

void Accounts::setPassword(Account& account, const std::string& password) {
    const std::string salt = newToken();
    account.password = salt + "$" + hash(password, salt);
}

bool Accounts::isPassword(const Account& account, const std::string& password) {
    const std::size_t end = account.password.find('$');
    if (end == std::string::npos) return false;
    const std::string given = hash(password, account.password.substr(0, end));
    const std::string kept = account.password.substr(end + 1);
    return given.size() == kept.size() && CRYPTO_memcmp(given.data(), kept.data(), kept.size()) == 0;
}

std::string Accounts::newToken() {
    unsigned char bytes[16];
    RAND_bytes(bytes, sizeof bytes);
    return toHex(bytes, sizeof bytes);
}

std::string Accounts::signIn(const Account& account) {
    const std::string session = newToken();
    sessions_[session] = account.id;
    return session;
}

void Accounts::signOut(const std::string& session) { sessions_.erase(session); }

Account* Accounts::bySession(const std::string& session) {
    const auto entry = sessions_.find(session);
    return entry == sessions_.end() ? nullptr : byId(entry->second);
}

void Accounts::load(const std::string& file) {
    if (!std::filesystem::exists(file)) return;
    try {
        read(file);
    } catch (const std::exception& error) {
        *this = {};
        std::filesystem::rename(file, file + ".broken"); // somebody may mend it
        std::fprintf(stderr, "hall: %s: %s; it is kept as %s.broken\n", file.c_str(), error.what(), file.c_str());
    }
}

void Accounts::read(const std::string& file) {
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    const json::value root = json::parse(text.str());
    for (const json::value& record : root.at("accounts").as_array()) {
        Account account;
        eachField(account, [&](const char* name, auto& member) {
            if (const json::value* value = record.as_object().if_contains(name))
                member = json::value_to<std::decay_t<decltype(member)>>(*value);
        });
        lastId_ = std::max(lastId_, account.id);
        accounts_[account.id] = std::move(account);
    }
    sessions_ = json::value_to<std::map<std::string, int>>(root.at("sessions"));
}

void Accounts::save(const std::string& file) const {
    json::array accounts;
    for (const auto& [id, account] : accounts_) {
        json::object record;
        eachField(account, [&](const char* name, const auto& member) { record[name] = json::value_from(member); });
        accounts.push_back(std::move(record));
    }
    // The old file stays until the new one is whole.
    const std::string part = file + ".part";
    std::ofstream out(part);
    std::error_code failed;
    std::filesystem::permissions(part, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write,
                                 failed);
    out << json::serialize(json::object{{"accounts", std::move(accounts)}, {"sessions", json::value_from(sessions_)}});
    out.close();
    if (out && !failed) std::filesystem::rename(part, file, failed);
    if (!out || failed) std::fprintf(stderr, "hall: %s cannot be written\n", file.c_str());
}

json::object userRecord(const Account& account, const std::string& session) {
    return {{"b", account.id},      {"C", session},
            {"a", account.account}, {"r", account.name},
            {"U", account.score},   {"s", account.avatar},
            {"q", account.gender},  {"t", 1},
            {"M", account.won},     {"N", account.run},
            {"O", account.played},  {"Q", account.levelName},
            {"P", account.level},   {"S", json::value_from(account.medals)},
            {"R", account.medal},   {"Y", json::array()},
            {"T", json::object()}};
}

} // namespace hall
