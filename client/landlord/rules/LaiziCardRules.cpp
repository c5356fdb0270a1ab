/*
 * Finds what a play with wildcards can be by trying ranks for them and letting CardRules judge the
 * cards. splitLaiziAndNormal parts the play, then Substitution goes through the ranks and hands
 * each combination to a callback. getType keeps the best one, getReadings the highest of each
 * kind, and canBeat looks for one that beats the last play. Plays without wildcards, or of nothing
 * else, have one reading at most and skip the search.
 */
#include "landlord/rules/LaiziCardRules.h"

#include "landlord/rules/CardRules.h"
#include "landlord/rules/PointCounts.h"

#include <algorithm>
#include <array>
#include <functional>

namespace {

// By EPaiType.
constexpr int CardTypes[] = {CT_PASS,      CT_SINGLE,     CT_PAIR,  CT_STRAIGHT,  CT_PAIR_STRAIGHT, CT_THREE,
                             CT_THREE_ONE, CT_THREE_PAIR, CT_PLANE, CT_PLANE_ALT, CT_FOUR_TWO,      CT_FOUR_TWO_PAIRS,
                             CT_BOMB,      CT_BOMB,       CT_BOMB,  CT_ROCKET};

constexpr int MostWildcards = 4;

using Ranks = std::array<int, MostWildcards>;

// Calls judge(reading, ranks) for everything that a play with wildcards can be.
//
// The order of the wildcards among themselves never matters, so each stands for the same rank as the one before it or
// for a later one (ace, two, three .. king): 1,820 ways instead of 28,561 for four wildcards.
template <class Judge>
class Substitution {
public:
    // The whole search runs inside the constructor, so a temporary object is enough and the judge
    // may refer to the caller's locals.
    Substitution(const std::vector<int>& naturals, int wildcards, Judge judge)
        : wildcardCount_(wildcards)
        , judge_(judge) {
        for (const int code : naturals)
            play_.add(LaiziCardRules::caclValue(code));
        assign(0, 1);
    }

private:
    // Sets the wildcards one after the other by recursion; play_ holds the natural cards plus
    // those set so far. Each add needs its remove, or later ranks would be judged with cards left
    // over. Once the first of two is 5, the second runs from 5 to 13.
    void assign(int wildcard, int lowestRank) {
        if (wildcard == wildcardCount_) {
            SPaiType reading = CardRules::checkCards(play_);
            // The callers come here with at least one wildcard, so a bomb found here is not a
            // natural one and gets its own type.
            if (reading.type == PAI_BOMB) reading.type = PAI_SOFT_BOMB;
            if (reading.type != PAI_NONE) judge_(reading, ranks_);
            return;
        }
        for (int rank = lowestRank; rank <= 13; ++rank) {
            ranks_[wildcard] = rank;
            play_.add(LaiziCardRules::caclValue(rank));
            assign(wildcard + 1, rank);
            play_.remove(LaiziCardRules::caclValue(rank));
        }
    }

    const int wildcardCount_;
    Judge judge_;
    PointCounts play_;
    Ranks ranks_{};
};

// Wildcards without any other card are played as what they are.
SPaiType readWildcardsAlone(int count, int point) {
    static constexpr int types[] = {PAI_NONE, PAI_SINGLE, PAI_PAIR, PAI_THREE, PAI_LAIZI_BOMB};
    return {types[count], point, 1, 0};
}

} // namespace

void LaiziCardRules::getType(const std::vector<int>& codes, int wildcardCode, SPaiType& out,
                             std::vector<int>& trueCards, int preferred) {
    std::vector<int> naturals;
    int wildcards = 0;
    splitLaiziAndNormal(codes, wildcardCode, naturals, wildcards);

    out = {};
    // out is cleared before this, so a refused play reads as no combination. Ranks has room for
    // four wildcards.
    if (codes.empty() || codes.size() > HandSlots || wildcards > MostWildcards) return;
    if (wildcards == 0) {
        out = CardRules::getType(naturals);
        if (out.type != PAI_NONE) trueCards = naturals;
        return;
    }
    if (naturals.empty()) {
        const int point = caclValue(wildcardCode);
        out = readWildcardsAlone(wildcards, point);
        trueCards.clear();
        for (int suit = 0; suit < wildcards; ++suit)
            trueCards.push_back(wildcards == 1 ? wildcardCode : caclTrueCard(point, suit));
        return;
    }
    Ranks best;
    Substitution(naturals, wildcards, [&](const SPaiType& reading, const Ranks& ranks) {
        // Until a reading of the preferred type turns up, the strongest one is kept. From then on
        // other types are dropped and -1 is passed, so that preferred readings compare by point;
        // otherwise a later one would replace a higher one.
        const bool hasPreferred = out.type == preferred;
        if (hasPreferred && reading.type != preferred) return;
        if (!isOverType(out, reading, hasPreferred ? -1 : preferred)) return;
        out = reading;
        best = ranks;
    });
    if (out.type == PAI_NONE) return;
    trueCards = naturals;
    // The wildcards take suits 0 to 3 in turn, so two eights become 8 and 21. One may still equal
    // the code of a natural card; CardShowSprite::findLaizi looks for a free suit for such
    // repeats.
    for (int wildcard = 0; wildcard < wildcards; ++wildcard)
        trueCards.push_back(best[wildcard] + 13 * wildcard);
}

