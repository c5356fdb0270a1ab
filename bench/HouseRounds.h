// Rounds that the house plays against itself, seen by a spectator who knows everybody's cards: what a player would
// laugh at, or wait for. The cards are dealt, bid for and played as at the tables.
#pragma once

#include "hall/landlord/Mind.h"
#include "hall/poker/Mind.h"
#include "landlord/rules/LaiziCardPhase.h"

#include <algorithm>
#include <ctime>
#include <random>
#include <utility>
#include <vector>

namespace house {

using Cards = std::vector<int>;

struct Verdict {
    int rounds = 0;
    int landlordWins = 0;
    int lastCards = 0;  // rounds that somebody has won with his last card alone
    int letThrough = 0; // of these, where an opponent could have stopped it and won
    int winsAtOnce = 0; // turns at which a play could end the round
    int missedWins = 0; // and did not, so that the round was lost
    int hints = 0;      // that were tried
    int refused = 0;    // plays that the rules don't take
    int notHinted = 0;  // plays that a player would not have been offered
    // --- Rounds that were lost so that a regular laughs
    int keptBombs = 0;   // with a bomb or all jokers that would have won, against somebody with two to four cards
    int neverPlayed = 0; // without a card played, though a common play was there, and the loss is doubled
    int keptLeads = 0;   // by keeping the lead from a partner who had one card
    // --- In milliseconds of processor time
    int choices = 0;
    double thinking = 0; // for all of them
    double slowest = 0;
};

// The landlord game, with and without wildcards.
struct Landlord {
    using Round = hall::landlord::Round;
    bool withWildcards = false;

    Round deal(std::mt19937& random, bool landlordInAnyCase) const {
        return {hall::landlord::Deal::shuffle(random, withWildcards), landlordInAnyCase};
    }
    static int seats(const Round&) { return hall::landlord::Seats; }
    static const Cards& hand(const Round& round, int seat) { return round.hands[static_cast<std::size_t>(seat)]; }
    static bool areOpponents(const Round& round, int a, int b) { return round.isLandlord(a) != round.isLandlord(b); }
    static int conceded(const Round&, int) { return 0; }
    static int pointOf(int card) { return CardUtils::getCardCaclPoint(card); }
    static bool landlordWins(const Round& round) { return round.landlordWins(); }
    static hall::landlord::Refusal play(Round& round, const Cards& cards) {
        return round.playAsItLies(round.turn, cards);
    }

    // The hints for the seat on turn. A lead has none of its own: it may be whatever would beat the lowest of its kind.
    static std::vector<Cards> hints(const Round& round) {
        std::array<int, HandSlots> slots{};
        std::ranges::copy(hand(round, round.turn), slots.begin());
        std::vector<std::vector<int>> found;
        const auto search = [&](const SPaiType& last) {
            LaiziCardPhase::getAllOverCards(slots.data(), last, found, round.wildcard);
        };
        if (const Round::Play* last = round.toBeat()) {
            search(last->type);
        } else {
            for (const int type : {PAI_SINGLE, PAI_PAIR, PAI_THREE, PAI_THREE_AND_ONE, PAI_THREE_AND_PAIR})
                search({type, 2, 1, 0});
            for (int length = 5; length <= 12; ++length)
                search({PAI_STRAIGHT, 1 + length, length, 0});
            for (int length = 3; length <= 10; ++length)
                search({PAI_PAIR_STRAIGHT, 1 + length, length, 0});
        }
        std::vector<Cards> hints;
        for (const std::vector<int>& places : found) {
            Cards& hint = hints.emplace_back();
            for (const int slot : places)
                hint.push_back(slots[static_cast<std::size_t>(slot)]);
        }
        return hints;
    }
    // The client gives no hints for a lead.
    static bool isHinted(const Round& round, const Cards& cards, const std::vector<Cards>& hints) {
        return !round.toBeat() ||
               std::ranges::any_of(hints, [&](const Cards& hint) { return std::ranges::is_permutation(hint, cards); });
    }
};

struct Poker {
    using Round = hall::poker::Round;
    const hall::poker::Game& game;

    Round deal(std::mt19937& random, bool landlordInAnyCase) const {
        return {game, hall::poker::Deal::shuffle(game, random), landlordInAnyCase};
    }
    static int seats(const Round& round) { return round.seats(); }
    static int pointOf(int card) { return hall::poker::pointOf(card); }
    static const Cards& hand(const Round& round, int seat) { return round.handOf(seat); }
    static bool areOpponents(const Round& round, int a, int b) { return a != b && !round.isPartner(a, b); }
    static int conceded(const Round& round, int seat) { return seat == round.landlord ? 0 : round.conceded(); }
    static bool landlordWins(const Round& round) { return round.landlordWins(); }
    static hall::poker::Refusal play(Round& round, const Cards& cards) { return round.play(round.turn, cards); }
    static std::vector<Cards> hints(const Round& round) {
        const Round::Play* last = round.toBeat();
        return round.rules().hints(round.handOf(round.turn), last ? &last->what : nullptr);
    }
    static bool isHinted(const Round&, const Cards& cards, const std::vector<Cards>& hints) {
        return std::ranges::any_of(hints, [&](const Cards& hint) { return std::ranges::is_permutation(hint, cards); });
    }
};

template <class Family>
class Evening {
public:
    using Round = typename Family::Round;
    using Phase = typename Round::Phase;

