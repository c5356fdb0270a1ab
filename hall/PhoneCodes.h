// The codes that were sent to phones. One opens its own number, once, within ten minutes, and only for who knows it:
// after a few wrong tries the number has to wait for the end of its time.
//
// A phone has its country in front, "852-13800138000", unless that is 86. There is one code for the digits, whatever
// country stands before them: it remembers which.
#pragma once

#include <ctime>
#include <map>
#include <string>

namespace hall {

class PhoneCodes {
public:
    // The phone that a text names; "" when it is none.
    static std::string readPhone(const std::string& text);

    // A new code for the phone, in place of the last one for its digits; "" while they have to wait.
    std::string create(const std::string& phone, std::time_t now);
    // Uses up the code and returns the phone that it was sent to; "" when it is not that code. The number may come
    // without the country that it was asked for with.
    std::string take(const std::string& number, const std::string& code, std::time_t now);
    // The code that was sent to the phone last, "" when none was.
    std::string find(const std::string& phone) const;

private:
    struct Code {
        std::string phone;
        std::string code;
        std::time_t end;
        int tries;
    };
    std::map<std::string, Code> codes_; // by the digits
};

} // namespace hall
