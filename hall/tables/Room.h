// The tables of one family of games, and who sits where.
//
// Players come over lines, numbered by whoever holds the connections. The room takes messages and time and gives
// messages; there is no socket and no thread in it. A game derives its own room and says what its messages mean.
//
// Every way to a seat leads through admit(), and nothing can be asked of who was refused. People who ask for a table of
// the same zone at the same time meet at one. Whoever comes back while a round of his is still running finds it as it
// stands, and hears where it is when he asks for another place.
#pragma once

#include "hall/tables/Places.h"
#include "hall/tables/Presence.h"
#include "hall/tables/Table.h"

#include <algorithm>
#include <deque>
#include <exception>
#include <map>
#include <memory>
#include <set>

namespace hall::tables {

// Whether a player may sit down at a place.
enum class Admission {
    Admitted,
    IsSeated,
    NoSuchPlace,
    Unfinished,
    TooPoor,
    AtStake,
    TooRich,
    Ended,
    GivenUp,
    Unknown
};

template <class GameTable>
class Room : protected GameTable::Host {
public:
    using Line = int;
    using Message = typename GameTable::Message;
    using Deal = typename GameTable::Deal;

    struct Outlet {
        std::function<void(Line line, const Message& message)> send;
        std::function<void(Line line)> close;
        // Something that no client of ours should do. It changes nothing at the tables.
        std::function<void(const std::string& what)> complain;
        // Whether the line still holds: then hasHeard() follows. Without it every line does.
        std::function<void(Line line)> ask;
    };

    Room(Players& players, std::vector<Zone> zones, Outlet outlet)
        : players_(players)
        , zones_(std::move(zones))
        , outlet_(std::move(outlet)) {}

    // A player has one line: over an older one he hears why it ends. Until he asks for a table he hears nothing of the
    // one where he was cut off.
    void open(Line line, std::int64_t player) {
        Guest& guest = guests_[player];
        if (const Line old = guest.line; old != 0) {
            sayFarewell(old, "您在另一个窗口进了牌桌，这里就不打扰了");
            close(old);
            outlet_.close(old);
        }
        lines_[line] = player;
        guest.line = line;
        guest.hasAsked = false;
        players_.takeToTable(player);
    }

    void close(Line line) {
        const auto open = lines_.find(line);
        if (open == lines_.end()) return;
        Guest& guest = guests_[open->second];
        if (GameTable* table = lastTableOf(open->second)) {
            table->leave(open->second);
            if (!table->isPlaying(open->second)) {
                forgetLeftRound(open->second);
                players_.forgetPlace(open->second, table->zone, table->occasion);
            } else if (!std::exchange(guest.hasLeftRound, true)) { // who was only refused another place left it before
                players_.keepLeftRound(open->second, table->zone, table->occasion);
            }
        }
        if (guest.missed.line == line) {
            guest.missed.line = 0;
            players_.keepNews(open->second, guest.missed.told, guest.missed.occasion);
        }
        guest.line = 0;
        guest.zone.reset();
        lines_.erase(open);
    }

    // All that was said over the line.
    void hasHeard(Line line) {
        const auto open = lines_.find(line);
        if (open != lines_.end() && guests_[open->second].missed.line == line) guests_[open->second].missed = {};
    }

    void receive(Line line, const Message& message) {
        if (const auto open = lines_.find(line); open != lines_.end()) hear(open->second, message);
    }

    void advance(double seconds) {
        for (auto& [id, table] : tables_) {
            try {
                table->advance(seconds);
            } catch (const std::exception& error) { // the others go on
                outlet_.complain("table " + std::to_string(id) + " is given up: " + error.what());
                table->callOff();
            }
        }
        // A table is kept for those who have just played on it, and a guest for what he has missed.
        const std::set<int> known = knownTables();
        std::erase_if(tables_, [&](const auto& entry) {
            const auto& [id, table] = entry;
            return !table->isRunning() && !table->hasPeople() && !table->hasDebts() && !known.contains(id);
        });
        std::erase_if(guests_, [this](const auto& entry) {
            const Guest& guest = entry.second;
            return guest.line == 0 && !guest.missed.tell && !tables_.contains(guest.table);
        });
        presence_.show(tables_);
        if (isFinishing_) sendAllAway();
    }

