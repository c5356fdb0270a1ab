// The table's sprites, touched and timed without a table around them.
#include "engine/draw/Label.h"
#include "engine/scene/Input.h"
#include "landlord/sprites/BalanceAnimLayer.h"
#include "landlord/sprites/CardSprite.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/NormalGameLayer.h"
#include "landlord/table/TableTags.h"
#include "support/EngineTest.h"
#include "tables/AvatarAnimate.h"
#include "tables/ClockSprite.h"
#include "tables/GameUtils.h"
#include "tables/TableEffects.h"
#include "tables/TableParts.h"

using engine::Vec2;

namespace {

// Five hand cards, 60 apart, the first one's left edge at x = 100.
class HandTest : public EngineTest {
protected:
    // The hall's search path and the card sheet have to be set before the first CardSprite is
    // made, as the loop below reads the width of each card to place it.
    HandTest() {
        openCanvas({16, 16});
        engine::screen() = {};
        useResources();
        engine::files().setSearchPaths({"main_resources"});
        engine::spriteFrames().addSheet("ui/cards.plist");
        engine::Scene* scene = runScene();
        engine::Node* hand = engine::Node::create();
        scene->addChild(hand);
        for (int slot = 0; slot < 5; ++slot) {
            CardSprite* card = CardSprite::create(slot + 1);
            // The position is the card's centre, hence half a width on top of the left edge. Slot
            // 1 therefore begins at x = 160, and the touches at 110 and 170 used below meet slots
            // 0 and 1.
            card->setPosition(100 + card->contentSize().width / 2 + 60 * float(slot), CardSprite::RestingY);
            card->setCanSelect(true);
            // Z-order and tag are the same number, so a later slot lies over the one before it and
            // a touch near its left edge is its own.
            hand->addChild(card, tag::HandCard + slot, tag::HandCard + slot);
            cards.push_back(card);
        }
    }
    // One single move event leads from start to end, so cards in between have to be found from the
    // path and not from events on them. The 0.2 seconds at the end let the cards arrive; a card
    // still moving would make the next touch count for nothing.
    void drag(Vec2 from, Vec2 to) {
        engine::input().touchBegan(0, from);
        engine::input().touchMoved(0, to);
        engine::input().touchEnded(0, to);
        pass(0.2);
    }
    // Gives the raised slots as digits from left to right: slots 0 and 1 make "01", none makes "".
    // One digit a slot is enough for five cards.
    std::string raised() const {
        std::string slots;
        for (std::size_t i = 0; i < cards.size(); ++i)
            if (cards[i]->isPulled()) slots += std::to_string(i);
        return slots;
    }
    std::vector<engine::Ref<CardSprite>> cards;
};

} // namespace

TEST_F(HandTest, ASlideRaisesEveryCardItPassesAndLowersThemOnTheWayBack) {
    drag({110, 130}, {170, 130});
    EXPECT_EQ(raised(), "01");
    // The same slide in the same direction turns each card it passes round again, so what the
    // first one raised now lies flat.
    drag({110, 130}, {170, 130});
    EXPECT_EQ(raised(), "");
    drag({110, 130}, {140, 130}); // 30 is neither a tap nor a slide
    EXPECT_EQ(raised(), "");
    // The finger ends 290 to the right, which would be wide enough for a slide, but also 125
    // higher than it began.
    drag({110, 130}, {400, 255}); // too far up
    EXPECT_EQ(raised(), "");
}

TEST_F(HandTest, ACardThatIsOnItsWayLeavesTheWholeTouchAlone) {
    // The second argument lets the card travel instead of jump, so the touch on the next line
    // begins while it moves.
    cards[0]->setPulled(true, true);
    engine::input().touchBegan(0, {110, 130});
    pass(0.5);
    // By now the card has long arrived. The touch is still ignored, because what counts is the
    // state at its beginning; otherwise this tap would lower the card.
    engine::input().touchEnded(0, {110, 130});
    EXPECT_TRUE(cards[0]->isPulled());
}

