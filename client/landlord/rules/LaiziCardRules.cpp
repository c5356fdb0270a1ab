#include "landlord/rules/LaiziCardRules.h"

#include "landlord/rules/CardRules.h"
#include "landlord/rules/PointCounts.h"

#include <array>

namespace {

constexpr int MOST_WILDCARDS = 4;

// Tries what the wildcards of a play can stand for and keeps the strongest reading.
//
// The order of the wildcards among themselves never matters, so each stands for the same rank as the one before it or
// for a later one (ace, two, three .. king): 1,820 ways instead of 28,561 for four wildcards.
class Substitution {
public:
    Substitution(const std::vector<int>& naturals, int wildcards, int preferred)
        : wildcardCount_(wildcards)
        , preferred_(preferred) {
        for (const int code : naturals) {
            play_.add(LaiziCardRules::caclValue(code));
        }
        assign(0, 1);
    }

    const SPaiType& strongest() const { return best_; }
    int rankOf(int wildcard) const { return bestRanks_[wildcard]; }

private:
    void assign(int wildcard, int lowestRank) {
        if (wildcard == wildcardCount_) return judge();
        for (int rank = lowestRank; rank <= 13; ++rank) {
            ranks_[wildcard] = rank;
            play_.add(LaiziCardRules::caclValue(rank));
            assign(wildcard + 1, rank);
            play_.remove(LaiziCardRules::caclValue(rank));
        }
    }

    void judge() {
        SPaiType reading = CardRules::checkCards(play_);
        if (reading.type == PAI_BOMB) reading.type = PAI_SOFT_BOMB;
        const bool hasPreferred = best_.type == preferred_;
        if (hasPreferred && reading.type != preferred_) return;
        if (LaiziCardRules::isOverType(best_, reading, hasPreferred ? -1 : preferred_)) {
            best_ = reading;
            bestRanks_ = ranks_;
        }
    }

    const int wildcardCount_;
    const int preferred_;
    PointCounts play_;
    std::array<int, MOST_WILDCARDS> ranks_{};
    std::array<int, MOST_WILDCARDS> bestRanks_{};
    SPaiType best_;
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
    if (codes.empty() || codes.size() > HAND_SLOTS || wildcards > MOST_WILDCARDS) return;
    if (wildcards == 0) {
        out = CardRules::getType(naturals);
        if (out.type != PAI_NONE) trueCards = naturals;
        return;
    }
    if (naturals.empty()) {
        const int point = caclValue(wildcardCode);
        out = readWildcardsAlone(wildcards, point);
        trueCards.clear();
        for (int suit = 0; suit < wildcards; ++suit) {
            trueCards.push_back(wildcards == 1 ? wildcardCode : caclTrueCard(point, suit));
        }
        return;
    }
    const Substitution substitution(naturals, wildcards, preferred);
    out = substitution.strongest();
    if (out.type == PAI_NONE) return;
    trueCards = naturals;
    for (int wildcard = 0; wildcard < wildcards; ++wildcard) {
        trueCards.push_back(substitution.rankOf(wildcard) + 13 * wildcard);
    }
}

bool LaiziCardRules::canChu(const std::vector<int>& codes, int wildcardCode) {
    SPaiType reading;
    std::vector<int> trueCards;
    getType(codes, wildcardCode, reading, trueCards, -1);
    return reading.type != PAI_NONE;
}

bool LaiziCardRules::canDayu(const std::vector<int>& last, const std::vector<int>& mine, int wildcardCode) {
    if (last.empty()) return true;
    SPaiType lastReading, myReading;
    std::vector<int> trueCards;
    getType(last, wildcardCode, lastReading, trueCards, -1);
    // Three pairs in a row can be four with two as well when a wildcard is among them. The player may mean either.
    for (const int preferred : {-1, lastReading.type}) {
        getType(mine, wildcardCode, myReading, trueCards, preferred);
        if (CardRules::isBigType(lastReading, myReading)) return true;
    }
    return false;
}

int LaiziCardRules::caclTrueCard(int point, int suit) {
    if (point > TWO_POINT) return point + 37;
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