    bool isPlaying() const { // somewhere a round is running
        return std::ranges::any_of(tables_, [](const auto& entry) { return entry.second->isRunning(); });
    }
    // Somebody still looks at how his round has ended, or has yet to hear that the hall ends.
    bool showsResult() const { return isResultRead() || (isFinishing_ && isAnybodyHere()); }
    // No new round begins. When the last one has been played and read, everybody hears why he has to go. But as long as
    // another program waits to go on with the hall, who sits here plays on: it ends when all have left by themselves.
    void finish(std::function<bool()> isHallAwaited = [] { return false; }) {
        isFinishing_ = true;
        isHallAwaited_ = std::move(isHallAwaited);
        sendAllAway();
    }

    // The next table deals these cards, and so on in their order.
    void dealNext(Deal deal) { deals_.push_back(std::move(deal)); }
    // The same seed and the same messages make the same evening.
    void seed(unsigned seed) { random_.seed(seed); }

    // The table at which the player sits, or null.
    const GameTable* tableOf(std::int64_t player) const { return const_cast<Room*>(this)->findTable(player); }

protected:
    // A round whose end a player has not heard, or may not have heard.
    struct Missed {
        News tell;
        Zone zone; // as it was played there
        Occasion occasion;
        std::string words; // for any other place
        Line line = 0;     // over which he was told, as long as it is not known whether it has reached him
        std::string told;  // all that was said there
    };
    struct Guest {
        Line line = 0;
        Player player;            // as he was when he last asked for a place
        std::optional<Zone> zone; // where he may sit down, as it is played there; none for who was refused
        Occasion occasion;
        bool hasAsked = false;     // for a place over this line; before that, some games don't tell where he stands
        int table = 0;             // where he sits, or has sat last
        bool hasLeftRound = false; // which goes on there, and he has not been let in again
        bool hasLetWait = false;   // a table that has kept a seat for him, since he last asked for a place
        Missed missed;
    };

    // --- What a game says
    virtual void hear(std::int64_t player, const Message& message) = 0;
    // Words that go by themselves.
    virtual void sayTip(std::int64_t player, const std::string& words) = 0;
    // Tells whoever is on the line that there is no place for him. He leaves then.
    virtual void sayFarewell(Line line, const std::string& why) = 0;

    // The one way to a seat, asked again whenever somebody sits down. Who is refused has no place any more.
    Admission admit(std::int64_t player, int zoneId, const Occasion& occasion) {
        Guest& guest = guests_[player];
        const bool wasLetIn = guest.zone && guest.zone->id == zoneId && guest.occasion == occasion;
        guest.zone.reset();
        guest.hasAsked = true;
        guest.hasLetWait = false;
        GameTable* table = findTable(player);
        const auto zone = std::ranges::find(zones_, zoneId, &Zone::id);
        // Those of friends and of matches ask for no coins: nobody plays there for himself.
        const bool needsOccasion = zone != zones_.end() && zone->kind < 0;
        if (zone == zones_.end() || (needsOccasion && !occasion)) return Admission::NoSuchPlace;
        const std::optional<Player> known = players_.find(player);
        if (known) guest.player = *known;
        // The client shows the game and the stakes of the place that he has asked for.
        const bool isHere = table && table->zone.id == zoneId && table->occasion == occasion;
        const bool isPlaying = table && table->isPlaying(player);
        if (isPlaying && !isHere) return Admission::Unfinished;
        forgetLeftRound(player); // he is back, or it has ended
        if (isPlaying) {
            guest.zone = table->zone;
            guest.occasion = occasion;
            return Admission::IsSeated;
        }
        if (!players_.unfinishedPlace(player).empty()) return Admission::Unfinished;
        const auto [state, agreed, goesOn] =
            occasion ? players_.agreement(occasion, player, *zone) : Agreement{Agreement::State::Open, *zone};
        if (!known || state == Agreement::State::Unknown) {
            if (!isHere) return Admission::Unknown;
            guest.zone = table->zone; // he keeps his seat, and is looked at again before the cards are dealt
            guest.occasion = occasion;
            return Admission::IsSeated;
        }
        // Who has won a lot here may go on until he leaves, also where people get up after each round.
        const bool isTooRich = !isHere && !wasLetIn && agreed.maximum > 0 && known->score > agreed.maximum;
        const Admission admission = state == Agreement::State::Ended ? (goesOn ? Admission::GivenUp : Admission::Ended)
                                    : known->score < agreed.minimum  ? Admission::TooPoor
                                    : known->free() < agreed.minimum ? Admission::AtStake
                                    : isTooRich                      ? Admission::TooRich
                                    : isHere                         ? Admission::IsSeated
                                                                     : Admission::Admitted;
        if (table && admission != Admission::IsSeated) table->giveUp(player);
        if (admission != Admission::Admitted && admission != Admission::IsSeated) return admission;
        guest.zone = agreed;
        guest.occasion = occasion;
        return admission;
    }

