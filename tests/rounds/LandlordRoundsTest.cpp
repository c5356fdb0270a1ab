/*
 * Plays random rounds of the landlord games at a table and reads back from its sprites and labels
 * what it shows, as Facts in the same words as factsOf(), so that the two can be compared. For the
 * player, act() presses buttons, at most one step a call; for the others, requests go straight
 * into the hall's room. hasReturned_ links the parts: restores() sets it from the server's
 * messages, and shown() then excuses an empty card counter.
 */
#include "landlord/TableTest.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/VisibleRect.h"
#include "room/NetworkManager.h"
#include "room/protocol/RoomFrames.h"
#include "rounds/RandomRounds.h"
#include "tables/ClockSprite.h"

using namespace rounds;
using engine::Label;
using protocol::RMessageWrapper;

namespace {

bool looksWild(const engine::Node& card) { return card.childByTag(CardFace::GroundTag); }

class LandlordRounds : public RandomRounds<TableTest, hall::landlord::Room> {
protected:
    bool isInRound() override { return table() && table()->m_bRoundRunning; }

    bool restores(const std::string& words) override {
        // The message is searched as text for the name of its filled field. A new deal clears the
        // flag again, since no play of that round has been missed.
        const std::string message = read(words);
        const bool restores = message.find("reconnectresult {") != std::string::npos;
        if (restores) hasReturned_ = true;
        if (message.find("begincardresult {") != std::string::npos) hasReturned_ = false;
        return restores;
    }

    // --- What one sees

    std::string text(engine::Node* parent, int tag) {
        const auto* label = parent->childByTag<Label>(tag);
        return label ? label->text() : "";
    }
    // Where somebody sits: 1 is the next one.
    static const SideTags& side(int place) { return place == 1 ? rightSide : leftSide; }
    static int position(int place) { return place == 0 ? POS_SELF : place == 1 ? POS_RIGHT : POS_LEFT; }

    // Without a fan the text is empty, just as lyingBefore() has it for a seat with nothing before
    // it. A played wildcard loses its suit on both sides.
    std::string play(int place) {
        const auto* fan = table()->childByTag<CardShowSprite>(tag::PlayedCards + position(place));
        std::vector<std::string> cards;
        if (fan)
            for (const auto& child : fan->children())
                if (const auto* card = engine::as<ShowCardSprite>(child.get()))
                    cards.push_back(nameOf(card->card(), looksWild(*card), !looksWild(*card)));
        return listed(cards);
    }
    // The clock's place tells whose turn it is: below the middle the player's own, otherwise that
    // of the right or the left neighbour. While a reading is to be chosen, the turn is still his.
    std::string turn() {
        if (table()->isScheduled("selectTypeTimeout")) return "0"; // which reading is meant
        const auto* clock = table()->childByTag<ClockSprite>(tag::Clock);
        if (!clock) return "";
        const float middle = VisibleRect::center().x;
        if (clock->position().y < VisibleRect::center().y) return "0";
        return clock->position().x > middle ? "1" : "2";
    }
    Facts shown() override {
        Facts facts;
        std::vector<std::string> hand;
        for (int slot = 0; slot < HandSlots; ++slot)
            if (const CardSprite* card = table()->m_pSelfCardNode->card(slot))
                hand.push_back(nameOf(card->card(), looksWild(*card)));
        facts[Hand] = listed(hand);
        for (int place = 0; place < ::Round::Seats; ++place) {
            if (place > 0) facts[of(Left, place)] = text(table(), side(place).count);
            facts[of(Play, place)] = play(place);
        }
        facts[Turn] = turn();
        facts[Multiple] = text(table(), tag::StakeLabel);
        // After a return an empty counter becomes OnItsWay, which difference() lets pass; in other
        // rounds an empty one counts as wrong.
        facts[Counter] = hasReturned_ && counted().empty() ? OnItsWay : counted();
        return facts;
    }
    Facts shownResult() override {
        Facts facts{{of(Coins, 0), text(table(), tag::CoinLabel)}};
        for (int place = 1; place < ::Round::Seats; ++place)
            facts[of(Coins, place)] = text(table()->m_pPlayerNode, side(place).score);
        // The seat of an amount comes from where it stands: with the middle at 640, one at 900
        // belongs to seat 1 and one at 380 to seat 2; less than 1 aside means the player himself.
        for (const auto& part : table()->children()) {
            const auto* amount = engine::as<Label>(part.get());
            if (!amount || part->name() != Amounts::Amount) continue;
            const float aside = amount->position().x - VisibleRect::center().x;
            facts[of(Change, std::abs(aside) < 1 ? 0 : aside > 0 ? 1 : 2)] = amount->text();
        }
        return facts;
    }
    // Only the first frame in the words is read. The text is empty if that frame is not whole or
    // holds no readable message, so restores() finds nothing in it.
    std::string read(const std::string& words) override {
        RoomFrames frames;
        frames.add(words.data(), words.size());
        const auto body = frames.next();
        const auto message = body ? RoomFrames::read(*body) : nullptr;
        return message ? message->ShortDebugString() : "";
    }

