#include "hall/landlord/Mind.h"

#include "landlord/rules/CardRules.h"
#include "landlord/rules/LaiziCardPhase.h"
#include "landlord/rules/LaiziCardRules.h"
#include "landlord/rules/PointCounts.h"

#include <algorithm>

namespace hall::landlord {

namespace {

constexpr int POINTS = BIG_JOKER_POINT + 1;
constexpr int HIGH_CARD = 13; // kings and better are kept for tricks worth having

// How many cards of each point a hand holds, wildcards apart.
struct Held {
    std::array<int, POINTS> count{};
    int wildcards = 0;

    Held(const Cards& cards, int wildcard) {
        const int wildPoint = CardUtils::getCardCaclPoint(wildcard);
        for (const int card : cards) {
            const int point = CardUtils::getCardCaclPoint(card);
            if (point == wildPoint) {
                ++wildcards;
            } else {
                ++count[point];
            }
        }
    }
};

// Cards that go together: so many of each of so many neighbouring points.
struct Group {
    int each = 1;
    int length = 1;
    int lowest = 0;

    int size() const { return each * length; }
    int highest() const { return lowest + length - 1; }
    bool isBomb() const { return each == 4 || (lowest == SMALL_JOKER_POINT && length == 2); }
};

// Takes every row of neighbouring points that is held often enough and long enough.
void takeRows(Held& held, int each, int shortest, std::vector<Group>& groups) {
    for (int lowest = LOWEST_POINT; lowest <= ACE_POINT; ++lowest) {
        int length = 0;
        while (lowest + length <= ACE_POINT && held.count[lowest + length] >= each && held.count[lowest + length] < 4) {
            ++length;
        }
        if (length < shortest) continue;
        for (int point = lowest; point < lowest + length; ++point) {
            held.count[point] -= each;
        }
        groups.push_back({each, length, lowest});
    }
}

std::vector<Group> split(Held held, bool straightsFirst) {
    std::vector<Group> groups;
    if (held.count[SMALL_JOKER_POINT] && held.count[BIG_JOKER_POINT]) {
        groups.push_back({1, 2, SMALL_JOKER_POINT});
        held.count[SMALL_JOKER_POINT] = held.count[BIG_JOKER_POINT] = 0;
    }
    if (straightsFirst) takeRows(held, 1, 5, groups);
    takeRows(held, 3, 2, groups);
    takeRows(held, 2, 3, groups);
    if (!straightsFirst) takeRows(held, 1, 5, groups);
    for (int point = LOWEST_POINT; point < POINTS; ++point) {
        if (held.count[point] > 0) groups.push_back({held.count[point], 1, point});
    }
    return groups;
}

// In how many plays the groups go, when triples take the odd cards along.
int playsOf(const std::vector<Group>& groups) {
    int plays = 0;
    int carriers = 0;
    int carried = 0;
    for (const Group& group : groups) {
        ++plays;
        if (group.each == 3) carriers += group.length;
        if (group.each < 3 && group.length == 1) ++carried;
    }
    return plays - std::min(carriers, carried);
}

std::vector<Group> bestSplit(const Held& held) {
    std::vector<Group> rows = split(held, true);
    std::vector<Group> sets = split(held, false);
    return playsOf(rows) < playsOf(sets) ? rows : sets;
}

// How many plays the cards still take. A wildcard saves about one.
int playsLeft(const Cards& cards, int wildcard) {
    if (cards.empty()) return 0;
    const Held held(cards, wildcard);
    return std::max(1, playsOf(bestSplit(held)) - held.wildcards);
}

// What makes a hand strong: jokers, twos, aces and bombs.
int strength(const Cards& hand) {
    const Held held(hand, 0);
    int strength = held.count[BIG_JOKER_POINT] * 4 + held.count[SMALL_JOKER_POINT] * 3 + held.count[TWO_POINT] * 2 +
                   held.count[ACE_POINT];
    return strength + 4 * static_cast<int>(std::ranges::count(held.count, 4));
}

class Thought {
public:
    Thought(const Round& round, int seat)
        : round_(round)
        , seat_(seat)
        , hand_(round.hands[seat])
        , wildcard_(round.wildcard) {}

    Cards lead() const;
    Cards follow(const Round::Play& last) const;

private:
    bool isPartner(int other) const { return other != seat_ && !round_.isLandlord(other) && !round_.isLandlord(seat_); }
    int fewestCardsOfEnemies() const;
    Cards cardsOf(const Group& group) const;
    void carry(const Group& group, const std::vector<Group>& groups, Cards& play) const;
    int without(const Cards& play) const;

