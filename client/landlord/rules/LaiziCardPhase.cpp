#include "landlord/rules/LaiziCardPhase.h"

#include "landlord/rules/LaiziCardRules.h"

#include <algorithm>
#include <array>

HintCycle LaiziCardPhase::cycle;

namespace {

constexpr int RANKS = 13;
constexpr int MOST_WILDCARDS = 4;

SPaiType readPlay(const std::vector<int>& codes, int wildcardCode) {
    SPaiType reading;
    std::vector<int> trueCards;
    LaiziCardRules::getType(codes, wildcardCode, reading, trueCards, -1);
    return reading;
}

// The long list of hints of a hand with wildcards, which is looked through but never kept.
//
// The list is made of ways: one for each choice of ranks for the wildcards, the first wildcard changing slowest. Ways
// that differ only in which wildcard is which give the same hints with the wildcards swapped. The one whose ranks go up
// comes first of them; it is searched once, and what is remembered of it lets the others be passed over.
class WildcardHints {
public:
    WildcardHints(const int* hand, const SPaiType& last, int wildcardCode);

    struct Place {
        int position = 0; // in the list; the length of the list when no hint was accepted
        SlotSet hint = 0; // the accepted hint, else the last one of the list; 0 when the list is empty
        bool accepted = false;
    };

    // Finds the first hint from a position on that is accepted. worthALook(hint) may not tell one wildcard from
    // another, and must be true wherever accept(hint) can be true once the wildcards are swapped.
    template <class WorthALook, class Accept>
    Place find(int from, WorthALook worthALook, Accept accept) const;

    // Calls use(hint) for every hint of the list.
    template <class Use>
    void forEach(Use use) const;

    SlotSet wildcards() const { return wild_; }

private:
    int wayCount() const;
    std::array<int, MOST_WILDCARDS> ranksOf(int way) const;
    int wayInOrder(int way) const;
    int firstWay(HintList& list) const; // the first way that has hints, with the list filled from it
    void search(int way, HintList& list) const;

    HandCards cards_;
    SPaiType lastPlay_;
    SlotSet wild_ = 0;
    std::vector<int> changing_; // the slots whose wildcards stand for other ranks
};

WildcardHints::WildcardHints(const int* hand, const SPaiType& last, int wildcardCode)
    : lastPlay_(last) {
    const int wildPoint = LaiziCardRules::caclValue(wildcardCode);
    for (int slot = 0; slot < HAND_SLOTS; ++slot) {
        const int point = LaiziCardRules::caclValue(hand[slot]);
        if (point == 0) continue;
        if (point == wildPoint) {
            wild_ |= slotBit(slot);
        } else {
            cards_.add(slot, point);
        }
    }
    // Against a natural bomb, and in a hand of nothing else, wildcards are only what they are.
    const std::vector<int> slots = slotList(wild_);
    if (last.type != PAI_BOMB && !cards_.empty() && slots.size() <= MOST_WILDCARDS) {
        changing_ = slots;
        return;
    }
    for (const int slot : slots) {
        cards_.add(slot, wildPoint);
    }
}

int WildcardHints::wayCount() const {
    int ways = 1;
    for (std::size_t i = 0; i < changing_.size(); ++i) {
        ways *= RANKS;
    }
    return ways;
}

std::array<int, MOST_WILDCARDS> WildcardHints::ranksOf(int way) const {
    std::array<int, MOST_WILDCARDS> ranks{};
    for (std::size_t i = changing_.size(); i-- > 0; way /= RANKS) {
        ranks[i] = way % RANKS + 1;
    }
    return ranks;
}

int WildcardHints::wayInOrder(int way) const {
    std::array<int, MOST_WILDCARDS> ranks = ranksOf(way);
    std::sort(ranks.begin(), ranks.end()); // the places without a wildcard hold 0 and come first
    int inOrder = 0;
    for (const int rank : ranks) {
        inOrder = inOrder * RANKS + std::max(rank - 1, 0);
    }
    return inOrder;
}

void WildcardHints::search(int way, HintList& list) const {
    HandCards substituted = cards_;
    const std::array<int, MOST_WILDCARDS> ranks = ranksOf(way);
    for (std::size_t i = 0; i < changing_.size(); ++i) {
        substituted.addWildcard(changing_[i], LaiziCardRules::caclValue(ranks[i]));
    }
    list.hints.clear();
    if (lastPlay_.type == PAI_BOMB && wild_) list.add(wild_);
    CardPhase::getAllOverCards(substituted, lastPlay_, list);
}

template <class Use>
void WildcardHints::forEach(Use use) const {
    HintList list;
    const int ways = wayCount();
    for (int way = 0; way < ways; ++way) {
        search(way, list);
        std::for_each(list.hints.begin(), list.hints.end(), use);
        list.foundBefore = !list.empty();
    }
}

int WildcardHints::firstWay(HintList& list) const {
    const int ways = wayCount();
    for (int way = 0; way < ways; ++way) {
        if (way != wayInOrder(way)) continue;
        search(way, list);
        if (!list.empty()) return way;
    }
    return ways;
}

template <class WorthALook, class Accept>
WildcardHints::Place WildcardHints::find(int from, WorthALook worthALook, Accept accept) const {
    struct Summary {
        int hints = -1; // not known yet
        bool worthALook = false;
    };
    const int ways = wayCount();
    std::vector<Summary> summaries(ways);
    HintList list;
    Place place;
    int lastWay = -1;

    for (int way = firstWay(list); way < ways; ++way) {
        // The first way that has hints is searched already. It may owe them to the list having been empty.
        if (list.foundBefore) {
            const int inOrder = wayInOrder(way);
            Summary& summary = summaries[inOrder];
            if (summary.hints < 0) {
                search(inOrder, list);
                summary = {static_cast<int>(list.hints.size()), std::ranges::any_of(list.hints, worthALook)};
            }
            if (summary.hints > 0) lastWay = way;
            if (!summary.worthALook || place.position + summary.hints <= from) {
                place.position += summary.hints;
                continue;
            }
            search(way, list);
        }
        for (const SlotSet hint : list.hints) {
            place.hint = hint;
            place.accepted = place.position >= from && accept(hint);
            if (place.accepted) return place;
            ++place.position;
        }
        list.foundBefore = true;
    }
    if (lastWay >= 0) {
        search(lastWay, list);
        place.hint = list.hints.back();
    }
    return place;
}

// Wildcards played alone count as the wild rank. Up to three of them beat only a lower play of as many cards.
bool isTooLowAlone(SlotSet hint, SlotSet wildcards, const SPaiType& last, std::size_t lastSize, int wildPoint) {
    const int size = std::popcount(hint);
    if (size > 3 || (hint & ~wildcards)) return false;
    return size != static_cast<int>(lastSize) || last.point >= wildPoint;
}

} // namespace