std::vector<LaiziCardRules::Reading> LaiziCardRules::getReadings(const std::vector<int>& codes, int wildcardCode) {
    std::vector<int> naturals;
    int wildcards = 0;
    splitLaiziAndNormal(codes, wildcardCode, naturals, wildcards);
    std::vector<Reading> readings;
    // getType finds the one reading that these cases can have. codes is stored instead of
    // only.trueCards, because a Reading keeps the order of the play.
    if (wildcards == 0 || naturals.empty() || wildcards > MostWildcards || codes.size() > HandSlots) {
        Reading only;
        getType(codes, wildcardCode, only.type, only.trueCards, -1);
        if (only.type.type != PAI_NONE) readings.push_back({only.type, codes});
        return readings;
    }
    Substitution(naturals, wildcards, [&](const SPaiType& type, const Ranks& ranks) {
        const auto sameKind = std::ranges::find_if(readings, [&](const Reading& known) {
            return known.type.type == type.type && known.type.length == type.length && known.type.with == type.with;
        });
        if (sameKind != readings.end() && sameKind->type.point >= type.point) return;
        Reading& reading = sameKind != readings.end() ? *sameKind : readings.emplace_back();
        // Starts again from the played codes, since the loop below knows the wildcards by their
        // rank. It meets as many as splitLaiziAndNormal counted, so the index stays within ranks.
        reading = {type, codes};
        int wildcard = 0;
        for (int& code : reading.trueCards) {
            if (caclValue(code) != caclValue(wildcardCode)) continue;
            code = ranks[wildcard] + 13 * wildcard;
            ++wildcard;
        }
    });
    std::ranges::sort(readings, std::greater(), &Reading::type);
    return readings;
}

bool LaiziCardRules::canChu(const std::vector<int>& codes, int wildcardCode) {
    SPaiType reading;
    std::vector<int> trueCards;
    getType(codes, wildcardCode, reading, trueCards, -1);
    return reading.type != PAI_NONE;
}

bool LaiziCardRules::canDayu(const std::vector<int>& last, const std::vector<int>& mine, int wildcardCode) {
    if (last.empty()) return true;
    SPaiType reading;
    std::vector<int> trueCards;
    getType(last, wildcardCode, reading, trueCards, -1);
    return canBeat(reading, mine, wildcardCode);
}

bool LaiziCardRules::canBeat(const SPaiType& last, const std::vector<int>& mine, int wildcardCode) {
    SPaiType myReading;
    std::vector<int> trueCards;
    getType(mine, wildcardCode, myReading, trueCards, -1);
    if (CardRules::isBigType(last, myReading)) return true;

    // Three pairs in a row can be four with two as well when a wildcard is among them. The player may mean either.
    std::vector<int> naturals;
    int wildcards = 0;
    splitLaiziAndNormal(mine, wildcardCode, naturals, wildcards);
    // getType gives PAI_NONE for more than four wildcards, so this return also keeps the search
    // below within Ranks. The other two cases have no second reading to try.
    if (myReading.type == PAI_NONE || wildcards == 0 || naturals.empty()) return false;
    bool beats = false;
    Substitution(naturals, wildcards,
                 [&](const SPaiType& reading, const Ranks&) { beats = beats || CardRules::isBigType(last, reading); });
    return beats;
}

int LaiziCardRules::cardTypeOf(const SPaiType& type) { return CardTypes[type.type]; }

// The position in CardTypes is the type: CT_PAIR_STRAIGHT stands at index 4, so 4 is returned. The
// search starts after CT_PASS, which gives -1 just as the bombs and the rocket do.
int LaiziCardRules::kindOf(int cardType) {
    const int* const end = CardTypes + PAI_SOFT_BOMB; // bombs tell by themselves
    const int* const kind = std::find(CardTypes + PAI_SINGLE, end, cardType);
    return kind == end ? -1 : int(kind - CardTypes);
}

// Jokers have no suit: points 16 and 17 become 53 and 54. Ace and two, 14 and 15, go back to ranks
// 1 and 2, so an ace in suit 2 is 1 + 26 = 27.
int LaiziCardRules::caclTrueCard(int point, int suit) {
    if (point > TwoPoint) return point + 37;
    return (point > 13 ? point - 13 : point) + 13 * suit;
}

void LaiziCardRules::splitLaiziAndNormal(const std::vector<int>& codes, int wildcardCode, std::vector<int>& naturals,
                                         int& count) {
    const int wildPoint = caclValue(wildcardCode);
    for (const int code : codes) {
        if (wildPoint > 0 && caclValue(code) == wildPoint) {
            ++count;
        } else {
            naturals.push_back(code);
        }
    }
}

bool LaiziCardRules::isOverType(const SPaiType& last, const SPaiType& mine, int preferred) {
    if (preferred >= 0 && mine.type == preferred) return true;
    return last.type < mine.type || (last.type == mine.type && last.point < mine.point);
}
