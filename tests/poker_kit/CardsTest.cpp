// Seats, turns, hands and plays of a poker table.
#include "engine/scene/Notifications.h"
#include "landlord/rules/CardUtils.h"
#include "poker_kit/KitTest.h"
#include "tables/CardFace.h"

#include <numeric>

using engine::Vec2;

namespace {

using Seats = std::vector<PokerSeat>;

struct TurnCase {
    int players;
    Seats order;
};

class CardsTest : public KitTest {
protected:
    // The tests below name cards by their place in the hand, so the hand is laid out completely
    // before they touch it.
    void show(const Cards& hand) {
        PokerCardGroup::inhandCardShow(cards, SEAT_ME, hand);
        PokerCardGroup::inhandCardSort(cards, SEAT_ME);
    }
    // Numbers and sprites are two lists that run side by side, and each reading also checks that
    // they have the same length.
    static Cards numbers(PokerSeat seat = SEAT_ME, PokerBatch batch = BATCH_INHAND) {
        const PokerCardBatch* group = manager()->getCardBatchData(seat, batch);
        EXPECT_EQ(group->cards.size(), group->sprites.size());
        return group->cards;
    }
    // Writes the raised places one after another, so "12" means places 1 and 2. That is clear only
    // below ten cards; the test of the large hand has a list of its own.
    static std::string raised() {
        std::string places;
        for (std::size_t i = 0; i < hand().size(); ++i)
            if (card(i)->isPulled()) places += std::to_string(i);
        return places;
    }
    // A label that is missing and one that is hidden both give "", which stands for no count on
    // show.
    std::string count(PokerSeat seat) const {
        const auto* label = engine::as<engine::Label>(cards->childByName("card_num_" + std::to_string(seat)));
        return label && label->isVisible() ? label->text() : "";
    }
    // A whole stroke of one finger. With the same place twice it is a tap. The tenth of a second
    // afterwards also counts towards the time between two taps.
    void touch(Vec2 from, Vec2 to) {
        engine::input().touchBegan(0, from);
        engine::input().touchMoved(0, to);
        engine::input().touchEnded(0, to);
        pass(0.1);
    }
    void touch(Vec2 place) { touch(place, place); }
};

} // namespace

TEST_F(CardsTest, SeatsFollowEachOtherAlsoWhenTheNextTableHasMorePlayers) {
    const TurnCase cases[] = {{2, {SEAT_ME, SEAT_TOP}},
                              {3, {SEAT_ME, SEAT_RIGHT, SEAT_LEFT}},
                              {4, {SEAT_ME, SEAT_RIGHT, SEAT_TOP, SEAT_LEFT}}};
    // The same manager goes from two players to four without being cleared, so seats left over
    // from the smaller table would show up here.
    for (const auto& [players, order] : cases) {
        manager()->setPlayerCount(players);
        EXPECT_EQ(manager()->getSeats(), order);
        for (std::size_t i = 0; i < order.size(); ++i) {
            // The order is a ring: with three players the one after SEAT_LEFT is SEAT_ME again, as
            // (2 + 1) % 3 is 0. getLastSeat() has to lead the same way back.
            EXPECT_EQ(manager()->getNextSeat(order[i]), order[(i + 1) % order.size()]);
            EXPECT_EQ(manager()->getLastSeat(order[(i + 1) % order.size()]), order[i]);
        }
        // With four players this gives right, top, left and me: everybody once, beginning with the
        // seat that is asked for.
        Seats fromSecond = order;
        std::rotate(fromSecond.begin(), fromSecond.begin() + 1, fromSecond.end());
        EXPECT_EQ(manager()->getSequenceSeats(order[1]), fromSecond);
    }
}

