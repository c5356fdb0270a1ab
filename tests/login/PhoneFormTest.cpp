// Signing in by phone number and code, and binding a number.
#include "engine/scene/Notifications.h"
#include "hall/Routes.h"
#include "login/LoginTest.h"

#include <future>

using testing::ElementsAre;
using testing::IsEmpty;

// Fills the form as a player does, through the keys that are drawn on the screen.
class PhoneFormTest : public LoginTest {
protected:
    // A tap on the field, its old text taken back, and a tap on each key.
    void enter(const std::string& field, const std::string& digits) {
        tap(field + "Btn");
        // Fields may open with text in them, such as the zone 86 or a remembered number, and new
        // digits would be added to it.
        while (!textOf(field).empty())
            press("删除");
        for (const char digit : digits)
            press(std::string(1, digit));
        // Fails at the field itself when the form did not take a digit, and not later at a
        // puzzling complaint.
        EXPECT_EQ(textOf(field), digits);
    }

    using LoginTest::press;

private:
    // This overload would hide the one of LoginTest that takes a key code; the using declaration
    // above keeps both.
    void press(const std::string& key) {
        engine::Node* board = find("board");
        ASSERT_TRUE(board);
        // A key is known by its label, while the tap goes to the button beside that label under
        // the same child of the board.
        for (const auto& child : board->children())
            if (auto* label = engine::as<engine::Label>(findBelow(child, "numLabel")); label && label->text() == key)
                return tap(findBelow(child, "numBtn"));
        FAIL() << "no key " << key;
    }
};

TEST_F(PhoneFormTest, SignsInByCode) {
    show("login");
    tap("mobile");
    look("phone");
    enter("username", "13800138000");
    tap("send");
    // The button gives way to the clock once the code is on its way.
    ASSERT_TRUE(frameUntil([] { return !isShown("send"); }));
    EXPECT_EQ(textOf("msg"), text("msg20"));
    look("phone_sent");
    EXPECT_TRUE(isShown("passwordFocus")) << "the code is next";
    EXPECT_EQ(textOf("clockLabel"), "60s");
    // A little more than a second, so that the clock has moved on by exactly one.
    passQuickly(1.05);
    EXPECT_EQ(textOf("clockLabel"), "59s");

    enter("password", server.phoneCode("13800138000"));
    look("phone_filled");
    tap("login");
    ASSERT_TRUE(awaitSignIn());
    EXPECT_THAT(server.complaints(), IsEmpty());
    EXPECT_EQ(session()->getStringForKey("login_phone_username"), "13800138000") << "for whatever asks for it later";

    session()->emptyUser(); // the next start: only the code is missing
    show("login");
    tap("mobile");
    EXPECT_EQ(textOf("username"), "13800138000");
    EXPECT_TRUE(isShown("passwordFocus"));
    // A new form offers the button at once; the clock of the form before does not go on in it.
    EXPECT_TRUE(isShown("send"));
}

// The code may be there before the hall's answer is, which says that it was sent.
TEST_F(PhoneFormTest, TakesACodeThatIsFasterThanItsAnswer) {
    show("loading"); // where the hall gives the program a number of its own
    ASSERT_TRUE(frameUntil([&] { return !engine::http().isWaiting(); }));
    show("login");
    tap("mobile");
    enter("username", "13800138000");
    server.misbehave("/rest/user2/login/mobile/verify", hall::Fault::late(60));
    tap("send");
    // The hall has the code as soon as it has handled the request, so the test asks the hall and
    // not the screen, which is still waiting for the late reply.
    ASSERT_TRUE(frameUntil([&] { return !server.phoneCode("13800138000").empty(); }));
    enter("password", server.phoneCode("13800138000"));
    tap("login");
    ASSERT_TRUE(awaitSignIn());
    EXPECT_EQ(session()->getStringForKey("login_phone_username"), "13800138000") << "for whatever asks for it later";
}

TEST_F(PhoneFormTest, SendsACodeOnceAMinute) {
    show("login");
    tap("mobile");
    enter("zonecode", "852");
    enter("username", "13800138000");
    tap("send");
    ASSERT_TRUE(frameUntil([] { return !isShown("send"); }));
    // The hall files a number from another zone with the zone in front, and a number of zone 86
    // without one.
    EXPECT_NE(server.phoneCode("852-13800138000"), "");
    // The clock counts from 60 down to 0, and the 0 stays for a second of its own: at 60.5 seconds
    // the button is still away, at 61.5 it is back.
    passQuickly(60.5);
    EXPECT_EQ(textOf("clockLabel"), "0s");
    EXPECT_FALSE(isShown("send"));
    passQuickly(1);
    EXPECT_TRUE(isShown("send"));
    EXPECT_FALSE(isShown("clockBg"));
}

