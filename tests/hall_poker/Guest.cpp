/*
 * Plays one seat from the table's messages alone and checks the table against its own reckoning.
 * hear() follows the messages, keeps hand, card counts, bets and coins up to date, and notes a
 * fault where the two differ. Replies wait in answers_ until act() sends them, so the room is not
 * called from inside its own callback; connect() and cut() drop what is still waiting. An own Join
 * rebuilds hand, counts and bets, which lets the guest return in the middle of a hand. At End the
 * payment is compared with the bets gathered on the way.
 */
#include "hall_poker/Guest.h"

#include "hall/poker/Words.h"

#include <algorithm>

using namespace hall::poker;

namespace {

// A key that is not there gives no cards, so hear() can add or compare sizes without asking first.
Cards cardsOf(const Guest::Message& message, const char* key) {
    Cards cards;
    if (const boost::json::value* list = message.if_contains(key))
        for (const boost::json::value& card : list->as_array())
            cards.push_back(int(card.as_int64()));
    return cards;
}

// Cards 3, 4 and 5 become "3,4,5", the form in which a Play answer names them.
std::string joined(const boost::json::array& cards) {
    std::string text;
    for (const boost::json::value& card : cards)
        text += (text.empty() ? "" : ",") + std::to_string(card.as_int64());
    return text;
}

} // namespace

void Guest::connect(int friendRoom) {
    answers_.clear();
    // Set before open(), since what the room says while opening is brought to the guest by this
    // number. The counter is shared by all guests and raised before use, so 0 stays free for
    // having no line.
    line = ++lastLine;
    room_.open(line, id, zone, friendRoom);
}

void Guest::cut() {
    answers_.clear();
    // The line is already 0 when close() runs, and act() sends nothing until the next connect().
    room_.close(std::exchange(line, 0));
}

void Guest::act() {
    // The queue is emptied before the first answer goes out: receive() can lead back into hear(),
    // and what that adds waits for the next act().
    for (const Message& answer : std::exchange(answers_, {}))
        if (line != 0) room_.receive(line, answer);
}

void Guest::see(const Message& player) {
    const std::int64_t id = player.at("g").as_int64();
    others[number(player, "e")] = id;
    coins[id] = player.at("C").as_int64();
}

// One copy goes for each card played: 7, 7, 8 without one 7 leaves 7, 8.
void Guest::take(const Cards& cards) {
    for (int card : cards) {
        const auto held = std::find(hand_.begin(), hand_.end(), card);
        if (held == hand_.end()) return fault("the table takes a card that is not in the hand");
        hand_.erase(held);
    }
}

// What others double is shown to a player, but is not his own.
void Guest::raise(const Message& bet, bool isForAll) {
    const int kind = number(bet, "3");
    // A later factor of the same kind replaces the earlier one: 2 and then 4 count as 4, not as 8.
    if (kind > 0 && (isForAll || kind != pokertable::OwnDoubleBet)) bets_[kind] = number(bet, "4");
}

// Far below the most that a hand costs everybody can pay, and it is paid what the table has shown.
void Guest::checkPayment(std::int64_t change) {
    // Base 10 with factors 3 and 2 makes 60; a loser at start_ 1 with five cards left pays 300.
    std::int64_t stake = base_;
    for (const auto& [kind, factor] : bets_)
        stake *= factor;
    if (start_ == 1 && change < 0) stake *= std::ssize(hand_); // the fast game counts the cards that are left
    // Compared where bets are known and the stake is small: with a cap of 20000, up to 4000. A
    // winner at start_ 1 is left out, because what he gets hangs on the others' cards, not on his
    // own hand.
    const bool isPlain = (start_ > 1 || change < 0) && !bets_.empty() && 5 * stake <= cap_;
    if (isPlain && std::abs(change) != stake)
        fault("the table shows " + std::to_string(stake) + " and pays " + std::to_string(change));
}