TEST(CardNumbers, AreThoseOfTheLandlordGameButForKingsAndJokers) {
    // A suit begins with its king here and ends with it there: 0 becomes 13, 13 becomes 26 and 39
    // becomes 52. The cards between keep their numbers, as 1, 12 and 40 do, and the jokers move up
    // by one.
    for (const auto& [number, code] :
         std::map<int, int>{{0, 13}, {1, 1}, {12, 12}, {13, 26}, {39, 52}, {40, 40}, {52, 53}, {53, 54}}) {
        EXPECT_EQ(PokerCard::toCode(number), code);
        EXPECT_EQ(PokerCard::fromCode(code), number);
    }
    // No card is -1 on one side and 0 on the other. 0 is a real card on this side, the first king,
    // so the two must not be mixed up.
    EXPECT_EQ(PokerCard::toCode(-1), 0);
    EXPECT_EQ(PokerCard::fromCode(0), -1);
    EXPECT_EQ(PokerCardManager::getCardCaclPoint(26), 13); // a king
    EXPECT_EQ(PokerCardManager::getCardEffectPoint(53), 15);
}

TEST_F(CardsTest, AHandIsCentredAndLeavesTheOwnFigureFreeWhileItCan) {
    openTable(3, 17);
    const auto place = [](PokerSeat seat, int count, int index) {
        return manager()->getCardPosition(seat, BATCH_INHAND, count, index);
    };
    // Both sizes begin at the same left edge: three more cards make the hand denser, not wider.
    // Its last card must stay 86 short of the right edge.
    for (int count : {17, 20}) {
        EXPECT_NEAR(place(SEAT_ME, count, 0).x, 207, 1);
        EXPECT_LE(place(SEAT_ME, count, count - 1).x, 1334 - 86);
    }
    for (int count : {22, 25, 33}) { // in two rows
        EXPECT_GE(place(SEAT_ME, count, 0).x, 207);
        // The hand begins in the row behind, which lies higher, and ends in the row in front.
        EXPECT_GT(place(SEAT_ME, count, 0).y, place(SEAT_ME, count, count - 1).y);
        EXPECT_LE(place(SEAT_ME, count, count - 1).x, 1334 - 86);
    }
    EXPECT_NEAR(place(SEAT_ME, 1, 0).x, 667, 1);
    // One card lies in the middle of a whole hand, two beside it.
    for (PokerSeat seat : {SEAT_RIGHT, SEAT_TOP, SEAT_LEFT}) {
        // Place 8 of 17 has eight cards on either side, so it is the middle of the hand.
        const Vec2 middle = place(seat, 17, 8);
        EXPECT_LT(middle.distance(place(seat, 1, 0)), 0.01f);
        EXPECT_LT(middle.distance((place(seat, 2, 0) + place(seat, 2, 1)) * 0.5f), 0.01f);
    }
}

TEST_F(CardsTest, TwoRowsOfAHandNeverTearEqualCardsApart) {
    openTable(4, 25);
    const auto handOf = [](std::initializer_list<std::pair<int, int>> ranks) { // a rank, and how many there are
        Cards cards;
        // The suits go round, so six cards of a rank are one of each suit and then the first two
        // suits again.
        for (const auto& [rank, count] : ranks)
            for (int i = 0; i < count; ++i)
                cards.push_back(i % 4 * PokerCard::SuitSize + rank);
        return cards;
    };
    // The second number is how many cards belong in the row behind. The first hand could be parted
    // after 6, 11, 14 or 18 cards, the second only after 9 or 17, and the third only after 12,
    // which is also nearly half.
    const std::pair<Cards, int> hands[] = {
        {handOf({{12, 6}, {11, 5}, {10, 3}, {9, 4}, {8, 7}}), 11}, // the nearest place between two ranks
        {handOf({{12, 9}, {11, 8}, {10, 8}}), 9},
        {handOf({{12, 12}, {11, 13}}), 12},
    };
    for (const auto& [cards, behind] : hands) {
        manager()->setOwnHand(cards);
        const auto place = [](int index) { return manager()->getCardPosition(SEAT_ME, BATCH_INHAND, 25, index); };
        // The last card behind and the first one in front must differ in height, which puts the
        // break exactly here. The next line makes sure that the row behind has no other break.
        EXPECT_GT(place(behind - 1).y, place(behind).y) << behind;
        EXPECT_EQ(place(0).y, place(behind - 1).y) << behind;
        // The two ends of a row add up to twice its middle, so this compares the middles of both
        // rows and lets them differ by 1.
        EXPECT_NEAR(place(0).x + place(behind - 1).x, place(behind).x + place(24).x, 2) << "not over each other";
    }
}

