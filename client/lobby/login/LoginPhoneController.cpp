/*
 * Fills a phone-number form from stored values, checks it, and sends it either to sign in or to
 * bind the number, depending on a mode fixed in onEnter. The labels hold what has been typed, and
 * textOf reads them afresh for each check and request. A code request goes out by
 * login::askForCode and, once accepted, stores number and zone, starts the countdown and moves the
 * focus to the code. The login button runs check first and then one of two requests through
 * request_, which lets a single one be under way.
 */
#include "lobby/login/LoginPhoneController.h"

#include "engine/scene/Director.h"
#include "engine/scene/Notifications.h"
#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"
#include "ui/NumInputBottomController.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr char StoredNumber[] = "login_phone_username";
constexpr char StoredZone[] = "login_phone_zonecode";

constexpr char HomeZone[] = "86";
constexpr int SecondsBetweenCodes = 60;

// Each field is a label with a button over it. The button's opacity, and a frame if the layout has one, show where the
// keypad types.
struct Field {
    std::string_view label;
    const char* button;
    const char* frame;
};
// The order here is the order in which the tab key walks the fields.
constexpr Field Fields[] = {
    {"zonecode", "zonecodeBtn", "zonecodeFocus"},
    {"username", "usernameBtn", "usernameFocus"},
    {"password", "passwordBtn", "passwordFocus"},
};
constexpr int Focused = 255;
constexpr int NotFocused = 200;

// The test for emptiness is needed because all_of is true for an empty range, so "" would pass as
// a number.
bool isNumber(const std::string& text) {
    return !text.empty() && std::ranges::all_of(text, [](char digit) { return digit >= '0' && digit <= '9'; });
}

// Other countries have numbers of their own lengths.
bool isPhone(const std::string& zone, const std::string& number) {
    // With zone "86" a number of 10 characters fails and one of 11 passes; with zone "44" both
    // pass, as would anything from 8 to 15.
    constexpr std::size_t AtHome = 11, Shortest = 8, Longest = 15;
    return zone == HomeZone ? number.size() == AtHome : number.size() >= Shortest && number.size() <= Longest;
}

} // namespace

void LoginPhoneController::onEnter() {
    QELController::onEnter();
    const std::string* mode = owner()->userData<std::string>();
    // Missing user data, or any text but "BIND", leaves the form in sign-in mode.
    bindMode_ = mode && *mode == "BIND";
    const UserManager* session = UserManager::getInstance();
    // When binding, the number starts empty, so the focus below falls on "username" instead of on
    // the code. The stored zone is filled in for both modes.
    const std::string number = bindMode_ ? "" : session->getStringForKey(StoredNumber);
    remembered_ = number;
    const std::string zone = session->getStringForKey(StoredZone);
    reader->setLabelString("zonecode", zone.empty() ? HomeZone : zone);
    reader->setLabelString("username", number);
    reader->setLabelString("password", "");
    reader->setNodeVisiable("clockBg", false);

    for (const Field& field : Fields)
        reader->addClickEventListener(field.button, [this, label = field.label] { focus(label); });
    reader->addClickEventListener("testBtn", [this] { openKeypad("testLabel"); });
    constexpr int SecondsBetweenPresses = login::FormRequest::SecondsBetweenPresses;
    reader->addClickDelayEventListener("send", SecondsBetweenPresses, [this] { sendCode(); });
    reader->addClickDelayEventListener("login", SecondsBetweenPresses, [this] {
        if (check(true)) bindMode_ ? bindPhoneAccount() : loginAccount();
    });
    // The listener captures this form, so its handle is kept for onExit to remove it.
    keys_ = engine::input().addListener(
        owner(), engine::KeyListener{.onPressed = [this](engine::KeyEvent& event) { pressKey(event); }});
    focus(number.empty() ? "username" : "password");
}

// The countdown is stopped here because its callback uses this form. The notification goes out on
// every exit, whether or not a number was bound.
void LoginPhoneController::onExit() {
    QELController::onExit();
    engine::input().removeListener(keys_);
    engine::notifications().post("refreshUserBinds");
    if (auto* clock = reader->find("clockBg")) clock->unschedule("clock");
}

// The keypad types into the labels by itself.
void LoginPhoneController::update(float) {
    reader->setNodeVisiable("usernameHint", textOf("username").empty());
    reader->setNodeVisiable("passwordHint", textOf("password").empty());
}

// focused_ is a view and copies nothing: pass a literal or a label from Fields, not a temporary
// string, or pressKey will later read freed memory.
void LoginPhoneController::focus(std::string_view field) {
    focused_ = field;
    openKeypad(field);
    for (const Field& each : Fields) {
        const bool isFocused = each.label == field;
        if (auto* button = reader->find(each.button)) button->setOpacity(isFocused ? Focused : NotFocused);
        reader->setNodeVisiable(each.frame, isFocused);
    }
}

void LoginPhoneController::openKeypad(std::string_view name) {
    NumInputBottomController::showKeyBoard(owner(), reader->find<engine::Label>(name),
                                           name == "username" ? remembered_ : "");
}

// The tab key leads to the next field, the return key is the button.
void LoginPhoneController::pressKey(engine::KeyEvent& event) {
    // The search gives the end of Fields when nothing there has the focus, and tab then starts at
    // the first field. From "password" the increment reaches the end, which leads back to
    // "zonecode". Return clicks the button instead of calling a request directly, so that check is
    // run as for a press.
    const auto* field = std::ranges::find(Fields, focused_, &Field::label);
    if (event.key == engine::KeyCode::Tab)
        focus(field == std::end(Fields) || ++field == std::end(Fields) ? Fields[0].label : field->label);
    else if (event.key != engine::KeyCode::Enter && event.key != engine::KeyCode::KeypadEnter)
        return;
    else if (auto* button = reader->find<engine::Widget>("login"))
        button->click();
    // Reached for tab and return alone; other keys have left above and stay available to other
    // listeners.
    event.stop();
}

