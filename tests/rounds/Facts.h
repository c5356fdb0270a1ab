// How a round stands, fact by fact: what a table shows of it, or what the hall knows. Seats count from the player's own
// one, 0, in the order of their turns; cards have the landlord game's codes.
#pragma once

#include "landlord/rules/CardUtils.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

namespace rounds {

using Facts = std::map<std::string, std::string>;

constexpr char Hand[] = "hand";
constexpr char Turn[] = "turn";
constexpr char Multiple[] = "multiple";
constexpr char Counter[] = "cards still out";
constexpr char Coins[] = "coins of ";     // and the seat, as in all that follows
constexpr char Left[] = "cards left to "; // nothing for the own seat
constexpr char Play[] = "play of ";
constexpr char Change[] = "won or lost by ";

constexpr char OnItsWay[] = "…"; // what a table shows of a fact that is just changing

inline std::string of(const char* fact, int seat) { return fact + std::to_string(seat); }

// One card as one reads it. Of a wildcard that is played nobody needs to know the suit.
inline std::string nameOf(int card, bool isWild, bool hasSuit = true) {
    constexpr const char* ranks[] = {"A", "2", "3", "4", "5", "6", "7", "8", "9", "10", "J", "Q", "K"};
    if (card == 53) return "joker";
    if (card == 54) return "JOKER";
    if (card < 1 || card > 54) return "?" + std::to_string(card);
    return ranks[(card - 1) % 13] + std::string(hasSuit ? 1 : 0, "dchs"[(card - 1) / 13]) + (isWild ? "*" : "");
}

inline std::string listed(std::vector<std::string> cards) {
    std::ranges::sort(cards);
    std::string list;
    for (const std::string& card : cards)
        list += (list.empty() ? "" : " ") + card;
    return list;
}

// A line for each fact in which the table is wrong; what the hall does not say counts as right.
inline std::string difference(const Facts& shown, const Facts& known) {
    std::string lines;
    for (const auto& [fact, value] : known) {
        const auto seen = shown.find(fact);
        const std::string there = seen == shown.end() ? "" : seen->second;
        if (there != value && there != OnItsWay)
            lines += "  " + fact + ": the table shows \"" + there + "\", it is \"" + value + "\"\n";
    }
    return lines;
}

} // namespace rounds
