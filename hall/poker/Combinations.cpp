#include "hall/poker/Combinations.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <set>
#include <tuple>
#include <utility>

namespace hall::poker {

namespace {

constexpr int LOWEST = 3;

// How a kind is put together: so many cards of each point of its row, and what each point takes along.
struct Form {
    Kind kind;
    int type; // in the tables' messages
    int each;
    int shortest;    // points of the row; 1 for what is no row
    int carried = 0; // single cards, or pairs
    int ofPair = 1;  // 2: they are pairs

    int cardsOf(int length) const { return length * (each + carried * ofPair); }
    bool isRow() const { return shortest > 1; }
    int longest() const { return isRow() ? ACE - LOWEST + 1 : 1; }
    int highest() const { return isRow() ? ACE : JOKER + 1; }
};
constexpr Form forms[] = {
    {Kind::Single, 1, 1, 1},
    {Kind::Pair, 2, 2, 1},
    {Kind::Triple, 3, 3, 1},
    {Kind::TripleAndOne, 5, 3, 1, 1},
    {Kind::TripleAndPair, 7, 3, 1, 1, 2},
    {Kind::FourAndTwo, 8, 4, 1, 2},
    {Kind::FourAndPairs, 19, 4, 1, 2, 2},
    {Kind::Straight, 12, 1, 5},
    {Kind::PairRow, 13, 2, 3},
    {Kind::Plane, 14, 3, 2},
    {Kind::PlaneAndOnes, 15, 3, 2, 1},
    {Kind::PlaneAndPairs, 16, 3, 2, 1, 2},
};
constexpr int BOMB_TYPE = 17;
constexpr int ROCKET_TYPE = 18;

int shortest(const Form& form, const Game& game) {
    return form.kind == Kind::PairRow ? game.shortestPairRow : form.shortest;
}

// With two decks so many cards go along that only pairs may.
bool isAllowed(const Form& form, const Game& game) {
    if (form.kind == Kind::TripleAndOne || form.kind == Kind::PlaneAndOnes) return game.carriesSingles;
    if (form.kind == Kind::FourAndTwo || form.kind == Kind::FourAndPairs) return game.decks == 1;
    return true;
}

// The card of a point in the suit of another card.
int cardOf(int point, int like) { return point % FACES + like / FACES * FACES; }

// A hand or a play, sorted by points, the wildcards apart.
struct Sorted {
    std::map<int, Cards> natural;
    Cards wild;

