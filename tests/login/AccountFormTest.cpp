// Signing in by name and password, and new accounts.
#include "engine/core/Log.h"
#include "engine/ui/TextInput.h"
#include "login/LoginTest.h"

#include <future>

using testing::IsEmpty;

class AccountFormTest : public LoginTest {
protected:
    // The base class comes first, as it prepares what show needs.
    void SetUp() override {
        LoginTest::SetUp();
        show("login");
        tap("account");
    }
    void fill(const std::string& name, const std::string& password, const std::string& again = {}) {
        type("usernameTF", name);
        type("passwordTF", password);
        // The second password field exists in the registration form only; when signing in, this
        // argument has no effect.
        if (find("passwordTF1")) type("passwordTF1", again);
    }
    static std::string fieldText(const std::string& field) { return find<engine::TextInputWidget>(field)->text(); }
};

// All the way with what a form could take for something else. Nothing of it may be written anywhere as it stands.
TEST_F(AccountFormTest, MakesAnAccountAndSignsInWithIt) {
    const std::string name = "张 三&co";
    // The characters & + % = and the space have a meaning in an encoded form. If one were sent as
    // it stands, the hall would read another password and the sign-in below would fail.
    const std::string password = "p&w+50% =x";
    std::string written;
    engine::setLogSink([&](const std::string& line) { written += line; });

    tap("register");
    fill(name, password, password);
    look("account_register");
    tap("registerBegin");
    ASSERT_TRUE(frameUntil([&] { return find("login"); }));
    look("account_registered");
    EXPECT_EQ(textOf("msg"), text("register_ok"));
    EXPECT_TRUE(findBelow(find("popup"), "msg")) << "not below the form";
    EXPECT_THAT(userCommands, IsEmpty()) << "the player signs in himself";
    // Registering creates the account but signs nobody in.
    EXPECT_EQ(session()->user.id, 0);
    passQuickly(4);

    EXPECT_EQ(fieldText("usernameTF"), name);
    EXPECT_EQ(fieldText("passwordTF"), password);
    look("account_filled");
    // Puts the cursor into the name field, so that the first Enter moves on and the second one
    // sends the form.
    tap("usernameTF");
    engine::input().keyPressed(engine::KeyCode::Enter); // on to the password
    engine::input().keyPressed(engine::KeyCode::Enter);
    ASSERT_TRUE(awaitSignIn());
    EXPECT_EQ(session()->user.account, name);
    EXPECT_EQ(session()->getSecretForKey(UserManager::AccountPassword), "") << "only where the sign-out takes it away";
    EXPECT_THAT(server.requests("/rest/user2/login/name").back().cookies, IsEmpty()) << "nobody was in until then";

    // Forgets the user in memory, so what fills the fields now must come from what was stored.
    session()->emptyUser(); // the next start
    show("login");
    tap("account");
    EXPECT_EQ(fieldText("usernameTF"), name);
    EXPECT_EQ(fieldText("passwordTF"), password);

    // The sink writes to a local string, so it has to go before the test ends.
    engine::setLogSink({});
    EXPECT_THAT(server.complaints(), IsEmpty());
    // The password was kept, as the filled field showed, but neither the log nor a file may hold
    // it as plain text.
    EXPECT_EQ(written.find(password), written.npos);
    EXPECT_THAT(filesWith(password), IsEmpty());
}

TEST_F(AccountFormTest, SaysWhatIsMissing) {
    // The first thing missing decides: without a name msg12 comes even when both passwords are
    // there. The passwords are compared as typed, so "a" and "a " differ.
    const struct {
        bool isRegistration;
        const char *name, *password, *again, *complaint;
    } cases[] = {
        {false, "", "", "", "msg12"},   {false, "li", "", "", "msg13"},   {true, "", "a", "a", "msg12"},
        {true, "li", "a", "", "msg13"}, {true, "li", "a", "a ", "msg53"},
    };
    for (const auto& [isRegistration, name, password, again, complaint] : cases) {
        show("login");
        tap("account");
        if (isRegistration) tap("register");
        fill(name, password, again);
        tap(isRegistration ? "registerBegin" : "login");
        EXPECT_EQ(textOf("msg"), text(complaint));
        look(std::string("account_") + complaint);
    }
    // All of this is found out in the form itself, and the hall hears nothing.
    EXPECT_THAT(server.requests(), IsEmpty());
}

TEST_F(AccountFormTest, SaysWhyItFailed) {
    // Some refusals have a message of their own; others, and an answer without content, get the
    // general one: msg14 for signing in, msg52 for registering.
    const struct {
        bool isRegistration;
        hall::Fault fault;
        const char* complaint;
    } cases[] = {
        {false, hall::Fault::refuse(422), "msg15"},  {false, hall::Fault::refuse(431), "msg16"},
        {false, hall::Fault::refuse(433), "msg17"},  {false, hall::Fault::refuse(500), "msg14"},
        {false, hall::Fault::answer("{}"), "msg14"}, {true, hall::Fault::refuse(409), "msg54"},
        {true, hall::Fault::refuse(500), "msg52"},   {true, hall::Fault::answer("{}"), "msg52"},
    };
    for (const auto& [isRegistration, fault, complaint] : cases) {
        show("login");
        tap("account");
        if (isRegistration) tap("register");
        // Set before the tap, and on the address which this form uses; the other form's address
        // would leave the fault unused.
        server.misbehave(isRegistration ? "/rest/user2/user" : "/rest/user2/login/name", fault);
        fill("li", "secret", "secret");
        tap(isRegistration ? "registerBegin" : "login");
        EXPECT_TRUE(awaitMessage(complaint)) << fault.status << ' ' << textOf("msg");
        EXPECT_FALSE(find("node_waiting_data"));
    }
    EXPECT_EQ(session()->user.id, 0);
    EXPECT_THAT(userCommands, IsEmpty());
}

TEST_F(AccountFormTest, SendsOneRequestAtATime) {
    server.answer("/rest/user2/login/name", [](const hall::Request&) { return hall::Reply{.status = 422}; });
    fill("li", "secret");
    // Both taps happen within the visit, so that the first request is still waiting for its answer
    // when the second tap comes.
    server.visit([&](hall::Hall&) {
        tap("login");
        passQuickly(2.2); // the button can be pressed again
        tap("login");
    });
    ASSERT_TRUE(awaitPosts());
    EXPECT_EQ(server.requests("/rest/user2/login/name").size(), 1u);
}

TEST_F(AccountFormTest, TheTabKeyLeadsToThePassword) {
    type("usernameTF", "li");
    press(engine::KeyCode::Tab);
    // The text goes to whichever field has the cursor, so it lands in the password only if Tab has
    // moved it there.
    engine::input().textEntered("secret");
    EXPECT_EQ(fieldText("usernameTF"), "li");
    EXPECT_EQ(fieldText("passwordTF"), "secret");
}

TEST_F(AccountFormTest, LeadsBackFromTheRegistration) {
    tap("register");
    EXPECT_FALSE(find("login"));
    // The first Back returns to the sign-in form, and the second closes that form.
    engine::input().keyReleased(engine::KeyCode::Back);
    frame();
    EXPECT_TRUE(find("login"));
    passQuickly(0.5);
    look("account_back");
    engine::input().keyReleased(engine::KeyCode::Back);
    passQuickly(0.5);
    EXPECT_FALSE(find("login"));
    EXPECT_TRUE(find("account")) << "the login screen";
}