// The first list is what was played, the second what it counts as, and the answer has one card for
// each wildcard. Cards of a rank lie 13 apart: 9 is on the table already, so the two wildcards
// become 9 + 13 = 22 and 9 + 26 = 35.
TEST(PlayedCards, AWildcardShowsAnotherSuitOfTheRankItStandsFor) {
    // Three nines, two of them wildcards that stand for the same nine.
    EXPECT_EQ(CardShowSprite::findLaizi({9, 7, 20}, {9, 9, 9}), (std::vector<int>{22, 35}));
    // 44 is the last suit of rank 5 (5 + 39). The next step of 13 would give 57, beyond the suits,
    // so it starts again at 5.
    EXPECT_EQ(CardShowSprite::findLaizi({44, 7}, {44, 44}), std::vector<int>{5}) << "the suits go round";
    // Nobody has played a 4 here, so the wildcard may be that very card and no other suit is
    // needed.
    EXPECT_EQ(CardShowSprite::findLaizi({3, 7}, {3, 4}), std::vector<int>{4});
}

// The last argument of create is the wildcard rank. With 7 both 7 and 20 are wildcards, as 20 % 13
// = 7. A hand that forms no play keeps its numbers, while {3, 20} is read as a pair and 20 turns
// into 16, the next suit of 3.
TEST_F(HandTest, APlayedWildcardThatStandsForNothingShowsItself) {
    CardShowSprite* fan = CardShowSprite::create({3, 4, 20}, POS_SELF, false, 7); // that is no play
    EXPECT_EQ(fan->cards(), (std::vector<int>{3, 4, 20}));
    EXPECT_EQ(fan->childCount(), 3u);
    fan = CardShowSprite::create({3, 20}, POS_SELF, false, 7);
    EXPECT_EQ(fan->cards(), (std::vector<int>{3, 16}));
    fan = CardShowSprite::create({14, 19, 40, 27, 1}, POS_SELF, false, 6); // three aces with two
    // 1, 14, 27 and 40 are the aces of all four suits, so whatever ace the wildcard 19 turns into
    // repeats one of them. That is why the rank is compared and not the card.
    EXPECT_EQ(fan->cards()[1] % 13, 1) << "the fifth ace";
    // Three pairs in a row, though they could be four eights with two as well.
    const std::vector<int> pairs{6, 19, 7, 20, 8, 21};
    // The type that comes with the play decides how it is read: 7 and 20 stay sevens between the
    // sixes and the eights. The bare list further down has no type, and there the wildcards are
    // free to become something else.
    fan = CardShowSprite::create(Round::Play{pairs, CT_PAIR_STRAIGHT}, POS_SELF, false, 7);
    EXPECT_EQ(fan->cards(), pairs);
    fan = CardShowSprite::create(pairs, POS_SELF, false, 7);
    EXPECT_NE(fan->cards(), pairs);
}

class ClockTest : public EngineTest {};

TEST_F(ClockTest, ItTremblesTenSecondsAfterTheStartAndGoesAfterZero) {
    engine::Scene* scene = runScene();
    // The Ref keeps the clock alive after it has left the scene by itself; without it the last
    // question about its parent would go to a deleted node.
    const engine::Ref<ClockSprite> clock = ClockSprite::create(12, true);
    clock->setPosition(100, 100);
    scene->addChild(clock);
    pass(9.9);
    EXPECT_FALSE(clock->hasRunningActions());
    pass(0.2);
    // 10.1 of 12 seconds are over. The 1.9 that remain are shown as 2, so a second is counted down
    // when it is complete.
    EXPECT_EQ(clock->secondsLeft(), 2);
    EXPECT_TRUE(clock->hasRunningActions());
    pass(1);
    // Trembling must end where it began, or the clock would wander away a little with every
    // second.
    EXPECT_EQ(clock->position(), Vec2(100, 100));
    pass(1);
    // After 12.1 seconds the clock stands at zero and is still there; it has left by 13.2.
    EXPECT_TRUE(clock->parent());
    pass(1.1);
    EXPECT_FALSE(clock->parent());
}

// The hall counts on, and plays for him when the time is over.
TEST_F(ClockTest, ItLeavesOutWhatHasPassedInTheBackground) {
    engine::Scene* scene = runScene();
    const engine::Ref<ClockSprite> clock = ClockSprite::create(30, true);
    scene->addChild(clock);
    pass(5);
    engine::director().pause();
    // 5 seconds in front, 12 in the background and 1 more make 18, so 12 of the 30 remain. The
    // warning, due after 10, has to start although its moment passed unseen.
    engine::director().resume(12);
    pass(1);
    EXPECT_EQ(clock->secondsLeft(), 12);
    EXPECT_TRUE(clock->hasRunningActions()) << "it warns";
    engine::director().pause();
    // 60 seconds are far more than what is left. The clock must not stop below zero but find its
    // end in the next frames.
    engine::director().resume(60);
    pass(2.1);
    EXPECT_FALSE(clock->parent());
}

