// Rooms that friends open for each other.
//
// A room exists from its creation until its last round is played or its owner ends it. Its number is not given out
// again: whoever comes later hears that the room has ended, and its scores can still be read. Only when the numbers run
// out, those go back of which nobody has played.
#pragma once

#include "hall/Store.h"

#include <cstdint>
#include <ctime>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace hall {

struct FriendRoom {
    int number = 0;
    int owner = 0;
    int zone = 0;
    int rounds = 0; // to play
    int played = 0;
    int stake = 0;
    int fee = 0;                 // of each who pays, for the whole room; due after the first round
    bool isFeeShared = false;    // everybody pays who has played that round, else the owner
    bool hasHousePlayers = true; // opponents of the house sit in for friends who do not come
    bool isOpen = true;

    int cap() const { return 1000 * stake; } // the most that a round costs with each opponent
    int feeOf(int account) const { return played == 0 && (isFeeShared || owner == account) ? fee : 0; } // still due
};

class FriendRooms {
public:
    static constexpr int Seats = 3;           // at the tables of most games
    static constexpr int MostOfOneOwner = 10; // open at a time

    FriendRooms(Store& store, const std::function<std::time_t()>& now)
        : store_(store)
        , now_(now) {}

    // Opens the room that the owner wants, with him in it, and returns its number. None when he has too many.
    std::optional<int> open(const FriendRoom& wanted);
    std::optional<FriendRoom> find(int number) const; // an ended one too
    // The open rooms that the player is in or has opened, the newest first, and those where another friend has his
    // place now: he may come back. An owner pays for his room all the same, and may end it.
    std::vector<FriendRoom> roomsOf(int account) const;

    std::vector<int> membersOf(int number) const; // who is in it now
    bool isIn(int account, int number) const;
    bool isKnownTo(int account, int number) const; // he is in it, or has been
    // False when others have taken all seats. See also takePlace() in RoomPlaces.h.
    bool join(int account, int number, int seats = Seats);
    void leave(int account, int number);
    void giveAway(int account, int number); // his place, as he does not come
    void end(int number);

    // From now on nobody else may have their places, and those of others are no longer kept.
    void keepPlaces(int number, const std::set<int>& members);
    // Whose places others may have, first of all who has been away for the longest time. Who has just asked for his is
    // on his way to the table, and the owner has his for sure until he has been there once.
    std::vector<int> unkeptMembers(int number) const;

    // Where its members have invited to it, by the keys of these chats, and when for the first time.
    using Invitations = std::map<std::string, std::time_t>;
    void invite(int member, int number, const std::string& chat);
    Invitations invitationsTo(int number) const;

    using Amounts = std::map<int, std::int64_t>; // by account
    // Counts a round with what each has won or lost, and tells what each owes for the room now.
    Amounts countRound(int number, const Amounts& scores);
    // What everybody who played there has won or lost so far.
    Amounts scoresOf(int number) const;

private:
    struct Place {
        std::time_t keptUntil = 0;
        std::time_t arrivesBy = 0; // he is on his way
    };
    Place placeOf(int member, int number) const;
    int takeUnplayed(); // the number of a room that has ended; 0 when there is none

    Store& store_;
    const std::function<std::time_t()>& now_;

    // What changes from one minute to the next, so that only this run of the hall knows.
    struct Lately {
        Invitations invitations;
        std::map<int, Place> places; // of members
    };
    std::map<int, Lately> lately_; // by room
};

} // namespace hall