    explicit Evening(Family family, unsigned seed = 1)
        : family_(family)
        , random_(seed) {}

    void playRound() {
        std::vector<Round> turns{begin()};
        std::vector<int> missed; // who could have ended the round
        while (turns.back().phase == Phase::Playing) {
            const Round& before = turns.back();
            const int seat = before.turn;
            const bool isLastCard = std::ssize(Family::hand(before, seat)) - Family::conceded(before, seat) == 1;
            const std::vector<Cards> hints = Family::hints(before);
            const bool canWin = winsAtOnce(before, hints);
            Round& round = turns.emplace_back(before);
            act(round, hints);
            verdict.winsAtOnce += canWin;
            if (canWin && round.phase == Phase::Playing) missed.push_back(seat);
            if (isLastCard && round.phase == Phase::Over) {
                ++verdict.lastCards;
                const auto latest = turns.end() - std::min(std::ssize(turns), Family::seats(round) + 1L);
                verdict.letThrough +=
                    std::any_of(latest, turns.end(), [&](const Round& turn) { return canStop(turn, seat); });
            }
        }
        verdict.missedWins +=
            static_cast<int>(std::ranges::count_if(missed, [&](int seat) { return !turns.back().hasWon(seat); }));
        judge(turns);
        ++verdict.rounds;
        verdict.landlordWins += turns.back().landlord >= 0 && Family::landlordWins(turns.back());
    }

    // Deals hands of any size, lays any play before them, and takes up every hint that they get against it.
    void tryHints() {
        Round round = family_.deal(random_, true);
        while (round.phase == Phase::Bidding)
            round.bid(round.turn, round.bids.empty());
        if (round.phase == Phase::Doubling) round.beginPlay();
        for (Cards& hand : round.hands) {
            std::ranges::shuffle(hand, random_);
            hand.resize(1 + random_() % hand.size());
        }
        const std::vector<Cards> leads = Family::hints(round);
        tryAll(round, leads);
        if (Family::play(round, leads[random_() % leads.size()]) || round.phase == Phase::Over) return;
        tryAll(round, Family::hints(round));
    }

    Verdict verdict;

private:
    // --- What one laughs at when a round is lost and all cards lie open

    void judge(const std::vector<Round>& turns) {
        const Round& end = turns.back();
        const auto isFault = [&](auto fault) {
            for (int seat = 0; seat < Family::seats(end); ++seat)
                if (!end.hasWon(seat) && fault(turns, seat)) return true;
            return false;
        };
        verdict.keptBombs += isFault(keepsBomb);
        verdict.neverPlayed += end.landlordWins() && end.isSpring() && isFault(neverPlays);
        verdict.keptLeads += isFault(keepsLead);
    }

    // The last time that it passed with a bomb while somebody was nearly out: would the bomb have won?
    static bool keepsBomb(const std::vector<Round>& turns, int seat) {
        for (std::size_t i = turns.size() - 1; i-- > 0;) {
            const Round& turn = turns[i];
            const std::vector<Cards> bombs = turn.turn == seat ? follows(turn, true) : std::vector<Cards>{};
            if (bombs.empty()) continue;
            bool isNearlyOut = false;
            for (int other = 0; other < Family::seats(turn); ++other) {
                const auto toGo = std::ssize(Family::hand(turn, other)) - Family::conceded(turn, other);
                isNearlyOut |= Family::areOpponents(turn, other, seat) && toGo >= 2 && toGo <= 4;
            }
            return isNearlyOut && isPass(turn, turns[i + 1]) && wins(turn, bombs.front());
        }
        return false;
    }

    static bool neverPlays(const std::vector<Round>& turns, int seat) {
        return std::ranges::any_of(
            turns, [&](const Round& turn) { return turn.turn == seat && !follows(turn, false).empty(); });
    }

    // A partner has one card. Would he have won with the lowest card led to him, or his trick left to him?
    static bool keepsLead(const std::vector<Round>& turns, int seat) {
        for (std::size_t i = 0; i + 1 < turns.size(); ++i) {
            const Round& turn = turns[i];
            if (turn.turn != seat || isPass(turn, turns[i + 1])) continue;
            for (int partner = 0; partner < Family::seats(turn); ++partner) {
                if (partner == seat || Family::areOpponents(turn, partner, seat)) continue;
                if (Family::hand(turn, partner).size() != 1 || (turn.toBeat() && turn.toBeat()->seat != partner))
                    continue;
                Cards lowest;
                if (!turn.toBeat()) lowest = {std::ranges::min(Family::hand(turn, seat), {}, Family::pointOf)};
                if (wins(turn, lowest)) return true;
            }
        }
        return false;
    }