TEST_F(CardsTest, ADealLaysOutCardAfterCard) {
    openTable(3, 17);
    // The cards of others are not known and are dealt as -1, which shows their backs.
    PokerCardGroup::inhandCardDealAnimate(cards, Cards(17, -1), SEAT_RIGHT, 0);
    pass(1);
    // The label grows with the cards that are already lying there and does not tell the full 17 in
    // advance.
    EXPECT_EQ(count(SEAT_RIGHT), std::to_string(hand(SEAT_RIGHT).size()));
    EXPECT_LT(hand(SEAT_RIGHT).size(), 6u);
    pass(3.9); // the table sorts the hand after 5 s
    ASSERT_EQ(hand(SEAT_RIGHT).size(), 17u);
    for (int i = 0; i < 17; ++i) {
        const engine::Sprite* back = hand(SEAT_RIGHT)[std::size_t(i)];
        EXPECT_EQ(back->tag(), 700 + i);
        // Each card must already lie where a full hand of 17 has it, so that the sorting
        // afterwards moves nothing.
        EXPECT_LT(back->position().distance(manager()->getCardPosition(SEAT_RIGHT, BATCH_INHAND, 17, i)), 0.01f);
    }
}

TEST_F(CardsTest, ADealKeepsToTheRowsOfTheWholeHand) {
    openTable(4, 25);
    Cards dealt(25);
    std::iota(dealt.begin(), dealt.end(), 0);
    PokerCardGroup::inhandCardDealAnimate(cards, dealt, SEAT_ME, 0);
    pass(1);
    // Taken while fewer than 12 of the 25 cards are there. So few would fit into one row of larger
    // cards, and a deal that went by them would have to move and shrink the first card later.
    const Vec2 first = hand()[0]->position();
    const float scale = hand()[0]->scaleX();
    EXPECT_LT(hand().size(), 12u);
    pass(3.9);
    ASSERT_EQ(hand().size(), 25u);
    // The sorting at the end of a deal must find place and size as they were after the first
    // second.
    PokerCardGroup::inhandCardSort(cards, SEAT_ME);
    EXPECT_EQ(hand()[0]->position(), first);
    EXPECT_EQ(hand()[0]->scaleX(), scale);
}

TEST_F(CardsTest, ADealEndsWithTheHandThatIsTakenAway) {
    openTable(4, 25);
    // All four hands are under way when two of them are taken, so the cards still to come must
    // stop for those seats alone.
    for (PokerSeat seat : manager()->getSeats())
        PokerCardGroup::inhandCardDealAnimate(cards, Cards(25, 3), seat, 0);
    pass(1);
    for (PokerSeat seat : {SEAT_RIGHT, SEAT_LEFT})
        PokerCardGroup::inhandCardDelete(cards, seat);
    // The old deal brought the card 3 and the new one brings 4. A step left over from the old one
    // would show as a 3 among them, or as a sixth card.
    PokerCardGroup::inhandCardDealAnimate(cards, Cards(5, 4), SEAT_LEFT, 0); // a new deal at once
    pass(3);
    EXPECT_EQ(numbers(SEAT_RIGHT), Cards());
    EXPECT_EQ(count(SEAT_RIGHT), "");
    EXPECT_EQ(numbers(SEAT_LEFT), Cards(5, 4));
    manager()->clear();
    // Time for a step that outlived the clearing to put a card into the empty hand.
    pass(1);
    EXPECT_EQ(numbers(), Cards());
}

