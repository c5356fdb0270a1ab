// Somebody who plays at the hall's poker tables by what they tell him: he takes one of the hints, or passes. He keeps
// his own count of everything, and notes what does not fit.
#pragma once

#include "hall/poker/Room.h"
#include "wire/pokertable.h"

#include <map>
#include <random>
#include <string>
#include <vector>

class Guest {
public:
    using Message = hall::poker::Message;

    Guest(hall::poker::Room& room, std::int64_t id, int zone, unsigned seed)
        : id(id)
        , zone(zone)
        , room_(room)
        , random_(seed) {}

    void connect(int friendRoom = 0);
    void cut();
    void hear(const Message& message);
    // Says what it has to say now. Answers are not given from inside what the table tells.
    void act();

    const std::int64_t id;
    const int zone;
    int line = 0;
    int handsPlayed = 0;
    std::int64_t score = -1; // as the last result had it
    std::vector<std::string> faults;
    std::map<PokerMessageCode, int> heard; // how often
    std::string farewell;                  // why the table has sent him away
    std::vector<std::string> tips;
    std::map<int, std::int64_t> others;         // whom he sees, by position
    std::map<std::int64_t, std::int64_t> coins; // and how many coins each of them has

private:
    void fault(const std::string& what) { faults.push_back(what); }
    void see(const Message& player);
    void take(const hall::poker::Cards& cards);
    void raise(const Message& bet, bool isForAll);
    void checkPayment(std::int64_t change);
    int draw(int low, int high) { return std::uniform_int_distribution(low, high)(random_); }

    hall::poker::Room& room_;
    std::mt19937 random_;
    int position_ = 0;
    std::vector<std::size_t> counts_; // of each position
    hall::poker::Cards hand_;
    // What the table shows as the multiple is the product of these, by the kind of bet. Empty while it is not known.
    std::map<int, std::int64_t> bets_;
    int start_ = 0;
    std::int64_t base_ = 0;
    std::int64_t cap_ = 0;
    std::vector<Message> answers_;
    static inline int lastLine = 0;
};
