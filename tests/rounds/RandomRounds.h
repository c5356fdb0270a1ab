// Rounds at a table of the hall, played as chance has it by the client and whoever sits with it: with wildcards read in
// odd ways, handed over to the house, with cut lines and returns. After each message the table has to show what the
// hall knows.
//
// A derived fixture says how one plays at its tables and what can be seen there. Whoever finds a difference plays it
// again with its seed: SEED=7 bin/rounds_tests --gtest_filter=<the test>.
#pragma once

#include "engine/net/WebSocket.h"
#include "framework/StringUtil.h"
#include "hall/Hall.h"
#include "hall/World.h"
#include "rounds/HallFacts.h"
#include "support/LongPlay.h"
#include "ui/MainUtil.h"

#include <gtest/gtest.h>

#include <atomic>
#include <deque>
#include <mutex>
#include <set>

namespace rounds {

// The games of the hall that are played in such a room, as its files name them.
inline std::vector<int> gamesIn(const std::string& room) {
    std::vector<int> games;
    const hall::World world;
    for (const auto& game : world.records("games"))
        if (game.at("room").as_string().starts_with(room)) games.push_back(game.at("type").to_number<int>());
    return games;
}

// `Base` is TableTest or PokerTest, and `Room` the hall's room behind it.
template <class Base, class Room>
class RandomRounds : public Base, public LongPlay, public testing::WithParamInterface<int> {
protected:
    using Table = std::remove_cvref_t<decltype(*std::declval<const Room&>().tableOf(0))>;
    using Round = std::remove_cvref_t<decltype(*std::declval<const Table&>().round())>;

    // --- What a fixture says
    // A message that tells who comes back of the highest play alone, and not of others that lie there.
    virtual bool restores(const std::string& words) { return false; }
    virtual bool isInRound() = 0;    // the client has cards
    virtual Facts shown() = 0;       // while a round runs
    virtual Facts shownResult() = 0; // once all has been told
    virtual std::string coins(int place, std::int64_t number) { return qel::StringUtil::getNumberByEurope(number); }
    virtual void chooseDeal() {} // of the next round, where chance brings too little
    virtual void act() = 0;      // the player's next touch
    virtual void comeBack() = 0; // over a new line, after he has been away for some time
    // What somebody does who sits down with him, each over a line of his own.
    struct Companion {
        int player = 0;
        int line = 0; // 0 while he is away
    };
    virtual void ask(Room& room, const Companion& who, int zone) = 0; // for a seat, or to come back to it
    virtual void bid(Room& room, const Companion& who, const Table& table, bool yes) = 0;
    virtual void answerDouble(Room& room, const Companion& who, const Table& table, bool yes) = 0;
    virtual void play(Room& room, const Companion& who, const Table& table, const Cards& cards) = 0; // none: passes
    virtual Cards choice(const Round& round) { return {}; } // between readings, where he is asked
    virtual std::string read(const std::string& words) = 0; // what a message says, "" for none of the table's

    void SetUp() override {
        this->tables_.seed(seed_);
        this->drawnFrames_ = Base::Seldom;
        this->server.distort([this](const std::string& words) {
            const std::lock_guard lock(mutex_);
            heard_.push_back(words);
            if (restores(words)) wasRestored_ = true;
            if (heard_.size() > Remembered) heard_.pop_front();
            return words;
        });
        for (const hall::World world; const auto& zone : world.records("zones"))
            if (zone.at("game").to_number<int>() == GetParam() && zone.at("kind").to_number<int>() == 1)
                zone_ = zone.at("id").to_number<int>();
        this->openTable(zone_);
        player_ = this->session()->user.id;
        this->server.visit([this](hall::Hall& hall) {
            for (Companion& other : others_)
                other.player = hall.accounts.create("companion" + std::to_string(&other - &others_[0]), "").id;
        });
    }

    // --- What happens