TEST_F(CardsTest, APlayLeavesTheHandWithItsEqualsAndItsWildcards) {
    openTable(4, 25);
    show({5, 5, 5, 0, 0, 18});
    // The first list leaves the hand and the second is what the table shows. They differ in the
    // last card: a 0 goes, and 18 is shown in its place. Each entry takes one card, so one 5 and
    // one 0 of the equal ones remain.
    PokerCardGroup::inhandCardDiscard(cards, SEAT_ME, {5, 5, 0}, {5, 5, 18});
    EXPECT_EQ(numbers(), (Cards{5, 0, 18}));
    EXPECT_EQ(numbers(SEAT_ME, BATCH_DISCARD), (Cards{5, 5, 18}));
    // The card 18 has moved from place 5 to place 2, and its tag has followed as 1000 + 2.
    EXPECT_EQ(hand()[2]->tag(), 1002);
    // A card that the hand does not have takes no other one along.
    PokerCardGroup::inhandCardDiscard(cards, SEAT_ME, {40}, {});
    EXPECT_EQ(numbers(), (Cards{5, 0, 18}));
    // With an empty second list the played cards are shown as they are, and they replace the play
    // before.
    EXPECT_EQ(numbers(SEAT_ME, BATCH_DISCARD), Cards{40});
    // The hand has only one 5 left. The second one asked for finds nothing and must not take the
    // 18 instead.
    PokerCardGroup::batchCardDeleteMuch(Cards{0, 5, 5}, SEAT_ME, BATCH_INHAND);
    EXPECT_EQ(numbers(), Cards{18});

    // Sixteen unknown cards: none of the played numbers can be found among them, so the hand must
    // shrink by the number of cards alone, from 16 to 1.
    PokerCardGroup::inhandCardShow(cards, SEAT_LEFT, Cards(16, -1));
    PokerCardGroup::inhandCardDark(SEAT_LEFT, 1);
    // Three threes and then three pairs, which makes nine cards and six.
    const Cards plane{5, 18, 31, 4, 17, 30, 3, 16, 29, 6, 19, 7, 20, 8, 21};
    PokerCardGroup::inhandCardDiscard(cards, SEAT_LEFT, plane, plane);
    EXPECT_NE(hand(SEAT_LEFT)[0]->color(), engine::Color3()) << "a conceded card stays one";
    EXPECT_EQ(count(SEAT_LEFT), "1");
    const auto& played = manager()->getCardBatchData(SEAT_LEFT, BATCH_DISCARD)->sprites;
    PokerCardGroup::discardCardRestore(cards, SEAT_LEFT, plane, plane); // with the room that he has beside others
    // Place 9 is the first card of the pairs. It has to begin a second row exactly under the first
    // card, so the break falls behind the nine cards of the threes.
    EXPECT_EQ(played[9]->position().x, played[0]->position().x) << "three of a kind stay together";
    EXPECT_LT(played[9]->position().y, played[0]->position().y);
    // With the last card gone, the count disappears and does not say 0.
    PokerCardGroup::inhandCardDiscard(cards, SEAT_LEFT, {3}, {3});
    EXPECT_EQ(count(SEAT_LEFT), "");
    PokerCardGroup::discardCardDelete(cards, SEAT_LEFT);
    EXPECT_EQ(numbers(SEAT_LEFT, BATCH_DISCARD), Cards());
}

TEST_F(CardsTest, ATapRaisesACardAndADoubleTapAboveTheHandLowersAll) {
    openTable(3, 17);
    show({3, 4, 5, 6, 6});
    std::vector<std::string> told;
    for (const char* event : {PokerCardEvent::Linked, PokerCardEvent::Reset})
        engine::notifications().observe(
            event,
            [&told](const std::any& payload) {
                const auto& data = std::any_cast<const PokerCardEvent&>(payload);
                told.push_back(data.reset ? "reset" : std::to_string(data.card));
            },
            this);
    const Vec2 left = hand()[1]->position() - Vec2(60, 0); // of a card whose right half lies under the next one
    touch(left);
    // 70 further to the right lies the next card, so the two taps raise the places 1 and 2.
    touch(left + Vec2(70, 0));
    EXPECT_EQ(raised(), "12");
    touch(left);
    EXPECT_EQ(raised(), "2");
    // Only 2 was up. The slide over 0, 1 and 2 raises the first two and lowers the third.
    touch(hand()[0]->position() - Vec2(60, 0), hand()[2]->position() - Vec2(60, 0)); // a slide turns them all
    EXPECT_EQ(raised(), "01");
    // The cards at places 1 and 2 were told when they were raised by taps. The tap that lowered
    // one and the whole slide told nothing.
    EXPECT_EQ(told, (std::vector<std::string>{"4", "5"})) << "only taps that raise are told";
    told.clear();

    touch({600, 400});
    // With the tenth of a second from touch() there are 0.7 s between these taps, too long for a
    // double one. The third tap comes only 0.1 s after the second and completes it.
    pass(0.6);
    touch({600, 400});
    EXPECT_EQ(raised(), "01") << "two taps, but not a double one";
    touch({600, 400});
    EXPECT_EQ(raised(), "");
    EXPECT_EQ(told, (std::vector<std::string>{"reset", "reset"}));

    // The hand has two sixes, so the third one asked for raises nothing else.
    PokerCardGroup::inhandCardPull({6, 6, 6, 3});
    EXPECT_EQ(raised(), "034");
    // The observers write into a local list, so they have to be gone before the test ends.
    engine::notifications().removeAll(this);
}

