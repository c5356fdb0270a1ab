/*
 * Bidding goes through bid(), which records each answer and then moves the turn on, asks the first
 * caller again, or ends in decideLandlord() or Phase::Over. The list of bids is the only tally:
 * isCalled() and robs() count it anew. shareOut() is independent of the bidding and turns an
 * amount for each seat into scores that add up to 0.
 */
#include "hall/tables/Round.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <tuple>
#include <utility>

namespace hall::tables {

void sortByGroups(Cards& shown, Cards& own, int (*pointOf)(int card)) {
    std::vector<std::pair<int, int>> cards;
    for (std::size_t i = 0; i < shown.size(); ++i)
        cards.emplace_back(shown[i], own[i]);
    std::ranges::stable_sort(cards, std::greater(), [pointOf, all = shown](const auto& card) {
        const int point = pointOf(card.first);
        // Group size is compared before the point, so the points 4 5 5 5 9 become 5 5 5 9 4.
        return std::pair(std::ranges::count(all, point, pointOf), point);
    });
    for (std::size_t i = 0; i < cards.size(); ++i)
        std::tie(shown[i], own[i]) = cards[i];
}

Round::Round(int seats, int first, bool landlordInAnyCase)
    : turn(first)
    , doubled(std::size_t(seats))
    , first_(first)
    , landlordInAnyCase_(landlordInAnyCase) {}

// Everybody is asked once. Who has called first may take the role back when somebody has taken it over; where there are
// two players, they do so in turn.
Refusal Round::bid(int seat, bool yes) {
    if (phase != Phase::Bidding) return "bids when nobody is asked";
    if (seat != turn) return "bids out of turn";
    bids.push_back({seat, yes});

    const auto call = std::ranges::find(bids, true, &Bid::yes);
    turn = nextSeat(seat);
    if (std::ssize(bids) < seats()) return nullptr;
    // With two seats and mostRobs_ at 3, yes and yes make robs() 1, so the other is asked again; a
    // no or the third rob ends it.
    if (yes && robs() > 0 && robs() < mostRobs_) return nullptr;
    // True at most once, as the next bid makes the list longer than seats(). After yes, no, yes
    // from seats 0, 1, 2, seat 0 decides: his yes wins the role, his no leaves it to seat 2.
    if (std::ssize(bids) == seats() && robs() > 0) {
        turn = call->seat;
        return nullptr;
    }
    if (call != bids.end())
        decideLandlord(std::find_if(bids.rbegin(), bids.rend(), [](const Bid& bid) { return bid.yes; })->seat);
    else if (landlordInAnyCase_)
        decideLandlord(first_);
    else
        phase = Phase::Over;
    return nullptr;
}

void Round::decideLandlord(int seat) {
    landlord = turn = seat;
    phase = Phase::Doubling;
    giveBottom();
}

bool Round::isCalled() const { return std::ranges::any_of(bids, &Bid::yes); }

int Round::robs() const { return std::max(0, int(std::ranges::count(bids, true, &Bid::yes)) - 1); }

std::vector<std::int64_t> Round::shareOut(std::vector<std::int64_t> amounts, int alone, bool aloneWins,
                                          const std::vector<std::int64_t>& wealth) const {
    const auto single = std::size_t(alone);
    const auto purse = [&](std::size_t seat) { return std::max<std::int64_t>(wealth[seat], 0); };
    amounts[single] = 0;
    for (std::size_t seat = 0; (aloneWins || isAmongFriends) && seat < amounts.size(); ++seat)
        amounts[seat] = std::min(amounts[seat], purse(seat));
    const std::int64_t sum = std::accumulate(amounts.begin(), amounts.end(), std::int64_t{0});
    const bool isTooMuch = (!aloneWins || isAmongFriends) && sum > purse(single);
    std::vector<std::int64_t> scores(amounts.size());
    for (std::size_t seat = 0; seat < amounts.size(); ++seat) {
        if (seat == single) continue;
        std::int64_t amount = amounts[seat];
        // Here sum exceeds a purse of at least 0, so it is never 0; the wide type keeps the
        // product from overflowing. 300 and 600 against a purse of 450 become 150 and 300.
        if (isTooMuch) amount = static_cast<std::int64_t>(static_cast<__int128>(amount) * purse(single) / sum);
        scores[seat] = aloneWins ? -amount : amount;
        // Booked from the rounded amount, so that the total stays exactly 0.
        scores[single] -= scores[seat];
    }
    return scores;
}

} // namespace hall::tables
