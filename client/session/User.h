// The signed-in user, and the records that the server keeps about the account.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// A plain value: screens may keep a copy.
struct User {
    int id = 0; // also the suffix of every per-user setting
    std::int64_t score = 0;
    std::string account;
    std::string realName; // the display name
    std::string sessionId;
    std::string levelName;
    int level = 0;  // 1 or more once the record was read
    int gender = 0; // 1 female
    std::int64_t winCount = 0;
    std::int64_t runCount = 0; // games run away from
    std::int64_t playCount = 0;
    int userType = 0;
    std::string avatar;
    std::vector<int> medals;
    int medalId = 0; // the medal that is shown
};

// A service that the account has, such as a membership.
struct UserService {
    int valueB = 0;
    int type = 0;
    std::string description;
};

// An outside account bound to this one.
struct UserBinder {
    int bindType = 0;
    int state = 0; // 0: the binding is valid
};