// The table raises the other half of a pair by itself.
TEST_F(CardsTest, WhoTapsAPairCardByCardHasBothRaised) {
    openTable(3, 17);
    show({3, 16, 5});
    const auto tap = [this](std::size_t index) { touch(hand()[index]->position() - Vec2(60, 0)); };
    const auto complete = [this] {
        // Stands for the table, which answers a tap by raising the cards that belong to the tapped
        // one.
        PokerCardGroup::inhandCardComplete({3, 16});
        pass(0.1f); // nobody hits a card that moves
    };
    tap(0);
    complete();
    EXPECT_EQ(raised(), "01");
    // The card at 1 came up without him. A tap on it right afterwards was meant to raise it, so it
    // stays up, and only the next tap lowers it.
    tap(1);
    EXPECT_EQ(raised(), "01");
    tap(1);
    EXPECT_EQ(raised(), "0") << "now he means it";
    complete();
    tap(0);
    EXPECT_EQ(raised(), "1") << "the one that he has raised himself";
    // After a little more than two seconds the card counts as seen, and the first tap already
    // lowers it.
    pass(2.1f);
    tap(1);
    EXPECT_EQ(raised(), "") << "he has seen it by now";
}

TEST_F(CardsTest, WhoTapsThreeOfFiveEqualCardsHasThreeRaised) {
    openTable(3, 17);
    show({3, 16, 29, 42, 3});
    engine::notifications().observe(
        PokerCardEvent::Linked,
        [](const std::any&) {
            // The table answers each raising tap at once, with all five cards. Still only the
            // tapped places may be up at the end, and 1 and 4 must not stay raised.
            PokerCardGroup::inhandCardComplete({3, 16, 29, 42, 3});
        },
        this);
    for (std::size_t index : {0, 2, 3}) {
        touch(hand()[index]->position() - Vec2(60, 0));
        pass(0.3f); // nobody hits a card that moves
    }
    EXPECT_EQ(raised(), "023");

    // The hint replaces the choice before it: 0 goes down, and 1, 2 and 3 are up. Cards raised in
    // this way have no grace, so one tap lowers the first of them.
    PokerCardGroup::inhandCardPull({16, 29, 42}); // a hint
    pass(0.3f);
    touch(hand()[1]->position() - Vec2(60, 0));
    engine::notifications().removeAll(this);
    EXPECT_EQ(raised(), "23") << "he does not want that one";
}

TEST_F(CardsTest, ACardOfAnotherRankThatHasComeAlongGoesDownByATap) {
    openTable(3, 17);
    show({5, 18, 31, 7});
    const auto tap = [this](std::size_t index) { touch(hand()[index]->position() - Vec2(60, 0)); };
    tap(0);
    PokerCardGroup::inhandCardComplete({5, 18, 31, 7});
    pass(0.1f);
    EXPECT_EQ(raised(), "0123");
    // The 7 has come along with three equal cards, but the forgiveness for a second tap holds only
    // within the tapped rank. So it goes down at once.
    tap(3);
    EXPECT_EQ(raised(), "012");
}