// The first complaint wins, so an empty number is reported before a wrong zone. sendCode passes
// false, since the user has no code yet at that point.
bool LoginPhoneController::check(bool withCode) {
    const char* complaint = nullptr;
    if (textOf("username").empty())
        complaint = "msg18";
    else if (withCode && textOf("password").empty())
        complaint = "msg19";
    else if (!isNumber(textOf("zonecode")))
        complaint = "code_wrong";
    else if (!isPhone(textOf("zonecode"), textOf("username")))
        complaint = "phone_wrong";
    if (complaint) login::tip(owner(), complaint);
    engine::director().resume(); // replies wait while the frames are paused
    return !complaint;
}

// A code is not asked for while a sign-in or binding is under way, but asking does not occupy
// request_, so the user can send the form before this reply arrives.
void LoginPhoneController::sendCode() {
    if (!check(false) || !request_.isFree()) return;
    const std::string zone = textOf("zonecode");
    const std::string number = textOf("username");
    // Zone and number are captured as they were sent: the labels may have been edited by the time
    // the reply comes, and what gets stored must be what the server accepted.
    const auto onReply = [this, zone, number](int status, const rapidjson::Document& reply) {
        if (status != 200) return MessageController::tipRes("main", "msg21");
        // A refusal stores nothing and starts no countdown, so "send" stays visible for another
        // try.
        if (login::isRefused(reply)) return;
        UserManager* session = UserManager::getInstance();
        session->setStringForKey(StoredNumber, number);
        session->setStringForKey(StoredZone, zone);
        login::tip(owner(), "msg20");
        sendCodeClock();
        focus("password"); // what is typed next is the code
    };
    // The home zone is left out: "86" with a number sends the number alone, while "44" with
    // "12345678" sends "44-12345678".
    login::askForCode(zone == HomeZone ? number : zone + '-' + number, onReply, this);
}

// The end is kept as a point in time, not as a counter, so a late tick cannot stretch the minute.
// The first call shows the clock at once instead of a second later.
void LoginPhoneController::sendCodeClock() {
    nextCodeAt_ = engine::director().clock() + SecondsBetweenCodes;
    showCountdown();
    if (auto* clock = reader->find("clockBg"))
        clock->schedule(
            "clock", [this](float) { showCountdown(); }, 1);
}

// 0 is still shown, for the last second.
void LoginPhoneController::showCountdown() {
    // Rounding hides the jitter of the ticks: 59.98 seconds left shows "60s", and 0.4 before or
    // after the end shows "0s". From half a second past the end the result is -1, which brings
    // "send" back and stops the ticking.
    const int left = int(std::lround(nextCodeAt_ - engine::director().clock()));
    const bool runs = left >= 0;
    reader->setNodeVisiable("clockBg", runs);
    reader->setNodeVisiable("send", !runs);
    if (runs)
        reader->setLabelString("clockLabel", std::to_string(left) + "s");
    else if (auto* clock = reader->find("clockBg"))
        clock->unschedule("clock");
}

void LoginPhoneController::loginAccount() {
    const std::string number = textOf("username");
    // Where the player is asked for his number later, it stands there already.
    const auto remember = [number] { UserManager::getInstance()->setStringForKey(StoredNumber, number); };
    // `remember` runs only after the server has signed the user in, and holds its own copy of the
    // number, so a failed attempt leaves the stored one alone.
    request_.signIn("login/mobile", {{user2::Phone, number}, {user2::PhoneCode, textOf("password")}}, user2::AllDetails,
                    remember);
}

void LoginPhoneController::bindPhoneAccount() {
    // A number that is bound already has its own text; other failures go through failureKey with
    // "msg23" as the fallback. For a refusal nothing is left to do, as isRefused has already run
    // the server's message.
    const auto onReply = [this](int status, const rapidjson::Document& reply) {
        if (status != 200)
            login::tip(owner(), status == user2::AlreadyBound ? "msg24" : login::failureKey(status, "msg23"));
        else if (!login::isRefused(reply))
            onBound();
    };
    request_.send("binder",
                  {{user2::BoundPhone, textOf("username")},
                   {user2::Proof, textOf("password")},
                   {user2::Kind, std::to_string(user2::binding::Phone)}},
                  {}, onReply);
}

void LoginPhoneController::onBound() {
    UserManager* session = UserManager::getInstance();
    const auto isPhone = [](const UserBinder* binder) { return binder->bindType == user2::binding::Phone; };
    // The list gets at most one phone entry from here. It is added before the form goes, because
    // onExit posts "refreshUserBinds".
    if (std::ranges::none_of(session->userBinders, isPhone))
        session->userBinders.push_back(session->keep(UserBinder{.bindType = user2::binding::Phone}));
    // The form may be gone after this line, so what follows must not use its members or its owner;
    // the tip is therefore not shown over the form.
    owner()->removeFromParent();
    MessageController::tipRes("main", "msg22");
}

// A label that the layout lacks reads as empty, which check then reports like a field left blank.
std::string LoginPhoneController::textOf(std::string_view field) const {
    const auto* label = reader->find<engine::Label>(field);
    return label ? label->text() : "";
}
