/*
 * Plays landlord rounds against the hall's room and checks what the table shows and accepts on the
 * way. Whole rounds are driven from the outside: frames pass, and once in 60 of them act() taps
 * what a player could tap at that moment. The other tests bring a table to one situation and then
 * hand it protocol messages or call its callbacks directly, so that a single step can be examined
 * without waiting for the room. A table must be open before anything can be pressed, and most
 * buttons exist for one phase of the round, so the tests wait for a button or a flag before they
 * go on.
 */
#include "landlord/TableTest.h"
#include "tables/Verdict.h"

#include <set>

using testing::IsEmpty;

namespace {

// Plays on as a person does who always takes the first hint.
void act(const std::function<bool(int)>& press, BaseGameLayer* table) {
    // press() taps a button that is visible and returns false otherwise, so at most one of the two
    // is tapped and the call ends there. Calling and doubling are thus always answered with yes.
    if (press(tag::RobYes) || press(tag::Double)) return;
    if (table->m_pButtonMenu->childByTag(tag::Play) && table->isLead()) {
        // The search runs from the last slot down to the first one that holds a card. One card is
        // a legal lead whatever it is, so the round cannot stall here.
        for (int slot = HandSlots - 1; slot >= 0; --slot)
            if (CardSprite* card = table->m_pSelfCardNode->card(slot)) {
                card->setPulled(true, false);
                break;
            }
        press(tag::Play);
        return;
    }
    // Following takes two calls: the first taps the hint, and when that has raised cards the next
    // call plays them.
    if (table->m_pSelfCardNode->raised().empty())
        press(tag::Hint);
    else
        press(tag::Play);
}

} // namespace

class GamesTest : public TableTest, public testing::WithParamInterface<int> {};

TEST_P(GamesTest, AWholeRoundIsPlayedAndTheNextOneCanBegin) {
    openTable(GetParam());
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table() && table()->m_bRoundRunning; }));
    const std::string game = GetParam() == NormalZone ? "normal-" : "wildcard-";
    int frames = 0;
    std::set<std::string> seen;
    // isThere is asked first, so a name is used up when its situation really occurs, and one
    // picture is taken of it however many frames it lasts.
    const auto lookOnce = [&](const char* what, bool isThere) {
        if (isThere && seen.insert(what).second) look(game + what);
    };
    // This runs frame after frame until the round is over. The looks come before act(), since a
    // tap would remove the very buttons they wait for.
    ASSERT_TRUE(playUntil([&] {
        lookOnce("1-dealing", frames == 60);
        lookOnce("2-bidding", button(tag::RobYes));
        lookOnce("3-doubling", button(tag::Double));
        lookOnce("4-lead", button(tag::Play) && !button(tag::Hint));
        lookOnce("5-follow", button(tag::Play) && button(tag::Hint) && !table()->m_pSelfCardNode->raised().empty());
        lookOnce("6-no-over-card", table()->childByTag(tag::NoOverCard));
        // One step in 60 frames leaves the answer to a tap time to arrive before the next button
        // is chosen.
        if (++frames % 60 == 0) act([this](int tag) { return press(tag); }, table());
        return !table()->m_bRoundRunning;
    }));
    // The condition never holds, so this simply lets 2.5 seconds go by for the settlement to
    // appear.
    playUntil([] { return false; }, 2.5);
    look(game + "7-settlement");
    ASSERT_TRUE(playUntil([this] { return button(tag::Start) || table()->childByTag(tag::WinPopup); }));
    EXPECT_THAT(server.complaints(), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Both, GamesTest, testing::Values(TableTest::NormalZone, TableTest::WildcardZone));

// On the smallest table, with the buttons of the own turn below.
TEST_F(TableTest, PlaysOfTheOthersMeetNeitherEachOtherNorTheButtons) {
    openTable(NormalZone);
    constexpr float ButtonsEnd = 332;
    for (const int count : {1, 5, 8, 9, 10, 11, 12, 15, 16, 20})
        for (const bool isAtTheEnd : {false, true}) {
            // Twenty equal cards are no real play, but the room a fan takes is asked for here, and
            // that depends on their number.
            std::vector<int> cards(std::size_t(count), 3);
            const engine::Rect left = CardShowSprite::create(cards, POS_LEFT, isAtTheEnd)->boundingBox();
            const engine::Rect right = CardShowSprite::create(cards, POS_RIGHT, isAtTheEnd)->boundingBox();
            EXPECT_LT(left.maxX(), right.x) << count;
            EXPECT_GE(left.x, 0) << count;
            // While the round runs, the fans must stay above the buttons. At its end those are
            // gone and the middle has to be free for the verdict instead; 667 is half of the 1334
            // that openTable takes by default.
            if (!isAtTheEnd) {
                EXPECT_GT(left.y, ButtonsEnd) << count;
                continue;
            }
            EXPECT_LT(left.maxX(), 667 - tables::halfVerdict(460)) << count;
            EXPECT_GT(right.x, 667 + tables::halfVerdict(460)) << count;
        }
}

