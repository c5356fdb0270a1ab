#pragma once

#include "landlord/rules/CardUtils.h"

#include <vector>

// The rules of the wildcard game. One rank is wild for a deal, and each of its four cards may stand for any rank from 3
// to two, never for a joker. A play reads as the strongest combination that it can be.
//
// Every function takes the wildcard as any card code of the wild rank; 0 (or below) means that no card is wild.
class LaiziCardRules {
public:
    // Reads a play. trueCards receives what it then consists of: the natural cards in their order, followed by the
    // cards that the wildcards stand for; it stays as it is when the play is no combination. A preferred type (an
    // EPaiType, or -1) is chosen over stronger ones when the play can be read that way.
    static void getType(const std::vector<int>& codes, int wildcardCode, SPaiType& out, std::vector<int>& trueCards,
                        int preferred);

    // A way to mean a play.
    struct Reading {
        SPaiType type;
        std::vector<int> trueCards; // in the order of the play; a wildcard as the card that it stands for
    };

    // Every kind of combination that a play can be, each at its highest point; the strongest one first.
    static std::vector<Reading> getReadings(const std::vector<int>& codes, int wildcardCode);

    static bool canChu(const std::vector<int>& codes, int wildcardCode);
    static bool canDayu(const std::vector<int>& last, const std::vector<int>& mine, int wildcardCode);
    // The same against a play as it was meant.
    static bool canBeat(const SPaiType& last, const std::vector<int>& mine, int wildcardCode);

    // The number that tells clients what was played, an EDDZCardType.
    static int cardTypeOf(const SPaiType& type);
    // A play whose wildcards stand for cards of their own rank looks stronger than it may be meant: 66 77 88 with wild
    // sevens reads as four eights with two. The server's number for it tells. Returns the EPaiType to prefer, or -1
    // where the cards tell by themselves.
    static int kindOf(int cardType);

    static int caclValue(int code) { return CardUtils::getCardCaclPoint(code); }

    // The card code of a point in a suit (0..3).
    static int caclTrueCard(int point, int suit);

    // Appends the natural cards of a play and adds the number of its wildcards to count.
    static void splitLaiziAndNormal(const std::vector<int>& codes, int wildcardCode, std::vector<int>& naturals,
                                    int& count);

    // Is the second reading of a play to be chosen over the first? Only a higher type counts, or a higher point of the
    // same type, unless the second one is of the preferred type.
    static bool isOverType(const SPaiType& last, const SPaiType& mine, int preferred);
};
