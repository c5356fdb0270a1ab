// What is known of the cards on a poker table: how many there are, which seats play and in which order, who is the
// banker, which cards are wild, and which cards each seat has in which place.
//
// There is one table at a time and one manager for all. The server keeps the rules; here is only what the picture
// needs. The sprites of a seat stand in its groups (PokerCardBatch), which PokerCardGroup fills and moves.
#pragma once

#include "engine/core/Geometry.h"
#include "engine/draw/Sprite.h"
#include "poker/kit/PokerCard.h"

#include <map>
#include <string>
#include <vector>

// The cards of one seat in one place, and the grid in which they lie there.
struct PokerCardBatch {
    int number = 0; // PokerGameUtil::batchNum
    float widthLimit = 0;
    int direction = 0; // 0: the cards fill rows, 1: columns
    float originX = 0; // of the first card
    float originY = 0;
    float stepX = 0;
    float stepY = 0;
    float cardWidth = 0;
    float cardHeight = 0;
    float lastGap = 15; // sets the last card of a hand apart that has one to get rid of
    int columns = 0;
    int rows = 0;
    float scaleX = 0;
    float scaleY = 0;
    float signX = 0; // -1 mirrors the cards
    float signY = 0;
    bool faceUp = false;
    int baseOrder = 0; // the first card's draw order and tag
    int orderStep = 0;
    // Both in the order in which they are shown, one sprite a number.
    std::vector<int> cards;
    std::vector<engine::Ref<engine::Sprite>> sprites;
};

class PokerCardManager {
public:
    static PokerCardManager* getInstance();

    // --- The table
    void setCardData(int total, int inhand);
    int getTotalCardCount() const { return totalCardCount_; }
    int getInhandCardCount() const { return inhandCardCount_; } // in a full hand
    void setPlayerCount(int count) { playerCount_ = count; }    // 2, 3 or 4
    int getPlayerCount() const { return playerCount_; }
    void setBankerSeat(PokerSeat seat) { bankerSeat_ = seat; }
    PokerSeat getBankerSeat() const { return bankerSeat_; }

    // --- Seats
    std::vector<PokerSeat> getSeats() const;
    PokerSeat getNextSeat(PokerSeat seat) const;
    PokerSeat getLastSeat(PokerSeat seat) const; // whose turn was before
    // All seats, in the order in which they play after this one.
    std::vector<PokerSeat> getSequenceSeats(PokerSeat seat) const;

    // --- Groups of cards
    std::vector<PokerBatch> getBatchs() const;
    // Stays the same until clear().
    PokerCardBatch* getCardBatchData(PokerSeat seat, PokerBatch batch);
    // Where the card of that index stands in a hand of `count`. Other groups than the hand have their grid.
    engine::Vec2 getCardPosition(PokerSeat seat, PokerBatch batch, int count, int index) const;
    // Equal cards of a hand that stands in two rows are never torn apart. Said before its places are asked for.
    void setOwnHand(const std::vector<int>& hand);
    // Of the cards in the own hand, which stands in two rows of smaller ones when it is large.
    float getOwnCardScale(int count) const;
    // Takes all cards from the table. What was said of the table itself stays.
    void clear();
    // Goes with the cards.
    std::vector<engine::Ref<engine::Node>> extraNodes;

    // --- Cards
    static PokerCard getCardByNum(int number); // 0 for a number that is none
    static int getCardCaclPoint(int number);   // 3 .. 10, jack 11 .. ace 14, two 15, jokers 16 and 17
    static int getCardEffectPoint(int number); // the same, as the voices count: ace 1, two 2, jokers 14 and 15
    static std::vector<int> getCardTotalArray();
    static int getCardNumByRandom();
    static bool contain(const std::vector<int>& list, int value);
    static std::string getMhajongImageName(int number) { return {}; } // no card of this family is a tile

    // --- Wildcards: faces from 0 to 12, or the numbers of jokers
    void setLaizis(std::vector<int> laizis) { laizis_ = std::move(laizis); }
    std::vector<int> getLaizis() const { return laizis_; }
    bool isLaizi(int value) const { return contain(laizis_, value); }
    bool isLaizi(const engine::Node* card) const;
    bool isLaiziNumber(int number) const;

private:
    PokerSeat seatAfter(PokerSeat seat, std::size_t turns) const;

    int totalCardCount_ = 144;
    int inhandCardCount_ = 17;
    int playerCount_ = 3;
    PokerSeat bankerSeat_ = SEAT_ME;
    int ownCount_ = 0;
    int ownBack_ = 0; // of these in the row behind
    std::vector<int> laizis_;
    std::map<int, PokerCardBatch> batchData_; // by their numbers
};