void Guest::hear(const Message& message) {
    const auto code = Code(number(message, "b"));
    const int position = number(message, "e");
    const bool isOwn = position == position_;
    ++heard[code];
    // Positions begin at 1, counts_ at 0. The place is looked up when this is called, not here, so
    // a message without a position does no harm; one out of range throws.
    const auto count = [&]() -> std::size_t& { return counts_.at(std::size_t(position) - 1); };
    switch (code) {
    case Code::TableInfo:
        start_ = number(message, "4");
        base_ = number(message, "Q");
        cap_ = number(message, "R");
        if (number(message, "N") == 0) answers_.push_back({{"b", int(Code::JoinRequest)}});
        break;
    case Code::Join:
        see(message);
        // see() has just stored who sits there. Anybody else's Join ends here, while his own
        // replaces what he knew of the table.
        if (others[position] != id) break;
        others.clear();
        for (const boost::json::value& other : message.at("f").as_array())
            see(other.as_object());
        position_ = position;
        counts_.assign(std::size_t(number(message, "F")), 0);
        for (const boost::json::value& other : message.at("f").as_array())
            counts_.at(std::size_t(number(other.as_object(), "e")) - 1) = std::size_t(number(other.as_object(), "l"));
        hand_ = cardsOf(message, "m");
        count() = hand_.size();
        answers_.clear(); // who is seated asks for nothing
        bets_.clear();
        // With no cards given there are no bets to catch up on; Begin sets the first one of the
        // next hand.
        if (!message.contains("m")) break;
        for (const boost::json::value& bet : message.at("5").as_array())
            raise(bet.as_object(), true);
        // Below 2 it is left out: 1 would change nothing and 0 would wipe out the product.
        if (number(message, "4") >= 2) bets_[pokertable::BottomBet] = number(message, "4");
        break;
    case Code::Begin:
        bets_ = {{pokertable::StartBet, start_}};
        break;
    case Code::Deal:
        if (isOwn) hand_ = cardsOf(message, "k");
        count() = isOwn ? hand_.size() : std::size_t(number(message, "l"));
        break;
    case Code::Banker:
        count() += cardsOf(message, "S").size();
        if (isOwn) hand_ = cardsOf(message, "k");
        if (number(message, "4") >= 2) bets_[pokertable::BottomBet] = number(message, "4");
        // With three positions his factor is 2, one for each of the others, whose own products go
        // without it.
        if (isOwn) bets_[pokertable::LandlordBet] = std::ssize(counts_) - 1;
        break;
    case Code::ActionTaken:
        // His own OwnDoubleBet counts and another's does not; other kinds count whoever calls
        // them.
        raise(message, isOwn);
        break;
    case Code::ActionTurn: {
        if (!isOwn) break;
        const auto& offers = message.at("K").as_array();
        const auto& offer = offers.at(std::size_t(draw(0, int(offers.size()) - 1))).as_object();
        answers_.push_back({{"a", 0}, {"U", offer.at("U")}, {"b", int(Code::ActionChoice)}});
        break;
    }
    case Code::PlayTurn: {
        if (std::size_t(number(message, "1")) != count()) fault("the table has lost count at a turn");
        if (!isOwn) {
            if (message.contains("w")) fault("the table shows what another can play");
            break;
        }
        const auto& hints = message.at("w").as_array();
        const bool mayPass = number(message, "8") != 0;
        if (hints.empty() && !mayPass) fault("there is nothing to play and no way to pass");
        // Where passing is allowed he still plays three times out of four; where it is not, he has
        // to play.
        if (!hints.empty() && (!mayPass || draw(0, 3) > 0)) {
            // One of the first five hints at most: with two hints, index 0 or 1.
            const std::size_t which = std::size_t(draw(0, std::min(4, int(hints.size()) - 1)));
            answers_.push_back(
                {{"a", 0}, {"w", joined(hints.at(which).as_array())}, {"l", ""}, {"b", int(Code::Play)}});
        } else {
            answers_.push_back({{"a", 0}, {"b", int(Code::Pass)}});
        }
        break;
    }
    case Code::Played: {
        const Cards played = cardsOf(message, "w");
        if (cardsOf(message, "x").size() != played.size()) fault("not as many cards are shown as played");
        if (number(message, "u") < 1 || number(message, "u") > 19) fault("a play has no name");
        if (isOwn) take(played);
        // Lowered before the comparison below, which wants the number left after the play.
        count() -= played.size();
        raise(message, true);
        if (std::size_t(number(message, "1")) != count()) fault("the table has lost count after a play");
        break;
    }
    case Code::Leave:
        others.erase(position);
        break;
    case Code::InRoom:
        if (number(message, pokertable::MessageKind) != int(PokerMessageKind::Notice)) // that one stays at the top
            tips.push_back(text(message, "q"));
        break;
    case Code::Exit:
        farewell = text(message, "7");
        break;
    case Code::InvalidPlay:
        fault("a hint is no play");
        break;
    case Code::End: {
        std::int64_t sum = 0;
        for (const boost::json::value& entry : message.at("9").as_array()) {
            sum += entry.at("11").as_int64();
            // Looked up with find(), so that a position he sees nobody at is not entered as id 0.
            if (const auto other = others.find(number(entry.as_object(), "e")); other != others.end())
                coins[other->second] = entry.at("C").as_int64();
            if (number(entry.as_object(), "e") != position_) continue;
            score = entry.at("C").as_int64();
            // Bets that come with the result have to go in before the payment is checked.
            for (const boost::json::value& bet : entry.at("12").as_array())
                raise(bet.as_object(), true);
            checkPayment(entry.at("11").as_int64());
        }
        // What some lose the others win: -30, -30 and 60 make 0.
        if (sum != 0) fault("coins have come from nowhere");
        ++handsPlayed;
        answers_.push_back({{"a", 0}, {"b", int(Code::ReadyRequest)}});
        break;
    }
    default:
        break;
    }
}