    const Round& round_;
    const int seat_;
    const Cards& hand_;
    const int wildcard_;
};

int Thought::fewestCardsOfEnemies() const {
    std::size_t fewest = HAND_SLOTS;
    for (int other = 0; other < SEATS; ++other) {
        if (other != seat_ && !isPartner(other)) fewest = std::min(fewest, round_.hands[other].size());
    }
    return static_cast<int>(fewest);
}

Cards Thought::cardsOf(const Group& group) const {
    Cards cards;
    for (int point = group.lowest; point <= group.highest(); ++point) {
        int left = group.each;
        for (const int card : hand_) {
            if (left > 0 && CardUtils::getCardCaclPoint(card) == point) {
                cards.push_back(card);
                --left;
            }
        }
    }
    return cards;
}

// Lets triples take low cards along: one of each size for all of them.
void Thought::carry(const Group& group, const std::vector<Group>& groups, Cards& play) const {
    for (const int each : {1, 2}) {
        Cards carried;
        int left = group.length;
        for (const Group& other : groups) {
            if (left == 0 || other.each != each || other.length != 1 || other.lowest > HIGH_CARD) continue;
            const Cards cards = cardsOf(other);
            carried.insert(carried.end(), cards.begin(), cards.end());
            --left;
        }
        if (left > 0) continue;
        play.insert(play.end(), carried.begin(), carried.end());
        return;
    }
}

int Thought::without(const Cards& play) const {
    Cards rest;
    for (const int card : hand_) {
        if (!CardUtils::contain(play, card)) rest.push_back(card);
    }
    return playsLeft(rest, wildcard_);
}

Cards Thought::lead() const {
    if (LaiziCardRules::canChu(hand_, wildcard_)) return hand_;
    const std::vector<Group> groups = bestSplit(Held(hand_, wildcard_));

    // Low cards first, and many at once. Nobody is let out with his last cards.
    const int enemy = fewestCardsOfEnemies();
    const bool partnerGoesOut = isPartner(nextSeat(seat_)) && round_.hands[nextSeat(seat_)].size() == 1;
    const Group* best = nullptr;
    int lowest = 0;
    for (const Group& group : groups) {
        int cost = group.lowest * 2 - group.size();
        if (group.isBomb()) cost += 50;
        if (group.size() == enemy && enemy <= 2) cost = 40 - group.lowest;
        if (partnerGoesOut && group.size() == 1) cost = group.lowest - 50;
        if (!best || cost < lowest) {
            best = &group;
            lowest = cost;
        }
    }
    if (!best) return {hand_.front()}; // more wildcards than one play takes
    Cards play = cardsOf(*best);
    if (best->each == 3) carry(*best, groups, play);
    return LaiziCardRules::canChu(play, wildcard_) ? play : Cards{play.front()};
}

Cards Thought::follow(const Round::Play& last) const {
    std::array<int, HAND_SLOTS> slots{};
    std::ranges::copy(hand_, slots.begin());
    std::vector<std::vector<int>> hints;
    LaiziCardPhase::getAllOverCards(slots.data(), last.type, hints, wildcard_);

    const int now = playsLeft(hand_, wildcard_);
    const int enemy = fewestCardsOfEnemies();
    const bool ofPartner = isPartner(last.seat);
    Cards best;
    int lowest = 0;
    for (const std::vector<int>& hint : hints) {
        Cards play;
        int highest = 0;
        for (const int slot : hint) {
            play.push_back(slots[slot]);
            highest = std::max(highest, CardUtils::getCardCaclPoint(slots[slot]));
        }
        if (play.size() == hand_.size()) return play;

        SPaiType type;
        Cards trueCards;
        LaiziCardRules::getType(play, wildcard_, type, trueCards, -1);
        if (!CardRules::isBigType(last.type, type)) continue; // beats it only when it is meant otherwise
        const int after = without(play);
        const bool isBomb = type.type >= PAI_SOFT_BOMB;
        if (isBomb && (ofPartner || (after > 2 && enemy > 5))) continue;
        // The partner keeps the trick unless a low card can go along at no cost.
        if (ofPartner && after > 1 && (after >= now || highest >= HIGH_CARD || last.type.point >= 10)) continue;
        // Nor is a good combination broken for a trick while nobody is near the end.
        if (!isBomb && after > now && enemy > 4) continue;
        // Twos and jokers are not thrown at low cards early.
        if (!isBomb && highest >= TWO_POINT && last.type.point < 10 && after > 4 && enemy > 6) continue;

        const int cost = after * 20 + highest + (isBomb ? 15 : 0);
        if (best.empty() || cost < lowest) {
            best = play;
            lowest = cost;
        }
    }
    return best;
}

} // namespace

bool wantsRole(const Round& round, int seat, int eagerness) {
    // Taking the role over from somebody who wants it too needs more.
    return strength(round.hands[seat]) + eagerness >= (round.isCalled() ? 10 : 7);
}

bool wantsToDouble(const Round& round, int seat) {
    return strength(round.hands[seat]) >= (round.isLandlord(seat) ? 14 : 11);
}

Cards choosePlay(const Round& round, int seat) {
    const Thought thought(round, seat);
    const Round::Play* last = round.toBeat();
    return last ? thought.follow(*last) : thought.lead();
}

} // namespace hall::landlord