    void play(int rounds) {
        SCOPED_TRACE("game " + std::to_string(GetParam()) + ", SEED=" + std::to_string(seed_));
        for (int round = 0; round < rounds && !this->HasFatalFailure(); ++round) {
            SCOPED_TRACE("round " + std::to_string(round));
            refill();
            chooseDeal();
            guests_ = random(4);
            ASSERT_TRUE(stepUntil([this] { return isInRound(); }, 120)) << "no cards are dealt";
            ASSERT_TRUE(stepUntil([this] { return !wasRunning_ && !isInRound() && result_.empty(); }, 1500))
                << "the round does not end";
            ASSERT_THAT(this->server.complaints(), testing::IsEmpty()) << "after\n" << lastWords();
        }
    }
    bool stepUntil(const std::function<bool()>& condition, double seconds) {
        for (int i = 0; i < seconds * 60 && !this->HasFatalFailure(); ++i) {
            if (condition()) return true;
            step();
        }
        return condition() || this->HasFatalFailure();
    }
    void step() {
        if (chance(3) && !readsResult()) act();
        if (isInRound() && random(4000) == 0) leave();
        letOthersPlay();
        remember();
        this->tick();
        const bool isNews = hearAll();
        if (isNews || ++sinceLook_ >= 30) look();
    }

    // All that the hall has said reaches the table, and no time passes.
    bool hearAll() {
        const std::string hall = "ws" + this->server.url().substr(4);
        bool isNews = false;
        for (int quiet = 0; quiet < 2; ++quiet) {
            this->frame(0, false);
            const int heard = engine::WebSocket::talk(hall).heard;
            for (int i = std::abs(heard - std::exchange(known_, heard)); i > 0; --i, quiet = 0, isNews = true)
                this->frame(0, false);
        }
        return isNews;
    }

    void look() {
        sinceLook_ = 0;
        if (!isInRound()) return lookAtResult();
        std::string wrong;
        bool isRunning = false;
        Facts seen = shown();
        visit([&](Room& room) {
            const Table* table = room.tableOf(player_);
            if (!table || !table->isPlaying(player_) || !table->round()) return;
            const Round& round = *table->round();
            if (round.phase == Phase::Over && round.plays.empty()) return; // nobody wanted the role
            isRunning = true;
            if (wasRestored_.exchange(false)) unseen_ = int(round.plays.size());
            Facts known = factsOf(round, ownSeat(*table), table->zone.base);
            forgetBeaten(round, ownSeat(*table), known);
            if (ticks_ < clockIsRight_ && seen[Turn].empty()) known.erase(Turn);
            wrong = difference(seen, known);
        });
        if (isRunning && !wrong.empty()) FAIL() << wrong << "after\n" << lastWords();
    }

    // Who comes back to some tables finds only the highest of the plays from before.
    void forgetBeaten(const Round& round, int own, Facts& known) {
        const int plays = int(round.plays.size());
        if (plays < unseen_) unseen_ = 0; // another round
        int highest = unseen_ - 1;
        while (highest >= 0 && ownCards(round.plays[std::size_t(highest)]).empty())
            --highest;
        const int seats = int(round.hands.size());
        for (int place = 0; place < seats; ++place) {
            int last = plays - 1;
            while (last >= 0 && round.plays[std::size_t(last)].seat != (own + place) % seats)
                --last;
            if (last < highest) known.erase(of(Play, place));
        }
    }

    // The round as it stands before time goes on: when it has been settled nobody has it any more.
    void remember() {
        visit([&](Room& room) {
            const Table* table = room.tableOf(player_);
            if (!table || !table->isPlaying(player_) || !table->round()) return;
            const Round& round = *table->round();
            if (round.phase != Phase::Over || round.plays.empty()) return;
            std::vector<std::int64_t> wealth;
            for (const auto& player : table->players())
                wealth.push_back(player.score);
            const auto scores = round.scores(table->zone.base, table->zone.cap, wealth);
            const int own = ownSeat(*table), seats = int(scores.size());
            result_.clear();
            for (int place = 0; place < seats; ++place) {
                const auto seat = std::size_t((own + place) % seats);
                result_[of(Change, place)] = MainUtil::formatChange(scores[seat]);
                result_[of(Coins, place)] = coins(place, wealth[seat] + scores[seat]);
            }
            settledAt_ = ticks_;
        });
        ++ticks_;
    }
    void lookAtResult() {
        // The amounts come two seconds after the settlement. After four some tables are cleared.
        if (result_.empty() || ticks_ < settledAt_ + 200) return;
        const std::string wrong = difference(shownResult(), std::exchange(result_, {}));
        if (!wrong.empty()) FAIL() << wrong << "after\n" << lastWords();
    }

    bool readsResult() { return !result_.empty() && !(wasRunning_ && isInRound()); }

    // --- The others