    static bool isPass(const Round& before, const Round& after) {
        return Family::hand(before, before.turn).size() == Family::hand(after, before.turn).size();
    }
    // What beats the play that lies there: bombs, or all other plays.
    static std::vector<Cards> follows(const Round& round, bool bombs) {
        if (round.phase != Phase::Playing || !round.toBeat()) return {};
        std::vector<Cards> hints = Family::hints(round);
        std::erase_if(hints, [&](const Cards& hint) {
            Round after = round;
            return Family::play(after, hint) || (after.bombs() > round.bombs()) != bombs;
        });
        return hints;
    }
    // Does the seat on turn win with these cards, or a pass, when the house plays on for everybody?
    static bool wins(Round round, const Cards& cards) {
        const int seat = round.turn;
        if (cards.empty() ? round.pass(seat) : Family::play(round, cards)) return false;
        while (round.phase == Phase::Playing) {
            const Cards next = choosePlay(round, round.turn);
            if (next.empty() ? round.pass(round.turn) : Family::play(round, next)) return false;
        }
        return round.hasWon(seat);
    }

    void tryAll(const Round& round, const std::vector<Cards>& hints) {
        verdict.hints += int(hints.size());
        verdict.refused += int(std::ranges::count_if(
            hints, [&](const Cards& hint) { return Round(round).play(round.turn, hint) != nullptr; }));
    }

    Round begin() {
        for (int unwanted = 0;; ++unwanted) {
            Round round = family_.deal(random_, unwanted == 2);
            while (round.phase == Phase::Bidding)
                round.bid(round.turn, wantsRole(round, round.turn, 2 * unwanted));
            if (round.phase == Phase::Over) continue;
            if (round.phase == Phase::Playing) return round;
            for (int seat = 0; seat < Family::seats(round); ++seat) {
                if (wantsToDouble(round, seat)) round.doubleStake(seat);
            }
            round.beginPlay();
            return round;
        }
    }

    void act(Round& round, const std::vector<Cards>& hints) {
        Cards play;
        const auto choose = [&] {
            const double before = processorTime();
            play = choosePlay(round, round.turn);
            return processorTime() - before;
        };
        double time = choose();
        ++verdict.choices;
        verdict.thinking += time;
        // On a busy machine anything may take long once, but not each time.
        for (int again = 0; again < 4 && time > verdict.slowest; ++again)
            time = std::min(time, choose());
        verdict.slowest = std::max(verdict.slowest, time);

        if (!play.empty()) verdict.notHinted += !Family::isHinted(round, play, hints);
        if ((play.empty() ? round.pass(round.turn) : Family::play(round, play)) == nullptr) return;
        ++verdict.refused;
        if (round.pass(round.turn)) Family::play(round, {Family::hand(round, round.turn).back()});
    }

    static double processorTime() {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
    }

    static bool winsAtOnce(const Round& round, const std::vector<Cards>& hints) {
        const Cards& hand = Family::hand(round, round.turn);
        const auto ends = [&](const Cards& cards) {
            if (std::ssize(hand) - std::ssize(cards) > Family::conceded(round, round.turn)) return false;
            Round after = round;
            return Family::play(after, cards) == nullptr;
        };
        return ends(hand) || std::ranges::any_of(hints, ends);
    }

    // Could an opponent on turn have made a play that wins, and after which the other could not go out in his next
    // turn, if everybody between them lets it be? Who leaves a trick to his partner that is safe from the other has
    // done nothing wrong.
    static bool canStop(const Round& round, int other) {
        if (round.phase != Phase::Playing || !Family::areOpponents(round, round.turn, other)) return false;
        if (round.toBeat() && Family::areOpponents(round, round.toBeat()->seat, other) &&
            !Family::areOpponents(round, round.toBeat()->seat, round.turn) && isStopped(round, other))
            return false;
        return std::ranges::any_of(Family::hints(round), [&](const Cards& hint) {
            Round after = round;
            return !Family::play(after, hint) && isStopped(after, other) && wins(round, hint);
        });
    }
    static bool isStopped(Round round, int other) {
        while (round.phase == Phase::Playing && round.turn != other) {
            if (round.pass(round.turn) && Family::play(round, Family::hints(round).front())) return false;
        }
        return round.phase == Phase::Over || !winsAtOnce(round, Family::hints(round));
    }

    const Family family_;
    std::mt19937 random_;
};

} // namespace house
