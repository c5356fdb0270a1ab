#include "hall/tables/Regular.h"

#include "hall/tables/Lookahead.h"

#include <algorithm>
#include <functional>
#include <numeric>

namespace hall::tables {

namespace {

// What things are worth, in leads. These were found by letting the house play against itself.
constexpr double Won = 1e6;
constexpr double RunningOut = 8;   // nobody gets the lead before the hand is empty
constexpr double OpponentOut = 40; // with his last card
constexpr double PartnerOut = 12;
constexpr double Lead = 0.5;
constexpr double PartnerLeads = 0.5;
constexpr double BombValue = 1; // it doubles the stake, and may be needed later; four cards with others are one no more
constexpr double Haste = 0.8;
constexpr double Covering = 0.5; // the partner's card
constexpr double Taking = 4.5;   // a trick that is his already

// How many of the likeliest plays are looked into, and what the first glance still counts then: a lead so many rounds
// won of one.
constexpr std::size_t Likeliest = 5;
constexpr double FirstGlance = 0.01;
constexpr double Sure = 0.999; // that nobody comes between two plays

// What all laugh at when it has lost a round, and so has to win so much more often than the other choices.
constexpr double KeptBomb = 0.17;   // passing with it while an opponent is nearly out
constexpr double NeverPlayed = 0.2; // passing again, as the loss is doubled for who never plays a card
constexpr double KeptLead = 0.25;   // from a partner who has one card

// The chance with which the landlord's role is taken, by the number of players. It is told by playouts, in which
// everybody sees all cards: that helps two farmers more than a landlord, and three of them less.
constexpr double ToCall[] = {0, 0, 0.2, 0.28, 0.47};
constexpr double ToRob[] = {0, 0, 0.2, 0.32, 0.52};
constexpr double Wildcards = 0.05; // more of it, as they help two opponents more than one landlord
constexpr double Eager = 0.03;     // less of it
constexpr double ToDouble = 0.75;

// What the lead is worth to somebody with so many cards to go.
double leadOf(int toGo) {
    static constexpr double values[] = {30, 30, 1.1, 0.8, 0.6, 0.4, 0.28, 0.2, 0.14, 0.08, 0.04};
    return toGo < std::ssize(values) ? values[toGo] : 0;
}

// That a hand of so many cards has nothing but single ones.
double hasOnlySingles(int cards) {
    static constexpr double chances[] = {0, 0, 0.85, 0.6, 0.4, 0.25, 0.12, 0.05};
    return cards < std::ssize(chances) ? chances[cards] : 0;
}

} // namespace

// What it costs when an opponent leads.
double Regular::lostLead() const {
    double most = 0;
    for (std::size_t seat = 1; seat < sight_.seats.size(); ++seat)
        if (!sight_.seats[seat].isPartner) most = std::max(most, leadOf(sight_.seats[seat].toGo));
    return Lead + most;
}

// The chance that an opponent goes out on top of it.
double Regular::goesOut(const Move& move) const {
    double stays = 1;
    for (std::size_t seat = 1; seat < sight_.seats.size(); ++seat) {
        const Sight::Seat& other = sight_.seats[seat];
        if (!other.isPartner && other.toGo <= move.size()) stays *= 1 - odds_.beats(seat, move.body);
    }
    return 1 - stays;
}

// The same for a partner, whom opponents before him may keep from it.
double Regular::helpsOut(const Move& move) const {
    double isOpen = 1;
    for (std::size_t seat = 1; seat < sight_.seats.size(); ++seat) {
        const Sight::Seat& other = sight_.seats[seat];
        if (other.isPartner && other.toGo <= move.size()) return isOpen * odds_.beats(seat, move.body);
        if (!other.isPartner) isOpen *= 0.4;
    }
    return 0;
}

// The chance that an opponent goes out with his last card when this hand leads: it has nothing but single cards.
double Regular::isExposed(const Counts& hand) const {
    int highest = 0;
    for (int point = LowestPoint; point <= Joker + 1; ++point) {
        if (hand[point] > 1 || (hand[point] > 0 && sight_.isWild(point))) return 0;
        if (hand[point] > 0) highest = point;
    }
    double stays = 1;
    for (std::size_t seat = 1; seat < sight_.seats.size(); ++seat) {
        const Sight::Seat& other = sight_.seats[seat];
        if (!other.isPartner && other.hasLastCard()) stays *= 1 - odds_.beats(seat, {1, 1, highest});
    }
    return 1 - stays;
}

// The chance that whoever leads with these gets rid of them one after the other. The weakest goes last, and what need
// not go stays.
double Regular::runsOut(const std::vector<Body>& parts) const {
    std::vector<std::pair<double, int>> chances;
    for (const Body& part : parts)
        chances.emplace_back(odds_.holds(part), part.size());
    std::ranges::sort(chances);
    int staying = sight_.seats[0].cards - sight_.seats[0].toGo;
    double runs = 1;
    bool isLast = true;
    for (const auto& [chance, size] : chances) {
        if (size <= staying) {
            staying -= size;
        } else {
            if (!isLast) runs *= chance;
            isLast = false;
        }
    }
    return runs;
}

// Twos and jokers are not thrown at low cards while nobody is near the end, and aces not at those of the partner.
bool Regular::isHasty(const Move& move) const {
    if (!sight_.last || sight_.last->body.lowest > 10 || move.body.isBomb()) return false;
    return move.body.lowest >= (sight_.seats[sight_.holder].isPartner ? Ace : Two) &&
           std::ranges::all_of(sight_.seats, [](const Sight::Seat& seat) { return seat.toGo > 6; });
}

Counts Regular::restOf(const Move& move) const {
    Counts rest = sight_.hand;
    for (int point = LowestPoint; point <= Joker + 1; ++point)
        rest[point] -= move.cards[point];
    return rest;
}

// The chance that nobody else gets to play any more.
double Regular::winsWith(const Move& move) { return odds_.holds(move.body) * runsOut(split_.of(restOf(move)).bodies); }

double Regular::valueOf(const Move& move) {
    if (move.size() >= sight_.seats[0].toGo) return Won;
    const Counts rest = restOf(move);
    const Split::Parts parts = split_.of(rest);
    const double holds = odds_.holds(move.body);
    const double wins = holds * runsOut(parts.bodies);
    const bool spendsBomb = move.body.each >= 4 || move.body.isRocket();
    return wins * RunningOut - (1 - wins) * parts.cost - (1 - holds) * lostLead() -
           OpponentOut * (goesOut(move) + holds * isExposed(rest) / 2) + PartnerOut * helpsOut(move) -
           (spendsBomb ? BombValue : 0) - (isHasty(move) ? Haste : 0);
}

// An opponent goes out with his next card.
bool Regular::hasLastCard() const {
    return std::any_of(sight_.seats.begin() + 1, sight_.seats.end(),
                       [](const Sight::Seat& other) { return !other.isPartner && other.hasLastCard(); });
}

double Regular::valueOfPass() {
    const Move& last = *sight_.last;
    const Sight::Seat& holder = sight_.seats[sight_.holder];
    // Who may still take the trick before it comes back to its holder?
    double holds = 1;
    double outOnTop = 0;
    double partnerTakes = 0;
    for (std::size_t seat = 1; seat < std::size_t(sight_.holder); ++seat) {
        const Sight::Seat& other = sight_.seats[seat];
        const double beats = odds_.beats(seat, last.body);
        if (other.isPartner) {
            partnerTakes = beats;
        } else {
            holds *= 1 - beats;
            if (other.toGo <= last.size()) outOnTop = std::max(outOnTop, beats);
        }
    }
    const double value = -split_.of(sight_.hand).cost - OpponentOut * outOnTop;
    if (!holder.isPartner) {
        // Who leads with his last card is out; who leads to a partner with one soon has him out.
        const double isOut = holder.hasLastCard() ? 1 : hasLastCard() ? 0.5 : 0;
        return value - lostLead() - OpponentOut * isOut * (1 - 0.3 * partnerTakes);
    }
    return value + holds * (PartnerLeads + leadOf(holder.toGo)) - (1 - holds) * lostLead() -
           (hasLastCard() ? OpponentOut * holds * hasOnlySingles(holder.toGo) / 2 : 0);
}

// Of taking the trick from a partner. When it is his already, this is done only to run out.
double Regular::costOfCovering() const {
    if (!sight_.seats[sight_.holder].isPartner || hasLastCard()) return 0;
    const auto next = sight_.seats.begin() + 1;
    const bool isHis = std::all_of(next, next + sight_.holder - 1, std::mem_fn(&Sight::Seat::isPartner));
    return isHis ? Taking : Covering;
}

bool Regular::wantsRole(bool isTaken, int eagerness) {
    const double needed = (isTaken ? ToRob : ToCall)[sight_.seats.size()] + (sight_.willBeWild > 0 ? Wildcards : 0);
    return Lookahead(sight_).chance() >= needed - Eager * eagerness;
}

bool Regular::wantsToDouble() { return Lookahead(sight_).chance() >= ToDouble; }

std::vector<std::size_t> Regular::rank(const std::vector<Move>& moves) {
    std::vector<double> values;
    for (const Move& move : moves)
        values.push_back(valueOf(move));
    std::vector<std::size_t> order(moves.size());
    std::iota(order.begin(), order.end(), std::size_t{0});
    std::ranges::stable_sort(order, std::greater(), [&](std::size_t place) { return values[place]; });
    return order;
}

// How a table would laugh at it, and at a pass where there is no move.
double Regular::regret(const Move* move, const std::vector<Move>& moves) const {
    const auto isAny = [&](bool isPartner, int least, int most) {
        return std::any_of(sight_.seats.begin() + 1, sight_.seats.end(), [&](const Sight::Seat& other) {
            return other.isPartner == isPartner && other.toGo >= least && other.toGo <= most;
        });
    };
    const auto isBomb = [](const Move& other) { return other.body.isBomb(); };
    const bool isOfPartner = sight_.last && sight_.seats[static_cast<std::size_t>(sight_.holder)].isPartner;
    if (move) {
        const bool isLowest = Pack::lowest(Pack(sight_.hand).atLeast(1)) == move->body.lowest && move->size() == 1;
        const bool isKept = sight_.last ? isOfPartner : !isLowest;
        return isKept && isAny(true, 1, 1) ? KeptLead : 0;
    }
    if (isOfPartner) return 0;
    const bool neverPlays = sight_.seats[0].plays == 0 && !std::ranges::all_of(moves, isBomb);
    return (neverPlays ? NeverPlayed : 0) + (std::ranges::any_of(moves, isBomb) && isAny(false, 2, 4) ? KeptBomb : 0);
}

// He wins at once with one of the moves. A bomb before it doubles the stake, where nobody can come between. With
// wildcards nobody knows that.
std::size_t Regular::finish(const std::vector<Move>& moves, std::size_t last) {
    for (std::size_t place = 0; place < moves.size() && sight_.wild == 0; ++place) {
        const Move& move = moves[place];
        if (move.body.isBomb() && move.size() < sight_.seats[0].toGo && winsWith(move) >= Sure) return place;
    }
    return last;
}

std::optional<std::size_t> Regular::choose(const std::vector<Move>& moves, bool mayPass) {
    std::vector<Lookahead::Choice> choices;
    const auto consider = [&](const Move* move, double value) {
        choices.push_back({move, FirstGlance * value - regret(move, moves)});
    };
    for (const std::size_t place : rank(moves)) {
        const Move& move = moves[place];
        if (move.size() >= sight_.seats[0].toGo) return finish(moves, place);
        if (!choices.empty() && choices.back().move->cards == move.cards) continue; // the same in other suits
        consider(&move, valueOf(move));
        if (choices.size() == Likeliest) break;
    }
    if (mayPass) consider(nullptr, valueOfPass() + costOfCovering());
    if (choices.empty()) return {};
    const Move* best = choices.size() == 1 ? choices[0].move : choices[Lookahead(sight_).best(choices)].move;
    if (!best) return {};
    return best - moves.data();
}

} // namespace hall::tables
