/*
 * Drives a round from the deal through bidding, doubling and play to the settlement, as a chain of
 * entries in the agenda. The round decides what is allowed and whose turn it is, while the table
 * announces it and sets the clock for the next step. Messages from people and the clock end in the
 * same methods, so a bid is handled alike whoever makes it. Entries of kind Turn belong to the
 * current step and are dropped when another one begins. The round lives on from the deal until
 * settle has told the result, and also through deals that nobody wanted.
 */
#include "hall/landlord/Mind.h"
#include "hall/landlord/Table.h"
#include "landlord/rules/LaiziCardRules.h"

namespace hall::landlord {

using Wrapper = protocol::RMessageWrapper;
using Kind = Agenda::Kind;

namespace {

constexpr double DEALING = 4;    // the client lays the cards out that long
constexpr double DOUBLING = 3.5; // to think about the stake: the client shows three
constexpr double LAST_WORD = 1;  // for everybody to read what the house has answered for a seat
constexpr double THINKING = 30;  // what the clock at a seat shows
constexpr double PATIENCE = 12;  // until somebody says so
constexpr double NEW_DEAL = 1.5; // after nobody wanted the role
constexpr double LAST_PLAY = 1;  // stays on the table before the round is settled
constexpr int MOST_UNWANTED_DEALS = 3;

// Replaces what the list held, and does not add to it.
template <class List>
void fill(List* list, const Cards& cards) {
    list->Assign(cards.begin(), cards.end());
}

} // namespace

// Asks the host for leave only when no round exists, and tries again each second until it is
// given. A new deal after an unwanted one still finds the old round and goes ahead at once.
void Table::deal() {
    if (!round_ && !host_.mayDeal()) return agenda_.after(1, Kind::Table, [this] { deal(); });
    agenda_.drop(Kind::Turn);
    // The flag is true from the third deal in a row: after two unwanted ones 2 + 1 >= 3. Replacing
    // the round also clears its bids and hands.
    round_.emplace(host_.nextDeal(withWildcards(zone)), unwantedDeals_ + 1 >= MOST_UNWANTED_DEALS);
    round_->stakes = stakes_;
    // Answers left from the round before would make this one's players seem to have answered
    // whether they double.
    hasAnswered_ = {};
    for (int seat = 0; seat < SEATS; ++seat) {
        seats_[seat]->isAutomatic = false;
        holdStake(*seats_[seat]);
        // A message for each seat alone, since it holds that seat's hand.
        Wrapper message;
        message.set_messagetype(Wrapper::RBeginCardResult);
        protocol::RBeginCardResult& deal = *message.mutable_begincardresult();
        deal.set_userid(seats_[seat]->player.id);
        deal.set_tableid(id);
        deal.set_positionid(seat);
        fill(deal.mutable_cards(), round_->hands[seat]);
        tell(seat, message);
    }
    chatter(std::uniform_int_distribution(0, SEATS - 1)(host_.random()), 0.2, {Phrase::GoodEvening});
    // The first turn is counted from the end of the dealing, so laying out the cards costs nobody
    // time to think.
    openTurn(DEALING);
}

// He may have bought coins since he sat down, or spent them. A deal that nobody wanted has taken its stakes already.
void Table::holdStake(Seat& seat) {
    // A stake above zero is still held from an unwanted deal, and holding again would take it
    // twice.
    if (!seat.isPerson || seat.stake > 0) return;
    if (const std::optional<Player> now = host_.players().find(seat.player.id)) seat.player = *now;
    // Worked out after the score has been refreshed. With three seats and a cap of 500 it is 2 *
    // 500 = 1000, and without a cap it is all he has.
    const std::int64_t cost = zone.cap > 0 ? (SEATS - 1) * zone.cap : seat.player.score;
    seat.stake = host_.players().hold(seat.player.id, cost);
}

void Table::openTurn(double pause) {
    // Lies in the future by the length of the pause, so the limit in waitForTurn starts when the
    // pause is over.
    turnBegan_ = agenda_.now() + pause;
    seats_[round_->turn]->isLate = false;
    waitForTurn(pause);
}

// The house acts for the seat on turn when its time is up. Who comes back to the table during his turn gets some more,
// but cannot hold up the others for ever.
void Table::waitForTurn(double pause) {
    // Takes the earlier clock and its reminder away, so a seat is not acted for twice in one turn.
    agenda_.drop(Kind::Turn);
    const int seat = round_->turn;
    // A turn may last 60 seconds in all, however often the clock is set anew. Who returns 10
    // seconds into it gets min(50, 30) = 30 more, who returns after 45 gets 15, and after 60 the
    // house acts at once.
    const double left = std::max(0.0, turnBegan_ + 2 * THINKING - agenda_.now());
    const double time = std::min(left, isPlayedByHouse(seat) ? moment(1, 3) : THINKING);
    if (time > PATIENCE) {
        // The reminder comes from the next seat, and only if the house sits there. As an entry of
        // kind Turn it vanishes when the player acts in time.
        agenda_.after(pause + PATIENCE, Kind::Turn, [this, seat] { chatter(nextSeat(seat), 0.5, {Phrase::HurryUp}); });
    }
    agenda_.after(pause + time, Kind::Turn, [this, seat] { actFor(seat); });
}

// Called when the time is up, both for seats the house plays and for people who were too slow. In
// the bidding a person who is late just declines and keeps his seat in his own hands; in the play
// he is put on automatic.
void Table::actFor(int seat) {
    const bool isLate = !isPlayedByHouse(seat);
    if (round_->phase == Round::Phase::Bidding) {
        seats_[seat]->isLate = isLate;
        // A person is never made to want the role. Opponents of the house grow more eager by 2
        // with each unwanted deal: 0, 2, 4.
        return bid(seat, !seats_[seat]->isPerson && wantsRole(*round_, seat, 2 * unwantedDeals_));
    }
    if (isLate) {
        setAutomatic(seat, true);
        // setAutomatic tells only the others, so he learns it from this message.
        Wrapper message;
        message.set_messagetype(Wrapper::RRobotNotify);
        message.mutable_robotnotify()->set_userid(seats_[seat]->player.id);
        tell(seat, message);
    }
    // If setAutomatic has set a new clock for this seat, announcePlay drops it again after the
    // play.
    playFor(seat);
}

// Nobody can be asked what the play means: a client that is only watching would not know which cards have gone.
void Table::playFor(int seat) {
    const Cards cards = choosePlay(*round_, seat);
    // No cards means a pass. A play goes through playAsItLies and not play, which could come back
    // with choices that nobody is there to answer.
    if (const Refusal refusal = cards.empty() ? round_->pass(seat) : round_->playAsItLies(seat, cards)) {
        host_.complain(seats_[seat]->player.id, refusal);
        // The round must go on, whatever the house has in mind.
        if (round_->toBeat())
            round_->pass(seat);
        else
            round_->playAsItLies(seat, {round_->hands[seat].front()});
    }
    announcePlay();
}

void Table::bid(int seat, bool yes) {
    if (const Refusal refusal = round_->bid(seat, yes)) return refuse(seat, refusal);
    // Read after the bid, since the bid itself may end the phase.
    const bool isEnd = round_->phase != Round::Phase::Bidding;
    Wrapper message;
    message.set_messagetype(Wrapper::RRobActionResult);
    protocol::RRobActionResult& result = *message.mutable_robactionresult();
    result.set_positionid(seat);
    result.set_tableid(id);
    result.set_rob(yes);
    result.set_isend(isEnd);
    // The next seat is named only while the bidding goes on.
    if (!isEnd) result.set_nextpositionid(round_->turn);
    tellAll(message);
    isEnd ? endBidding() : openTurn();
}

// Either starts the time for doubling or, when nobody took the role, a new deal. That deal keeps
// the held stakes and counts as one more unwanted.
void Table::endBidding() {
    agenda_.drop(Kind::Turn);
    const bool isDecided = round_->landlord != NO_SEAT;
    Wrapper message;
    message.set_messagetype(Wrapper::RRobEndResult);
    protocol::RRobEndResult& result = *message.mutable_robendresult();
    result.set_tableid(id);
    result.set_robendtype(isDecided ? protocol::RRobEndResult::ROB_OK : protocol::RRobEndResult::ROB_FAIL);
    if (!isDecided) {
        ++unwantedDeals_;
        tellAll(message);
        // The round is not cleared here, and so deal() does not have to ask the host again.
        agenda_.after(NEW_DEAL, Kind::Turn, [this] { deal(); });
        return;
    }
    unwantedDeals_ = 0;
    result.set_robpositionid(round_->landlord);
    fill(result.mutable_dipai()->mutable_card(), round_->bottom);
    // Zero means that the round has no wildcard, and the field stays unset.
    if (round_->wildcard > 0) result.set_laizi(round_->wildcard);
    result.set_bet(static_cast<int>(round_->multiple()));
    result.set_dipaibet(round_->bottomBonus());
    tellAll(message);

    // The house answers at moments between 0.5 and 3 seconds, ahead of the end at 3.5. Whether a
    // seat can and wants to double is worked out only then.
    for (int seat = 0; seat < SEATS; ++seat) {
        if (seats_[seat]->isPerson) continue;
        agenda_.after(moment(0.5, DOUBLING - 0.5), Kind::Turn,
                      [this, seat] { answerDouble(seat, canDouble(seat) && wantsToDouble(*round_, seat)); });
    }
    // The time runs in full even if all have answered early, since answerDouble does not end it.
    agenda_.after(DOUBLING, Kind::Turn, [this] { endDoubling(); });
}

// Gives a no for each seat that has kept silent. Only then does the lead wait one more second, so
// that these answers can be read.
void Table::endDoubling() {
    bool isLate = false;
    for (int seat = 0; seat < SEATS; ++seat) {
        if (hasAnswered_[seat]) continue;
        answerDouble(seat, false);
        seats_[seat]->isLate = isLate = true;
    }
    if (isLate) return agenda_.after(LAST_WORD, Kind::Turn, [this] { lead(); });
    lead();
}

// The phase has to change before the turn is opened. From here on answerDouble takes a late answer
// without complaint.
void Table::lead() {
    round_->beginPlay();
    Wrapper message;
    message.set_messagetype(Wrapper::RDizhuChupai);
    message.mutable_dizhuchupai()->set_positionid(round_->landlord);
    tellAll(message);
    openTurn();
}

// Used for people, for the house and for those who kept silent. In the play a late answer is
// dropped quietly while fewer than three plays have been made; from the third on it is refused.
void Table::answerDouble(int seat, bool yes) {
    // An answer that comes when the time is just up has been given for him.
    if (round_->phase == Round::Phase::Playing && round_->plays.size() < SEATS) return;
    if (round_->phase != Round::Phase::Doubling) return refuse(seat, "doubles when nobody is asked");
    if (hasAnswered_[seat]) return refuse(seat, "answers twice whether to double");
    // Only a yes depends on the score, so a no is taken from everybody.
    if (yes && !canDouble(seat)) return refuse(seat, "doubles without the score for it");
    // Keeps endDoubling from answering for this seat again.
    hasAnswered_[seat] = true;
    if (yes) round_->doubleStake(seat);
    Wrapper message;
    message.set_messagetype(Wrapper::RDoubleResult);
    message.mutable_doubleresult()->set_positionid(seat);
    message.mutable_doubleresult()->set_doubled(yes);
    tellAll(message);
}

// Refused cards leave the turn as it is, and clear ones are announced at once. If they can be read
// in several ways, only this player gets the readings to choose from.
void Table::play(int seat, const Cards& cards) {
    if (const Refusal refusal = round_->play(seat, cards)) return refuse(seat, refusal);
    if (round_->choices.empty()) return announcePlay();

    Wrapper message;
    message.set_messagetype(Wrapper::RCardTypeSelect);
    protocol::RCardTypeSelect& select = *message.mutable_cardtypeselect();
    select.set_positionid(seat);
    select.set_tableid(id);
    // Each reading is sent as one flat list of pairs, the shown card followed by the own one:
    // three cards make six entries. Both lists must therefore be equally long.
    for (const auto& [shown, own, type] : round_->choices) {
        protocol::RCards& pairs = *select.add_cardchu();
        for (std::size_t i = 0; i < shown.size(); ++i) {
            pairs.add_card(shown[i]);
            pairs.add_card(own[i]);
        }
    }
    tell(seat, message);
    // Not openTurn: the turn began earlier, and being asked must not lengthen its limit of 60
    // seconds.
    waitForTurn();
}

void Table::pass(int seat) {
    // After a return to the table a client may take its lead for a turn like any other. The house leads for it.
    if (seats_[seat]->isRestored && round_->phase == Round::Phase::Playing && round_->turn == seat &&
        !round_->toBeat()) {
        return playFor(seat);
    }
    if (const Refusal refusal = round_->pass(seat)) return refuse(seat, refusal);
    announcePlay();
}

// Tells everybody the latest play or pass, and goes on.
void Table::announcePlay() {
    const Round::Play& play = round_->plays.back();
    const bool isPass = play.shown.empty();
    const bool isEnd = round_->phase == Round::Phase::Over;
    // A play leads when the two before it were passes or do not exist. After play, pass, pass the
    // next cards lead; after play, pass they do not, as the play is only two back. The very first
    // play skips the loop and leads.
    bool isLead = !isPass;
    for (std::size_t back = 2; back <= 3 && back <= round_->plays.size(); ++back) {
        if (!round_->plays[round_->plays.size() - back].shown.empty()) isLead = false;
    }
    Wrapper message;
    message.set_messagetype(Wrapper::RCardActionResult);
    protocol::RCardActionResult& result = *message.mutable_cardactionresult();
    result.set_positionid(play.seat);
    // In this message the field carries how many cards the seat still holds.
    result.set_tableid(static_cast<int>(round_->hands[play.seat].size()));
    result.set_cardactiontype(isPass ? protocol::RCardActionResult::CARD_PASS : protocol::RCardActionResult::CARD_CHU);
    result.set_end(isEnd);
    result.set_isfirstcard(isLead);
    result.set_cardtype(LaiziCardRules::cardTypeOf(play.type));
    if (!isPass) fill(result.mutable_cardchu()->mutable_card(), play.shown);
    tellAll(message);

    // The leniency in pass() holds just until the first play or pass after a return.
    seats_[play.seat]->isRestored = false;
    // Eight cards or more, or a type from PAI_SOFT_BOMB up, may draw a remark from the next seat.
    // Otherwise a seat of the house left with one or two cards may speak up itself.
    if (play.shown.size() >= 8 || play.type.type >= PAI_SOFT_BOMB) {
        chatter(nextSeat(play.seat), 0.3, {Phrase::WellPlayed, Phrase::BadLuck});
    } else if (!isPass && !isEnd && round_->hands[play.seat].size() <= 2) {
        chatter(play.seat, 0.2, {Phrase::SafeNow});
    }
    if (!isEnd) return openTurn();
    // Nobody is on turn any more, and a clock still running would act in a finished round.
    agenda_.drop(Kind::Turn);
    agenda_.after(LAST_PLAY, Kind::Turn, [this] { settle(); });
}

// Moves the coins first, then tells the result, and only then clears the round and the seats,
// because the message is built from both.
void Table::settle() {
    const Round& round = *round_;
    std::array<std::int64_t, SEATS> scores{};
    // Farmers win when the landlord does not: for a farmer false == false is true.
    const auto won = [&](int seat) { return round.isLandlord(seat) == round.landlordWins(); };
    std::vector<Result> results;
    for (const auto& seat : seats_) {
        if (seat->isPerson) results.push_back({.player = seat->player.id, .stake = seat->stake});
    }
    // Handed to the players' settlement to be run there. It takes people's wealth from the
    // results, and that of the house from its seats, then writes score, outcome and running away
    // back into the results.
    const auto share = [&] {
        std::array<std::int64_t, SEATS> wealth{};
        for (int seat = 0; seat < SEATS; ++seat)
            wealth[seat] = seats_[seat]->player.score;
        for (const Result& result : results)
            wealth[seatOf(result.player)] = result.wealth;
        scores = round.scores(zone.base, zone.cap, wealth);
        for (Result& result : results) {
            const int seat = seatOf(result.player);
            result.score = scores[seat];
            result.won = won(seat);
            result.ranAway = seats_[seat]->isAway;
        }
    };
    if (host_.players().settle(results, occasion, share)) {
        // The order matters: every seat gets its score added, then people's sums are replaced by
        // the settled ones. The other way round their scores would come on top of the settled
        // wealth.
        for (int seat = 0; seat < SEATS; ++seat)
            seats_[seat]->player.score += scores[seat];
        for (const Result& result : results)
            seats_[seatOf(result.player)]->player.score = result.wealth;
    } else {
        scores = {}; // no coin has moved
    }

    Wrapper message;
    message.set_messagetype(Wrapper::RCardEndResult);
    protocol::RCardEndResult& end = *message.mutable_cardendresult();
    end.set_tableid(id);
    end.set_spring(round.isSpring());
    end.set_bomb(round.bombs());
    // The field is an int, so a larger multiple is shown as the largest int.
    end.set_bet(static_cast<int>(std::min<std::int64_t>(round.multiple(), INT32_MAX)));
    end.set_dzpos(round.landlord);
    for (int seat = 0; seat < SEATS; ++seat) {
        // Only seats with cards left are listed, so whoever played the last card is missing here.
        if (!round.hands[seat].empty()) {
            protocol::RCardEndResult::RLeaveCard& left = *end.add_leavecard();
            left.set_positionid(seat);
            fill(left.mutable_cards(), round.hands[seat]);
        }
        using ScoreEnd = protocol::RCardEndResult::RScoreEnd;
        ScoreEnd& score = *end.add_scoreend();
        score.set_positionid(seat);
        score.set_score(static_cast<int>(scores[seat]));
        score.set_wintype(round.isLandlord(seat) ? (won(seat) ? ScoreEnd::DIZHU_WIN : ScoreEnd::DIZHU_LOSE)
                                                 : (won(seat) ? ScoreEnd::NONGMIN_WIN : ScoreEnd::NONGMIN_LOSE));
        score.set_totalscore(seats_[seat]->player.score);
    }
    tellAll(message);

    // The people get up; whoever wants another round asks for it. Now and then an opponent has had enough, too, and one
    // who sat in for a friend makes room for him.
    round_.reset();
    // Counted before the loop below empties the seats.
    regulars_ = countPeople();
    lingering_.clear();
    for (auto& seat : seats_) {
        // Who has gone away during the round is not sent the talk afterwards.
        if (seat->isPerson && !seat->isAway) lingering_.push_back(seat->player.id);
        // People always get up. An opponent of the house stays only outside rooms of friends, and
        // only with enough for both limits: with a minimum of 1000 and a cap of 2000 it needs
        // 2000.
        if (seat->isPerson || zone.isForFriends || seat->player.score < std::max(zone.minimum, zone.cap) ||
            moment(0, 1) < 0.2)
            seat.reset();
    }
    // A waiting entry such as the retry in deal() must not run now, as dealing reaches into every
    // seat and some are empty.
    agenda_.drop(Kind::Table);
}

// Asking for the state that already holds does nothing, so repeating the request neither tells the
// others again nor restarts the clock.
void Table::setAutomatic(int seat, bool automatic) {
    Seat& who = *seats_[seat];
    if (who.isAutomatic == automatic) return;
    who.isAutomatic = automatic;
    Wrapper message;
    if (automatic) {
        message.set_messagetype(Wrapper::RPlayerAuto);
        message.mutable_playauto()->set_positionid(seat);
        message.mutable_playauto()->set_userid(who.player.id);
        message.mutable_playauto()->set_tableid(id);
    } else {
        message.set_messagetype(Wrapper::RPlayerLeaveAuto);
        message.mutable_playerleaveauto()->set_positionid(seat);
        message.mutable_playerleaveauto()->set_userid(who.player.id);
        message.mutable_playerleaveauto()->set_tableid(id);
    }
    tellOthers(seat, message);
    // If this seat is being waited for, its time is worked out anew: short when the house takes
    // over, up to 30 seconds when the player takes it back.
    if (isAsked(seat)) waitForTurn();
}

// Sends one seat all it needs to show the running round again. Its own hand goes out in full, the
// others' only as a number of cards.
void Table::restore(int seat) {
    const Round& round = *round_;
    const bool isDecided = round.landlord != NO_SEAT;
    Wrapper message;
    message.set_messagetype(Wrapper::RReconnectResult);
    using Result = protocol::RReconnectResult;
    Result& result = *message.mutable_reconnectresult();
    result.set_reconnectresulttype(isDecided ? Result::TABLEROBBED : Result::TABLENOROB);
    result.set_tableid(id);
    result.set_positionid(seat);
    result.set_userid(seats_[seat]->player.id);
    result.set_dubo(round.stakes[seat]);
    result.set_jiabei(round.doubled[seat]);
    // Doubles with each rob: none gives 1, three give 8.
    result.set_bet(1 << round.robs());
    result.set_bomb(round.bombs());
    fill(result.mutable_mycards()->mutable_card(), round.hands[seat]);
    for (int other = 0; other < SEATS; ++other) {
        if (other == seat) continue;
        describe(other, *result.mutable_otherplayer()->add_player());
        Result::RCardLeave& left = *result.add_othercardleave();
        left.set_positionid(other);
        left.set_cardleave(static_cast<int>(round.hands[other].size()));
    }

    if (!isDecided) {
        result.set_waitactionpositionid(round.turn);
        result.set_robcount(static_cast<int>(round.bids.size()));
        if (round.isCalled()) result.set_hasjiaodizhu(true);
        // Counts back from the latest bid, 1 being the last. It returns before using the accessor,
        // because calling that would create the field and show a bid that was never made.
        const auto add = [&](std::size_t back, Result::RRobAction* (Result::*action)()) {
            if (back > round.bids.size()) return;
            const Round::Bid& bid = round.bids[round.bids.size() - back];
            (result.*action)()->set_positionid(bid.seat);
            (result.*action)()->set_rob(bid.yes);
        };
        add(1, &Result::mutable_lastrobaction);
        add(2, &Result::mutable_lastprevrobaction);
    } else {
        result.set_dzpositionid(round.landlord);
        fill(result.mutable_dipai()->mutable_card(), round.bottom);
        result.set_dipaibet(round.bottomBonus());
        if (round.wildcard > 0) result.set_laizi(round.wildcard);
        // While the doubling lasts no single seat is waited for, so none is named.
        if (round.phase == Round::Phase::Playing) result.set_waitactionpositionid(round.turn);
        const auto add = [&](std::size_t back, Result::RCardAction* (Result::*action)()) {
            if (back > round.plays.size()) return;
            const Round::Play& play = round.plays[round.plays.size() - back];
            (result.*action)()->set_positionid(play.seat);
            // A pass names its seat but carries no cards.
            if (!play.shown.empty()) fill((result.*action)()->mutable_cards()->mutable_card(), play.shown);
        };
        add(1, &Result::mutable_lastcardaction);
        add(2, &Result::mutable_lastprevcardaction);
    }
    tell(seat, message);
    // His clock starts again if he is on turn, within the limit kept by waitForTurn.
    if (isAsked(seat)) waitForTurn();
}

} // namespace hall::landlord
