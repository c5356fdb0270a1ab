// How the poker tables' messages are made and read, in the words of wire/pokertable.h.
#pragma once

#include "hall/poker/Combinations.h"
#include "wire/pokertable.h"

#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

#include <initializer_list>
#include <sstream>
#include <string>
#include <utility>

namespace hall::poker {

using Code = PokerMessageCode;

// Of this code, with all that it carries.
inline boost::json::object
message(Code code, std::initializer_list<std::pair<boost::json::string_view, boost::json::value_ref>> words = {}) {
    boost::json::object message{{pokertable::MessageCode, int(code)}};
    message.insert(words);
    return message;
}

// Words in the room.
inline boost::json::object said(PokerMessageKind kind, const std::string& text) {
    return message(Code::InRoom, {{pokertable::MessageKind, int(kind)}, {pokertable::Text, text}});
}

inline boost::json::array toJson(const Cards& cards) { return boost::json::array(cards.begin(), cards.end()); }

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

inline Code codeOf(const boost::json::object& message) { return Code(number(message, pokertable::MessageCode, -1)); }

inline std::string text(const boost::json::object& message, const char* key) {
    const boost::json::value* value = message.if_contains(key);
    return value && value->is_string() ? std::string(value->as_string()) : "";
}

} // namespace hall::poker
