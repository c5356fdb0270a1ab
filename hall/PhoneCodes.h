// The codes that were sent to phones. One opens its own number, once, within ten minutes, and only for who knows it:
// after a few wrong tries the number has to wait for the end of its time.
#pragma once

#include <ctime>
#include <map>
#include <string>

namespace hall {

class PhoneCodes {
public:
    // A new code for the number, in place of its last one; "" while it has to wait. A number may have its country in
    // front: "852-13800138000".
    std::string create(const std::string& number, std::time_t now);
    // Uses up the code. The number may come without the country that it was asked for with.
    bool take(const std::string& number, const std::string& code, std::time_t now);
    // The code that was sent last, "" when none was.
    std::string find(const std::string& number) const;

private:
    struct Code {
        std::string code;
        std::time_t end;
        int tries;
    };
    std::map<std::string, Code> codes_; // by number
};

} // namespace hall
