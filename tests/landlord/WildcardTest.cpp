// Wildcards that stand for something else. Two fives and two sixes with two eights, which are wild, can be a row of
// pairs or four with two, so the hall asks what is meant.
#include "landlord/TableTest.h"

using testing::IsEmpty;

namespace {

// Thirteen cards make a suit, so 5 and 18 are both fives. The eights 8 and 21 in Held stand for
// the sevens 7 and 20 in Meant, and the other four cards are the same in both.
const std::vector<int> Meant{5, 18, 6, 19, 7, 20};
const std::vector<int> Held{5, 18, 6, 19, 8, 21};
constexpr int Sevens = 6, Eights = 7; // in the counter

class WildcardTest : public TableTest {
protected:
    // The player gets the landlord's hand and role.
    void lead() {
        // The table has to be open and the seat known before the deal is made, since the hands are
        // ordered by seat.
        openTable(WildcardZone);
        ASSERT_TRUE(press(tag::Start));
        ASSERT_TRUE(playUntil([this] { return table()->m_arrPlayerId[std::size_t(table()->m_iPosition)] != 0; }));
        const int me = table()->m_iPosition;
        hall::landlord::Deal deal;
        // Six cards here and eleven below fill the hand to 17. It has to be full before the rest
        // is dealt, or the loop would add strangers to it.
        deal.hands[std::size_t(me)] = Held;
        for (int card : {54, 53, 2, 15, 28, 41, 1, 14, 27, 40, 13})
            deal.hands[std::size_t(me)].push_back(card);
        deal.bottom = {26, 39, 52};
        deal.wildcard = 8;
        std::size_t next = 0;
        // Of the 52 cards 15 are in the own hand and 3 at the bottom, which leaves 34, just enough
        // for two hands of 17. Full hands are passed over, so the own one gets nothing more.
        for (int card = 1; card <= 52; ++card) {
            if (CardUtils::contain(deal.hands[std::size_t(me)], card) || CardUtils::contain(deal.bottom, card))
                continue;
            while (deal.hands[next % 3].size() >= 17)
                ++next;
            deal.hands[next++ % 3].push_back(card);
        }
        server.landlord().dealNext(deal);
        ASSERT_TRUE(playUntil([this] {
            // Pressed anew at each look, because the moment at which the hall asks this seat is
            // not known. It ends when the seat is landlord and may play.
            press(tag::RobYes);
            return table()->isLandlord(table()->m_iPosition) && button(tag::Play);
        }));
    }
    // Two of the six cards played are wild, and just these must be golden.
    void expectAllToBeSeen(int seat) { EXPECT_EQ(golden(tag::PlayedCards + table()->caclPosition(seat)).size(), 2u); }
    // The counter goes by the cards themselves: the two eights are gone from four, while all four
    // sevens are still out, although the eights were played as sevens.
    void expectAllToBeCounted() {
        EXPECT_EQ(table()->m_arrCardCounter[Sevens], 4);
        EXPECT_EQ(table()->m_arrCardCounter[Eights], 2);
    }
};

} // namespace

TEST_F(WildcardTest, OwnOnesAreSeenAfterAReturnToo) {
    // A failed assertion inside lead() leaves only lead(), so this macro is needed to end the test
    // as well.
    ASSERT_NO_FATAL_FAILURE(lead());
    const int me = table()->m_iPosition;
    for (int slot = 0; slot < HandSlots; ++slot)
        if (CardSprite* card = table()->m_pSelfCardNode->card(slot))
            card->setPulled(CardUtils::contain(Held, card->card()), false);
    press(tag::Play);
    ASSERT_TRUE(passHere([this] { return table()->childByTag(tag::ReadingChoice); }));
    const engine::Menu* rows = nullptr;
    // The rows to choose from are in a menu among the other children of the choice, so it is found
    // by its type.
    for (const auto& child : table()->childByTag(tag::ReadingChoice)->children())
        if (const auto* menu = engine::as<engine::Menu>(child.get())) rows = menu;
    tap(rows->children().back().get());
    // The landlord's 17 and 3 cards less the 6 played leave 14, which shows that the play was
    // accepted.
    ASSERT_TRUE(passHere([this] { return table()->handSize() == 14; }));
    frames(60);
    look("wildcards");
    expectAllToBeSeen(me);
    expectAllToBeCounted();

    // Kept only to be compared: the return builds a new table, and without this the old one would
    // satisfy the wait at once.
    const BaseGameLayer* first = table();
    server.landlord().cutLines();
    ASSERT_TRUE(passHere([&] { return table() && table() != first && table()->m_bRoundRunning; }));
    frames(60);
    look("wildcards-after-a-return");
    expectAllToBeSeen(me);
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(WildcardTest, ThoseOfAnotherPlayerAreSeenAndCounted) {
    openTable(WildcardZone);
    BaseGameLayer* layer = table();
    const int friendly = Round::caclNextPosition(layer->m_iPosition);
    // An empty deal and the wildcard are set by hand, and the messages go straight to the layer,
    // so the result does not depend on how the hall plays.
    layer->takeDeal({});
    layer->showWildcard(8);
    protocol::RCardActionResult played;
    played.set_positionid(friendly);
    played.set_tableid(11);
    played.set_end(true);
    played.set_cardtype(CT_PAIR_STRAIGHT);
    played.mutable_cardchu()->mutable_card()->Assign(Meant.begin(), Meant.end());
    played.mutable_held()->Assign(Held.begin(), Held.end());
    layer->onCardActionResult(played);
    expectAllToBeSeen(friendly);
    expectAllToBeCounted();
    // The next player has to beat the pairs as they were meant, with sevens on top, not the eights
    // that lie there.
    EXPECT_EQ(layer->toBeat().cards, Meant) << "whatever they are made of";

    protocol::RReconnectResult state;
    state.set_reconnectresulttype(protocol::RReconnectResult::TABLEROBBED);
    state.set_positionid(layer->m_iPosition);
    state.set_laizi(8);
    protocol::RReconnectResult::RCardAction& last = *state.mutable_lastcardaction();
    last.set_positionid(friendly);
    last.set_cardtype(CT_PAIR_STRAIGHT);
    *last.mutable_cards() = played.cardchu();
    *last.mutable_held() = played.held();
    // The last play now arrives only as part of the state, and its wild cards must be golden just
    // the same.
    layer->onReconnectResult(state);
    expectAllToBeSeen(friendly);
}
