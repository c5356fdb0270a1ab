// The codes that were sent to phones. One opens its own number, within ten minutes, and only for the program that asked
// for it.
//
// So a stranger who asks for somebody's phone and guesses neither ends the owner's code nor uses up his tries. He has
// five tries at a code of his own, and the more codes a phone is sent, the longer they get: however often he asks,
// there is no hope. No code is forgotten before its time, as only so many are sent in a while: to each player's phone,
// and to all others together.
//
// So whoever asks for a player's phone without end can keep others from it, but no program from which the player has
// signed in before. For a new one that cannot be promised, as nobody knows yet whose it is: the phone would be sent
// codes without end.
//
// A phone has its country in front, "852-13800138000", unless that is 86.
#pragma once

#include <ctime>
#include <map>
#include <string>
#include <vector>

namespace hall {

class PhoneCodes {
public:
    // The phone that a text names; "" when it is none.
    static std::string readPhone(const std::string& text);

    // Who asks for a code: somebody for a phone that is no player's, or for a player's, or the player himself.
    enum class Asker { Stranger, ForPlayer, Player };
    // The code to send to the phone. `program` is something that nobody else can know. Where it has asked for this
    // phone before, that is the same code again, for as long as it is good for something. "" when too many were sent a
    // moment ago.
    std::string create(const std::string& phone, const std::string& program, std::time_t now,
                       Asker asker = Asker::Stranger);
    // Whether the program was sent a code for this phone that is still good for something.
    bool isSent(const std::string& phone, const std::string& program, std::time_t now) const;
    // Returns the phone that the code was sent to; "" when it is not that code. The number may come without the country
    // that it was asked for with. A code that was right counts for a moment longer: the answer may have been lost.
    std::string take(const std::string& number, const std::string& program, const std::string& code, std::time_t now);
    // The code that was sent to the phone last, "" when none was.
    std::string find(const std::string& phone) const;

private:
    struct Code {
        std::string phone;
        std::string program;
        std::string code;
        std::time_t end;
        int tries; // that are left
    };
    std::vector<Code> codes_; // the last one that was sent at the end
    struct Backlog {          // of the phone network
        std::time_t codes = 0;
        std::time_t lastSent = 0;
    };
    std::map<std::string, Backlog> backlogs_; // of each player's phone, and under "" of all others
};

} // namespace hall
