// What a landlord round is, apart from how it looks: who sits where, the own hand, what lies on the table, and how the
// multiple came about. Nothing here knows a picture or a message.
//
// The table layer is a round that is drawn. Its handlers change these data first, and the sprites follow them.
//
// The room server numbers the three seats 0 to 2, and play goes from a seat to its next one. On the screen the own seat
// is at the bottom, the next one at the right and the previous one at the left.
#pragma once

#include "landlord/rules/CardUtils.h"

#include <array>
#include <map>
#include <string>
#include <vector>

enum EPosition {
    POS_LEFT = 1,
    POS_RIGHT = 2,
    POS_SELF = 4,
};

class Round {
public:
    static constexpr int Seats = 3;
    static constexpr int NoSeat = -1;
    static constexpr int DealtCards = 17;
    static constexpr int StartBet = 15;
    static constexpr int ShownCardsBet = 5; // the multiple of a start with the cards shown

    // --- The table
    bool m_bRoundRunning = false; // from the deal until the settlement
    int m_iTableId = 0;           // goes into every request of the table
    int m_iPosition = 0;          // the own seat
    int m_iDizhuPosition = NoSeat;
    std::array<int, Seats> m_arrPlayerId{};
    std::array<bool, Seats> m_arrPlayerMale{true, true, true};

    static bool isSeat(int seat) { return seat >= 0 && seat < Seats; }
    static int caclNextPosition(int seat) { return isSeat(seat) ? (seat + 1) % Seats : 0; }
    static int caclPrevPosition(int seat) { return isSeat(seat) ? (seat + 2) % Seats : 0; }
    std::array<int, 2> otherSeats() const { return {caclPrevPosition(m_iPosition), caclNextPosition(m_iPosition)}; }
    // The EPosition of a seat, seen from the own one.
    int caclPosition(int seat) const;
    bool isOwnSeat(int seat) const { return seat == m_iPosition; }
    bool isLandlord(int seat) const { return seat == m_iDizhuPosition; }

    // --- What the player has chosen
    bool m_bRobbed = false;     // the landlord has been called: who accepts from now on robs
    bool m_bMingpai = false;    // the round was started with the cards shown
    bool m_bDuboChosen = false; // the own stake of this round is chosen
    bool m_bTuoguan = false;    // the server plays for the player

    // --- Cards
    std::array<int, HandSlots> m_arrCards{}; // the own hand by slot; 0 is an empty one
    std::array<int, Seats> cardsLeft{};      // how many cards the other seats hold
    int wildcard = 0;                        // any card of the wild rank; 0 while no rank is wild
    // How many cards of each rank nobody has played yet: ace, two, 3 .. king, small joker, big joker.
    std::array<int, 15> m_arrCardCounter{};
    struct Play {
        std::vector<int> cards; // none for a pass
        int kind = CT_PASS;     // the server's number for it, an EDDZCardType; it tells how wildcards are meant
        // The same cards as they were in the hand, where wildcards show what they stand for. Else none.
        std::vector<int> inHand{};
        bool operator==(const Play&) const = default;
    };
    // What the previous seat and the next seat have played in this trick.
    Play m_vecLastCards;
    Play m_vecTipCards;

    bool existCard(int slot) const { return slot >= 0 && slot < HandSlots && m_arrCards[std::size_t(slot)] != 0; }
    int handSize() const;
    // Puts the dealt cards into the hand, highest first; cards of one point keep their order. The trick and the counter
    // start anew.
    void takeDeal(const std::vector<int>& cards);
    // The landlord's three go into the slots behind the dealt ones.
    void takeBottomCards(const std::vector<int>& cards);
    void takeFromHand(const std::vector<int>& cards);
    // Takes cards off the counter.
    void countPlayed(const std::vector<int>& cards);
    // Keeps what another seat has played.
    void keepPlay(int seat, const Play& play);
    // What the own seat must beat. It leads when there are no cards in it.
    const Play& toBeat() const { return m_vecLastCards.cards.empty() ? m_vecTipCards : m_vecLastCards; }
    bool isLead() const { return toBeat().cards.empty(); }

    // --- The multiple
    int m_iBet = StartBet;
    bool isBetKnown = false;                   // there is one to tell of
    std::map<std::string, int> m_mapBetDetail; // by cause: "public_" for the table, "self_" for the own seat

    // Multiplies the bet; it stays at the greatest int rather than running over.
    void multiplyBet(int factor);
    // The same, counted for the cause.
    void raiseBet(int factor, const std::string& cause);

    // The seats, the cards and the multiple as they are before a round.
    void initPlayerAndCard();
    // Every cause back to 1.
    void resetBetDetail();
    // As a deal begins: only a start with shown cards has raised it.
    void startBet(int factor);

    // What the other seats have raised their own stakes by. It counts for whoever plays against them: a farmer plays
    // against the landlord, and the landlord against both of the others.
    std::array<int, Seats> stakes{1, 1, 1};
    void raiseStake(int seat, int factor);
    // Brings the multiple in line with them, once there is a landlord.
    void countOpposingStakes();

    // Checks what must always hold. Does nothing in release builds.
    void validate() const;
};
