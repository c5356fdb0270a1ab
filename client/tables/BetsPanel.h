// Where the multiple of a round comes from, over the table until the next touch.
#pragma once

#include <map>
#include <string>

namespace engine {
class Node;
}

namespace tables {

struct Bets {
    std::map<std::string, int> shared; // by the label of their row: "public_cs", "public_zd" ...
    int landlord = 1;
    int own = 1; // what the player himself has doubled
    int total = 1;
};
// Null without its layout.
engine::Node* showBets(engine::Node* table, const Bets& bets);

} // namespace tables
