#include "landlord/rules/LaiziCardPhase.h"

#include "landlord/rules/CardRules.h"
#include "landlord/rules/LaiziCardRules.h"

#include <algorithm>

HintCycle LaiziCardPhase::cycle;

namespace {

constexpr int Ranks = 13;
constexpr int MostWildcards = 4;

// Everything that a hand with wildcards offers against one play: what is of the play's own type, then bombs, then the
// rocket. Each hint can be played as it is, and none comes twice.
class WildcardHints {
public:
    WildcardHints(const int* hand, const SPaiType& last, int wildcardCode);

    // Fewest wildcards first. Which of its wildcards a hint takes does not matter; it takes the lowest ones.
    const std::vector<SlotSet>& list() const { return list_; }
    bool empty() const { return list_.empty(); }

    // The hint with these cards in it, or 0 when they do not fit.
    SlotSet with(SlotSet hint, SlotSet raised) const;

private:
    void tryRanks(const HandCards& cards, std::size_t wildcard, int lowestRank);
    void addOfType(const HandCards& cards);
    void addBombs();
    bool isBomb(SlotSet hint) const;
    void add(SlotSet hint);

    const SPaiType last_;
    const int wildPoint_;
    HandCards naturals_;
    SlotSet wild_ = 0;
    std::vector<int> wildcards_;
    std::vector<SlotSet> list_;
    std::vector<bool> listed_;
};

WildcardHints::WildcardHints(const int* hand, const SPaiType& last, int wildcardCode)
    : last_(last)
    , wildPoint_(LaiziCardRules::caclValue(wildcardCode))
    , listed_(1 << HandSlots) {
    for (int slot = 0; slot < HandSlots; ++slot) {
        const int point = LaiziCardRules::caclValue(hand[slot]);
        if (point == 0) continue;
        if (point == wildPoint_ && wildcards_.size() < MostWildcards) {
            wild_ |= slotBit(slot);
            wildcards_.push_back(slot);
        } else {
            naturals_.add(slot, point);
        }
    }
    if (last.type == PAI_NONE || last.type == PAI_ROCKET) return;
    if (last.type < PAI_SOFT_BOMB) tryRanks(naturals_, 0, 1);
    std::ranges::stable_sort(list_, {}, [this](SlotSet hint) { return std::popcount(hint & wild_); });
    addBombs();
}

// Lets the wildcards stand for every choice of ranks. Who stands for what among them makes no difference, so each takes
// the rank of the one before it or a later one.
void WildcardHints::tryRanks(const HandCards& cards, std::size_t wildcard, int lowestRank) {
    if (wildcard == wildcards_.size()) return addOfType(cards);
    for (int rank = lowestRank; rank <= Ranks; ++rank) {
        HandCards substituted = cards;
        substituted.addWildcard(wildcards_[wildcard], LaiziCardRules::caclValue(rank));
        tryRanks(substituted, wildcard + 1, rank);
    }
}

void WildcardHints::addOfType(const HandCards& cards) {
    HintList found{.withBombs = false};
    CardPhase::getAllOverCards(cards, last_, found);
    for (const SlotSet hint : found.hints) {
        // Wildcards on their own are played as what they are.
        const bool tooLow = (hint & ~wild_) == 0 && wildPoint_ <= last_.point;
        if (!tooLow && !isBomb(hint)) add(hint);
    }
}

// A triple and its fourth card, however the wildcards were meant, is played as a bomb.
bool WildcardHints::isBomb(SlotSet hint) const {
    const SlotSet naturals = hint & ~wild_;
    if (std::popcount(hint) != 4) return false;
    for (int point = LowestPoint; point <= TwoPoint; ++point)
        if ((naturals & ~naturals_.of(point)) == 0) return true;
    return false;
}

void WildcardHints::addBombs() {
    const int wildcards = int(wildcards_.size());
    const auto addFours = [&](int type) {
        for (int point = LowestPoint; point <= TwoPoint; ++point) {
            const int held = std::min(naturals_.count(point), 4);
            const bool complete = type == PAI_BOMB ? held == 4 : held > 0 && held < 4 && held + wildcards >= 4;
            if (!complete || !CardRules::isBigType(last_, {type, point, 1, 0})) continue;
            add(naturals_.first(point, held) | lowestSlots(wild_, 4 - held));
        }
    };
    addFours(PAI_SOFT_BOMB);
    addFours(PAI_BOMB);
    if (wildcards == 4) add(wild_);

    HintList rocket;
    CardPhase::getRocket(naturals_, rocket);
    for (const SlotSet hint : rocket.hints)
        add(hint);
}

void WildcardHints::add(SlotSet hint) {
    hint = (hint & ~wild_) | lowestSlots(wild_, std::popcount(hint & wild_));
    if (listed_[hint]) return;
    listed_[hint] = true;
    list_.push_back(hint);
}

SlotSet WildcardHints::with(SlotSet hint, SlotSet raised) const {
    const int spare = std::popcount(hint & wild_) - std::popcount(raised & wild_);
    if (spare < 0 || !CardPhase::isIncludeVector(hint, raised & ~wild_)) return 0;
    return (hint & ~wild_) | (raised & wild_) | lowestSlots(wild_ & ~raised, spare);
}

// All hints against the play on the table. Every such look moves the cycle on.
WildcardHints lookAtTable(const int* hand, const std::vector<int>& last, int wildcardCode, int kind = -1) {
    SPaiType reading;
    std::vector<int> trueCards;
    if (!last.empty() && !HandCards(hand).empty()) {
        LaiziCardPhase::cycle.step(last);
        LaiziCardRules::getType(last, wildcardCode, reading, trueCards, kind);
    }
    return {hand, reading, wildcardCode};
}

} // namespace

void LaiziCardPhase::getAllOverCards(const int* hand, const std::vector<int>& last, std::vector<std::vector<int>>& out,
                                     int wildcardCode) {
    const WildcardHints hints = lookAtTable(hand, last, wildcardCode);
    for (const SlotSet hint : hints.list())
        out.push_back(slotList(hint));
}

void LaiziCardPhase::getAllOverCards(const int* hand, const SPaiType& last, std::vector<std::vector<int>>& out,
                                     int wildcardCode) {
    const WildcardHints hints(hand, last, wildcardCode);
    for (const SlotSet hint : hints.list())
        out.push_back(slotList(hint));
}

void LaiziCardPhase::getOverCards(const int* hand, const std::vector<int>& last, std::vector<int>& out,
                                  int wildcardCode, int kind) {
    const WildcardHints hints = lookAtTable(hand, last, wildcardCode, kind);
    if (hints.empty()) return;
    if (cycle.position >= int(hints.list().size())) cycle.position = 0;
    out = slotList(hints.list()[cycle.position]);
    cycle.lastPlay = last;
}

bool LaiziCardPhase::getTipOverCards(const int* hand, const std::vector<int>& last, const std::vector<int>& selected,
                                     std::vector<int>& out, bool& canFollow, int wildcardCode, int kind) {
    canFollow = true;
    if (last.empty()) return false;
    const WildcardHints hints = lookAtTable(hand, last, wildcardCode, kind);
    canFollow = !hints.empty();
    if (selected.empty()) return false;

    const SlotSet raised = CardPhase::raisedSlots(hand, selected);
    for (const SlotSet hint : hints.list()) {
        if (const SlotSet fitting = hints.with(hint, raised)) {
            out = slotList(fitting);
            return true;
        }
    }
    return false;
}
