// The players whom the hall knows, and who is signed in. Passwords are kept as salted hashes only.
//
// An account is read from the store when somebody asks for it and changed in place:
//
//     accounts.byId(winner)->score += stake;
//
// Who asks twice gets the same one. It is there until the request ends, or the visit (see Server::visit()), and only
// then what has changed is written: keep ids, not pointers.
#pragma once

#include "hall/Store.h"

#include <boost/json/value.hpp>

#include <cstdint>
#include <ctime>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace hall {

struct Account {
    // What opens the account, as the client numbers it.
    enum class Kind { Password = 1, ThirdParty = 8, Phone = 9, Guest = 10 };
    Kind kind() const { return kindOf(account); }
    static Kind kindOf(const std::string& account);
    // The name of the account that this key opens. Nobody registers under such a name.
    static std::string nameFor(Kind kind, const std::string& key);

    // Coins come, and the history tells the player for what.
    void earn(std::int64_t amount, std::string reason);
    // Coins go: as many as are asked for, or none, and false. What is at stake cannot be spent.
    [[nodiscard]] bool pay(std::int64_t amount, std::string reason);
    std::int64_t free() const { return score - atStake; }

    int id = 0;
    std::string account; // the name to sign in with; a guest's is his credential
    std::string password;
    std::string phone;
    std::string name;
    std::int64_t score = 20000;
    std::int64_t atStake = 0; // of these, in all rounds of his that are still running
    std::string avatar;
    int gender = 0;
    int level = 1;
    std::string levelName = "短工";
    std::vector<int> medals;
    int medal = 0;
    int won = 0;
    int run = 0;
    int played = 0;
    bool frozen = false;
    int gift = 1;                       // the next of the daily gifts
    std::map<std::string, int> rewards; // the day of the last one of each activity
    std::set<int> binders;
    std::set<std::string> blocked;

    struct Change {
        std::string reason;
        std::int64_t amount = 0;
        bool operator==(const Change&) const = default;
    };
    std::vector<Change> changes; // of the score, since the account was last written

    bool operator==(const Account&) const = default;
};

class Accounts {
public:
    Accounts(Store& store, const std::function<std::time_t()>& now)
        : store_(store)
        , now_(now) {}

    // `name` is shown as far as it can be read, and may be empty.
    Account& create(const std::string& account, const std::string& name);
    Account* byId(int id);
    Account* byAccount(const std::string& account);
    Account* byPhone(const std::string& phone);
    // Who of these has blocked the chat. One question serves for all of them, however many they are.
    std::set<int> whoBlocks(const std::string& chat, const std::vector<int>& players);

    // What the hall keeps of a password, as `Account::password`, and whether it was made of this one. Both take long
    // on purpose.
    static std::string keepPassword(const std::string& password);
    static bool isPassword(const std::string& kept, const std::string& password);

    std::string signIn(const Account& account); // the session's id
    void signOut(const std::string& session);
    std::function<void(const std::string& session)> onSignOut;
    // Null when it has ended: by signOut(), or as nobody has used it for a month.
    Account* bySession(const std::string& session);

    // Writes what has changed. The server does so at the end; before that, only who reads the table himself needs it.
    void write();
    // Lets go of the accounts, and of what was not written.
    void forget() { loaded_.clear(); }

    bool isEmpty() const;
    // No round outlives the hall in which it was played.
    void freeStakes();
    // Takes over the accounts and sessions of a file from the time before the store.
    void takeOver(const std::string& jsonFile);

    static std::string newToken();
    // What can be kept of a token: whoever reads it does not have the token.
    static std::string fingerprint(const std::string& token);

private:
    struct Loaded {
        Account now;
        Account stored;
    };
    Account* find(const char* statement, const std::string& value);
    void writeHistory(const Loaded& account);

    Store& store_;
    const std::function<std::time_t()>& now_;
    std::map<int, Loaded> loaded_;
};

// Id, names, score and so on under the keys that the client reads.
boost::json::object userRecord(const Account& account, const std::string& session);

} // namespace hall