TEST_F(PhoneFormTest, SaysWhatIsMissing) {
    // The rows fix the order of the checks. A missing code is named before a missing zone, as in
    // the fifth row, and a missing zone before a wrong length, as in the second. With zone 86 a
    // number has 11 digits, so 10 and 12 are both refused; with 852, 7 are too few.
    const struct {
        const char *button, *zone, *number, *code, *complaint;
    } cases[] = {
        {"send", "86", "", "", "msg18"},
        {"send", "", "1380013800", "", "code_wrong"},
        {"send", "86", "1380013800", "", "phone_wrong"},
        {"login", "86", "", "12", "msg18"},
        {"login", "", "13800138000", "", "msg19"},
        {"login", "", "13800138000", "12", "code_wrong"},
        {"login", "86", "138001380001", "12", "phone_wrong"},
        {"send", "852", "1234567", "", "phone_wrong"},
    };
    for (const auto& [button, zone, number, code, complaint] : cases) {
        show("login");
        tap("mobile");
        enter("zonecode", zone);
        enter("username", number);
        enter("password", code);
        tap(button);
        EXPECT_EQ(textOf("msg"), text(complaint)) << button << ' ' << zone << ' ' << number << ' ' << code;
    }
    // The form has to find these mistakes by itself, before it asks the hall.
    EXPECT_THAT(server.requests(), IsEmpty());
}

TEST_F(PhoneFormTest, KnowsThatNumbersAreShorterElsewhere) {
    show("login");
    tap("mobile");
    enter("zonecode", "852");
    // Eight digits are enough for 852, where the row with seven in SaysWhatIsMissing is refused.
    enter("username", "12345678");
    tap("send");
    EXPECT_TRUE(frameUntil([&] { return !server.phoneCode("852-12345678").empty(); }));
}

// Opened over any screen, for the user who is signed in.
TEST_F(PhoneFormTest, BindsANumber) {
    int refreshed = 0;
    // The observer writes to a local variable, so it is removed again at the end of the test.
    const auto observer = engine::notifications().observe("refreshUserBinds", [&](const std::any&) { ++refreshed; });
    show("login");
    tap("guest");
    ASSERT_TRUE(awaitSignIn());

    // Somebody else holds this number already, which is what the third case runs into.
    server.visit([](hall::Hall& hall) { hall.accounts.create("li", "老李").phone = "13800138000"; });

    const struct {
        const char* number;
        std::optional<hall::Fault> fault;
        const char* answer;
    } cases[] = {
        {"13900139000", {}, "msg22"},
        {"13900139000", {}, "msg22"}, // he has missed the answer
        {"13800138000", {}, "msg24"},
        {"13900139000", hall::Fault::refuse(422), "msg15"},
        {"13900139000", hall::Fault::refuse(500), "msg23"},
    };
    for (const auto& [number, fault, answer] : cases) {
        show("login");
        // The user data "BIND" makes the form bind the number to the user who is signed in, and
        // not sign anybody in with it.
        director()->addNode("layout/login_phone.qel", "BIND");
        frame();
        enter("username", number);
        tap("send");
        ASSERT_TRUE(frameUntil([] { return !isShown("send"); }));
        enter("password", server.phoneCode(number));
        // Set after the code has arrived, so that the fault meets the binding and not the sending.
        if (fault) server.misbehave("/rest/user2/binder", *fault);
        tap("login");
        EXPECT_TRUE(awaitMessage(answer)) << textOf("msg");
        EXPECT_FALSE(find("node_waiting_data"));
        // The answer is a plain pointer, so it is compared with a std::string to compare the text
        // and not the address.
        EXPECT_EQ(find("send") == nullptr, answer == std::string("msg22")) << "the form goes once the number is bound";
    }
    // The last form failed and is still open. Leaving its screen removes it, which brings the
    // count to five: two forms went after binding, three with their screens.
    show("login");
    // The number was bound in two cases, and still there is one entry.
    ASSERT_EQ(session()->userBinders.size(), 1u);
    EXPECT_EQ(session()->userBinders[0]->bindType, 9);
    EXPECT_EQ(refreshed, int(std::size(cases))) << "each form that goes says so";
    engine::notifications().remove(observer);
}

