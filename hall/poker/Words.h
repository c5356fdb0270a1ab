// The words of the poker tables' messages: JSON objects whose "b" is one of these codes. Positions count from 1.
#pragma once

#include "hall/poker/Combinations.h"

#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

#include <sstream>
#include <string>

namespace hall::poker {

namespace code {
constexpr int JOIN = 0, LEAVE = 1, INFO = 2, IN_ROOM = 3, DEAL = 4, JOIN_REQUEST = 5, READY_REQUEST = 6, READY = 7,
              BEGIN = 8, BANKER = 9, ACTION_TURN = 10, ACTION_CHOICE = 11, ACTION_TAKEN = 12, PLAY_TURN = 13,
              PLAYED = 14, PLAY = 15, INVALID = 16, PASS = 17, AUTO = 19, PING = 20, PING_ANSWER = 21, EXIT = 22,
              TIPS = 23, RECEIPT = 25, END = 26, SYNC = 27;
}

// What can be done before the cards are played.
enum Action { CALL = 1, NO_CALL = 2, ROB = 3, NO_ROB = 4, DOUBLE = 5, NO_DOUBLE = 6 };

// The factors of a hand's multiple.
enum Bet { START = 1, BOTTOM = 2, LANDLORD = 3, OWN_DOUBLE = 4, ROBS = 5, BOMBS = 8, SPRING = 9 };

inline boost::json::array toJson(const Cards& cards) { return boost::json::array(cards.begin(), cards.end()); }

// Words that go by themselves.
inline boost::json::object tip(const std::string& words) {
    constexpr int TIP = 2; // of what is said in a room
    return {{"b", code::IN_ROOM}, {"n", TIP}, {"q", words}};
}

// "3,16,29", and anything else as far as it goes.
inline Cards toCards(const std::string& text) {
    Cards cards;
    std::istringstream numbers(text);
    for (int card = 0; numbers >> card; numbers.ignore()) {
        cards.push_back(card);
    }
    return cards;
}

inline int number(const boost::json::object& message, const char* key, int otherwise = 0) {
    const boost::json::value* value = message.if_contains(key);
    return value && value->is_int64() ? static_cast<int>(value->as_int64()) : otherwise;
}

inline std::string text(const boost::json::object& message, const char* key) {
    const boost::json::value* value = message.if_contains(key);
    return value && value->is_string() ? std::string(value->as_string()) : "";
}

} // namespace hall::poker
