// One call of a named command: who carries it out, and the text that came with it.
#pragma once

#include <string>
#include <vector>

class GameApplication;

struct CommandCall {
    GameApplication& application;
    std::string text;
    std::vector<std::string> words; // of the text, between single blanks

    // The number that the word begins with, else 0.
    int number(std::size_t word) const;
};
