/*
 * Plays a round to its end by fixed rules, with all hands open to the code. run() passes the turn
 * around: whoever holds no trick to beat leads, others follow or pass, and lay() books each play
 * in the hand, in last and in holder. A Hand keeps its cards twice, as a whole and as straights
 * plus loose cards, and the choices are made from this division. take() has to keep both in step,
 * so cards should leave a hand through it alone.
 */
#include "hall/tables/Playout.h"

#include <algorithm>

namespace hall::tables {

namespace {

using Points = Pack::Points;

constexpr int MostCards = 8; // of a point
constexpr Points Jokers = Pack::above(Two);

// What leads are chosen by: a low one goes first, and one of many cards as if it were so much lower for each.
constexpr double EachCard = 1.5;
constexpr double OpponentOut = 100; // takes it with his last cards
constexpr double PartnerOut = 20;

// Each step clears the lowest bit that is set, and thus the lowest point of the set.
Points withoutLowest(Points points, int count) {
    for (int i = 0; i < count; ++i)
        points &= points - 1;
    return points;
}

} // namespace

// --- A hand

Playout::Hand::Hand(Pack cards, int size, int toGo, int plays)
    : cards(cards)
    , size(size)
    , toGo(toGo)
    , plays(plays) {
    findStraights();
}

int Playout::Hand::countPlays() const {
    // Each triple can take one other group along. Two triples and five other groups make five
    // plays, three triples and one other make three.
    const int triples = std::popcount(loose.exactly(3));
    const int groups = std::popcount(loose.atLeast(1));
    return countStraights + std::max(triples, groups - triples);
}

// Low cards weigh more than high ones, and triples take others along. Bombs are a good thing.
int Playout::Hand::burden(const Pack& cards) {
    // Points up to 11 are low, 12 and 13 are middle; single cards and pairs from the ace up cost
    // nothing. Five loose cards from 3 to 7 weigh 6 * 5 = 30.
    constexpr Points low = Pack::below(12);
    constexpr Points middle = Pack::below(Ace) & ~low;
    const Points ones = cards.exactly(1);
    const Points twos = cards.exactly(2);
    const Points threes = cards.exactly(3);
    const int carried = std::min(std::popcount(threes), std::popcount(ones | twos));
    return 6 * std::popcount((ones | twos) & low) + 4 * std::popcount((ones | twos) & middle) +
           4 * std::popcount(threes & (low | middle)) - 5 * carried - 8 * std::popcount(cards.atLeast(4));
}

// Greedy: each pass takes out the one straight that leaves the least burden. For single cards from
// 3 to 7 the burden falls from 30 to 0, and with the 5 for the straight itself that is still a
// gain.
void Playout::Hand::findStraights() {
    constexpr int own = 5; // what a straight weighs itself
    loose = cards;
    countStraights = 0;
    for (int least = burden(loose); countStraights < std::ssize(straights);) {
        Straight best;
        const Points points = loose.atLeast(1);
        for (Points starts = Pack::rows(points, ShortestStraight); starts != 0; starts &= starts - 1) {
            const int lowest = Pack::lowest(starts);
            // Tries longer and longer straights from the same start until the row breaks off.
            for (int length = ShortestStraight; (Pack::rows(points, length) & Pack::only(lowest)) != 0; ++length) {
                Pack rest = loose;
                rest.take(Pack::row(lowest, length), 1);
                const int now = burden(rest) + own;
                if (now >= least) continue;
                least = now;
                best = {lowest, length};
            }
        }
        if (best.length == 0) return;
        loose.take(Pack::row(best.lowest, best.length), 1);
        straights[static_cast<std::size_t>(countStraights++)] = best;
    }
}

void Playout::Hand::take(Points points, int each) {
    cards.take(points, each);
    size -= each * std::popcount(points);
    toGo -= each * std::popcount(points);
    // If the loose cards suffice, the straights stay as they are. Otherwise one of them is broken
    // and the hand is divided anew, from cards that are already reduced. The cards must be there:
    // the counts share one number, and taking too many would borrow from the next point.
    if ((points & ~loose.atLeast(each)) == 0)
        loose.take(points, each);
    else
        findStraights();
}

// --- What there is

bool Playout::hasRocket(const Pack& cards) const { return (cards.atLeast(sight_.decks) & Jokers) == Jokers; }

// The hand as plays, without its bombs.
Playout::Parts Playout::split(const Hand& hand) const {
    Parts parts;
    for (int i = 0; i < hand.countStraights; ++i) {
        const Hand::Straight& straight = hand.straights[static_cast<std::size_t>(i)];
        parts.add({1, straight.length, straight.lowest});
    }
    // Both jokers together are a bomb, so they do not appear as single plays.
    const Points open = hasRocket(hand.cards) ? ~Jokers : ~Points{0};
    // Groups of exactly one, two or three are taken, which leaves out those of four and more.
    Points ones = hand.loose.exactly(1) & open;
    Points twos = hand.loose.exactly(2) & open;
    const auto longest = [](Points points, int lowest, int length) {
        while ((Pack::rows(points, length + 1) & Pack::only(lowest)) != 0)
            ++length;
        return length;
    };
    // Neighbouring triples become one play and carry one single card each, or else one pair each.
    // Twos and jokers are not given away: with 4 4 4 5 5 5 and loose 7, 9 and 2, the 7 and the 9
    // go along and the 2 stays.
    for (Points threes = hand.loose.exactly(3); threes != 0;) {
        const int lowest = Pack::lowest(threes);
        const int length = longest(threes, lowest, 1);
        threes &= ~Pack::row(lowest, length);
        int carried = 0;
        if (sight_.carriesSingles && std::popcount(ones & Pack::below(Two)) >= length) {
            ones = withoutLowest(ones, length);
            carried = 1;
        } else if (std::popcount(twos & Pack::below(Two)) >= length) {
            twos = withoutLowest(twos, length);
            carried = 2;
        }
        parts.add({3, length, lowest, carried});
    }
    // Rows of pairs come after the triples, so they are built from the pairs that no triple has
    // carried off.
    for (Points rows; (rows = Pack::rows(twos, sight_.shortestRows[2])) != 0;) {
        const int lowest = Pack::lowest(rows);
        const int length = longest(twos, lowest, sight_.shortestRows[2]);
        twos &= ~Pack::row(lowest, length);
        parts.add({2, length, lowest});
    }
    for (; twos != 0; twos &= twos - 1)
        parts.add({2, 1, Pack::lowest(twos)});
    for (; ones != 0; ones &= ones - 1)
        parts.add({1, 1, Pack::lowest(ones)});
    return parts;
}

// With the same kind of play: everybody keeps his bombs for better things.
bool Playout::follows(const Hand& hand, const Body& play) const {
    if (play.each >= 4 || hand.size < play.size()) return false;
    // Pack::rows() ends with the ace. The second test is what finds twos and jokers against a play
    // of length 1.
    return (Pack::rows(hand.cards.atLeast(play.each), play.length) & Pack::above(play.lowest)) != 0 ||
           (play.length == 1 && (hand.cards.atLeast(play.each) & Pack::above(play.lowest)) != 0);
}

bool Playout::isBeaten(int seat, const Body& play) const {
    for (int other = 0; other < seats(); ++other)
        if (sight_.areOpponents(seat, other) && follows(at(other), play)) return true;
    return false;
}

// Would it be out soon if it led? Then nobody beats any of its plays but one, which goes last.
bool Playout::runsOut(int seat) const {
    int beaten = 0;
    // A hand may be done before it is empty. With 10 cards and 7 to go, weak plays of up to 3
    // cards in all can stay behind and do not count as beaten.
    int staying = at(seat).size - at(seat).toGo;
    for (const Body& play : split(at(seat))) {
        if (!isBeaten(seat, play)) continue;
        if (play.size() <= staying)
            staying -= play.size();
        else if (++beaten > 1)
            return false;
    }
    return true;
}

// --- What everybody does

double Playout::risk(const Body& play) const {
    // Counts those who would be done by beating this play. A higher play is a smaller risk:
    // against an opponent with one card to go, a single 5 costs 90 and an ace 72. A partner who
    // could finish makes the play more attractive.
    double risk = 0;
    for (int other = 0; other < seats(); ++other)
        if (other != turn && at(other).toGo <= play.size() && follows(at(other), play))
            risk += sight_.areOpponents(turn, other) ? OpponentOut - 2 * play.lowest : -PartnerOut;
    return risk;
}

// Whoever can run out does so. Else the worst goes first, and what nobody beats brings the lead back.
void Playout::lead() {
    const Parts parts = split(at(turn));
    const Body* highest = nullptr;
    const Body* worst = nullptr;
    double least = 0;
    int beaten = 0;
    int staying = at(turn).size - at(turn).toGo;
    for (const Body& play : parts) {
        if (!isBeaten(turn, play)) {
            // Of the plays that nobody beats the largest is kept, the first one if they are equal.
            if (!highest || play.size() > highest->size()) highest = &play;
            continue;
        }
        if (play.size() <= staying)
            staying -= play.size();
        else
            ++beaten;
        // The least value goes first: a single 5 has 3.5, a pair of 6 has 3, and a straight of
        // five from 7 has -0.5.
        const double value = play.lowest - EachCard * play.size() + risk(play);
        if (worst && value >= least) continue;
        least = value;
        worst = &play;
    }
    // An unbeaten play is laid when at most one weak play is left for the end, or when even the
    // best weak lead has a value above 50, so that an opponent would probably finish on it.
    if (highest && (beaten <= 1 || least > OpponentOut / 2)) return lay(*highest);
    Body bomb;
    // With one weak play left, a bomb goes before it to keep the lead. A hand that split() finds
    // empty consists of bombs, so it ends here too and worst is set below.
    if (beaten <= 1 && (!worst || at(turn).size > worst->size()) && findBomb(at(turn), bomb)) return lay(bomb);
    lay(*worst);
}

void Playout::follow() {
    const Hand& hand = at(turn);
    Body play;
    if (!sight_.areOpponents(turn, holder)) {
        // A partner's trick is left to him when it is his already.
        if (findFollow(hand, false, play) &&
            (hand.toGo <= play.size() || (play.lowest < Two && isBeaten(holder, last) && !runsOut(holder))))
            lay(play);
        return;
    }
    if (findFollow(hand, false, play)) return lay(play);
    // First come loose cards, then broken groups, and a bomb last. The latter two need an urgent
    // case, though a bomb is also laid by whoever can then run out. If nothing fits he passes,
    // which changes neither last nor holder.
    const bool isUrgent = sight_.mustPlay || runsOut(holder);
    if (isUrgent && findFollow(hand, true, play)) return lay(play);
    if (findBomb(hand, play) && (isUrgent || runsOut(turn))) lay(play);
}

// The lowest that beats what lies there. Aces, twos and jokers are there to be broken; other plays only when they must.
bool Playout::findFollow(const Hand& hand, bool mayBreak, Body& play) const {
    if (last.each >= 4 || last.isRocket() || hand.size < last.size()) return false;
    // Size, length and carried cards are taken over from the last play; the lowest point alone is
    // looked for.
    play = last;
    const Points higher = Pack::above(last.lowest) & (hasRocket(hand.cards) ? ~Jokers : ~Points{0});
    const Pack& cards = mayBreak ? hand.cards : hand.loose;
    Points found = 0;
    if (last.length > 1) {
        found = Pack::rows(cards.atLeast(last.each), last.length) & higher;
        // Straights are not among the loose cards, so whole ones of the same length have to be
        // added here.
        for (int i = 0; last.each == 1 && i < hand.countStraights; ++i) {
            const Hand::Straight& straight = hand.straights[static_cast<std::size_t>(i)];
            if (straight.length == last.length) found |= Pack::only(straight.lowest) & higher;
        }
    } else if ((found = hand.loose.exactly(last.each) & higher) == 0) {
        // No loose group fits exactly. Against a single 9, a hand with pairs of jacks and aces
        // gives an ace at first, and a jack if it may break anything.
        found = cards.atLeast(last.each) & higher & (mayBreak ? ~Points{0} : Pack::above(13) & ~cards.atLeast(4));
        // Four of a kind are broken only if there is nothing else.
        if ((found & ~cards.atLeast(4)) != 0) found &= ~cards.atLeast(4);
    }
    if (found == 0) return false;
    play.lowest = Pack::lowest(found);
    return true;
}

bool Playout::findBomb(const Hand& hand, Body& play) const {
    Points points = hand.cards.atLeast(4);
    if (holder != NoHolder && last.isBomb()) {
        if (last.isRocket()) return false;
        // A bomb of as many cards must be higher; one with more cards wins at any point. The limit
        // is needed because Pack::atLeast() works for counts up to 8.
        points = hand.cards.atLeast(last.each) & Pack::above(last.lowest);
        if (points == 0 && last.each < MostCards) points = hand.cards.atLeast(last.each + 1);
    }
    // The lowest fitting point is laid with all its cards, and the jokers are kept while there is
    // another bomb. The play is filled in even when the answer is false, so it counts only with
    // true.
    if (points != 0)
        play = {hand.cards.count(Pack::lowest(points)), 1, Pack::lowest(points)};
    else
        play = {sight_.decks, 2, Joker};
    return points != 0 || hasRocket(hand.cards);
}

void Playout::lay(const Body& play) {
    Hand& hand = at(turn);
    hand.take(play.isRocket() ? Jokers : Pack::row(play.lowest, play.length), play.each);
    for (int i = 0; i < play.length; ++i) {
        // The carried cards are chosen here, as a play names only their number: for each part of
        // the row a loose group of just that size, or else the lowest cards of the hand, if need
        // be in several steps. The loop also ends when the hand is empty.
        for (int missing = play.carried; missing > 0 && hand.size > 0;) {
            Points spare = hand.loose.exactly(missing);
            if (spare == 0) spare = hand.cards.atLeast(1);
            const int point = Pack::lowest(spare);
            const int count = std::min(missing, hand.cards.count(point));
            hand.take(Pack::only(point), count);
            missing -= count;
        }
    }
    // Lookahead::worthOf() reads this count to see who never got to play.
    ++hand.plays;
    bombs += play.isBomb();
    last = play;
    holder = turn;
}

int Playout::run() {
    for (;; turn = (turn + 1) % seats()) {
        // When the turn is back at the holder, all others have passed and he leads anew.
        if (holder == turn) holder = NoHolder;
        if (holder == NoHolder)
            lead();
        else
            follow();
        // What counts is toGo and not the size, so the winner may still hold cards.
        if (at(turn).toGo <= 0) return turn;
    }
}

} // namespace hall::tables
