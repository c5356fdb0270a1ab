/*
 * Switches the touch and key input of a delegate on and off and counts which callbacks the same
 * tap and key press reach.
 */
#include "framework/QELInputDelegate.h"
#include "support/EngineTest.h"

namespace {

struct Counter : qel::QELInputDelegate {
    bool onTouchBegan(const engine::Touch&) override { return ++single > 0; }
    void onTouchesBegan(const std::vector<engine::Touch>&) override { ++all; }
    void onKeyPressed(engine::KeyEvent&) override { ++keys; }
    int single = 0;
    int all = 0;
    int keys = 0;
};

} // namespace

TEST_F(EngineTest, AnInputDelegateHearsWhatItIsSwitchedOnFor) {
    runScene();
    const auto touchAndType = [] {
        engine::input().touchBegan(1, {5, 5});
        engine::input().touchEnded(1, {5, 5});
        engine::input().keyPressed(engine::KeyCode::Enter);
    };
    Counter counter;
    touchAndType();
    EXPECT_EQ(counter.single + counter.all + counter.keys, 0);
    counter.setTouchEnabled(true);
    counter.setKeypadEnabled(true);
    touchAndType();
    // The mode changes while touch is already on. The first round went to onTouchesBegan and this
    // one must go to onTouchBegan, so both counts end at 1, while the key is heard in both rounds.
    counter.setTouchMode(qel::QELInputDelegate::TouchMode::OneByOne);
    touchAndType();
    counter.setKeypadEnabled(false);
    counter.setTouchEnabled(false);
    touchAndType();
    EXPECT_EQ(counter.all, 1);
    EXPECT_EQ(counter.single, 1);
    EXPECT_EQ(counter.keys, 2);
}
