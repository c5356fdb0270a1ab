#include "landlord/rules/CardRules.h"

#include "landlord/rules/PointCounts.h"

#include <algorithm>

namespace {

template <class PointOf>
SPaiType readCards(const std::vector<int>& cards, PointOf pointOf) {
    if (cards.size() > HandSlots) return {};
    PointCounts counts;
    for (const int card : cards)
        counts.add(pointOf(card));
    return CardRules::checkCards(counts);
}

// One to four cards: everything that is neither a sequence nor carries wings.
SPaiType readFewCards(const PointCounts& cards) {
    const PointSet points = cards.atLeast(1);
    const int lowest = lowestPoint(points);
    const bool allEqual = points == pointBit(lowest);
    switch (cards.total()) {
    case 1:
        return {PAI_SINGLE, lowest, 1, 0};
    case 2:
        if (points == (pointBit(SmallJokerPoint) | pointBit(BigJokerPoint))) return {PAI_ROCKET, lowest, 1, 0};
        return allEqual ? SPaiType{PAI_PAIR, lowest, 1, 0} : SPaiType{};
    case 3:
        return allEqual ? SPaiType{PAI_THREE, lowest, 1, 0} : SPaiType{};
    default:
        if (allEqual) return {PAI_BOMB, lowest, 1, 0};
        return cards.atLeast(3) ? SPaiType{PAI_THREE_AND_ONE, lowestPoint(cards.atLeast(3)), 1, 1} : SPaiType{};
    }
}

// Straights, pair straights and planes: one unit of the same size for every point, up to the ace.
SPaiType readSequence(const PointCounts& cards) {
    static constexpr struct {
        int type, unit, shortest;
    } sequences[] = {{PAI_STRAIGHT, 1, 5}, {PAI_PAIR_STRAIGHT, 2, 3}, {PAI_PLANE, 3, 2}};

    const PointSet points = cards.atLeast(1);
    if (!isConsecutive(points) || highestPoint(points) > AcePoint) return {};
    for (const auto& sequence : sequences) {
        if (cards.allExactly(sequence.unit) && std::popcount(points) >= sequence.shortest)
            return {sequence.type, highestPoint(points), std::popcount(points), 0};
    }
    return {};
}

// Triples that carry a pair each. What the pairs leave over must be the triples.
SPaiType readPairWings(const PointCounts& cards) {
    const int triples = cards.total() / 5;
    const PointSet body = cards.oddOnes();
    if (std::popcount(body) != triples || (body & ~cards.atLeast(3)) || !isConsecutive(body)) return {};
    if (triples == 1) return {PAI_THREE_AND_PAIR, highestPoint(body), 1, 2};
    return highestPoint(body) <= AcePoint ? SPaiType{PAI_PLANE_AND_WINGS, highestPoint(body), triples, 2} : SPaiType{};
}

// The highest point of the lowest run of that many triples, 0 when there is none. The run lies unbroken in the sorted
// cards: a fourth card may stand at either end of it, never inside.
int topOfLowestRun(const PointCounts& cards, int triples) {
    const PointSet run = pointBit(triples) - 1;
    const PointSet inside = run & ~pointBit(0) & ~pointBit(triples - 1);
    for (int first = LowestPoint; first + triples - 1 <= TwoPoint; ++first) {
        const bool complete = ((run << first) & ~cards.atLeast(3)) == 0;
        if (complete && ((inside << first) & cards.atLeast(4)) == 0) return first + triples - 1;
    }
    return 0;
}

} // namespace

void CardRules::sortValueCards(const std::vector<int>& codes, std::vector<int>& points) {
    for (const int code : codes)
        points.push_back(CardUtils::getCardCaclPoint(code));
    std::sort(points.begin(), points.end());
}

SPaiType CardRules::checkCards(const std::vector<int>& points) {
    return readCards(points, [](int point) { return point; });
}

SPaiType CardRules::checkCards(const PointCounts& cards) {
    const int total = cards.total();
    const bool hasStranger = cards.atLeast(1) & pointBit(0);
    if (total < 1 || total > HandSlots || hasStranger) return {};
    if (total < 5) return readFewCards(cards);

    // The order decides between several readings of the same cards: a plane comes before triples with wings, wings of
    // pairs before wings of single cards, and two fours in a row are triples with wings before they are fours.
    if (const SPaiType sequence = readSequence(cards); sequence.type != PAI_NONE) return sequence;
    if (total % 5 == 0)
        if (const SPaiType winged = readPairWings(cards); winged.type != PAI_NONE) return winged;
    if (total % 4 == 0) {
        // A run that ends in the twos spoils the whole play, even four aces and four twos.
        const int top = topOfLowestRun(cards, total / 4);
        if (top > AcePoint) return {};
        if (top > 0) return {PAI_PLANE_AND_WINGS, top, total / 4, 1};
    }
    const PointSet fours = cards.atLeast(4);
    if (total == 6 && fours) return {PAI_FOUR_AND_ONE, lowestPoint(fours), 1, 1};
    if (total == 8 && fours && cards.oddOnes() == 0) return {PAI_FOUR_AND_PAIR, lowestPoint(fours), 1, 2};
    return {};
}

SPaiType CardRules::getType(const std::vector<int>& codes) { return readCards(codes, CardUtils::getCardCaclPoint); }

bool CardRules::canChu(const std::vector<int>& codes) { return getType(codes).type != PAI_NONE; }

bool CardRules::canDayu(const std::vector<int>& last, const std::vector<int>& mine) {
    return last.empty() || isBigType(getType(last), getType(mine));
}

bool CardRules::isBigType(const SPaiType& last, const SPaiType& mine) {
    if (mine.type == PAI_NONE) return false;
    if (mine.type == PAI_ROCKET) return true;
    if (last.type == PAI_NONE || last.type == PAI_ROCKET) return false;
    if (mine.type == PAI_LAIZI_BOMB) return true;

    // A bomb beats everything below its own kind. Two soft bombs of one point can meet; then the later one wins.
    if (mine.type == PAI_SOFT_BOMB || mine.type == PAI_BOMB)
        return mine.type == last.type ? mine.point >= last.point : mine.type > last.type;
    return mine.type == last.type && mine.length == last.length && mine.with == last.with && mine.point > last.point;
}

bool CardRules::isShunzi(const std::vector<int>& points) {
    if (points.empty() || points.back() > AcePoint) return false;
    return std::adjacent_find(points.begin(), points.end(), [](int low, int high) { return high != low + 1; }) ==
           points.end();
}