    // Where he has a round that still runs.
    std::string unfinishedPlace(std::int64_t player) {
        const GameTable* table = findTable(player);
        return table && table->isPlaying(player) ? unfinishedAt(table->zone, table->occasion)
                                                 : players_.unfinishedPlace(player);
    }

    // The table for somebody who was admitted: friends meet at the one of their room, others go where people wait
    // already, or back to the table that they know.
    GameTable& tableFor(std::int64_t player, int otherThan = 0) {
        Guest& guest = guests_[player];
        GameTable* best = nullptr;
        int most = 0;
        for (auto& [id, table] : tables_) {
            if (table->zone.id != guest.zone->id || table->occasion != guest.occasion) continue;
            if (guest.occasion.friendRoom > 0) return *table;
            if (id == otherThan || !table->isGathering()) continue;
            const int rank = (table->hasPeople() ? 2 : 0) + (id == guest.table ? 1 : 0);
            if (rank > most) {
                best = table.get();
                most = rank;
            }
        }
        if (best) return *best;
        const int id = ++lastTable_;
        typename GameTable::Host& host = *this;
        return *tables_.emplace(id, std::make_unique<GameTable>(id, *guest.zone, guest.occasion, host)).first->second;
    }

    GameTable* findTable(std::int64_t player) {
        GameTable* table = lastTableOf(player);
        return table && table->seats(player) ? table : nullptr;
    }
    GameTable* lastTableOf(std::int64_t player) { // where he sits, or has sat last
        const auto guest = guests_.find(player);
        if (guest == guests_.end()) return nullptr;
        const auto table = tables_.find(guest->second.table);
        return table == tables_.end() ? nullptr : table->second.get();
    }

    // Whoever was refused a place, as he has lost nearly all there, still has to see how: he is let in for that, and is
    // refused when he asks for another round. False when there is nothing that he has missed there.
    bool looksBack(std::int64_t player, int zoneId, const Occasion& occasion) {
        Guest& guest = guests_[player];
        if (guest.zone || !hasMissed(guest, zoneId, occasion)) return false;
        guest.zone = guest.missed.zone;
        guest.occasion = occasion;
        return true;
    }

    // Tells what he has missed, unless he has read it in the lobby. It is kept until he has heard it. True when it was
    // a round of this place: he sees how it has ended.
    bool tellNews(std::int64_t player) {
        Guest& guest = guests_[player];
        const std::optional<std::string> words = players_.takeNews(player);
        if (words && words->empty()) {
            if (guest.missed.line == 0) guest.missed = {};
            return false;
        }
        const bool wasHere = hasMissed(guest, guest.zone->id, guest.occasion);
        if (!words && !wasHere) return false;
        if (wasHere) guest.missed.tell(guest.player.score);
        if (words && !(wasHere && *words == guest.missed.words)) sayTip(player, *words);
        waitUntilHeard(guest, words.value_or(guest.missed.words));
        return wasHere;
    }

    Guest& guestOf(std::int64_t player) { return guests_[player]; }
    void say(Line line, const Message& message) { outlet_.send(line, message); }