TEST_F(ClockTest, EffectsGoByThemselvesAlsoWithoutTheirPictures) {
    engine::Scene* scene = runScene();
    // The seconds are how long each effect lives. It is looked at 0.1 before and 0.1 after that
    // moment, and the Ref allows the second look when the scene has let go of it.
    const std::vector<std::pair<engine::Ref<engine::Node>, double>> effects{
        {BombLayer::create(), 2},
        {SuperBombLayer::create(), 2},
        {PlaneLayer::create(), 1.6},
        {BalanceAnimLayer::create(BALANCE_DIZHU_WIN), 4},
        {BetSprite::create(2), 0.5}};
    for (const auto& [effect, seconds] : effects) {
        scene->addChild(effect);
        pass(seconds - 0.1);
        EXPECT_TRUE(effect->parent()) << seconds;
        pass(0.2);
        EXPECT_FALSE(effect->parent()) << seconds;
    }
    const engine::Ref<engine::Node> face = AvatarAnimate::create({.isMale = true, .isLandlord = true}, AVATAR_CRY);
    scene->addChild(face);
    pass(2.4);
    EXPECT_TRUE(face->hasRunningActions());
    pass(0.2);
    EXPECT_TRUE(face->parent()) << "he has lost";
    EXPECT_FALSE(face->hasRunningActions()) << "and costs no more frames";
}

TEST_F(ClockTest, TheVerdictWaitsUntilTheLastBombHasBurst) {
    engine::Scene* scene = runScene();
    // Adds a fresh verdict and tells how high its first child is after so many seconds. The scene
    // owns the verdict, which lives for 4 seconds, so the pointer holds for the waits used here.
    const auto heightAfter = [&](double seconds) {
        BalanceAnimLayer* verdict = BalanceAnimLayer::create(BALANCE_DIZHU_WIN);
        scene->addChild(verdict);
        pass(seconds);
        return verdict->children().front()->position().y;
    };
    const float rest = heightAfter(0.8);
    scene->addChild(BombLayer::create());
    // After 0.8 seconds a verdict without a bomb is at rest; with one it is still above that place
    // after 1.3.
    EXPECT_GT(heightAfter(1.3), rest);
    // This verdict comes when the bomb is already 1.3 seconds old, so it waits for the remainder
    // alone and is down after 0.9.
    EXPECT_EQ(heightAfter(0.9), rest);
}

// The hall has no font but these two, whose characters lie side by side from "+" on.
TEST_F(ClockTest, AmountsAreReadInTheLandlordTablesOwnFonts) {
    std::filesystem::create_directories(folder() / "font");
    constexpr engine::Size Cell{44, 60};
    // From '+' (43) to '9' (57) there are 15 characters, which makes the picture 15 * 44 = 660
    // wide and 60 high.
    constexpr int Characters = '9' - '+' + 1;
    const engine::Image font{int(Cell.width) * Characters, int(Cell.height),
                             std::vector<std::uint8_t>(std::size_t(Cell.width * Cell.height) * Characters * 4, 255)};
    for (const char* name : {"font/wintext.png", "font/losetext.png"})
        ASSERT_TRUE(font.save((folder() / name).string()));
    engine::files().setRoot(folder().string());
    engine::files().setSearchPaths({folder().string()});
    for (const auto& [coins, text] : {std::pair(1200, "+1200"), std::pair(-300, "-300")}) {
        const engine::Ref<engine::Label> amount = tables::changeLabel(coins);
        EXPECT_EQ(amount->text(), text);
        // Five characters of "+1200" take 5 * 44 = 220 and the four of "-300" take 176. A size
        // that fits shows that the written pictures were used, cut at the right cells.
        EXPECT_EQ(amount->contentSize(), engine::Size(Cell.width * float(amount->text().size()), Cell.height));
        EXPECT_EQ(amount->anchorPoint(), Vec2(0.5f, 0.5f)) << "it stands beside its place";
    }
}

TEST(TableDice, AreTheSameInEveryRun) {
    GameUtils::doRandomSeed(2531011);
    const int next = GameUtils::getRandomInt(1, 3);
    GameUtils::doRandomSeed(2531011);
    EXPECT_EQ(GameUtils::getRandomInt(1, 3), next);
    // The empty piece behind the last comma is kept, so two separators always give three pieces.
    EXPECT_EQ(GameUtils::split("a,b,", ","), (std::vector<std::string>{"a", "b", ""}));
}
