// What players are called, so that everybody can read it and nobody is taken for somebody of the house.
#pragma once

#include <string>

namespace hall {

inline constexpr std::size_t LongestName = 12; // characters, as many as fit beside a portrait

std::size_t countCharacters(const std::string& text);
// What can be read of a name, as far as there is room for it: "" when it is nothing at all.
std::string readableName(const std::string& name, std::size_t longest = LongestName);
bool isNameOfTheHouse(const std::string& name);

} // namespace hall
