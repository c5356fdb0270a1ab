// A table of the landlord room: three seats, the round that is played on it, and what its players hear.
//
// After a round clients clear their table: people get up, in rooms of friends too as far as they can see, and ask again
// when they want another one. Until then they still hear each other.
#pragma once

#include "hall/landlord/Round.h"
#include "hall/tables/Speech.h"
#include "hall/tables/Table.h"
#include "room/RoomMessage.pb.h"

#include <array>
#include <initializer_list>
#include <map>

namespace hall::landlord {

using tables::Occasion;
using tables::Player;
using tables::Players;
using tables::Result;
using tables::Seated;
using tables::Zone;

// As the hall's files number the two games.
constexpr int NormalGame = 1;
constexpr int WildcardGame = 2;
constexpr bool withWildcards(const Zone& zone) { return zone.game == WildcardGame; }

// What opponents of the house say, by the numbers of the table's phrases.
enum class Phrase {
    GoodEvening = 1,
    HurryUp = 2,
    WellPlayed = 3,
    LetMeThink = 4,
    SafeNow = 6,
    BadLuck = 7,
    CloseCall = 9
};

class Table : public tables::Table {
public:
    using Message = protocol::RMessageWrapper;
    using Deal = landlord::Deal;
    using Host = tables::GameHost<Message, Deal>;

    Table(int id, const Zone& zone, const Occasion& occasion, Host& host);

    // What he asks for by showing his cards in the next round, else 1.
    void raiseStake(std::int64_t player, int stake) { stakes_[player] = stake; }
    void leave(std::int64_t player) override;

    // From somebody who sits here, or has just played here and has something to say.
    void receive(std::int64_t player, const Message& message);

    const Round* round() const { return round_ ? &*round_ : nullptr; }
    // How the round stands for somebody who has a seat in it.
    Message roundOf(std::int64_t player) const { return stateFor(seatOf(player)); }

private:
    const Pace& pace() const override;
    tables::Round& beginRound(bool landlordInAnyCase) override;
    void endRound() override { round_.reset(); }
    bool wantsRole(int seat, int eagerness) override;
    bool wantsToDouble(int seat) override;
    Cards choosePlay(int seat) override;
    bool isAskedToDouble(int) override { return true; } // clients answer for who cannot double

    // --- What players hear (Words.cpp)
    void tellSeat(int seat, std::int64_t player) override;
    void tellJoin(int seat) override;
    void tellReady(int seat) override;
    void tellLeave(int seat) override;
    void say(std::int64_t player, const std::string& words) override;
    void post(std::int64_t player, const std::string& words) override;
    void tellDeal() override;
    void tellTurn(int seat, double time) override;
    void tellBid(int seat, bool yes, bool isRob) override;
    void tellLandlord() override;
    void tellUnwanted() override { tellLandlord(); }
    void tellDoubled(int seat, bool yes) override;
    void tellLead() override;
    void tellPlay() override;
    void tellAutomatic(int seat, bool byHall) override;
    void restore(int seat) override;
    void tellEnd(const std::vector<std::int64_t>& scores) override;
    tables::News newsOfEnd(int seat, const std::vector<std::int64_t>& scores) override;
    void tellChoices(int seat);

    void describe(int seat, protocol::RPlayerJoin& join) const;
    Message stateFor(int seat) const;
    Message endFor(int seat, const std::vector<std::int64_t>& scores) const;

    void play(int seat, const Cards& cards);
    void pass(int seat);

    bool hears(int seat) const; // and shows the table
    void tell(int seat, const Message& message);
    void tellAll(const Message& message);
    void tellOthers(int seat, const Message& message);
    bool tellSpeech(std::int64_t speaker, const TableMessage& message);
    void chatter(int seat, double likelihood, std::initializer_list<Phrase> phrases);

    Host& host_;
    std::optional<Round> round_;
    std::map<std::int64_t, int> stakes_;  // for the next round
    std::vector<std::int64_t> lingering_; // who has played here and neither sits again nor has gone
    tables::Speech speech_{host_, agenda(), std::bind_front(&Table::tellSpeech, this)};
};

} // namespace hall::landlord
