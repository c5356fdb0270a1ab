/*
 * Keeps the state of one round and changes it move by move: raised stakes, the landlord's three
 * cards, plays and passes, then the scores. A play goes through check() and findChoices() to
 * layDown(), unless its wildcards leave something to settle; then choices holds the readings and
 * the turn stands still. toBeat() reads from the end of plays what has to be beaten, and the
 * checks, choices and hints depend on it. Bombs, spring and the multiple are counted afresh from
 * the state at every call, so no counter has to be kept in step.
 */
#include "hall/landlord/Round.h"

#include "landlord/rules/CardRules.h"
#include "landlord/rules/LaiziCardPhase.h"
#include "landlord/rules/LaiziCardRules.h"
#include "landlord/rules/PointCounts.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <set>

namespace hall::landlord {

namespace {

constexpr int DealtCards = 17;
constexpr int Deck = 54;

SPaiType read(const Cards& cards, int wildcard, int kind = -1) {
    SPaiType type;
    Cards trueCards;
    LaiziCardRules::getType(cards, wildcard, type, trueCards, kind);
    return type;
}

// Takes the cards out of the hand. False, and nothing taken, when one of them is not there.
bool takeOut(Cards& hand, const Cards& cards) {
    // Works on a copy, so a card missing halfway leaves the hand whole. A card named twice fails
    // the second time, because the first has already been erased.
    Cards rest = hand;
    for (const int card : cards) {
        const auto held = std::ranges::find(rest, card);
        if (held == rest.end()) return false;
        rest.erase(held);
    }
    hand = rest;
    return true;
}

} // namespace

Deal Deal::shuffle(std::mt19937& random, bool withWildcards) {
    Cards deck(Deck);
    std::iota(deck.begin(), deck.end(), 1);
    std::shuffle(deck.begin(), deck.end(), random);
    Deal deal;
    auto next = deck.begin();
    for (Cards& hand : deal.hands) {
        hand.assign(next, next + DealtCards);
        next += DealtCards;
    }
    // Three hands of 17 take 51 cards, which leaves 3 of the 54.
    deal.bottom.assign(next, deck.end());
    // Drawn after the shuffle, so the same state of random deals the same hands with and without
    // wildcards.
    if (withWildcards) deal.wildcard = std::uniform_int_distribution(1, 13)(random);
    return deal;
}

Round::Round(const Deal& deal, bool landlordInAnyCase)
    : tables::Round(Seats, 0, landlordInAnyCase)
    , hands(deal.hands)
    , deal_(deal) {}

// Needs the landlord to be settled. Until now the three cards and the wildcard were only in deal_,
// so bottomBonus() gave 1 and every card was read as it is.
void Round::giveBottom() {
    bottom = deal_.bottom;
    hands[landlord].insert(hands[landlord].end(), bottom.begin(), bottom.end());
    wildcard = deal_.wildcard;
}

Refusal Round::raiseStake(int seat, int factor) {
    if (phase != Phase::Bidding || !bids.empty()) return "raises the stake after the deal";
    if (factor < 2 || factor > 5) return "raises the stake by a factor that is not offered";
    if (stakes[seat] != 1) return "raises the stake twice";
    stakes[seat] = factor;
    return nullptr;
}

Refusal Round::play(int seat, const Cards& cards) {
    // An answer to offered choices must repeat the shown cards in the same order, since the
    // vectors are compared as they are. It skips check(), which the cards passed when the choices
    // were made.
    for (const Choice& choice : choices) {
        if (seat == turn && choice.shown == cards) {
            // layDown() clears choices before it reads the play, so it must get a copy and not a
            // reference into the list.
            layDown(seat, Choice(choice));
            return nullptr;
        }
    }
    if (const Refusal refusal = check(seat, cards)) return refusal;
    findChoices(cards);
    if (choices.empty()) return "does not beat the last play";
    // A single reading that shows other cards than were sent is not laid down either: it stays in
    // choices until the player confirms it. The nullptr below then means accepted, not played.
    if (choices.size() == 1 && choices.front().shown == cards) layDown(seat, Choice(choices.front()));
    return nullptr;
}

Refusal Round::playAsItLies(int seat, const Cards& cards) {
    if (const Refusal refusal = check(seat, cards)) return refusal;
    const SPaiType type = read(cards, wildcard);
    if (toBeat() && !CardRules::isBigType(toBeat()->type, type)) return "does not beat the last play";
    layDown(seat, {cards, cards, type});
    return nullptr;
}

Refusal Round::check(int seat, const Cards& cards) const {
    if (phase != Phase::Playing) return "plays before or after the round";
    if (seat != turn) return "plays out of turn";
    Cards rest = hands[seat];
    // rest is a throwaway copy; the hand itself shrinks only in layDown().
    if (!takeOut(rest, cards)) return "plays cards that are not in the hand";
    if (!LaiziCardRules::canChu(cards, wildcard)) return "plays cards that are no combination";
    const Play* last = toBeat();
    return last && !LaiziCardRules::canBeat(last->type, cards, wildcard) ? "does not beat the last play" : nullptr;
}

// All that the cards can be meant as. One that is played as it lies stands alone.
void Round::findChoices(const Cards& cards) {
    choices.clear();
    const Play* last = toBeat();
    const SPaiType obvious = read(cards, wildcard);
    const Choice asItLies{cards, cards, obvious};
    // The last play is not compared here, because play() has already sent the cards through
    // check().
    if (wildcard == 0 || obvious.type >= PAI_SOFT_BOMB) {
        choices.push_back(asItLies);
        return;
    }
    for (const auto& [type, trueCards] : LaiziCardRules::getReadings(cards, wildcard)) {
        // What is laid down must be read by everybody as it is meant.
        const int kind = LaiziCardRules::kindOf(LaiziCardRules::cardTypeOf(type));
        // The shown cards are read once more, as the others will read them. If that gives another
        // type, the reading is not offered.
        const bool isClear = read(trueCards, wildcard, kind) == type;
        if (isClear && (!last || CardRules::isBigType(last->type, type))) choices.push_back({trueCards, cards, type});
    }
    // Nothing is left to ask when the one reading is the obvious one. With the cards shown as they
    // were sent, play() lays them down at once.
    if (choices.size() == 1 && choices.front().type == obvious) choices = {asItLies};
    // Sorting changes the order of the shown cards, and play() expects exactly that order back.
    for (Choice& choice : choices)
        if (choices.size() > 1) tables::sortByGroups(choice.shown, choice.own, CardUtils::getCardCaclPoint);
}

void Round::layDown(int seat, const Choice& play) {
    choices.clear();
    takeOut(hands[seat], play.own);
    plays.push_back({seat, play.shown, play.own, play.type});
    // The turn moves on even after the last card; it is the phase that stops further plays.
    turn = nextSeat(seat);
    if (hands[seat].empty()) phase = Phase::Over;
}

Refusal Round::pass(int seat) {
    if (phase != Phase::Playing) return "passes before or after the round";
    if (seat != turn) return "passes out of turn";
    if (!toBeat()) return "passes although it leads";
    skip();
    return nullptr;
}

void Round::skip() {
    choices.clear();
    // A pass is kept as a play with no cards. toBeat(), hasJustLed() and isSpring() tell it by the
    // empty shown.
    plays.push_back({turn, {}, {}, {}});
    turn = nextSeat(turn);
}

std::vector<Cards> Round::hints() const {
    std::vector<Cards> hints;
    const Cards& hand = hands[turn];
    const Play* last = toBeat();
    if (!last) {
        // A leader is offered his cards one by one, from the lowest point up; the stable sort
        // keeps equal points in the order of the hand.
        for (const int card : hand)
            hints.push_back({card});
        std::ranges::stable_sort(hints, {},
                                 [](const Cards& card) { return CardUtils::getCardCaclPoint(card.front()); });
        return hints;
    }
    std::array<int, HandSlots> slots{};
    std::ranges::copy(hand, slots.begin());
    std::vector<std::vector<int>> found;
    LaiziCardPhase::getAllOverCards(slots.data(), last->type, found, wildcard);
    for (const std::vector<int>& places : found) {
        Cards& cards = hints.emplace_back();
        for (const int place : places)
            cards.push_back(slots[std::size_t(place)]);
    }
    return hints;
}

// Points into plays, so the result must not be used after the next play or pass has been added.
const Round::Play* Round::toBeat() const {
    // After two passes the turn is back at whoever played last.
    const std::size_t looked = std::min<std::size_t>(plays.size(), 2);
    for (std::size_t back = 1; back <= looked; ++back) {
        const Play& play = plays[plays.size() - back];
        if (!play.shown.empty()) return &play;
    }
    return nullptr;
}

bool Round::hasJustLed() const {
    const std::size_t looked = std::min<std::size_t>(plays.size(), 3);
    const auto isPass = [](const Play& play) { return play.shown.empty(); };
    // The last play must have cards, and the up to two before it must be passes. For the first
    // play of the round that stretch is empty, so it counts as a lead.
    return looked > 0 && !isPass(plays.back()) &&
           std::all_of(plays.end() - std::ptrdiff_t(looked), plays.end() - 1, isPass);
}

int Round::bombs() const {
    return int(std::ranges::count_if(plays, [](const Play& play) { return play.type.type >= PAI_SOFT_BOMB; }));
}

// A joker or a pair among the three doubles the stake; both jokers, a triple, one suit or a row make it three times as
// high.
int Round::bottomBonus() const {
    if (bottom.size() != 3) return 1;
    std::set<int> points, suits;
    for (const int card : bottom) {
        points.insert(CardUtils::getCardCaclPoint(card));
        // Suits come out as 0 to 3 and the jokers as 63 and 64, so a joker can never complete a
        // single suit.
        suits.insert(card > 52 ? 10 + card : (card - 1) / 13);
    }
    const int jokers = int(std::ranges::count_if(bottom, [](int card) { return card > 52; }));
    // Three different points with a distance of 2 are a row: 5, 6, 7 count, 5, 6, 8 do not. A row
    // above point 14 does not count.
    const bool isRow = points.size() == 3 && *points.rbegin() - *points.begin() == 2 && *points.rbegin() <= 14;
    if (jokers == 2 || points.size() == 1 || suits.size() == 1 || isRow) return 3;
    return jokers == 1 || points.size() == 2 ? 2 : 1;
}

bool Round::isSpring() const {
    int ofLandlord = 0;
    int ofFarmers = 0;
    for (const Play& play : plays)
        if (!play.shown.empty()) ++(isLandlord(play.seat) ? ofLandlord : ofFarmers);
    return landlordWins() ? ofFarmers == 0 : ofLandlord == 1;
}

std::int64_t Round::multiple() const {
    // The product is taken before the shift: a bonus of 3 with one rob and one bomb gives 45 << 2
    // = 180, and a spring makes it 360.
    std::int64_t multiple = StartMultiple * std::int64_t{bottomBonus()} << (robs() + bombs());
    if (phase == Phase::Over && isSpring()) multiple *= 2;
    return multiple;
}

std::int64_t Round::multipleFor(int seat) const {
    const auto raised = [this](int other) { return std::int64_t{stakes[other]} * (doubled[other] ? 2 : 1); };
    std::int64_t opposing = 0;
    // If the landlord has raised to 2 and the farmers to 1 and 2, he gets 2 * (1 + 2) = 6 times
    // the multiple, and they get 2 and 4 times, which adds up to the same.
    for (int other = 0; other < Seats; ++other)
        if (isLandlord(other) != isLandlord(seat)) opposing += raised(other);
    return multiple() * raised(seat) * opposing;
}

std::vector<std::int64_t> Round::scores(int base, std::int64_t cap, const std::vector<std::int64_t>& wealth) const {
    constexpr std::int64_t most = std::numeric_limits<std::int32_t>::max() / 2; // the landlord's two must fit a message
    const auto raised = [this](int seat) { return std::int64_t{stakes[seat]} * (doubled[seat] ? 2 : 1); };
    std::vector<std::int64_t> amounts;
    for (int seat = 0; seat < Seats; ++seat) {
        amounts.push_back(
            std::min(base * multiple() * raised(seat) * raised(landlord), cap > 0 ? std::min(cap, most) : most));
    }
    return shareOut(std::move(amounts), landlord, landlordWins(), wealth);
}

} // namespace hall::landlord
