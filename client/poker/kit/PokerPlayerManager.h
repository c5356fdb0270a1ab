// The players of the poker table, and where they sit. Positions are the server's, from 1; seats are those of the
// screen.
#pragma once

#include "engine/core/Geometry.h"
#include "poker/kit/PokerPlayer.h"

#include <map>
#include <string>
#include <vector>

class PokerPlayerManager {
public:
    static PokerPlayerManager* getInstance();

    void addPlayer(PokerPlayer* player);
    std::vector<PokerPlayer*> getPlayers() const; // in the order in which they came
    // Null where there is none.
    PokerPlayer* getPlayerById(int userId) const;
    PokerPlayer* getPlayerByPos(int position) const;
    PokerPlayer* getPlayerBySeat(PokerSeat seat) const;
    PokerPlayer* getMine() const;
    bool isContain(int userId) const { return getPlayerById(userId) != nullptr; }
    static bool isMine(const PokerPlayer* player);

    // --- Where somebody sits
    // Counted from the own position. Before the own player is there, every position is the own seat.
    PokerSeat getPlayerSeat(int position) const;
    // Of a player who is there; else the own seat.
    PokerSeat getPlayerSeatById(int userId) const;
    PokerSeat getPlayerSeatByPosition(int position) const;
    // "me", "right", "top" or "left"; of somebody who has left as setHistorySeat has it.
    std::string getPlayerSeatNameById(int userId) const;
    void setHistorySeat(std::map<int, std::string> seats) { historySeats_ = std::move(seats); }
    std::map<int, std::string> getHistorySeat() const { return historySeats_; }
    static engine::Vec2 getPlayerPos(PokerSeat seat); // of the seat's view
    static engine::Vec2 getPlayerAnimationPos(PokerSeat seat) { return {}; }

    // --- Who goes takes the seat's view along
    void deletePlayer(const PokerPlayer* player);
    void deletePlayer(int userId);
    void clearLeave(); // all that are marked as left
    void clear();

private:
    template <class Matches>
    PokerPlayer* find(Matches matches) const;

    std::vector<engine::Ref<PokerPlayer>> players_;
    std::map<int, std::string> historySeats_; // by user id
};
