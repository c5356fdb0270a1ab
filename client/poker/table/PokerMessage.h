// Reads what a poker table's server says, in the words of wire/pokertable.h.
#pragma once

#include "wire/pokertable.h"

#include <rapidjson/document.h>

#include <string>
#include <vector>

// Something that the player may do before the cards are played, and what is sent back when he does.
struct PokerAction {
    int value = 0;
    int kind = 0; // pokertable::ActionKind
    std::vector<int> cards;
    int number = 0; // the multiple of ShowHand
};

PokerMessageCode codeOf(const rapidjson::Value& message);

// Why a message cannot be, or null: it names cards that do not exist, or more than there are.
const char* faultOf(const rapidjson::Value& message);

std::vector<int> cardsOf(const rapidjson::Value& message, const char* key);
std::vector<int> cardsOf(const rapidjson::Value& list);
// "3,16,29"
std::string joined(const std::vector<int>& numbers);
