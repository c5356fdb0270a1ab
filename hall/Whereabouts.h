// Where the players are, as far as a run of the hall knows: who has signed in, who is in the lobby, whose cards are
// being played, and who has left such a round.
//
// A program may end without a word, and its lobby takes a moment to appear. A message that comes too early leaves only
// a mark, so whoever writes to a player asks one of the questions below first. They differ in how sure they are.
#pragma once

#include <ctime>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace hall {

class Whereabouts {
public:
    // A round that goes on without its player: the house plays for him.
    struct LeftRound {
        std::string words;   // that tell him where it is
        std::string action;  // the way back
        std::string refusal; // what he hears who asks for a place elsewhere meanwhile
    };

    // `playersThere` names those whose programs have a line to the hall, at a table or not. As long as it is empty,
    // nobody is known to have one. Both outlive this.
    Whereabouts(const std::function<std::time_t()>& now, const std::function<std::vector<int>()>& playersThere)
        : now_(now)
        , playersThere_(playersThere) {}

    // --- What players do
    void signIn(int player);
    void comeToTable(int player); // over a new line
    void comeToLobby(int player); // he has said goodbye to his table
    void beginRound(int player);
    void endRound(int player);
    void leaveRound(int player, LeftRound round);
    void forgetLeftRound(int player); // he is back, or it has ended

    // --- What is known of them
    std::optional<std::time_t> firstSignIn(int player) const; // in this run of the hall
    bool isInLobby(int player) const;                         // unless his program has ended
    bool isInRound(int player) const;
    const LeftRound* leftRound(int player) const; // null for none; until the next change

    // --- Who reads a message at once
    // He waits for no table, and his program is there.
    bool seesTheLobby(int player) const;
    // He has signed in within the last minute, and been at no table since. That is enough where his line may be
    // missing.
    bool hasJustSignedIn(int player) const;
    // His program is there, wherever he is in it, and shows more than the sign-in.
    bool isReachable(int player) const;

    // Rounds whose players can read now, in the lobby, where they go on. Each is named once.
    std::vector<std::pair<int, LeftRound>> takeLeftRoundsToTell();

private:
    struct Player {
        std::optional<std::time_t> firstSignIn;
        std::optional<std::time_t> signedInAt;   // if he has not been at a table since
        std::optional<std::time_t> inLobbySince; // if he waits for no table
        bool isInRound = false;
        std::optional<LeftRound> leftRound;
        bool isToldOfIt = false;
    };

    const Player& find(int player) const;
    bool isArriving(const Player& player) const;
    bool isThere(int player) const;

    const std::function<std::time_t()>& now_;
    const std::function<std::vector<int>()>& playersThere_;
    std::map<int, Player> players_;
};

} // namespace hall