    void letOthersPlay() {
        visit([this](Room& room) {
            const Table* table = room.tableOf(player_);
            const bool isRunning = table && table->isPlaying(player_) && table->round();
            hasEnded_ |= wasRunning_ && !isRunning;
            wasRunning_ = isRunning;
            // They go when they have read how the round has ended. The next ones come as soon as he sits there, before
            // the house takes the seats.
            if (!isRunning && !readsResult()) {
                for (Companion& other : others_)
                    if (hasEnded_)
                        leave(room, other);
                    else if (table && guests_ > 0 && other.line == 0 && guests_-- > 0)
                        enter(room, other);
                hasEnded_ = false;
            }
            if (!isRunning) {
                inPhase_ = 0; // the next round begins as this one may have ended for him: with its deal
                return;
            }
            const Round& round = *table->round();
            const bool hasBegun = !round.bids.empty() || !round.plays.empty();
            const std::pair state(round.phase, hasBegun);
            inPhase_ = std::exchange(state_, state) == state ? inPhase_ + 1 : 0;
            for (Companion& other : others_)
                if (table->isPlaying(other.player)) act(room, other, *table);
        });
    }
    void enter(Room& room, Companion& who) {
        who.line = ++lastLine_;
        ask(room, who, zone_);
        room.hasHeard(who.line);
    }
    void leave(Room& room, Companion& who) {
        if (who.line == 0) return;
        room.hasHeard(who.line);
        room.close(std::exchange(who.line, 0));
    }
    void act(Room& room, Companion& who, const Table& table) {
        constexpr int Second = 60;
        const Round& round = *table.round();
        const int seat = seatOf(table, who.player);
        if (random(4000) == 0) return who.line == 0 ? enter(room, who) : leave(room, who);
        if (who.line == 0 || !chance(2)) return;
        if (round.phase == Phase::Doubling) {
            const auto player = table.players()[std::size_t(seat)];
            const bool mayDouble = player.free() >= table.zone.cap;
            if (inPhase_ > 3 * Second && inPhase_ < 4 * Second && mayDouble) answerDouble(room, who, table, chance(50));
        } else if (round.turn != seat || (!state_.second && inPhase_ < 6 * Second)) {
            return;
        } else if (round.phase == Phase::Bidding) {
            bid(room, who, table, chance(50));
        } else if (round.phase == Phase::Playing) {
            const Cards chosen = choice(round);
            const bool passes = chosen.empty() && mayPass(round) && chance(15);
            play(room, who, table, !chosen.empty() ? chosen : passes ? Cards{} : choosePlay(round));
        }
    }

    // --- The player

    // Somewhere between the least that the zone asks for and a lot.
    void refill() {
        const std::int64_t coins = 1000 + random(45000);
        this->server.visit([&](hall::Hall& hall) {
            hall.accounts.byId(int(player_))->score = coins;
            for (const Companion& other : others_)
                hall.accounts.byId(other.player)->score = 1000 + random(45000);
        });
        this->session()->user.score = coins;
    }
    void leave() {
        comeBack();
        this->pass(2); // the table slides in, and asks once more how the round stands
        hearAll();
        result_.clear();
        clockIsRight_ = ticks_ + 300; // somebody's may have run out, and the hall waits a little longer
    }

    // What the card counter says, open or not; nothing where the table doesn't offer it. The numbers come after the
    // names of the ranks.
    std::string counted() const {
        std::vector<std::string> labels;
        if (this->isShown("countBtn"))
            for (const auto& child : this->find("countSprite")->children())
                if (const auto* label = engine::as<engine::Label>(child.get())) labels.push_back(label->text());
        std::string counts;
        for (std::size_t i = labels.size() / 2; i < labels.size(); ++i)
            counts += (counts.empty() ? "" : " ") + labels[i];
        return counts;
    }

