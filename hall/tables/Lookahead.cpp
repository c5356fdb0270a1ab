/*
 * Rates the choices of the seat at place 0 by sampling: the unseen cards are dealt at random, the
 * round is played out by Playout, and the results are summed. best() compares moves and chance()
 * counts wins before the landlord leads. Both rest on dealOnce(), which fills the other seats in
 * dealt_; playOut() and chance() work on copies of it and put in the own hand themselves. The
 * generator, the order of hidden_ and drawn_ are shared state, so the order of calls decides which
 * deals come up.
 */
#include "hall/tables/Lookahead.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <numeric>

namespace hall::tables {

namespace {

constexpr int FirstDeals = 30; // for all choices
constexpr int MoreDeals = 90;  // for the best of them
constexpr std::size_t Best = 3;
constexpr int DealsToBid = 100;
constexpr int Tries = 8; // to deal so that everybody's plays make sense

// What counts beside a round that is won or lost. Whole coins would let a few deals with many bombs drown the rest.
constexpr double Bomb = 0.035;
constexpr double Spring = 0.5; // the doubled loss of who never got to play
constexpr double Card = 0.03;  // where each card that is left costs

} // namespace

Lookahead::Lookahead(const Sight& sight)
    : sight_(sight)
    , wild_(sight.wild)
    , dealt_(sight) {
    // Hand and unseen counts together make the seed. Cards known to lie with a seat are kept out
    // of hidden_, as dealOnce() gives them to their owner directly.
    std::vector<int> seen(sight.hand.begin(), sight.hand.end());
    for (int point = LowestPoint; point <= Joker + 1; ++point) {
        const auto at = static_cast<std::size_t>(point);
        int hidden = sight.unseen[at];
        for (const Sight::Seat& seat : sight.seats)
            hidden -= seat.known[at];
        // The bound at 0 matters: a negative count would turn into a huge size.
        hidden_.insert(hidden_.end(), static_cast<std::size_t>(std::max(0, hidden)), point);
        seen.push_back(sight.unseen[at]);
    }
    std::seed_seq seed(seen.begin(), seen.end());
    random_.seed(seed);
}

// --- How the cards may lie

// Each wildcard becomes what its hand can use.
Pack Lookahead::settle(Pack cards) const {
    // The wildcards are taken out first and then put back one by one, each where Hand::burden()
    // comes out least. With 5 5 9 and one wildcard, a third 5 brings the burden from 12 down to 5,
    // as the triple can carry the 9; a second 9 leaves it at 12.
    int wildcards = 0;
    for (int point = LowestPoint; wild_ != 0 && point <= Two; ++point) {
        if ((wild_ >> point & 1) == 0) continue;
        wildcards += cards.count(point);
        cards.take(Pack::only(point), cards.count(point));
    }
    for (; wildcards > 0; --wildcards) {
        int least = std::numeric_limits<int>::max();
        Pack best;
        for (int point = LowestPoint; point <= Two; ++point) {
            Pack with = cards;
            with.add(point, 1);
            const int burden = Playout::Hand::burden(with);
            // A point that is full already is passed over. On equal burden the higher point wins,
            // since only a greater burden is skipped.
            if (cards.count(point) >= 4 * sight_.decks || burden > least) continue;
            least = burden;
            best = with;
        }
        cards = best;
    }
    return cards;
}

// One step of a shuffle for each card: a random one of those not yet dealt is swapped to the
// front. As drawn_ runs on from hand to hand, no card is dealt twice in one deal. The hand stays
// short when hidden_ runs out.
Pack Lookahead::draw(Pack cards, int missing) {
    for (; missing > 0 && drawn_ < std::ssize(hidden_); --missing, ++drawn_) {
        const auto next = hidden_.begin() + drawn_;
        std::iter_swap(next, next + random_() % (hidden_.size() - std::size_t(drawn_)));
        cards.add(*next, 1);
    }
    return cards;
}

void Lookahead::dealOnce() {
    drawn_ = 0;
    for (std::size_t place = 1; place < sight_.seats.size(); ++place) {
        const Sight::Seat& seat = sight_.seats[place];
        const int known = std::accumulate(seat.known.begin(), seat.known.end(), 0);
        dealt_.hands[place] = {settle(draw(Pack(seat.known), seat.cards - known)), seat.cards, seat.toGo, seat.plays};
    }
}

// What speaks against these hands: cards with which their owners would have played otherwise, and many small plays, as
// people keep what goes together.
int Lookahead::doubts() const {
    int doubts = 0;
    for (std::size_t place = 1; place < sight_.seats.size(); ++place) {
        const Sight::Seat& seat = sight_.seats[place];
        const Playout::Hand& hand = dealt_.hands[place];
        doubts += hand.countPlays();
        // One doubt for each point below the ace that is both in the hand and in seat.parted.
        doubts += std::popcount(hand.cards.atLeast(1) & seat.parted & Pack::below(Ace));
        for (int each = 1; each <= 3; ++each) {
            const auto at = static_cast<std::size_t>(each);
            const Pack::Points spare = hand.loose.exactly(each);
            // If led[1] is 9, loose single cards 5 and 7 bring two doubts.
            doubts += std::popcount(spare & Pack::below(seat.led[at]));
            // Where playing is compulsory, each point that could have beaten the passed play
            // counts. Elsewhere people pass for many reasons, so loose groups alone count, and at
            // most once for each size.
            if (sight_.mustPlay)
                doubts += std::popcount(hand.cards.atLeast(each) & Pack::above(seat.passed[at]));
            else
                doubts += (spare & Pack::above(seat.passed[at]) & Pack::below(Joker)) != 0;
        }
    }
    return doubts;
}

// Of eight deals the one with the fewest doubts stays, the earliest if several are equal. It has
// to be copied, because each dealOnce() overwrites dealt_.hands.
void Lookahead::deal() {
    int least = std::numeric_limits<int>::max();
    auto best = dealt_.hands;
    for (int i = 0; i < Tries; ++i) {
        dealOnce();
        const int now = doubts();
        if (now >= least) continue;
        least = now;
        best = dealt_.hands;
    }
    dealt_.hands = best;
}

// --- How it goes

double Lookahead::worthOf(const Playout& round, int winner) const {
    const bool wins = !sight_.areOpponents(0, winner);
    double stake = Bomb * round.bombs;
    // Without a landlord the cards left decide and bombs do not count. A win while the others hold
    // 5 and 8 cards is worth 1 + 0.03 * 13 = 1.39; a loss with 10 own cards left is worth -0.3.
    if (sight_.landlord == Sight::Nobody) {
        stake = 0;
        for (int seat = 0; seat < int(sight_.seats.size()); ++seat)
            if (wins || seat == 0) stake += Card * round.hands[static_cast<std::size_t>(seat)].size;
    } else {
        int ofFarmers = 0;
        for (int seat = 0; seat < int(sight_.seats.size()); ++seat)
            if (seat != sight_.landlord) ofFarmers += round.hands[static_cast<std::size_t>(seat)].plays;
        const int ofLandlord = round.hands[static_cast<std::size_t>(sight_.landlord)].plays;
        // The landlord's first lead does not save him from the doubled loss, hence one play is
        // allowed to him and none to the farmers. A win with two bombs and this bonus gives 1 +
        // 0.07 + 0.5 = 1.57.
        if (winner == sight_.landlord ? ofFarmers == 0 : ofLandlord <= 1) stake += Spring;
    }
    return wins ? 1 + stake : -stake;
}

double Lookahead::playOut(const Candidate& candidate) const {
    Playout round = dealt_;
    round.hands[0] = candidate.rest;
    // On a pass the play on the table and its holder stay, so a choice without a move needs
    // sight_.last to be set.
    round.last = candidate.move ? candidate.move->body : sight_.last->body;
    round.holder = candidate.move ? 0 : sight_.holder;
    round.bombs = candidate.move && candidate.move->body.isBomb();
    // This has to come before run(), which looks at toGo only after a seat has had its turn, and
    // would let the next one play first.
    if (candidate.rest.toGo <= 0) return worthOf(round, 0);
    round.turn = 1;
    const int winner = round.run();
    return worthOf(round, winner);
}

double Lookahead::chance() {
    const Sight::Seat& own = sight_.seats[0];
    const int held = std::accumulate(sight_.hand.begin(), sight_.hand.end(), 0);
    int won = 0;
    for (int i = 0; i < DealsToBid; ++i) {
        // Each deal starts again from the known wild points. A point drawn twice sets the same
        // bit, so the loop goes on until enough different ones are set.
        for (wild_ = sight_.wild; std::popcount(wild_) < sight_.willBeWild;)
            wild_ |= 1U << (LowestPoint + random_() % (Two - LowestPoint + 1));
        dealOnce();
        Playout round = dealt_;
        // The own hand is filled up after the others and from the same run of hidden_, so it gets
        // none of their cards.
        round.hands[0] = {settle(draw(Pack(sight_.hand), own.cards - held)), own.cards, own.toGo, own.plays};
        round.turn = sight_.landlord;
        won += !sight_.areOpponents(0, round.run());
    }
    return double(won) / DealsToBid;
}

// The choices must not be empty. All of them get 30 deals, the best three another 90 on top, and
// the sums carry over.
std::size_t Lookahead::best(const std::vector<Choice>& choices) {
    std::vector<Candidate> candidates;
    const Sight::Seat& own = sight_.seats[0];
    for (const Choice& choice : choices) {
        Counts rest = sight_.hand;
        const int size = choice.move ? choice.move->size() : 0;
        for (std::size_t point = LowestPoint; choice.move && point < rest.size(); ++point)
            rest[point] -= choice.move->cards[point];
        const Playout::Hand hand(settle(Pack(rest)), own.cards - size, own.toGo - size, own.plays + (size > 0));
        // The favour is scaled to all 120 deals: 0.05 becomes 6. In the first sorting, after 30
        // deals, it therefore weighs like 0.2 a deal.
        candidates.push_back({candidates.size(), choice.move, hand, choice.favour * (FirstDeals + MoreDeals)});
    }
    for (const int deals : {FirstDeals, MoreDeals}) {
        for (int i = 0; i < deals; ++i) {
            // All candidates meet the same deal, so that they differ by their moves and not by
            // luck.
            deal();
            for (Candidate& candidate : candidates)
                candidate.won += playOut(candidate);
        }
        // Equal sums keep the order of the choices. Sorting moves the candidates, which is why
        // each carries its place.
        std::ranges::stable_sort(candidates, std::greater(), &Candidate::won);
        candidates.resize(std::min(candidates.size(), Best));
    }
    return candidates.front().place;
}

} // namespace hall::tables