    // Two players have two wildcards each, with which they can mean several things.
    void chooseDeal() override {
        if (GetParam() != hall::landlord::WildcardGame) return;
        std::mt19937 random(unsigned(this->random(1'000'000)));
        for (;;) {
            hall::landlord::Deal deal = hall::landlord::Deal::shuffle(random, true);
            // Cards of one rank lie 13 codes apart: with wildcard 3 these are 3, 16, 29 and 42.
            // The jokers must be left out by their codes, as 54 - 2 = 52 can also be divided by
            // 13.
            const auto isWild = [&](int card) { return (card - deal.wildcard) % 13 == 0 && card < 53; };
            const auto hasTwo = [&](const Cards& hand) { return std::ranges::count_if(hand, isWild) == 2; };
            if (std::ranges::count_if(deal.hands, hasTwo) == 2) return tables_.dealNext(std::move(deal));
        }
    }

    // --- What the player does

    void act() override {
        // The cases go from the scene to the table: what follows the last check for a table reads
        // from it and would fail without one.
        if (engine::director().isInTransition()) return;
        if (!table() && isShown("ok")) return tap("ok");
        if (!table() && !engine::as<GameScene>(engine::director().runningScene()->children()[0])) // he was sent away
            return enterTable(zone_);
        if (!table()) return;
        if (engine::Node* popup = table()->childByTag(tag::WinPopup)) {
            for (const auto& child : popup->children())
                if (const auto* menu = engine::as<engine::Menu>(child)) return tap(menu->children().front());
        }
        if (button(tag::Start)) {
            press(chance(80) ? tag::Start : tag::ShownCardsStart);
        } else if (engine::Node* choice = table()->childByTag(tag::ReadingChoice)) {
            // The rows count only while the timeout runs; otherwise nothing is tapped, and the
            // buttons below are not tried either.
            for (const auto& child : choice->children())
                if (const auto* rows = engine::as<engine::Menu>(child);
                    rows && table()->isScheduled("selectTypeTimeout"))
                    return tap(rows->children()[std::size_t(random(int(rows->children().size())))]);
        } else if (button(tag::Play) || button(tag::Pass)) {
            takeTurn();
        } else {
            // If just the two robbing buttons are there, one call says yes in 1 of 2 cases, no in
            // 1 of 4, and otherwise leaves the answer to a later call.
            for (int item : {tag::ShowCards, tag::RobYes, tag::RobNo, tag::Double, tag::NoDouble})
                if (button(item) && chance(50)) return void(press(item));
        }
    }
    void takeTurn() {
        if (button(tag::Pass) && chance(15)) return void(press(tag::Pass));
        const Cards cards = choosePlay();
        if (cards.empty()) return void(press(tag::Pass));
        std::vector<int> slots;
        // The hand raises slots, not card codes, so each card is looked up by its place in
        // m_arrCards.
        for (const int card : cards)
            slots.push_back(int(std::ranges::find(table()->m_arrCards, card) - table()->m_arrCards.begin()));
        table()->m_pSelfCardNode->raise(slots, false);
        press(tag::Play);
        EXPECT_FALSE(table()->childByTag(tag::NoRules)) << "the table refuses " << testing::PrintToString(cards);
    }
    void comeBack() override {
        if (chance(50)) {
            // Being weak, it turns null if the old table is destroyed, so a new one at the same
            // address is not taken for it.
            const engine::Weak<BaseGameLayer> left(table());
            tables_.cutLines();
            beAway();
            ASSERT_TRUE(waitFor([&] { return table() && table() != left.get(); })) << "the line stays lost";
        } else {
            NetworkManager::sharedNetworkManager()->quitRoom();
            beAway();
            enterTable(zone_);
        }
        // The round may have ended while he was away. Then a new one is started if the button is
        // there, or it is enough that the hall says he no longer plays.
        const auto isBack = [this] {
            if (button(tag::Start)) press(tag::Start);
            return isInRound() || !isPlayingInHall();
        };
        ASSERT_TRUE(waitFor(isBack)) << "nobody comes back to the table";
    }

