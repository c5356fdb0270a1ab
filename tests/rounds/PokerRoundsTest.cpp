/*
 * Plays random rounds at the poker table and compares what the client shows with what the hall
 * knows. The base class drives the loop: it calls the methods here to read labels and cards, to
 * touch the client as the player would, and to send messages for the companions straight into the
 * room. Facts are keyed by place, counted from the player's own seat, so both sides of a
 * comparison have to use the same order of seats.
 */
#include "hall/poker/Words.h"
#include "poker/PokerTest.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardSprite.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker/kit/PokerPlayerController.h"
#include "rounds/RandomRounds.h"
#include "tables/TableEffects.h"

using namespace rounds;
using engine::Label;

namespace {

class PokerRounds : public RandomRounds<PokerTest, hall::poker::Room> {
protected:
    // While the client reconnects this is false, so the base doesn't compare a table that is still
    // out of date, and comeBack() can wait for it to turn true again.
    bool isInRound() override { return table() && table()->table()->inHand && !table()->table()->reconnecting; }

    // --- What one sees

    static PokerCardManager& cards() { return *PokerCardManager::getInstance(); }
    static const PokerCardBatch& group(PokerSeat seat, PokerBatch batch) {
        return *cards().getCardBatchData(seat, batch);
    }
    static std::string list(PokerSeat seat, PokerBatch batch) {
        std::vector<std::string> names;
        for (const auto& sprite : group(seat, batch).sprites)
            if (const auto* card = engine::as<PokerCardSprite>(sprite.get())) {
                // Whether a card is wild is read from the mark on its sprite, not from its code.
                // The last argument below is false only for a wild card outside the hand.
                const bool isWild = card->childByTag(CardFace::GroundTag);
                names.push_back(nameOf(PokerCard::toCode(card->getPoker()), isWild, batch == BATCH_INHAND || !isWild));
            }
        return listed(names);
    }
    // The place whose clock is on display, as an index into the given seats, or empty without a
    // panel or a clock. The base tolerates an empty turn for a while after a return.
    static std::string turn(const std::vector<PokerSeat>& seats) {
        const engine::Node* panel = actions();
        if (!panel) return "";
        if (panel->childByName("clock")) return "0";
        for (std::size_t place = 0; place < seats.size(); ++place)
            if (panel->childByName("clock_" + std::to_string(int(seats[place])))) return std::to_string(place);
        return "";
    }
    // The own seat first, then as they have their turns.
    static std::vector<PokerSeat> seats() {
        std::vector<PokerSeat> seats = cards().getSequenceSeats(SEAT_ME);
        // The own seat is taken out wherever it stands and put in front, while the others keep
        // their order. Place 1 then matches the hall's seat own + 1, wrapping round: with own seat
        // 2 of 3 it is seat 0.
        std::erase(seats, SEAT_ME);
        seats.insert(seats.begin(), SEAT_ME);
        return seats;
    }
    Facts shown() override {
        Facts facts{{Hand, list(SEAT_ME, BATCH_INHAND)}, {Multiple, textOf("betLabel")}, {Counter, counted()}};
        const std::vector<PokerSeat> seats = this->seats();
        facts[Turn] = turn(seats);
        for (std::size_t place = 0; place < seats.size(); ++place) {
            // A bomb of the upper player lies there until it has burst.
            const bool isBursting = seats[place] == SEAT_TOP && TableEffect::secondsLeft() > 0;
            facts[of(Play, int(place))] = isBursting ? OnItsWay : list(seats[place], BATCH_DISCARD);
            const std::string left = "card_num_" + std::to_string(int(seats[place]));
            // A hidden label counts as no cards left. The own place gets no such fact, since its
            // hand is compared card by card.
            if (place > 0) facts[of(Left, int(place))] = isShown(left) ? textOf(left) : "0";
        }
        return facts;
    }
    Facts shownResult() override {
        constexpr int ChangeTag = 1000; // and the position
        Facts facts;
        const std::vector<PokerSeat> seats = this->seats();
        for (std::size_t place = 0; place < seats.size(); ++place) {
            const PokerPlayer* player = PokerPlayerManager::getInstance()->getPlayerBySeat(seats[place]);
            // A seat without a player or controller adds no facts at all, whereas a missing label
            // below adds an empty one.
            if (!player || !player->controller) continue;
            const auto* coins = player->controller->reader->find<Label>("score");
            facts[of(Coins, int(place))] = place == 0 ? textOf("scoreLabel") : coins ? coins->text() : "";
            // The tag follows the player's position, not the place in this loop: position 2 has
            // tag 1002.
            const auto* change = find("nodeResult")->childByTag<Label>(ChangeTag + player->position);
            facts[of(Change, int(place))] = change ? change->text() : "";
        }
        return facts;
    }
    // Formats the expected amount as the label at that place does, since the own score and those
    // of the others are written differently. The qualified call keeps this override from calling
    // itself.
    std::string coins(int place, std::int64_t number) override {
        return place == 0 ? RandomRounds::coins(place, number) : PokerGameUtil::getStringByWanDot(number);
    }
    // Other messages give an empty string, which leaves them out of the words listed after a
    // failure.
    std::string read(const std::string& words) override { return words.starts_with("{\"b\"") ? words : ""; }