    // Cards that may be played now: the milder ones are left to the hints. None for a pass.
    Cards choosePlay() {
        Cards cards;
        visit([&](Room& room) {
            const Table* table = room.tableOf(player_);
            if (table && table->round()) cards = choosePlay(*table->round());
        });
        return cards;
    }
    static bool isAllowed(Round tried, const Cards& cards) { return !cards.empty() && !tried.play(tried.turn, cards); }
    Cards choosePlay(const Round& round) {
        if (const Cards cards = findAmbiguous(round); !cards.empty()) return cards;
        for (int attempt = 0; attempt < 40; ++attempt)
            if (const Cards cards = guess(round); isAllowed(round, cards)) return cards;
        const std::vector<Cards> hints = round.hints();
        if (hints.empty()) return {};
        return hints[std::size_t(random(int(hints.size())))];
    }
    // Several wildcards with a few others, which can mean more than one thing.
    Cards findAmbiguous(const Round& round) {
        const Cards& hand = round.hands[std::size_t(round.turn)];
        const auto wild = std::ranges::count_if(hand, [&](int card) { return isWild(round, card); });
        for (int attempt = wild < 2 ? 60 : 0; attempt < 60; ++attempt) {
            Cards cards;
            const int first = pointOf(round, hand[std::size_t(random(int(hand.size())))]);
            for (const int card : hand) {
                const int above = pointOf(round, card) - first;
                if (isWild(round, card) || (above >= 0 && above < 5 && chance(40))) cards.push_back(card);
            }
            Round tried = round;
            if (!tried.play(tried.turn, cards) && isAsked(tried)) return cards;
        }
        return {};
    }
    // So many cards of each rank in a row, wildcards where one is missing, and some that go along.
    Cards guess(const Round& round) {
        Cards hand = round.hands[std::size_t(round.turn)];
        for (std::size_t i = hand.size(); i > 1; --i)
            std::swap(hand[i - 1], hand[std::size_t(random(int(i)))]);
        Cards cards;
        const auto take = [&](const auto& fits) {
            const auto card = std::ranges::find_if(hand, fits);
            if (card == hand.end()) return false;
            cards.push_back(*card);
            hand.erase(card);
            return true;
        };
        const auto isWildcard = [&](int card) { return isWild(round, card); };
        const int width = 1 + random(4);
        const int length = chance(50) ? 1 : 2 + random(5);
        const int first = pointOf(round, hand.front());
        for (int point = first; point < first + length; ++point)
            for (int i = 0; i < width; ++i)
                if (!(chance(20) && take(isWildcard)) &&
                    !take([&](int card) { return pointOf(round, card) == point && !isWildcard(card); }) &&
                    !take(isWildcard))
                    return {};
        const int alongside = width < 3 || chance(50) ? 0 : length * (1 + random(2));
        for (int i = 0; i < alongside; ++i)
            take([](int) { return true; });
        return cards;
    }

    bool isPlayingInHall() {
        bool isPlaying = false;
        visit([&](Room& room) {
            const Table* table = room.tableOf(player_);
            isPlaying = table && table->isPlaying(player_);
        });
        return isPlaying;
    }
    // The round goes on without him. Then the clock stands until he is back, however long that takes.
    void beAway() {
        hearAll(); // both ends know that the line is gone
        this->tables_.advance(chance(50) ? 0 : random(60));
    }
    bool waitFor(const std::function<bool()>& condition) { return this->passHere(condition, 60); }
    void visit(const std::function<void(Room& room)>& task) { this->tables_.visit(task); }
    static int seatOf(const Table& table, std::int64_t player) { // in a round
        const auto players = table.players();
        return int(std::ranges::find(players, player, &hall::tables::Player::id) - players.begin());
    }
    int ownSeat(const Table& table) const { return seatOf(table, player_); }
    std::string lastWords() {
        const std::lock_guard lock(mutex_);
        std::string lines;
        for (const std::string& words : heard_)
            if (const std::string line = read(words); !line.empty()) lines += "  " + line + "\n";
        return lines;
    }

    int zone_ = 0;
    std::int64_t player_ = 0;

private:
    static constexpr std::size_t Remembered = 12;

    std::array<Companion, 3> others_{};
    int guests_ = 0; // who are still to come
    int lastLine_ = 1'000'000;
    bool wasRunning_ = false;
    bool hasEnded_ = false;
    std::pair<Phase, bool> state_{};
    int inPhase_ = 0; // frames
    int known_ = 0;   // of what the hall has said
    int ticks_ = 0;
    int sinceLook_ = 0;
    std::atomic<bool> wasRestored_ = false;
    int unseen_ = 0; // plays of the round that were made before he came back
    int settledAt_ = 0;
    int clockIsRight_ = 0; // when a turn without a clock is wrong again
    Facts result_;         // of the last round, until it was looked at
    std::mutex mutex_;
    std::deque<std::string> heard_;
};

} // namespace rounds