    // --- What others do

    using Room = hall::landlord::Room;

    void ask(Room& room, const Companion& who, int zone) override {
        room.open(who.line, who.player);
        RMessageWrapper message;
        message.set_messagetype(RMessageWrapper::REnterRequest);
        message.mutable_enterrequest()->set_userid(who.player);
        message.mutable_enterrequest()->set_dubo(chance(80) ? 1 : ::Round::ShownCardsBet);
        message.mutable_enterrequest()->set_peerid(zone);
        room.receive(who.line, message);
    }
    template <class Request>
    static void address(Request& request, const Companion& who, const Table& table) {
        request.set_positionid(seatOf(table, who.player));
        request.set_tableid(table.id);
    }
    void bid(Room& room, const Companion& who, const Table& table, bool yes) override {
        RMessageWrapper message;
        message.set_messagetype(RMessageWrapper::RRobRequest);
        address(*message.mutable_robrequest(), who, table);
        message.mutable_robrequest()->set_rob(yes);
        room.receive(who.line, message);
    }
    void answerDouble(Room& room, const Companion& who, const Table& table, bool yes) override {
        RMessageWrapper message;
        message.set_messagetype(RMessageWrapper::RDouble);
        address(*message.mutable_doublerequest(), who, table);
        message.mutable_doublerequest()->set_doubled(yes);
        room.receive(who.line, message);
    }
    void play(Room& room, const Companion& who, const Table& table, const Cards& cards) override {
        RMessageWrapper message;
        message.set_messagetype(RMessageWrapper::RCardRequest);
        protocol::RCardRequest& request = *message.mutable_cardrequest();
        address(request, who, table);
        // No cards mean a pass, as in what choice() returns; the list of cards is then sent empty.
        request.set_cardrequesttype(cards.empty() ? protocol::RCardRequest::CARD_PASS
                                                  : protocol::RCardRequest::CARD_CHU);
        request.mutable_cardchu()->mutable_card()->Add(cards.begin(), cards.end());
        room.receive(who.line, message);
    }
    Cards choice(const hall::landlord::Round& round) override {
        return round.choices.empty() ? Cards{} : round.choices[std::size_t(random(int(round.choices.size())))].shown;
    }

private:
    std::atomic<bool> hasReturned_ = false; // to the running round, whose earlier plays nobody has counted for him
};

// The base has to be named, because the two functions called play in this class hide the one of
// RandomRounds.
TEST_P(LandlordRounds, ShowWhatTheHallKnows) { RandomRounds::play(longer(4)); }

INSTANTIATE_TEST_SUITE_P(Games, LandlordRounds, testing::ValuesIn(gamesIn("landlord")));

} // namespace