    // --- What the player does

    void act() override {
        // One call makes at most one move, and none while scenes change.
        if (engine::director().isInTransition()) return;
        if (!table()) { // he was sent away
            if (engine::Node* popup = find("popup"); popup && popup->isVisible()) return pressBack();
            return void(
                PokerGameLauncher().invoke(std::to_string(zone_) + " -1 " + session()->getZone(zone_)->address));
        }
        for (const char* name : {"startBtn", "continueBtn"})
            if (isShown(name)) return tap(name);
        engine::Node* panel = actions();
        if (!panel) return;
        // Either button means that cards are asked for. Otherwise any visible button of the panel
        // is an answer, and chance picks one.
        if (button("gameb_chupai") || button("gameb_buchu")) return takeTurn();
        std::vector<engine::Node*> answers;
        for (const auto& child : panel->children())
            if (engine::as<engine::Button>(child.get()) && child->isVisible()) answers.push_back(child.get());
        if (!answers.empty()) tap(answers[std::size_t(random(int(answers.size())))]);
    }
    void takeTurn() {
        if (button("gameb_buchu") && chance(15)) return tap(button("gameb_buchu"));
        // Chosen from the hall's round, not from the cards on display. It is empty when there is
        // no round, or when neither a guess nor a hint can be played.
        const Cards cards = choosePlay();
        if (cards.empty()) return tap(button("gameb_buchu"));
        // The button is told no cards, so they have to be pulled out of the hand before it is
        // tapped.
        PokerCardGroup::inhandCardPull(cards);
        tap(button("gameb_chupai"));
    }
    // Returns in one of two ways: the line is cut while the table stays open, or the player leaves
    // the scene and launches the game again.
    void comeBack() override {
        if (chance(50)) {
            tables_.cutLines();
            // Without this wait the later one could succeed at once, because the flag would still
            // be false from before the cut.
            ASSERT_TRUE(waitFor([] { return table()->table()->reconnecting; })) << "he has not noticed";
            beAway();
            ASSERT_TRUE(waitFor([] { return !table()->table()->reconnecting; })) << "the line stays lost";
        } else {
            PokerTableController::sceneExit();
            // The old table has to be gone first, or the wait for a new one would be met by it.
            ASSERT_TRUE(waitFor([] { return !table() && !engine::director().isInTransition(); }));
            beAway();
            PokerGameLauncher().invoke(std::to_string(zone_) + " -1 " + session()->getZone(zone_)->address);
            ASSERT_TRUE(waitFor([] { return table(); })) << "no table opens";
        }
        // The round may have ended while he was away, so it is also enough that the hall no longer
        // has him playing.
        ASSERT_TRUE(waitFor([this] { return isInRound() || !isPlayingInHall(); })) << "nobody comes back to the table";
    }

    // --- What others do

    using Room = hall::poker::Room;
    using Code = PokerMessageCode;

    // Serves a new guest and a returning one alike. The line is opened before anything is received
    // over it.
    void ask(Room& room, const Companion& who, int zone) override {
        room.open(who.line, who.player, zone, 0);
        room.receive(who.line, hall::poker::message(Code::JoinRequest));
    }
    void bid(Room& room, const Companion& who, const Table& table, bool yes) override {
        // The same yes means Call while nobody has called, and Rob once somebody has.
        const bool isCalled = table.round()->isCalled();
        const int action =
            isCalled ? (yes ? pokertable::Rob : pokertable::NoRob) : (yes ? pokertable::Call : pokertable::NoCall);
        room.receive(who.line, hall::poker::message(Code::ActionChoice, {{pokertable::Choice, action}}));
    }
    void answerDouble(Room& room, const Companion& who, const Table&, bool yes) override {
        const int action = yes ? pokertable::Double : pokertable::NoDouble;
        room.receive(who.line, hall::poker::message(Code::ActionChoice, {{pokertable::Choice, action}}));
    }
    // No cards mean a pass. Otherwise the codes are joined by commas: 5, 18 and 31 become
    // "5,18,31".
    void play(Room& room, const Companion& who, const Table&, const Cards& cards) override {
        if (cards.empty()) return room.receive(who.line, hall::poker::message(Code::Pass));
        std::string list;
        for (const int card : cards)
            list += (list.empty() ? "" : ",") + std::to_string(card);
        room.receive(who.line, hall::poker::message(Code::Play, {{pokertable::Played, list}}));
    }
};

// The name has to be qualified, because the play() above hides the base's overload that takes a
// number of rounds.
TEST_P(PokerRounds, ShowWhatTheHallKnows) { RandomRounds::play(longer(3)); }

// Each parameter is a game type, by which SetUp() finds the zone to play in.
INSTANTIATE_TEST_SUITE_P(Games, PokerRounds, testing::ValuesIn(gamesIn("poker/")));

} // namespace
