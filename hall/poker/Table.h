// A table of the poker family: the hand that is played on it, and what its players hear.
//
// After a hand people stay in their seats, and say when they are ready for the next.
#pragma once

#include "hall/poker/Round.h"
#include "hall/tables/Speech.h"
#include "hall/tables/Table.h"

#include <boost/json/object.hpp>

namespace hall::poker {

using tables::Occasion;
using tables::Player;
using tables::Zone;
using Message = boost::json::object;

class Table : public tables::Table {
public:
    using Message = poker::Message;
    using Deal = poker::Deal;
    using Host = tables::GameHost<Message, Deal>;

    Table(int id, const Zone& zone, const Occasion& occasion, Host& host);

    const Game& game;

    // What the table is, for somebody who has just come; the zone as he plays in it.
    Message info(const Zone& agreed) const;
    void receive(std::int64_t player, const Message& message);

    const Round* round() const { return round_ ? &*round_ : nullptr; }

private:
    const Pace& pace() const override;
    tables::Round& beginRound(bool landlordInAnyCase) override;
    void endRound() override { round_.reset(); }
    bool wantsRole(int seat, int eagerness) override;
    bool wantsToDouble(int seat) override;
    Cards choosePlay(int seat) override;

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
    void tellDoubling(int seat) override;
    void tellDoubled(int seat, bool yes) override;
    void tellPlay() override;
    void tellAutomatic(int seat, bool byHall) override;
    void restore(int seat) override;
    void tellEnd(const std::vector<std::int64_t>& scores) override;
    tables::News newsOfEnd(int seat, const std::vector<std::int64_t>& scores) override;

    Message join(int seat) const;
    Message ownJoin(int seat) const;
    Message turnMessage() const;         // what opens a turn
    void addOffers(Message& turn) const; // what only the seat itself hears
    Message landlordWords() const;
    Message stateFor(int seat) const;
    Message end(const std::vector<std::int64_t>& scores) const;
    void addPlay(int seat, Message& join) const;

    void play(int seat, const Cards& cards);
    void pass(int seat);
    void sync(int seat, int position);
    bool tellSpeech(std::int64_t speaker, const TableMessage& message);

    bool hears(int seat) const;
    void tell(int seat, const Message& message);
    void tellAll(const Message& message);
    void tellOthers(int seat, const Message& message);

    Host& host_;
    std::optional<Round> round_;
    std::vector<std::int64_t> shownCoins_; // of each seat, as the others have heard of them last
    tables::Speech speech_{host_, agenda(), std::bind_front(&Table::tellSpeech, this)};
};

} // namespace hall::poker
