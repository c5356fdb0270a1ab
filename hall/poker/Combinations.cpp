#include "hall/poker/Combinations.h"

#include "wire/pokertable.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <set>
#include <tuple>
#include <utility>

namespace hall::poker {

using pokertable::CombinationKind;

namespace {

constexpr int Lowest = 3;

// How a kind is put together: so many cards of each point of its row, and what each point takes along.
struct Form {
    Kind kind;
    CombinationKind type;
    int each;
    int shortest;    // points of the row; 1 for what is no row
    int carried = 0; // single cards, or pairs
    int ofPair = 1;  // 2: they are pairs

    int cardsOf(int length) const { return length * (each + carried * ofPair); }
    bool isRow() const { return shortest > 1; }
    int longest() const { return isRow() ? Ace - Lowest + 1 : 1; }
    int highest() const { return isRow() ? Ace : Joker + 1; }
};
constexpr Form forms[] = {
    {Kind::Single, CombinationKind::Single, 1, 1},
    {Kind::Pair, CombinationKind::Pair, 2, 1},
    {Kind::Triple, CombinationKind::Triple, 3, 1},
    {Kind::TripleAndOne, CombinationKind::TripleAndOne, 3, 1, 1},
    {Kind::TripleAndPair, CombinationKind::TripleAndPair, 3, 1, 1, 2},
    {Kind::FourAndTwo, CombinationKind::FourAndTwo, 4, 1, 2},
    {Kind::FourAndPairs, CombinationKind::FourAndPairs, 4, 1, 2, 2},
    {Kind::Straight, CombinationKind::Straight, 1, tables::ShortestStraight},
    {Kind::PairRow, CombinationKind::PairRow, 2, 3},
    {Kind::Plane, CombinationKind::Plane, 3, 2},
    {Kind::PlaneAndOnes, CombinationKind::PlaneAndOnes, 3, 2, 1},
    {Kind::PlaneAndPairs, CombinationKind::PlaneAndPairs, 3, 2, 1, 2},
};

int shortest(const Form& form, const Game& game) {
    return form.kind == Kind::PairRow ? game.shortestPairRow : form.shortest;
}

// With two decks so many cards go along that only pairs may.
bool isAllowed(const Form& form, const Game& game) {
    if (form.kind == Kind::TripleAndOne || form.kind == Kind::PlaneAndOnes) return game.carriesSingles;
    if (form.kind == Kind::FourAndTwo || form.kind == Kind::FourAndPairs) return game.decks == 1;
    return true;
}

// Where an ace or twos are missing, they are those of this suit, and those of all others.
bool isInDeck(const Game& game, int card) {
    constexpr int Suit = 1;
    const int point = pointOf(card);
    if (point >= Joker) return game.hasJokers;
    if (point == Ace) return game.aces == 4 || card / Faces != Suit;
    if (point == Two) return game.twos == 4 || card / Faces == Suit;
    return point >= game.lowest;
}

// The card of a point in the suit of another card.
int cardOf(int point, int like) { return point % Faces + like / Faces * Faces; }

// A hand or a play, sorted by points, the wildcards apart.
struct Sorted {
    std::array<Cards, Joker + 2> natural;
    Cards wild;

