// The table of the poker family that the player sits at: what the launch, the table's server and the round say of it.
//
// Each launch makes a new record. The screen keeps the one that it has begun with, though the next table may be
// launched already while it leaves.
#pragma once

#include "session/GameData.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct PokerTable {
    static constexpr int FriendRoom = -1;
    static constexpr int MostPlayers = 4;
    enum State { Waiting, Running, Ended };

    // --- As it was launched
    int tableId = 0; // below 1: any free table of the zone
    std::string socketAddress;
    Zone* zone = nullptr;
    int matchId = -1;

    // --- As its server describes it
    std::string socketUrl; // opened again whenever the line was cut; holds the session, so it is never logged
    int gameType = 0;
    int level = 0; // FriendRoom for one
    int baseScore = 0;
    int ticketFirst = 0;
    int ticketSecond = 0;
    std::int64_t minScore = 0;  // needed to go on playing
    int helpFlag = 0;           // 1 and up: there are rules to show
    bool noStartButton = false; // the server seats the player by itself
    bool receiptsOn = false;    // the server wants to hear that each message has come
    int playerCount = 0;
    int totalCards = 0;
    int handCards = 0;
    int actionSeconds = 0; // to think: about a bid or a double, and about a play
    int playSeconds = 0;

    // --- The hand that is played
    int state = Waiting;
    bool inHand = false;
    bool othersPlay = false; // or read how they have played: the player gets cards after that
    int bankerSeat = 0;
    int concededCards = 0; // by the landlord of two players, who wins only when the other still holds more

    // --- The line
    bool reconnecting = false;
    bool closing = false; // the player leaves: nothing that arrives counts any more
};

class PokerTableManager {
public:
    static PokerTableManager* getInstance();

    void setTable(std::shared_ptr<PokerTable> table) { table_ = std::move(table); }
    // Null before the first launch.
    std::shared_ptr<PokerTable> getTable() const { return table_; }
    void tableClear() { table_.reset(); }

    // Short hints that the table shows now and then, by the type of game. The first that the server sends are kept.
    void setTipDatas(int gameType, std::vector<std::string> texts);
    const std::map<int, std::vector<std::string>>& getTipDatas() const { return tipTexts_; }
    bool hadTipDatas(int gameType) const;

private:
    std::shared_ptr<PokerTable> table_;
    std::map<int, std::vector<std::string>> tipTexts_;
};