    void send(std::int64_t player, const Message& message) override {
        const auto guest = guests_.find(player);
        if (guest != guests_.end() && guest->second.line != 0) outlet_.send(guest->second.line, message);
    }
    void complain(std::int64_t player, const std::string& what) override {
        outlet_.complain("player " + std::to_string(player) + " " + what);
    }
    void sendAway(std::int64_t player, const std::string& why) override {
        Guest& guest = guests_[player];
        guest.zone.reset();
        guest.hasAsked = true;
        forgetLeftRound(player);
        if (guest.line != 0) sayFarewell(guest.line, why);
    }
    void keepNews(std::int64_t player, const Table& table, std::int64_t score, bool isThere, News news) override {
        forgetLeftRound(player);
        if (!isThere) players_.forgetPlace(player, table.zone, table.occasion);
        if (isThere && !outlet_.ask) return;
        Guest& guest = guests_[player];
        Missed& missed = guest.missed;
        missed.tell = std::move(news);
        missed.zone = table.zone;
        missed.occasion = table.occasion;
        missed.words = endedAt(table.zone, table.occasion, score);
        isThere ? waitUntilHeard(guest, missed.words) : players_.keepNews(player, missed.words, table.occasion);
    }
    std::optional<Deal> chosenDeal() override {
        if (deals_.empty()) return {};
        Deal deal = std::move(deals_.front());
        deals_.pop_front();
        return deal;
    }
    Players& players() override { return players_; }
    std::mt19937& random() override { return random_; }
    bool mayDeal() override { return !isFinishing_ || (isAnybodyHere() && isHallAwaited_()); }
    bool isAnybodyNear(const Table& table) override {
        return std::ranges::any_of(guests_,
                                   [&](const auto& guest) { return isNear(guest.first, guest.second, table); });
    }
    void expectNobodyNear(const Table& table) override {
        for (auto& [player, guest] : guests_)
            guest.hasLetWait |= isNear(player, guest, table);
    }

private:
    void forgetLeftRound(std::int64_t player) {
        if (std::exchange(guests_[player].hasLeftRound, false)) players_.forgetLeftRound(player);
    }
    bool isResultRead() const {
        const std::set<int> known = knownTables();
        return std::ranges::any_of(
            tables_, [&](const auto& entry) { return entry.second->showsResult() && known.contains(entry.first); });
    }
    // He is there, and nobody has told him to go.
    static bool isWelcome(const Guest& guest) { return guest.line != 0 && (guest.zone || !guest.hasAsked); }
    bool isAnybodyHere() const {
        return std::ranges::any_of(guests_, [](const auto& guest) { return isWelcome(guest.second); });
    }
    void sendAllAway() {
        if (isPlaying() || isResultRead() || !isAnybodyHere() || isHallAwaited_()) return;
        for (const auto& [player, guest] : guests_)
            if (isWelcome(guest)) sendAway(player, "牌厅要歇一小会儿，请先回大厅，过一会儿再来");
    }

    // He may want to sit at this table, and sits nowhere yet. Who has sat there last is waited for each time: friends
    // play a round without each other, and meet again.
    bool isNear(std::int64_t player, const Guest& guest, const Table& table) const {
        const bool mayWantThis = !guest.zone || (guest.zone->id == table.zone.id && guest.occasion == table.occasion);
        const bool isWaitedFor = !guest.hasLetWait || guest.table == table.id;
        if (!isWelcome(guest) || !isWaitedFor || !mayWantThis) return false;
        const auto last = tables_.find(guest.table);
        return last == tables_.end() || !last->second->seats(player);
    }

    // Where those who are there sit, or have sat last.
    std::set<int> knownTables() const {
        std::set<int> known;
        for (const auto& [player, guest] : guests_)
            if (guest.line != 0) known.insert(guest.table);
        return known;
    }

    // How a round has ended there, and nobody has told him yet.
    static bool hasMissed(const Guest& guest, int zone, const Occasion& occasion) {
        const Missed& missed = guest.missed;
        return missed.tell && missed.line == 0 && missed.zone.id == zone && missed.occasion == occasion;
    }

    // He was told that over his line.
    void waitUntilHeard(Guest& guest, const std::string& words) {
        Missed& missed = guest.missed;
        if (!outlet_.ask) return void(missed = {});
        missed.told = (missed.line != 0 ? missed.told + "\n" : "") + words;
        missed.line = guest.line;
        outlet_.ask(guest.line);
    }

    Players& players_;
    const std::vector<Zone> zones_;
    const Outlet outlet_;
    std::mt19937 random_{std::random_device{}()};
    std::deque<Deal> deals_;
    std::map<Line, std::int64_t> lines_;
    std::map<std::int64_t, Guest> guests_;
    std::map<int, std::unique_ptr<GameTable>> tables_;
    int lastTable_ = 0;
    bool isFinishing_ = false;
    std::function<bool()> isHallAwaited_;
    Presence presence_{players_, zones_};
};

} // namespace hall::tables
