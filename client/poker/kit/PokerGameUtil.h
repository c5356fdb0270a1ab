// What the tables of all card games share and no single one owns.
#pragma once

namespace engine {
class Node;
}

class PokerGameUtil {
public:
    // Opens the rules of a game type over `parent`, or closes them when they are open there. `article` is the post that
    // tells more, below 1 for none. Null when it closed them, and for a game without rules.
    static engine::Node* showHelp(engine::Node* parent, int gameType, int article);
};
