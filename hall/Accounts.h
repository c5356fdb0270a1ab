// The players whom the hall knows, and who is signed in. Passwords are kept as salted hashes only.
#pragma once

#include <boost/json/value.hpp>

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace hall {

struct Account {
    int id = 0;
    std::string account; // the name to sign in with; a guest's is his credential
    std::string password;
    std::string phone;
    std::string name;
    std::int64_t score = 20000;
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
    int gift = 1;                       // the day of the gift that waits; 0 when it was taken
    std::map<std::string, int> rewards; // the day of the last one of each activity
    std::set<int> binders;
    std::set<std::string> blocked;
};

class Accounts {
public:
    Account& create(const std::string& account, const std::string& name);
    Account* byId(int id);
    Account* byAccount(const std::string& account);
    Account* byPhone(const std::string& phone);

    static void setPassword(Account& account, const std::string& password);
    static bool isPassword(const Account& account, const std::string& password);

    std::string signIn(const Account& account); // the session's id
    void signOut(const std::string& session);
    Account* bySession(const std::string& session);

    void load(const std::string& file); // a missing file is an empty hall, and so is a damaged one, which is kept
    void save(const std::string& file) const;

    static std::string newToken();

private:
    void read(const std::string& file); // throws when something is wrong with it

    std::map<int, Account> accounts_;
    std::map<std::string, int> sessions_;
    int lastId_ = 100200;
};

// Id, names, score and so on under the keys that the client reads.
boost::json::object userRecord(const Account& account, const std::string& session);

} // namespace hall
