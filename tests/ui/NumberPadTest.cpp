/*
 * These tests drive three pads with taps and keys: a keypad that writes into a label of the
 * screen, a pad that asks for a number, and a dialog that splits a gift. Keys are found by their
 * printed text and other buttons by node name, both in the topmost child of the scene, so a pad
 * must lie on top while it is used. Results come back through the label, the popup's own labels or
 * the callback.
 */
#include "PopupTest.h"

#include "engine/ui/CheckBox.h"
#include "ui/MessageController.h"
#include "ui/NumInputBottomController.h"
#include "ui/NumInputCenterController.h"
#include "ui/NumInputController.h"

#include <gmock/gmock.h>

using namespace engine;

class NumberPads : public PopupTest {
protected:
    void SetUp() override {
        PopupTest::SetUp();
        user()->getUser()->id = 10086;
    }
    static UserManager* user() { return UserManager::getInstance(); }

    // Presses the keys with these texts.
    void type(const std::vector<std::string>& keys) {
        // The loop runs over a copy of the children, which stays valid if a tap changes the board.
        // A key that stood there twice would be tapped twice.
        for (const std::string& text : keys)
            for (const Ref<Node>& key : std::vector(find("board")->children()))
                if (as<Label>(key->childByName("numLabel"))->text() == text) tap(key->childByName("numBtn"));
    }
};

TEST_F(NumberPads, TypeIntoALabelOfTheScreen) {
    auto* field = Label::create("13");
    scene->addChild(field);
    NumInputBottomController::showKeyBoard(nullptr, field);
    pass(0.3);
    look("keypad");
    type({"0", "删除", "5"});
    EXPECT_EQ(field->text(), "135");
    MessageController::show(nullptr, "你好");
    pass(0.5);
    input().keyPressed(KeyCode::Backspace); // meant for what lies above
    EXPECT_EQ(field->text(), "135");
    pressBack();
    pass(0.5);
    input().keyPressed(KeyCode::Backspace);
    EXPECT_EQ(field->text(), "13");
    type({"5"});
    // One deletion more than 135 has characters, so the last one meets an empty label.
    type({"删除", "删除", "删除", "删除"});
    EXPECT_EQ(field->text(), "");

    // The keypad outlives its field here. Nothing is checked after the tap, which only has to do
    // no harm.
    field->removeFromParent();
    frame();
    type({"1"});
}

TEST_F(NumberPads, ComeBackWhenTheNextFieldIsTappedWhileTheyLeave) {
    auto* first = Label::create();
    auto* second = Label::create();
    scene->addChild(first);
    scene->addChild(second);
    NumInputBottomController::showKeyBoard(scene, first);
    // Held weakly, so that the test can tell whether the same keypad came back or was destroyed.
    const Weak<Node> keypad = popup();
    // How long after Back the next field is tapped, while the keypad is still on its way out.
    for (const double seconds : {0.05, 0.1, 0.13}) {
        pass(0.5);
        pressBack();
        pass(seconds);
        NumInputBottomController::showKeyBoard(scene, second);
    }
    pass(1);
    ASSERT_TRUE(keypad);
    EXPECT_EQ(keypad->position(), Vec2());
    type({"7"});
    EXPECT_EQ(first->text() + '-' + second->text(), "-7");
}

TEST_F(NumberPads, HandOverTheNumberOfARoom) {
    std::string number;
    const auto show = [&](const char* mode) {
        NumInputCenterController::showSelectRoom(nullptr, mode, [&](const std::string& typed) {
            EXPECT_EQ(scene->childCount(), 1) << "the pad goes first";
            number = typed;
        });
        pass(0.3);
    };

    show("");
    tap(find("ok"));
    // The lake and the pad: without a number the pad stays open and shows the message itself.
    EXPECT_EQ(scene->childCount(), 2);
    EXPECT_EQ(textOf("msg"), text("room_num_null"));
    // 12 is cleared, then 680 loses its 0 and takes a 9.
    type({"1", "2", "清空", "6", "8", "0", "删除", "9"});
    look("number_pad");
    tap(find("ok"));
    EXPECT_EQ(number, "689");

    // Remembered for this user. It can be mended, and another number takes its place at once.
    show("fbinviter");
    EXPECT_EQ(textOf("result"), "689");
    type({"删除", "7"});
    EXPECT_EQ(textOf("result"), "687");
    input().keyPressed(KeyCode::Enter);
    EXPECT_EQ(number, "687");
    show("fbinviter");
    // The first digit replaces the remembered 687 and the others follow it, which makes 10086, the
    // id set in SetUp(). The refusal keeps the digits, so one more 7 gives 100867.
    type({"1", "0", "0", "8", "6"});
    tap(find("ok"));
    EXPECT_EQ(textOf("msg"), text("fbinviter_is_self"));
    look("inviter_pad");
    type({"7"});
    tap(find("ok"));
    EXPECT_EQ(number, "100867");
    EXPECT_EQ(user()->getStringForKey("user_history_room_num"), "100867");
}

TEST_F(NumberPads, ComeBackWithOneSetOfKeys) {
    NumInputCenterController::showSelectRoom(nullptr, "", {});
    const std::size_t keys = find("board")->childCount();
    engine::director().pushScene(Scene::create()); // another screen covers this one for a while
    frame();
    engine::director().popScene();
    pass(0.3);
    // Keys built anew on each return would raise this count, and type() would then enter 66.
    EXPECT_EQ(find("board")->childCount(), keys);
    type({"6"});
    EXPECT_EQ(textOf("result"), "6");
}

TEST_F(NumberPads, SplitAGift) {
    const std::string score = text("social_givescore_max_title");
    const std::string items = text("social_giveprop_max_title");
    // An argument is a title and a maximum with a colon between them. Items out of 10 start with a
    // total of 5: six taps on add1 stop at 10 instead of 11, and five on remove1 stop at 1.
    const struct {
        std::string argument;
        std::vector<std::string> taps;
        std::string choice; // shares, random, total
        bool canBeRandom;
    } cases[] = {
        {score + ":20", {}, "5 0 1", true},
        {score + ":20", {"add", "add", "remove"}, "6 0 1", true},
        // The user's stored minimum, 5, lies above this maximum.
        {score + ":3", {"add"}, "3 0 1", true},
        {score + ":3", {"add", "remove"}, "5 0 1", true},
        {items + ":10", {}, "1 0 5", true},
        {items + ":10", {"add1", "add1", "add1", "add1", "add1", "add1"}, "1 0 10", true},
        {items + ":10", {"remove1", "remove1", "remove1", "remove1", "remove1"}, "1 0 1", false},
        {items + ":3", {}, "1 0 1", false},
        {items + ":3", {"enable_random"}, "1 0 1", false},
        {"", {"add", "add1"}, "6 0 1", false},
        {score + ":20", {"enable_random"}, "5 1 1", true},
        {items + ":3", {}, "1 1 1", false}, // the choice is remembered, also where it cannot be changed
    };
    // The order of the rows matters, because the random choice made in the last but one is still
    // set in the last.
    for (const auto& [argument, taps, expected, canBeRandom] : cases) {
        std::string choice;
        NumInputController::showSelectNum(nullptr, argument, [&](const std::string& chosen) { choice = chosen; });
        pass(0.3);
        for (const std::string& button : taps)
            tap(find(button));
        look("gift");
        EXPECT_EQ(find<CheckBox>("enable_random")->isEnabled(), canBeRandom) << argument;
        tap(find("ok"));
        EXPECT_EQ(choice, expected) << argument << " " << testing::PrintToString(taps);
        EXPECT_EQ(scene->childCount(), 1);
    }
}