    Sorted(const Cards& cards, const Rules& rules) {
        for (const int card : cards)
            (rules.isWild(card) ? wild : of(pointOf(card))).push_back(card);
    }
    Cards& of(int point) { return natural[std::size_t(point)]; }
    const Cards& of(int point) const { return natural[std::size_t(point)]; }
    int count(int point) const { return int(of(point).size()); }
    // Nothing but wildcards is what it says.
    bool isOwnPoint(int point) const { return std::ranges::find(wild, point, pointOf) != wild.end(); }
    // Are there so many of each of these points, with wildcards for what is missing?
    bool has(int each, int point, int length) const {
        int missing = 0;
        for (int next = point; next < point + length; ++next) {
            const int lacking = std::max(0, each - count(next));
            if (lacking > 0 && next >= Joker) return false;
            missing += lacking;
        }
        return missing <= std::ssize(wild);
    }
    // So many of a point, with wildcards for what is missing: those of the point itself first, so that they are read as
    // what they are.
    void take(int point, int wanted, Cards& taken, Cards& shown) {
        Cards& cards = of(point);
        for (; wanted > 0 && !cards.empty(); --wanted) {
            taken.push_back(cards.back());
            shown.push_back(cards.back());
            cards.pop_back();
        }
        for (; wanted > 0; --wanted) {
            const auto own = std::ranges::find(wild, point, pointOf);
            const auto card = own == wild.end() ? wild.end() - 1 : own;
            taken.push_back(*card);
            shown.push_back(cardOf(point, *card));
            wild.erase(card);
        }
    }
    // The points of which something is left, those that are least worth keeping first.
    std::vector<int> spare() const {
        std::vector<int> points;
        for (int point = Lowest; point <= Joker + 1; ++point)
            if (count(point) > 0) points.push_back(point);
        std::ranges::stable_sort(points, {}, [this](int point) { return keep(point); });
        return points;
    }
    int keep(int point) const { return (point >= Two ? 40 : 0) + 10 * (count(point) - 1) + point / 2; }
};

// Takes a play of this form out of the cards; what goes along is what is least worth keeping.
std::optional<Rules::Reading> compose(const Form& form, int point, int length, const Sorted& hand, Cards& taken) {
    const bool hasNatural = hand.count(point) > 0;
    if (length == 1 && !hasNatural && !hand.isOwnPoint(point)) return {};
    if (!hand.has(form.each, point, length)) return {};
    Rules::Reading reading{{form.kind, point, length}, {}};
    if (form.kind == Kind::Single) { // a wildcard alone is no other card
        taken = reading.shown = {hasNatural ? hand.of(point).back() : *std::ranges::find(hand.wild, point, pointOf)};
        return reading;
    }
    Sorted cards = hand;
    std::map<int, Cards> kept;
    for (int next = point; next < point + length; ++next) {
        cards.take(next, form.each, taken, reading.shown);
        kept[next] = std::exchange(cards.of(next), {}); // what is left of them does not go along, if it can
    }
    int missing = form.carried * length;
    const auto carry = [&] {
        for (const int other : cards.spare()) {
            while (missing > 0 && cards.count(other) >= form.ofPair) {
                cards.take(other, form.ofPair, taken, reading.shown);
                --missing;
                if (form.ofPair == 2 || form.kind == Kind::FourAndTwo) continue;
                break; // one of each first
            }
        }
    };
    carry();
    if (missing > 0) {
        for (auto& [next, rest] : kept)
            cards.of(next).insert(cards.of(next).end(), rest.begin(), rest.end());
        while (missing > 0) {
            const int before = missing;
            carry();
            if (missing == before) break;
        }
    }
    for (; missing > 0; --missing) { // and wildcards only where nothing else is there
        if (form.ofPair == 1) {
            if (cards.wild.empty()) return {};
            taken.push_back(cards.wild.back());
            reading.shown.push_back(cards.wild.back());
            cards.wild.pop_back();
            continue;
        }
        const std::vector<int> points = cards.spare();
        const auto other = std::ranges::find_if(points, [](int spare) { return spare < Joker; });
        if (other != points.end() && !cards.wild.empty())
            cards.take(*other, 2, taken, reading.shown);
        else if (cards.wild.size() >= 2)
            cards.take(pointOf(cards.wild.back()), 2, taken, reading.shown);
        else
            return {};
    }
    return reading;
}

std::optional<Rules::Reading> bomb(int point, int size, const Sorted& hand, Cards& taken) {
    const int natural = hand.count(point);
    if ((natural == 0 && !hand.isOwnPoint(point)) || !hand.has(size, point, 1)) return {};
    Rules::Reading reading{{Kind::Bomb, point, size, natural == 0 ? 2 : natural >= size ? 1 : 0}, {}};
    Sorted(hand).take(point, size, taken, reading.shown);
    return reading;
}

std::optional<Rules::Reading> rocket(const Game& game, const Sorted& hand, Cards& taken) {
    if (!game.hasJokers || hand.count(Joker) < game.decks || hand.count(Joker + 1) < game.decks) return {};
    taken = hand.of(Joker);
    taken.insert(taken.end(), hand.of(Joker + 1).begin(), hand.of(Joker + 1).end());
    return Rules::Reading{{Kind::Rocket, Joker, game.decks}, taken};
}

// Everything that can be put together from the cards: of exactly so many cards, or of any number for 0.
template <class Found>
void search(const Cards& hand, int exactly, const Game& game, const Rules& rules, Found found) {
    const Sorted sorted(hand, rules);
    const auto offer = [&](const std::optional<Rules::Reading>& reading, const Cards& taken) {
        if (reading && (exactly == 0 || int(taken.size()) == exactly)) found(*reading, taken);
    };
    for (const Form& kind : forms) {
        if (!isAllowed(kind, game)) continue;
        for (int length = shortest(kind, game); length <= std::max(kind.longest(), shortest(kind, game)); ++length) {
            if (exactly > 0 && kind.cardsOf(length) != exactly) continue;
            if (kind.cardsOf(length) > int(hand.size())) break;
            for (int point = Lowest; point + length - 1 <= kind.highest(); ++point) {
                Cards taken;
                offer(compose(kind, point, length, sorted, taken), taken);
            }
        }
    }
    for (int size = 4; size <= 4 * game.decks; ++size) {
        for (int point = Lowest; point <= Two; ++point) {
            Cards taken;
            offer(bomb(point, size, sorted, taken), taken);
        }
    }
    Cards jokers;
    offer(rocket(game, sorted, jokers), jokers);
}

} // namespace

Cards deckOf(const Game& game) {
    Cards deck;
    for (int i = 0; i < game.decks; ++i) {
        for (int card = 0; card <= BigJoker; ++card)
            if (isInDeck(game, card)) deck.push_back(card);
    }
    return deck;
}

bool Combination::beats(const Combination& last) const {
    if (kind == Kind::Rocket || last.kind == Kind::Rocket) return last.kind != Kind::Rocket;
    if (isBomb() != last.isBomb()) return isBomb();
    if (isBomb()) return std::tie(length, hardness, point) > std::tie(last.length, last.hardness, last.point);
    return kind == last.kind && length == last.length && point > last.point;
}

bool Combination::isStronger(const Combination& other) const {
    return std::tie(kind, point) > std::tie(other.kind, other.point);
}

int Combination::type() const {
    if (kind == Kind::Bomb) return int(CombinationKind::Bomb);
    if (kind == Kind::Rocket) return int(CombinationKind::Rocket);
    const auto* known = std::ranges::find(forms, kind, &Form::kind);
    return known == std::end(forms) ? 0 : int(known->type);
}

tables::Body Combination::body() const {
    if (kind == Kind::None) return {.each = 0};
    if (kind == Kind::Rocket) return {length, 2, Joker};
    if (kind == Kind::Bomb) return {length, 1, point};
    const Form& form = *std::ranges::find(forms, kind, &Form::kind);
    return {form.each, length, point, form.carried * form.ofPair};
}

bool Rules::isWild(int card) const {
    return card < SmallJoker && std::ranges::find(wildcards_, card % Faces) != wildcards_.end();
}

Rules::Reading Rules::read(const Cards& cards, const Combination* last) const {
    Reading best;
    bool isEnough = false;
    search(cards, int(cards.size()), game_, *this, [&](const Reading& reading, const Cards& taken) {
        const bool beatsLast = last && reading.play.beats(*last);
        if (beatsLast < isEnough || (beatsLast == isEnough && !reading.play.isStronger(best.play))) return;
        isEnough = beatsLast;
        best.play = reading.play;
        // In the order in which the cards were played.
        best.shown = cards;
        std::vector<bool> isUsed(taken.size());
        for (int& card : best.shown) {
            std::size_t i = 0;
            while (taken[i] != card || isUsed[i])
                ++i;
            isUsed[i] = true;
            card = reading.shown[i];
        }
    });
    return best;
}

std::vector<Rules::Offer> Rules::offers(const Cards& hand, const Combination* last) const {
    std::map<int, int> held;
    for (const int card : hand)
        ++held[pointOf(card)];
    // Cheap is what is low, whole, and without wildcards.
    const auto costOf = [&](const Combination& play, const Cards& cards) {
        int cost = play.point + 8 * int(std::ranges::count_if(cards, [this](int card) { return isWild(card); }));
        if (play.kind == Kind::Rocket) return cost + 1000;
        if (play.isBomb()) return cost + 200 + 30 * play.length + 10 * play.hardness;
        std::map<int, int> used;
        for (const int card : cards)
            ++used[pointOf(card)];
        for (const auto& [point, count] : used)
            if (count < held[point]) cost += held[point] >= 4 ? 40 : 12;
        return cost;
    };
    std::map<Cards, std::size_t> known; // the same cards may be several things: they are the strongest of them
    std::vector<std::pair<int, Offer>> found;
    search(hand, 0, game_, *this, [&](const Reading& reading, const Cards& cards) {
        if (last && !reading.play.beats(*last)) return;
        Cards sorted = cards;
        std::ranges::sort(sorted);
        const auto [place, isNew] = known.emplace(std::move(sorted), found.size());
        if (isNew)
            found.push_back({costOf(reading.play, cards), {cards, reading.play}});
        else if (reading.play.isStronger(found[place->second].second.play))
            found[place->second].second.play = reading.play;
    });
    std::ranges::stable_sort(found, {}, &std::pair<int, Offer>::first);
    std::vector<Offer> offers;
    for (auto& [cost, offer] : found)
        offers.push_back(std::move(offer));
    return offers;
}

std::vector<Cards> Rules::hints(const Cards& hand, const Combination* last) const {
    std::vector<Cards> hints;
    for (Offer& offer : offers(hand, last))
        hints.push_back(std::move(offer.cards));
    if (!last) return hints;

    // The same with other suits, so that whatever card the player raises first finds its play.
    std::set<Cards> known;
    const auto isNew = [&](Cards cards) {
        std::ranges::sort(cards);
        return known.insert(std::move(cards)).second;
    };
    std::ranges::for_each(hints, isNew);
    const std::size_t distinct = hints.size();
    for (std::size_t i = 0; i < distinct; ++i) {
        const std::size_t size = hints[i].size();
        const int point = pointOf(hints[i].front());
        if (size > 3 || !std::ranges::all_of(hints[i], [&](int card) { return pointOf(card) == point; })) continue;
        Cards same;
        std::ranges::copy_if(hand, std::back_inserter(same), [&](int card) { return pointOf(card) == point; });
        std::ranges::sort(same);
        std::vector<bool> chosen(same.size());
        std::fill_n(chosen.begin(), size, true);
        do {
            Cards variant;
            for (std::size_t k = 0; k < same.size(); ++k)
                if (chosen[k]) variant.push_back(same[k]);
            if (isNew(variant)) hints.push_back(std::move(variant));
        } while (std::prev_permutation(chosen.begin(), chosen.end()));
    }
    return hints;
}

} // namespace hall::poker
