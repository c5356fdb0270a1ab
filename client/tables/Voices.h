// What players say in a round, one after the other.
#pragma once

#include <string>

namespace engine {
class Node;
}

namespace tables {

class Voices {
public:
    static constexpr float Seconds = 0.8f; // of a few words

    // Who comes back after a minute would else hear it all, while others play on.
    static constexpr double LatestBegin = 2.5;

    // At once, or when the one who speaks now has ended; what would begin later than LatestBegin is not said. What is
    // still to be said when the round ends goes with the actions of `table`.
    void say(engine::Node* table, const std::string& file);

private:
    double end_ = 0; // of the last words, by the director's time
};

} // namespace tables