TEST_F(CardsTest, ALargeHandInTwoRowsIsTouchedCardByCard) {
    openTable(4, 25);
    Cards large(33);
    std::iota(large.begin(), large.end(), 0);
    show(large);
    // Of the 33 cards 16 lie behind, at the places 0 to 15, and 17 in front.
    constexpr std::size_t Front = 16; // the first card of the row in front
    // The front row covers the lower part of the one behind, so a card there is touched 40 above
    // its middle. Both places lie left of the middle, where the next card does not reach.
    const auto inBack = [](std::size_t index) { return hand()[index]->position() + Vec2(-45, 40); };
    const auto inFront = [](std::size_t index) { return hand()[index]->position() - Vec2(45, 0); };
    const auto raisedCards = [] {
        std::vector<std::size_t> places;
        for (std::size_t i = 0; i < hand().size(); ++i)
            if (card(i)->isPulled()) places.push_back(i);
        return places;
    };
    using Places = std::vector<std::size_t>;
    touch(inBack(3));
    EXPECT_EQ(raisedCards(), Places{3});
    touch(inFront(Front + 3));
    EXPECT_EQ(raisedCards(), (Places{3, Front + 3}));
    touch(inBack(5));
    // The first tap raises the card and the second lowers it, so nothing has changed. A double tap
    // above the hand would have lowered the other two as well.
    touch(inBack(5)); // which is no double tap above the hand
    EXPECT_EQ(raisedCards(), (Places{3, Front + 3}));
    // Only the very last card has its corner visible. The last one of the row behind, at place 15,
    // does not count as an end.
    for (std::size_t i = 0; i < large.size(); ++i)
        EXPECT_EQ(hand()[i]->childByTag(CardFace::CornerTag)->isVisible(), i + 1 == large.size()) << i;
    touch(inBack(3), inBack(5));
    EXPECT_EQ(raisedCards(), (Places{4, 5, Front + 3}));
    // The slide turns the cards of the front row alone: 3 goes down, 4 and 5 come up, and those
    // behind stay as they were.
    touch(inFront(Front + 3), inFront(Front + 5));
    EXPECT_EQ(raisedCards(), (Places{4, 5, Front + 4, Front + 5}));

    const float scaleInTwoRows = hand()[0]->scaleX();
    // 33 less 13 leaves 20 cards, which fit into one row and may be larger again.
    PokerCardGroup::inhandCardDiscard(cards, SEAT_ME, Cards(large.begin(), large.begin() + 13), {});
    frame(0.2f);
    EXPECT_EQ(hand().front()->position().y, hand().back()->position().y) << "what is left has room in one row";
    EXPECT_GT(hand()[0]->scaleX(), scaleInTwoRows);
    // The card that goes is the one with the visible corner, so the one that now ends the hand has
    // to take that over.
    PokerCardGroup::inhandCardDiscard(cards, SEAT_ME, {large.back()}, {});
    EXPECT_TRUE(hand().back()->childByTag(CardFace::CornerTag)->isVisible()) << "another card is the last one";
}

TEST_F(CardsTest, APlayBeginsWithWhatMakesIt) {
    openTable(3, 17);
    const Cards pairOfSevens{6, 19}, threeFours{3, 16, 29};
    Cards played = pairOfSevens;
    played.insert(played.end(), threeFours.begin(), threeFours.end());
    show(played);
    PokerCardGroup::inhandCardDiscard(cards, SEAT_ME, played, played);
    // The pair was handed over first, but the three equal cards give the play its kind and come
    // before it.
    EXPECT_EQ(manager()->getCardBatchData(SEAT_ME, BATCH_DISCARD)->cards, (Cards{3, 16, 29, 6, 19}));
}

TEST_F(CardsTest, WildcardsAreMarkedAndComeFirstAlsoInAHandThatIsShownAnew) {
    openTable(3, 17);
    // 1 stands for its whole rank, so 14, the same rank in the next suit, is marked as well. The
    // big joker has a picture of its own.
    manager()->setLaizis({1, PokerCard::BigJoker});
    show({1, 14, 0, 52, 53});
    std::vector<std::string> marks;
    for (const auto& sprite : hand())
        marks.push_back(sprite->childByTag<engine::Sprite>(CardFace::SuitTag)->spriteFrame()->name);
    // The hand was given with the joker last, behind 0 and 52. Here its mark is the third, so the
    // wildcards have moved to the front and the other cards follow in their old order.
    EXPECT_EQ(marks, (std::vector<std::string>{"laizi.png", "laizi.png", "card_laizi_54.png", "card_pic_1.png",
                                               "card_53.png"}));
    // This is the node that the cards hang on, not a card, and it must not be taken for a
    // wildcard.
    EXPECT_FALSE(manager()->isLaizi(cards));
}
