#include "hall/landlord/Mind.h"

#include "hall/tables/Groups.h"
#include "landlord/rules/CardRules.h"
#include "landlord/rules/LaiziCardPhase.h"
#include "landlord/rules/LaiziCardRules.h"
#include "landlord/rules/PointCounts.h"

#include <algorithm>

namespace hall::landlord {

using tables::Group;
using tables::Held;

namespace {

constexpr int HIGH_CARD = 13; // kings and better are kept for tricks worth having

Held hold(const Cards& cards, int wildcard) {
    Held held;
    const int wildPoint = CardUtils::getCardCaclPoint(wildcard);
    for (const int card : cards) {
        const int point = CardUtils::getCardCaclPoint(card);
        ++(point == wildPoint ? held.wildcards : held.count[static_cast<std::size_t>(point)]);
    }
    return held;
}

// What makes a hand strong: jokers, twos, aces and bombs.
int strength(const Cards& hand) {
    const Held held = hold(hand, 0);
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
    return playsLeft(hold(rest, wildcard_));
}

Cards Thought::lead() const {
    if (LaiziCardRules::canChu(hand_, wildcard_)) return hand_;
    const std::vector<Group> groups = splitIntoGroups(hold(hand_, wildcard_));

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

    const int now = playsLeft(hold(hand_, wildcard_));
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
        SPaiType type;
        Cards trueCards;
        LaiziCardRules::getType(play, wildcard_, type, trueCards, -1);
        if (!CardRules::isBigType(last.type, type)) continue; // beats it only when it is meant otherwise
        if (play.size() == hand_.size()) return play;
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
