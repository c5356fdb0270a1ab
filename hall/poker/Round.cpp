/*
 * Keeps one hand of cards from the deal to the scores. play and pass check a request in full
 * before anything changes; then layDown, which skip uses too, records it, looks for a winner and
 * moves the turn. Who leads, what must be beaten, what lies before a seat and how many bombs fell
 * are not stored but worked out from plays. So plays must hold every turn in order, passes
 * included.
 */
#include "hall/poker/Round.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <set>
#include <tuple>

namespace hall::poker {

namespace {

constexpr int ThreeOfSpades = 3 * Faces + 3; // who holds it begins the fast game
constexpr int MostRobs = 4;                  // of two players who both want the role
constexpr int MostBombs = 16;                // that still raise the stake

} // namespace

Deal Deal::shuffle(const Game& game, std::mt19937& random) {
    Cards deck = deckOf(game);
    std::ranges::shuffle(deck, random);
    Deal deal;
    // next walks through the deck once, hand by hand and then the bottom; cards after that stay
    // out of the game. The check below the list of games keeps it within the deck.
    auto next = deck.begin();
    for (int seat = 0; seat < game.seats; ++seat, next += game.hand)
        deal.hands.emplace_back(next, next + game.hand);
    deal.bottom.assign(next, next + game.bottom);
    // A face that is drawn a second time is dropped and drawn again, so the wild faces differ.
    while (std::ssize(deal.wildcards) < game.wildcards) {
        const int face = std::uniform_int_distribution(0, Faces - 1)(random);
        if (std::ranges::find(deal.wildcards, face) == deal.wildcards.end()) deal.wildcards.push_back(face);
    }
    deal.first = std::uniform_int_distribution(0, game.seats - 1)(random);
    return deal;
}

// hands copies the cards before deal_ takes the deal over: members are set up in the order of
// their declaration, and deal_ comes last.
Round::Round(const Game& game, Deal deal, bool landlordInAnyCase)
    : tables::Round(game.seats, deal.first, landlordInAnyCase)
    , game(game)
    , hands(deal.hands)
    , deal_(std::move(deal)) {
    if (game.concedes) mostRobs_ = MostRobs;
    for (int seat = 0; seat < game.seats; ++seat)
        sortHand(seat);
    if (game.hasLandlord) return;
    phase = Phase::Playing;
    for (int seat = 0; seat < game.seats; ++seat)
        if (std::ranges::find(handOf(seat), ThreeOfSpades) != handOf(seat).end()) turn = seat;
}

// --- The landlord

void Round::giveBottom() {
    bottom = deal_.bottom;
    Cards& hand = hands[std::size_t(landlord)];
    hand.insert(hand.end(), bottom.begin(), bottom.end());
    // The wild faces become known only now, so every hand is sorted again, not just the
    // landlord's.
    wildcards = deal_.wildcards;
    for (int seat = 0; seat < seats(); ++seat)
        sortHand(seat);
}

// Clients show the cards in this order.
void Round::sortHand(int seat) {
    const Rules rules = this->rules();
    // Sorted downwards: with face 5 wild, the cards 5, 53 and 1 lie in this order, though their
    // points are 5, 17 and 14.
    std::ranges::sort(hands[std::size_t(seat)], [&](int a, int b) {
        return std::tuple(rules.isWild(a), pointOf(a), a) > std::tuple(rules.isWild(b), pointOf(b), b);
    });
}

// --- Plays

const Round::Play* Round::toBeat() const {
    // Goes back from the newest entry. When seat 0 has played and 1 and 2 have passed, it meets 0
    // itself, who then leads; had 2 played, that play would be met first.
    for (auto play = plays.rbegin(); play != plays.rend(); ++play) {
        if (play->seat == turn) return nullptr; // all others have passed
        if (!play->cards.empty()) return &*play;
    }
    return nullptr;
}

const Round::Play* Round::lyingBefore(int seat) const {
    // After the end turn still names a seat, but nobody is to move, so the last play of that seat
    // stays in view too.
    const int next = phase == Phase::Over ? NoSeat : turn;
    if (seat == next || !toBeat()) return nullptr;
    const auto last = std::find_if(plays.rbegin(), plays.rend(),
                                   [&](const Play& play) { return play.seat == seat || play.seat == next; });
    return last == plays.rend() || last->seat != seat || last->cards.empty() ? nullptr : &*last;
}

std::vector<Cards> Round::hints() const {
    const Play* last = toBeat();
    return rules().hints(handOf(turn), last ? &last->what : nullptr);
}

bool Round::mayPass() const { return !isLead() && (!game.mustPlay || hints().empty()); }

Refusal Round::play(int seat, const Cards& cards) {
    if (phase != Phase::Playing) return "plays when nobody is asked";
    if (seat != turn) return "plays out of turn";
    if (cards.empty()) return "plays nothing";
    // Cards are taken out of a copy. With two decks a number can thus be played only as often as
    // it is held, and a refusal leaves the hand as it was.
    Cards rest = handOf(seat);
    for (const int card : cards) {
        const auto held = std::ranges::find(rest, card);
        if (held == rest.end()) return "plays a card that it does not hold";
        rest.erase(held);
    }
    const Play* last = toBeat();
    Rules::Reading reading = rules().read(cards, last ? &last->what : nullptr);
    if (reading.play.kind == Kind::None) return "plays cards that are no play";
    if (last && !reading.play.beats(last->what)) return "plays what does not beat the last play";
    hands[std::size_t(seat)] = std::move(rest);
    const bool isLead = !last;
    Play play{seat, cards, std::move(reading.shown), reading.play, isLead};
    if (play.shown != play.cards)
        tables::sortByGroups(play.shown, play.cards, pointOf); // wildcards lie where they belong
    layDown(std::move(play));
    return nullptr;
}

Refusal Round::pass(int seat) {
    if (phase != Phase::Playing) return "passes when nobody is asked";
    if (seat != turn) return "passes out of turn";
    if (!toBeat()) return "passes although it leads";
    if (!mayPass()) return "passes although it can beat the play";
    skip();
    return nullptr;
}

void Round::layDown(Play play) {
    const int seat = play.seat;
    plays.push_back(std::move(play));
    const std::size_t left = handOf(seat).size();
    // The landlord's opponent wins with up to conceded() cards left, after two robs with 2. Where
    // nothing is conceded this is 0, and only an empty hand wins.
    if (left == 0 || (seat != landlord && std::ssize(handOf(seat)) <= conceded())) {
        winner = seat;
        phase = Phase::Over;
    }
    turn = nextSeat(seat);
}

// --- What follows

int Round::bombs() const {
    return int(std::ranges::count_if(plays, [](const Play& play) { return play.what.isBomb(); }));
}

int Round::conceded() const { return game.concedes && landlord != NoSeat ? robs() : 0; }

int Round::bottomBonus() const {
    if (bottom.size() != 3) return 1;
    std::set<int> points, suits;
    for (const int card : bottom) {
        points.insert(pointOf(card));
        suits.insert(card >= SmallJoker ? card : card / Faces);
    }
    const auto jokers = std::ranges::count_if(bottom, [](int card) { return card >= SmallJoker; });
    // Queen, king and ace are points 12, 13 and 14 and make a row; king, ace and two end at 15 and
    // do not.
    const bool isRow = points.size() == 3 && *points.rbegin() - *points.begin() == 2 && *points.rbegin() <= Ace;
    if (jokers == 2 || points.size() == 1 || suits.size() == 1 || isRow) return 3;
    return jokers == 1 || points.size() == 2 ? 2 : 1;
}

bool Round::isSpring() const {
    if (!game.hasLandlord || winner == NoSeat) return false;
    int ofLandlord = 0;
    int ofFarmers = 0;
    for (const Play& play : plays)
        if (!play.cards.empty()) ++(play.seat == landlord ? ofLandlord : ofFarmers);
    return winner == landlord ? ofFarmers == 0 : ofLandlord == 1;
}

bool Round::isDoubled(int seat) const {
    if (game.hasLandlord) return isSpring();
    const auto isUntouched = [&](int loser) { return std::ssize(handOf(loser)) == game.hand; };
    // A loser is judged by his own hand alone, the winner by all the others: one loser who has
    // played a card is enough to undo it.
    if (seat != winner) return isUntouched(seat);
    for (int loser = 0; loser < seats(); ++loser)
        if (loser != winner && !isUntouched(loser)) return false;
    return true;
}

bool Round::hasWon(int seat) const { return seat == winner || isPartner(seat, winner); }

int Round::opposingStakes(int seat) const {
    if (landlord == NoSeat) return 1;
    int stakes = 0;
    // A landlord against two, one of whom has doubled, gets 2 + 1 = 3; each of the two counts only
    // the landlord, 1 or 2.
    for (int other = 0; other < seats(); ++other)
        if (other != seat && !isPartner(seat, other)) stakes += doubled[std::size_t(other)] ? 2 : 1;
    return stakes;
}

std::int64_t Round::multiple() const {
    // The product is taken before the shift: 15 with a bonus of 2, one rob and two bombs is 30 <<
    // 3 = 240, and a spring makes it 480.
    const std::int64_t multiple = startMultiple() * std::int64_t{bottomBonus()}
                                  << (robs() + std::min(MostBombs, bombs()));
    return isSpring() ? multiple * 2 : multiple;
}

std::vector<std::int64_t> Round::scores(int base, std::int64_t cap, const std::vector<std::int64_t>& wealth) const {
    const std::int64_t most = cap > 0 ? cap : std::numeric_limits<std::int32_t>::max();
    // Whom one side of the table pays, or is paid by: the landlord, or the winner of the fast game.
    const int alone = game.hasLandlord ? landlord : winner;
    std::vector<std::int64_t> amounts;
    for (int seat = 0; seat < seats(); ++seat) {
        std::int64_t amount = base * multiple();
        if (game.hasLandlord) {
            amount *= (doubled[std::size_t(seat)] ? 2 : 1) * (doubled[std::size_t(alone)] ? 2 : 1);
        } else {
            // Each card counts. The last one costs nothing, and a hand that was never touched twice as much.
            const std::int64_t left = std::ssize(handOf(seat));
            // With base 10 and one bomb, 5 cards cost 10 * 2 * 5 = 100, and 16 untouched ones 10 *
            // 2 * 32 = 640. The winner has none left and so comes to 0.
            amount *= left == 1 ? 0 : isDoubled(seat) ? 2 * left : left;
        }
        amounts.push_back(std::min(amount, most));
    }
    return shareOut(std::move(amounts), alone, alone == winner, wealth);
}

} // namespace hall::poker