    Sorted(const Cards& cards, const Rules& rules) {
        for (const int card : cards) {
            (rules.isWild(card) ? wild : natural[pointOf(card)]).push_back(card);
        }
    }
    int count(int point) const {
        const auto cards = natural.find(point);
        return cards == natural.end() ? 0 : static_cast<int>(cards->second.size());
    }
    // So many of a point, with wildcards for what is missing. False when there are not enough.
    bool take(int point, int wanted, Cards& taken, Cards& shown) {
        Cards& cards = natural[point];
        for (; wanted > 0 && !cards.empty(); --wanted) {
            taken.push_back(cards.back());
            shown.push_back(cards.back());
            cards.pop_back();
        }
        if (wanted > static_cast<int>(wild.size()) || (wanted > 0 && point >= JOKER)) return false;
        for (; wanted > 0; --wanted) {
            taken.push_back(wild.back());
            shown.push_back(cardOf(point, wild.back()));
            wild.pop_back();
        }
        return true;
    }
    // The points of which something is left, those that are least worth keeping first.
    std::vector<int> spare() const {
        std::vector<int> points;
        for (const auto& [point, cards] : natural) {
            if (!cards.empty()) points.push_back(point);
        }
        std::ranges::stable_sort(points, [this](int a, int b) { return keep(a) < keep(b); });
        return points;
    }
    int keep(int point) const { return (point >= TWO ? 40 : 0) + 10 * (count(point) - 1) + point / 2; }
};

// Nothing but wildcards is what it says.
bool isOwnPoint(const Sorted& cards, int point) {
    return std::ranges::any_of(cards.wild, [point](int card) { return pointOf(card) == point; });
}

// Takes a play of this form out of the cards; what goes along is what is least worth keeping. With `whole` the play
// takes all of them.
std::optional<Rules::Reading> compose(const Form& form, int point, int length, Sorted cards, Cards& taken) {
    Rules::Reading reading{{form.kind, point, length}, {}};
    const bool hasNatural = cards.count(point) > 0;
    if (length == 1 && !hasNatural && !isOwnPoint(cards, point)) return {};
    if (form.kind == Kind::Single && !hasNatural) { // a wildcard alone is no other card
        const auto own = std::ranges::find(cards.wild, point, pointOf);
        taken = reading.shown = {*own};
        return reading;
    }
    std::map<int, Cards> kept;
    for (int next = point; next < point + length; ++next) {
        if (!cards.take(next, form.each, taken, reading.shown)) return {};
        kept[next] = std::exchange(cards.natural[next], {}); // what is left of them does not go along, if it can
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
        for (auto& [next, rest] : kept) {
            cards.natural[next].insert(cards.natural[next].end(), rest.begin(), rest.end());
        }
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
        const auto other = std::ranges::find_if(points, [](int spare) { return spare < JOKER; });
        if (other != points.end() && !cards.wild.empty()) {
            cards.take(*other, 2, taken, reading.shown);
        } else if (cards.wild.size() >= 2) {
            const int own = pointOf(cards.wild.back());
            cards.take(own, 2, taken, reading.shown);
        } else {
            return {};
        }
    }
    return reading;
}

std::optional<Rules::Reading> bomb(int point, int size, const Game& game, Sorted cards, Cards& taken) {
    const int natural = cards.count(point);
    if (point >= JOKER || (natural == 0 && !isOwnPoint(cards, point))) return {};
    Rules::Reading reading{{Kind::Bomb, point, size, natural == 0 ? 2 : natural >= size ? 1 : 0}, {}};
    if (size > 4 * game.decks || !cards.take(point, size, taken, reading.shown)) return {};
    return reading;
}

std::optional<Rules::Reading> rocket(const Game& game, const Sorted& cards, Cards& taken) {
    if (!game.hasJokers || cards.count(JOKER) < game.decks || cards.count(JOKER + 1) < game.decks) return {};
    taken = cards.natural.at(JOKER);
    taken.insert(taken.end(), cards.natural.at(JOKER + 1).begin(), cards.natural.at(JOKER + 1).end());
    return Rules::Reading{{Kind::Rocket}, taken};
}

// Everything that can be put together from the cards: of exactly so many cards, or of any number for 0.
template <class Found>
void search(const Cards& hand, int exactly, const Game& game, const Rules& rules, Found found) {
    const Sorted sorted(hand, rules);
    const auto offer = [&](const std::optional<Rules::Reading>& reading, const Cards& taken) {
        if (reading && (exactly == 0 || static_cast<int>(taken.size()) == exactly)) found(*reading, taken);
    };
    for (const Form& kind : forms) {
        if (!isAllowed(kind, game)) continue;
        for (int length = shortest(kind, game); length <= std::max(kind.longest(), shortest(kind, game)); ++length) {
            if (exactly > 0 && kind.cardsOf(length) != exactly) continue;
            if (kind.cardsOf(length) > static_cast<int>(hand.size())) break;
            for (int point = LOWEST; point + length - 1 <= kind.highest(); ++point) {
                Cards taken;
                offer(compose(kind, point, length, sorted, taken), taken);
            }
        }
    }
    for (int size = 4; size <= 4 * game.decks; ++size) {
        for (int point = LOWEST; point <= TWO; ++point) {
            Cards taken;
            offer(bomb(point, size, game, sorted, taken), taken);
        }
    }
    Cards jokers;
    offer(rocket(game, sorted, jokers), jokers);
}

} // namespace

bool Combination::beats(const Combination& last) const {
    if (kind == Kind::Rocket || last.kind == Kind::Rocket) return last.kind != Kind::Rocket;
    if (isBomb() != last.isBomb()) return isBomb();
    if (isBomb()) return std::tie(length, hardness, point) > std::tie(last.length, last.hardness, last.point);
    return kind == last.kind && length == last.length && point > last.point;
}

int Combination::type() const {
    if (kind == Kind::Bomb) return BOMB_TYPE;
    if (kind == Kind::Rocket) return ROCKET_TYPE;
    const auto* known = std::ranges::find(forms, kind, &Form::kind);
    return known == std::end(forms) ? 0 : known->type;
}

bool Rules::isWild(int card) const {
    return card < SMALL_JOKER && std::ranges::find(wildcards_, card % FACES) != wildcards_.end();
}

Rules::Reading Rules::read(const Cards& cards, const Combination* last) const {
    Reading best;
    bool isEnough = false;
    search(cards, static_cast<int>(cards.size()), game_, *this, [&](const Reading& reading, const Cards& taken) {
        const bool beatsLast = last && reading.play.beats(*last);
        const auto rank = [](const Combination& play) { return std::tie(play.kind, play.point); };
        if (beatsLast < isEnough || (beatsLast == isEnough && rank(reading.play) <= rank(best.play))) return;
        isEnough = beatsLast;
        best.play = reading.play;
        // In the order in which the cards were played.
        best.shown = cards;
        std::vector<bool> isUsed(taken.size());
        for (int& card : best.shown) {
            std::size_t i = 0;
            while (taken[i] != card || isUsed[i]) {
                ++i;
            }
            isUsed[i] = true;
            card = reading.shown[i];
        }
    });
    return best;
}

std::vector<Cards> Rules::hints(const Cards& hand, const Combination* last) const {
    struct Hint {
        int cost;
        Cards cards;
    };
    std::vector<Hint> hints;
    std::set<Cards> known;
    const auto add = [&](int cost, const Cards& cards) {
        Cards sorted = cards;
        std::ranges::sort(sorted);
        if (known.insert(sorted).second) hints.push_back({cost, cards});
    };
    std::map<int, int> held;
    for (const int card : hand) {
        ++held[pointOf(card)];
    }
    search(hand, 0, game_, *this, [&](const Reading& reading, const Cards& cards) {
        const Combination& play = reading.play;
        if (last && !play.beats(*last)) return;
        // Cheap is what is low, whole, and without wildcards.
        int cost =
            play.point + static_cast<int>(8 * std::ranges::count_if(cards, [this](int card) { return isWild(card); }));
        if (!play.isBomb()) {
            std::map<int, int> used;
            for (const int card : cards) {
                ++used[pointOf(card)];
            }
            for (const auto& [point, count] : used) {
                if (count < held[point]) cost += held[point] >= 4 ? 40 : 12;
            }
        }
        if (play.isBomb()) cost += 200 + 30 * play.length + 10 * play.hardness;
        if (play.kind == Kind::Rocket) cost += 1000;
        add(cost, cards);
    });
    std::ranges::stable_sort(hints, {}, &Hint::cost);

    // The same with other suits, so that whatever card the player raises first finds its play.
    const std::size_t distinct = hints.size();
    for (std::size_t i = 0; last && i < distinct; ++i) {
        const Cards cards = hints[i].cards;
        const int point = pointOf(cards.front());
        const bool isOnePoint = std::ranges::all_of(cards, [&](int card) { return pointOf(card) == point; });
        if (!isOnePoint || cards.size() > 3) continue;
        Cards same;
        std::ranges::copy_if(hand, std::back_inserter(same), [&](int card) { return pointOf(card) == point; });
        std::ranges::sort(same);
        std::vector<bool> chosen(same.size());
        std::fill_n(chosen.begin(), cards.size(), true);
        do {
            Cards variant;
            for (std::size_t k = 0; k < same.size(); ++k) {
                if (chosen[k]) variant.push_back(same[k]);
            }
            add(0, variant);
        } while (std::prev_permutation(chosen.begin(), chosen.end()));
    }
    std::vector<Cards> lists;
    for (Hint& hint : hints) {
        lists.push_back(std::move(hint.cards));
    }
    return lists;
}

} // namespace hall::poker
