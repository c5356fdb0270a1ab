/*
 * Plays the part of a client by messages alone. hear() turns each message into what the guest
 * knows and into at most one open question, and think() answers that question through send_. Most
 * questions pass through ask(), which compares the seat on turn with the guest's own, so the seat
 * must be known before the cards are dealt. Cards leave the hand only when the hall has confirmed
 * a play, never when think() sends it. The hand can thus be checked against the number of cards
 * that the hall reports.
 */
#include "Guest.h"

#include "landlord/rules/LaiziCardPhase.h"
#include "landlord/rules/LaiziCardRules.h"

#include <gtest/gtest.h>

#include <sstream>

namespace hall_landlord {

void Guest::askForSeat(int stake, int friendRoom) {
    Wrapper message;
    message.set_messagetype(Wrapper::REnterRequest);
    protocol::REnterRequest& request = *message.mutable_enterrequest();
    request.set_userid(id);
    request.set_dubo(stake);
    request.set_peerid(zone);
    request.set_roomid(friendRoom);
    request.set_matchid(-1);
    request.set_version(1);
    send_(message);
}

void Guest::takeOff(const Cards& cards) {
    // A card that is not in the hand is skipped, and each entry removes at most one card.
    for (const int card : cards) {
        const auto held = std::ranges::find(hand, card);
        if (held != hand.end()) hand.erase(held);
    }
}

void Guest::hear(const Wrapper& message) {
    switch (message.messagetype()) {
    case Wrapper::REnterResult:
        if (message.enterresult().enterresulttype() != protocol::REnterResult::ROOMOK) break;
        seat = message.enterresult().positionid();
        table = message.enterresult().tableid();
        break;
    case Wrapper::RBeginCardResult:
        hand.assign(message.begincardresult().cards().begin(), message.begincardresult().cards().end());
        isPlaying = true;
        wildcard = 0;
        last_.clear();
        gone_.clear();
        // Seat 0 bids first after each deal. For the other seats this clears the question.
        ask(0, Question::Role);
        break;
    case Wrapper::RRobActionResult:
        // No seat has the number -1, so ask() then leaves no question open.
        ask(message.robactionresult().isend() ? -1 : message.robactionresult().nextpositionid(), Question::Role);
        break;
    case Wrapper::RRobEndResult: {
        const protocol::RRobEndResult& end = message.robendresult();
        question_ = Question::None;
        if (end.robendtype() == protocol::RRobEndResult::ROB_FAIL) break;
        if (end.has_laizi()) wildcard = end.laizi();
        // Everybody hears the bottom cards, but only the landlord takes them: his 17 cards become
        // 20.
        if (end.robpositionid() == seat) hand.insert(hand.end(), end.dipai().card().begin(), end.dipai().card().end());
        break;
    }
    case Wrapper::RDizhuChupai:
        ask(message.dizhuchupai().positionid(), Question::Play);
        break;
    case Wrapper::RCardActionResult:
        hearPlay(message.cardactionresult());
        break;
    case Wrapper::RCardTypeSelect:
        readings_ = message.cardtypeselect();
        // Set without ask(), so no seat is compared: whoever gets this message has to choose.
        question_ = Question::Reading;
        break;
    case Wrapper::RReconnectResult:
        hearState(message.reconnectresult());
        break;
    case Wrapper::RCardEndResult:
        settlement = message.cardendresult();
        for (const auto& score : settlement->scoreend()) {
            if (score.positionid() == seat) change += score.score();
        }
        isPlaying = false;
        question_ = Question::None;
        ++rounds;
        break;
    default:
        break;
    }
}

void Guest::hearPlay(const protocol::RCardActionResult& result) {
    // A pass is kept as an empty entry, because the place of an entry tells how many turns ago it
    // was. lastType_ stays that of the last real play.
    last_.emplace_back(result.cardchu().card().begin(), result.cardchu().card().end());
    if (!last_.back().empty()) lastType_ = result.cardtype();
    // The wildcards of a reading that was chosen are shown as what they stand for.
    const Cards held = result.held_size() > 0 ? Cards(result.held().begin(), result.held().end()) : last_.back();
    for (const int card : held) {
        EXPECT_FALSE(CardUtils::contain(gone_, card)) << "everybody sees the card " << card << " go twice";
        gone_.push_back(card);
    }
    if (result.positionid() == seat) {
        takeOff(held);
        // In this message tableid() carries the number of cards left: after one card out of 20 it
        // is 19.
        EXPECT_EQ(int(hand.size()), result.tableid());
    }
    ask(result.end() ? -1 : hall::landlord::nextSeat(result.positionid()), Question::Play);
}

void Guest::hearState(const protocol::RReconnectResult& state) {
    ++restored;
    isPlaying = true;
    seat = state.positionid();
    table = state.tableid();
    hand.assign(state.mycards().card().begin(), state.mycards().card().end());
    wildcard = state.laizi();
    // Only the trick is built anew. gone_ stays, so a card seen before the line was cut still must
    // not go twice.
    last_.clear();
    const auto remember = [this](const auto& action) {
        last_.emplace_back(action.cards().card().begin(), action.cards().card().end());
        if (!last_.back().empty()) lastType_ = action.cardtype();
    };
    // The older action comes first, since last_ has the latest at its end.
    if (state.has_lastprevcardaction()) remember(state.lastprevcardaction());
    if (state.has_lastcardaction()) remember(state.lastcardaction());
    const bool isBidding = state.reconnectresulttype() == protocol::RReconnectResult::TABLENOROB;
    ask(state.has_waitactionpositionid() ? state.waitactionpositionid() : -1,
        isBidding ? Question::Role : Question::Play);
}

// Tests compare this text before and after a cut. The hand is sorted because its order may differ,
// and of the trick only the play to beat is told, because a restored guest knows no more than two
// actions.
std::string Guest::memory() const {
    Cards sorted = hand;
    std::ranges::sort(sorted);
    Cards toBeat;
    for (std::size_t back = 1; back <= std::min<std::size_t>(last_.size(), 2) && toBeat.empty(); ++back) {
        toBeat = last_[last_.size() - back];
    }
    std::stringstream text;
    text << "table " << table << " seat " << seat << " wild " << wildcard << " asked " << int(question_) << " hand "
         << testing::PrintToString(sorted) << " on " << testing::PrintToString(toBeat) << " type "
         << (toBeat.empty() ? 0 : lastType_);
    return text.str();
}

// What the client's own rules allow: everybody judges by the cards as they lie.
Cards Guest::choosePlay() {
    Cards toBeat;
    // Two turns back is as far as a play can still lie there. {3}, pass gives {3}; {3}, pass, pass
    // gives nothing to beat, and the guest leads.
    for (std::size_t back = 1; back <= std::min<std::size_t>(last_.size(), 2) && toBeat.empty(); ++back) {
        toBeat = last_[last_.size() - back];
    }
    if (toBeat.empty()) {
        if (LaiziCardRules::canChu(hand, wildcard)) return hand;
        const int most = kind == Kind::Wild ? 40 : 0;
        for (int attempt = 0; attempt < most; ++attempt) {
            Cards some = hand;
            std::shuffle(some.begin(), some.end(), random_);
            // Between one card and eight, or the whole hand if it is smaller: 3 cards give a size
            // of 1 to 3.
            some.resize(1 + chance(int(std::min<std::size_t>(some.size(), 8)) - 1));
            if (some.size() > 1 && LaiziCardRules::canChu(some, wildcard)) return some;
        }
        return {*std::ranges::min_element(hand, {}, CardUtils::getCardCaclPoint)};
    }
    // The rules want the hand as a row of fixed length, with 0 in the free places. Their hints
    // name places in that row and not cards, so they are translated back below.
    std::array<int, HandSlots> slots{};
    std::ranges::copy(hand, slots.begin());
    SPaiType type;
    Cards trueCards;
    LaiziCardRules::getType(toBeat, wildcard, type, trueCards, -1);
    std::vector<std::vector<int>> hints;
    LaiziCardPhase::getAllOverCards(slots.data(), type, hints, wildcard);
    if (hints.empty()) return {};
    Cards play;
    for (const int slot : hints[kind == Kind::Wild ? chance(int(hints.size()) - 1) : 0]) {
        play.push_back(slots[slot]);
    }
    return play;
}

void Guest::think() {
    // The question is taken away before it is answered, so calling think() again sends nothing
    // twice. A silent guest loses it as well.
    const Question question = std::exchange(question_, Question::None);
    if (question == Question::None || kind == Kind::Silent) return;
    Wrapper message;
    if (question == Question::Role) {
        message.set_messagetype(Wrapper::RRobRequest);
        message.mutable_robrequest()->set_positionid(seat);
        message.mutable_robrequest()->set_tableid(table);
        message.mutable_robrequest()->set_rob(chance(1) == 0);
        return send_(message);
    }
    message.set_messagetype(Wrapper::RCardRequest);
    protocol::RCardRequest& request = *message.mutable_cardrequest();
    request.set_positionid(seat);
    request.set_tableid(table);
    request.set_cardrequesttype(protocol::RCardRequest::CARD_CHU);
    if (question == Question::Reading) {
        const protocol::RCards& pairs = readings_.cardchu(chance(readings_.cardchu_size() - 1));
        // The cards of a reading come in twos, and the first of each two is sent back: from a, b,
        // c, d go a and c.
        for (int i = 0; i < pairs.card_size(); i += 2) {
            request.mutable_cardchu()->add_card(pairs.card(i));
        }
        return send_(message);
    }
    const Cards play = choosePlay();
    // An empty choice means a pass, so the type set above is replaced.
    if (play.empty()) request.set_cardrequesttype(protocol::RCardRequest::CARD_PASS);
    for (const int card : play) {
        request.mutable_cardchu()->add_card(card);
    }
    send_(message);
}

} // namespace hall_landlord