// A second tap sends nothing, and nothing goes on waiting after the answer.
TEST_F(PhoneFormTest, SurvivesAnImpatientPlayer) {
    server.answer("/rest/user2/login/mobile", [](const hall::Request&) { return hall::Reply{.status = 422}; });
    // The form opens with this number, so the code is the one thing to type.
    session()->setStringForKey("login_phone_username", "13800138000");
    show("login");
    director()->addNode("layout/login_phone.qel", 1); // user data of another kind: a login
    frame();
    enter("password", "12");
    server.visit([&](hall::Hall&) {
        tap("login");
        // With the waiting picture out of the way it cannot be what stops the second tap; the form
        // itself has to refuse.
        find("node_waiting_data")->setVisible(false);
        tap("login");
    });
    ASSERT_TRUE(awaitMessage("msg15"));
    EXPECT_FALSE(find("node_waiting_data"));
    // A second login would have been sent before this post, so the count below is final.
    ASSERT_TRUE(awaitPosts());
    EXPECT_EQ(server.requests("/rest/user2/login/mobile").size(), 1u);
}

TEST_F(PhoneFormTest, SendsNothingTwice) {
    show("login");
    tap("mobile");
    enter("username", "13800138000");
    tapTwice("send");
    ASSERT_TRUE(frameUntil([] { return !isShown("send"); }));
    enter("password", server.phoneCode("13800138000"));
    tapTwice("login");
    ASSERT_TRUE(awaitSignIn());
    passQuickly(4);
    // A successful sign-in must not make the button usable again while the form is still there.
    tap("login"); // the lobby is still on its way
    ASSERT_TRUE(awaitPosts());
    EXPECT_EQ(server.requests("/rest/user2/login/mobile/verify").size(), 1u);
    EXPECT_EQ(server.requests("/rest/user2/login/mobile").size(), 1u);
    EXPECT_EQ(textOf("msg"), text("about_info")) << "no complaint";
}

TEST_F(PhoneFormTest, CanBeSentAgainWhenTheHallCannotBeLoaded) {
    breakHall();
    session()->setStringForKey("login_phone_username", "13800138000");
    // A fixed reply with a user in it lets any code pass, so the failure comes from loading the
    // hall and not from signing in.
    answer("/rest/user2/login/mobile", R"({"b":7,"C":"session"})");
    show("login");
    tap("mobile");
    enter("password", "12");
    for (std::size_t attempt = 1; attempt <= 2; ++attempt) {
        tap("login");
        ASSERT_TRUE(awaitMessage("msg3"));
        EXPECT_FALSE(find("node_waiting_data"));
        // Grows with the attempt: one request after the first tap, two after the second, so the
        // form really sends again.
        EXPECT_EQ(server.requests("/rest/user2/login/mobile").size(), attempt);
        // The old tip has to go first, or awaitMessage would be satisfied by it in the second
        // attempt.
        passQuickly(4);
    }
}

TEST_F(PhoneFormTest, TakesARealKeyboard) {
    const auto write = [this](const std::string& digits) {
        // The codes of the digit keys follow one another: '7' - '0' is 7, which leads from Digit0
        // to the key for 7.
        for (const char digit : digits)
            press(engine::KeyCode(int(engine::KeyCode::Digit0) + digit - '0'));
    };
    show("login");
    tap("mobile");
    // Nothing is tapped first, since the number has the focus when the form opens. The field takes
    // a twelfth digit, and Backspace then removes the 9 and leaves the eleven that are right.
    write("138001380009");
    press(engine::KeyCode::Backspace);
    press(engine::KeyCode::Tab);
    write("12");
    EXPECT_EQ(textOf("username"), "13800138000");
    EXPECT_EQ(textOf("password"), "12");
    EXPECT_EQ(textOf("zonecode"), "86");
    // Stands for the login button. The number and the zone pass the form's own checks, so the
    // complaint is about the code.
    press(engine::KeyCode::Enter);
    EXPECT_TRUE(awaitMessage("msg15")) << "the code is wrong";
}
