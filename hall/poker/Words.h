// The words of the poker tables' messages: JSON objects whose "b" is one of these codes. Positions count from 1.
#pragma once

#include "hall/poker/Combinations.h"

#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

#include <sstream>
#include <string>

namespace hall::poker {

namespace code {
constexpr int Join = 0, Leave = 1, Info = 2, InRoom = 3, Deal = 4, JoinRequest = 5, ReadyRequest = 6, Ready = 7,
              Begin = 8, Banker = 9, ActionTurn = 10, ActionChoice = 11, ActionTaken = 12, PlayTurn = 13, Played = 14,
              Play = 15, Invalid = 16, Pass = 17, Auto = 19, Ping = 20, PingAnswer = 21, Exit = 22, Tips = 23,
              Receipt = 25, End = 26, Sync = 27;
}

// What can be done before the cards are played.
enum Action { Call = 1, NoCall = 2, Rob = 3, NoRob = 4, Double = 5, NoDouble = 6 };

// The factors of a hand's multiple.
enum Bet { Start = 1, Bottom = 2, Landlord = 3, OwnDouble = 4, Robs = 5, Bombs = 8, Spring = 9 };

inline boost::json::array toJson(const Cards& cards) { return boost::json::array(cards.begin(), cards.end()); }

// Words that go by themselves.
inline boost::json::object tip(const std::string& words) {
    constexpr int Tip = 2; // of what is said in a room
    return {{"b", code::InRoom}, {"n", Tip}, {"q", words}};
}

// "3,16,29", and anything else as far as it goes.
inline Cards toCards(const std::string& text) {
    Cards cards;
    std::istringstream numbers(text);
    for (int card = 0; numbers >> card; numbers.ignore())
        cards.push_back(card);
    return cards;
}

inline int number(const boost::json::object& message, const char* key, int otherwise = 0) {
    const boost::json::value* value = message.if_contains(key);
    return value && value->is_int64() ? int(value->as_int64()) : otherwise;
}

inline std::string text(const boost::json::object& message, const char* key) {
    const boost::json::value* value = message.if_contains(key);
    return value && value->is_string() ? std::string(value->as_string()) : "";
}

} // namespace hall::poker