void LaiziCardPhase::getAllOverCards(const int* hand, const std::vector<int>& last, std::vector<std::vector<int>>& out,
                                     int wildcardCode) {
    if (last.empty() || HandCards(hand).empty()) return;
    cycle.step(last);
    const WildcardHints hints(hand, readPlay(last, wildcardCode), wildcardCode);
    hints.forEach([&](SlotSet hint) { out.push_back(slotList(hint)); });
}

void LaiziCardPhase::getOverCards(const int* hand, const std::vector<int>& last, std::vector<int>& out,
                                  int wildcardCode) {
    if (last.empty() || HandCards(hand).empty()) return;
    cycle.step(last);
    const SPaiType reading = readPlay(last, wildcardCode);
    const WildcardHints hints(hand, reading, wildcardCode);
    const auto shown = [&, wildPoint = LaiziCardRules::caclValue(wildcardCode)](SlotSet hint) {
        return !isTooLowAlone(hint, hints.wildcards(), reading, last.size(), wildPoint);
    };

    // Past the end of the list the cycle starts again.
    auto place = hints.find(cycle.position, shown, shown);
    if (place.hint == 0) return;
    if (!place.accepted && place.position <= cycle.position) place = hints.find(0, shown, shown);
    out = slotList(place.hint);
    cycle = {place.position, last};
}

bool LaiziCardPhase::getTipOverCards(const int* hand, const std::vector<int>& last, const std::vector<int>& selected,
                                     std::vector<int>& out, bool& canFollow, int wildcardCode) {
    canFollow = true;
    if (last.empty()) return false;
    canFollow = false;
    if (HandCards(hand).empty()) return false;
    cycle.step(last);

    const WildcardHints hints(hand, readPlay(last, wildcardCode), wildcardCode);
    const SlotSet raised = CardPhase::raisedSlots(hand, selected);
    const SlotSet raisedNaturals = raised & ~hints.wildcards();
    const int raisedWildcards = std::popcount(raised & hints.wildcards());
    const auto place = hints.find(
        0,
        [&](SlotSet hint) {
            return CardPhase::isIncludeVector(hint, raisedNaturals) &&
                   std::popcount(hint & hints.wildcards()) >= raisedWildcards;
        },
        [&](SlotSet hint) { return CardPhase::isIncludeVector(hint, raised); });
    canFollow = place.hint != 0;
    if (selected.empty() || !place.accepted) return false;
    out = slotList(place.hint);
    return true;
}
