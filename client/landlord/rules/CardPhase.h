#pragma once

#include "landlord/rules/HandCards.h"

#include <vector>

// The hints found so far, in the order in which the hint button shows them. Some searches look further only while
// nothing at all has been found.
struct HintList {
    std::vector<SlotSet> hints;
    bool withBombs = true; // where nothing milder is found, bombs and the rocket are

    bool empty() const { return hints.empty(); }
    void add(SlotSet hint) { hints.push_back(hint); }
};

// Where the hint button stands. Every look at the same last play moves it on by one; another last play starts it again.
// The cycle outlives a deal.
struct HintCycle {
    int position = 0;
    std::vector<int> lastPlay; // the play that the latest hint was meant to beat

    void step(const std::vector<int>& last) { position = last == lastPlay ? position + 1 : 0; }
};

// Finds what a hand can play on top of the last play, under the normal rules.
//
// A hint is a list of hand slots. The search is meant for a quick hand at the table, not for a complete list: it offers
// one way to carry wings, it leaves fours whole, and it offers bombs only when nothing milder is there, and the rocket
// only when there is no bomb either. Whether the hand can follow at all is always answered right.
class CardPhase {
public:
    // The next hint of the cycle; out stays as it is when nothing beats the last play.
    static void getOverCards(const int* hand, const std::vector<int>& last, std::vector<int>& out);

    // Looks for the first hint that holds all the raised cards (selected, as card codes), and tells with canFollow
    // whether the hand beats the last play at all. Leading is always possible, and needs no hint.
    static bool getTipOverCards(const int* hand, const std::vector<int>& last, const std::vector<int>& selected,
                                std::vector<int>& out, bool& canFollow);

    // Every hint against a play given as card codes (which moves the cycle on) or as the rules read it (which does
    // not).
    static void getAllOverCards(const int* hand, const std::vector<int>& last, std::vector<std::vector<int>>& out);
    static void getAllOverCards(const int* hand, const SPaiType& last, std::vector<std::vector<int>>& out);
    static void getAllOverCards(const HandCards& cards, const SPaiType& last, HintList& list);

    // Finds a plane, a pair straight or a straight in the cards that the player has swept over.
    static bool getFirstTipCards(const int* hand, const std::vector<int>& selected, std::vector<int>& out);

    static bool isIncludeVector(SlotSet hint, SlotSet wanted) { return (wanted & ~hint) == 0; }

    // The hand slots whose card codes occur in the selection.
    static SlotSet raisedSlots(const int* hand, const std::vector<int>& selected);

    // One search for each type of play: everything above a point, and of the given length for sequences.
    static void getSingle(const HandCards& cards, HintList& list, int point);
    static void getOnePair(const HandCards& cards, HintList& list, int point);
    static void getThreeRepeated(const HandCards& cards, HintList& list, int point);
    static void getThreeAndOne(const HandCards& cards, HintList& list, int point);
    static void getThreeAndPair(const HandCards& cards, HintList& list, int point);
    static void getFlower(const HandCards& cards, HintList& list, int point, int length);
    static void getFlowerPair(const HandCards& cards, HintList& list, int point, int length);
    static void getThreeFlower(const HandCards& cards, HintList& list, int point, int length);
    static void getPlaneAndOne(const HandCards& cards, HintList& list, int point, int length);
    static void getPlaneAndPair(const HandCards& cards, HintList& list, int point, int length);
    static void getFourAndOne(const HandCards& cards, HintList& list, int point);
    static void getFourAndPair(const HandCards& cards, HintList& list, int point);
    static void getBomb(const HandCards& cards, HintList& list, int point);
    static void getRocket(const HandCards& cards, HintList& list);

    static HintCycle cycle;
};
