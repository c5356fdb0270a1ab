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

    // What is still to be said when the round ends goes with the actions of `table`.

    // At once, unless another says the same in this moment: that would sound like an echo, so the second one waits.
    void say(engine::Node* table, const std::string& file);
    // After what the same player says now.
    static void sayNext(engine::Node* table, const std::string& file);

private:
    std::string last_;
    double end_ = 0; // of it, by the director's time
};

} // namespace tables