TEST_F(TableTest, PlayedCardsComeFromWhereTheyStoodInTheHandOnce) {
    openTable(NormalZone);
    constexpr int Three = 3, Nine = 9, Queen = 12;
    BaseGameLayer* layer = table();
    // The message further down names no position, and an unset number in protobuf reads as 0. With
    // the player at 0 the play is his own.
    layer->m_iPosition = 0;
    layer->m_arrCards = {Queen, Nine, Three};
    layer->m_pSelfCardNode->refresh();
    layer->sortAllCards(1);
    // Noted before the play, because the card leaves the hand with it.
    const engine::Vec2 stood = layer->m_pSelfCardNode->card(2)->position();
    protocol::RCardActionResult played;
    played.set_end(true);
    played.set_cardtype(CT_SINGLE);
    played.mutable_cardchu()->add_card(Three);
    // Adds the card's place in the fan to the corner of the fan, which gives layer coordinates
    // like those of the hand. The fan is looked up anew each time, since a new message may have
    // put another one there.
    const auto place = [&] {
        const auto* fan = layer->childByTag<CardShowSprite>(tag::PlayedCards + POS_SELF);
        return fan->boundingBox().origin() + fan->childByTag<SmallCardSprite>(0)->position();
    };
    layer->onCardActionResult(played);
    // No frame has passed yet, so this is where the flight starts.
    EXPECT_NEAR((place() - stood).length(), 0, 0.1f);
    pass(0.3);
    const engine::Vec2 rest = place();
    EXPECT_GT(rest.y, stood.y + 100);
    layer->onCardActionResult(played); // the hall says it again
    // The repeated message neither starts the flight again nor takes a second card: of three cards
    // two remain.
    EXPECT_NEAR((place() - rest).length(), 0, 0.1f);
    EXPECT_EQ(layer->handSize(), 2);
}

// The button that doubles comes where he has just called. The hall's clock stands.
TEST_F(TableTest, ASecondTapOnTheCallDoesNotRaiseTheStake) {
    openTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return button(tag::RobYes); }));
    // Makes the player landlord without the hall: his call is registered, then the decision is
    // told to the table by hand. The 30 frames after it are fewer than the doubling button needs
    // before it listens.
    const auto callAndBecomeLandlord = [this] {
        press(tag::RobYes);
        ASSERT_TRUE(passHere([this] { return table()->m_bRobbed; }));
        protocol::RRobEndResult decided;
        decided.set_robpositionid(table()->m_iPosition);
        table()->onRobEndResult(decided);
        frames(30);
    };
    callAndBecomeLandlord();
    look("double-dim");
    press(tag::Double);
    EXPECT_TRUE(button(tag::Double)) << "it hears nothing yet";
    // 30 and 60 frames after the decision the same tap is heard.
    frames(60);
    look("double-awake");
    press(tag::Double);
    EXPECT_FALSE(button(tag::Double));

    // Opens the bidding again at the own place, so that refusing can be tried under the same
    // conditions. It works after the first 30 frames already.
    table()->doRobAction(table()->m_iPosition);
    callAndBecomeLandlord();
    press(tag::NoDouble);
    EXPECT_FALSE(button(tag::NoDouble)) << "that costs nothing";
}

TEST_F(TableTest, WhyThereIsNoDoublingIsSaidOnlyUntilTheLandlordLeads) {
    openTable(NormalZone);
    // Set before the round begins: with so few coins the table gives a reason where the doubling
    // button would be.
    session()->user.score = 100;
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] {
        // The result is not needed. The call is tapped in whatever frame the button is there, and
        // waiting ends with the notice.
        press(tag::RobYes);
        return table()->childByTag(tag::NoDoubling);
    }));
    EXPECT_FALSE(button(tag::Double));
    protocol::RDizhuChupai lead;
    lead.set_positionid(table()->m_iDizhuPosition);
    table()->onDizhuchupai(lead);
    EXPECT_FALSE(table()->childByTag(tag::NoDoubling));
}

TEST_F(TableTest, WhoLetsTheTablePlayIsAskedNothingUntilHeTakesTheHandBack) {
    openTable(NormalZone);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return button(tag::RobYes); }));
    // No time passes between handing over and taking back, so the question is still open and both
    // answers have to return.
    table()->tuoguanCallback();
    EXPECT_FALSE(button(tag::RobYes));
    table()->quxiaotuoguanCallback(nullptr);
    EXPECT_TRUE(button(tag::RobYes));
    EXPECT_TRUE(button(tag::RobNo));
}

// The layout of the strip and the second colours of buttons are our own art's.
TEST_F(TableTest, WithPlainerArtEveryButtonIsThere) {
    std::filesystem::create_directories(folder() / "layout");
    // The empty layout has to lie there before the table is opened.
    std::ofstream(folder() / "layout/table_auto.qel") << "";
    openTable(NormalZone);
    for (const char* frame : {"game_big_button_no.png", "no_cards.png"})
        engine::spriteFrames().remove(frame);
    // The buttons were made while both frames still existed. Emptying the menu and building it
    // again is what makes them do without.
    table()->m_pButtonMenu->removeAllChildren();
    table()->createButton();
    ASSERT_TRUE(press(tag::ShownCardsStart));
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning && !table()->isScheduled("deal"); }));

    // Nothing is raised, so this play is refused. The label that says why must have a width, or
    // the refusal would be invisible.
    table()->chuCallback(nullptr);
    EXPECT_GT(table()->childByTag(tag::NoRules)->contentSize().width, 0) << "why nothing is played";
    table()->tuoguanCallback();
    frame();
    look("plain-auto-play");
    EXPECT_TRUE(press(tag::CancelAutoPlay));
    EXPECT_FALSE(table()->m_bTuoguan);
}
