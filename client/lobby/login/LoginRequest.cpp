/*
 * Builds and escapes the forms for the user service, posts them, and sorts the replies into signed
 * in, refused or failed. FormRequest puts a guard around login::post: isUnderWay_ covers the time
 * from sending to the reply, and isIn_ the time from a successful sign-in until the hall reports
 * that it could not be loaded. While either is set, further requests are dropped. askForCode takes
 * a path of its own and touches neither flag.
 */
#include "lobby/login/LoginRequest.h"

#include "engine/device/Device.h"
#include "engine/scene/Notifications.h"
#include "framework/ConfigFunction.h"
#include "framework/FunctionFactory.h"
#include "framework/JsonUtil.h"
#include "framework/QELController.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"

namespace login {

namespace {

std::string call(const char* name, const char* argument) {
    return fn::FunctionFactory::getInstance()->invoke(name, argument);
}

std::string describe(std::string_view detail) {
    // The table holds functions, not values, so that only the detail asked for is fetched from the
    // platform.
    constexpr struct {
        std::string_view detail;
        std::string (*value)();
    } values[] = {
        {user2::Channel, [] { return call("platform", "channel"); }},
        {user2::Client, [] { return std::string("2"); }},
        {user2::Version, [] { return engine::device::version(); }},
        {user2::Installation, [] { return call("platform", "uid"); }},
        {user2::Language, [] { return engine::device::language(); }},
        {user2::Device, [] { return call("platform", "aid"); }},
        {user2::Model, [] { return call("platform", "dm"); }},
        {user2::System, [] { return call("platform", "os"); }},
        {user2::Operator, [] { return call("platform", "op"); }},
        {user2::Application, [] { return fn::config("APPID"); }},
        {user2::Location, [] { return call("platform", "location"); }},
    };
    for (const auto& row : values)
        if (row.detail == detail) return row.value();
    // An unknown detail is not an error: its key still goes out, with an empty value.
    return "";
}

// Escapes only what a form would read as something else. All other values are sent byte by byte, as they always were.
std::string escape(const std::string& value) {
    static constexpr char Digits[] = "0123456789ABCDEF";
    std::string escaped;
    for (const char character : value) {
        // A plain char may be signed, and a byte such as 0xC3 would then be negative and give an
        // index outside Digits. As unsigned it yields 12 and 3, hence "%C3".
        const auto byte = static_cast<unsigned char>(character);
        // "a+b c" becomes "a%2Bb%20c". The percent sign must be escaped too, or a typed "%20"
        // would arrive as a space.
        const bool isPlain = byte > ' ' && byte < 127 && character != '%' && character != '&' && character != '+';
        if (isPlain)
            escaped += character;
        else
            escaped.append({'%', Digits[byte >> 4], Digits[byte & 15]});
    }
    return escaped;
}

} // namespace

void post(const std::string& path, Form form, user2::Details details, HttpJsonCallback callback, qel::Owner owner) {
    // Details are written after the caller's values and replace any that have the same key.
    for (const char* detail : details)
        form[detail] = describe(detail);
    // Callers must hand over raw values, since everything is escaped here: a value escaped
    // beforehand would turn "%20" into "%2520".
    for (auto& [key, value] : form)
        value = escape(value);
    qel::QELDirector::getInstance()->httpPostGetJson("/rest/user2/" + path, std::move(form), std::move(callback),
                                                     owner);
}

void askForCode(const std::string& number, std::function<void(int status, const rapidjson::Document& reply)> callback,
                qel::Owner owner) {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    const std::function<void(const engine::HttpResponse&)> answer =
        [callback = std::move(callback)](const engine::HttpResponse& response) {
            const rapidjson::Document reply = JsonUtil::getDocument(response.body);
            // A body that is not a JSON object is reported as status 600, even if the server
            // answered 200. A callback that tests for 200 first can therefore read fields from the
            // reply without checking its type.
            callback(reply.IsObject() ? response.status : 600, reply);
        };
    // This body is put together by hand and does not pass through post, so the number has to be
    // escaped here.
    engine::HttpRequest request{.method = engine::HttpRequest::Method::Post,
                                .url = director->httpBaseUrl + "/rest/user2/login/mobile/verify",
                                .body = std::string(user2::Phone) + "=" + escape(number),
                                .headers = {},
                                .isOutOfTurn = true};
    engine::http().send(std::move(request), director->whileOwned(owner, answer));
}

// Asking has an effect: each call on a refusing reply runs the server's message, so call it once
// per reply.
bool isRefused(const rapidjson::Document& reply) {
    if (JsonUtil::getInt(reply, user2::Code) == 0) return false;
    fn::FunctionFactory::getInstance()->invoke(JsonUtil::getString(reply, user2::Message), fn::Source::Server);
    return true;
}

// The refusal is tested before the user is read, so a refusing reply never changes the session.
// The module is stored only after a sign-in, and "" then overwrites the one of an earlier outside
// account.
Outcome readReply(int status, const rapidjson::Document& reply, const std::string& module) {
    if (status != 200) return Outcome::Failed;
    if (isRefused(reply)) return Outcome::Refused;
    if (!readUser(reply)) return Outcome::Failed;
    // Whom to tell when this user comes back, and when he leaves.
    UserManager::getInstance()->setStringForKey("thirdlogin_type", module);
    return Outcome::SignedIn;
}

const char* failureKey(int status, const char* otherwise) {
    switch (status) {
    case user2::WrongSecret:
        return "msg15";
    case user2::UnknownAccount:
        return "msg16";
    case user2::FrozenAccount:
        return "msg17";
    default:
        return otherwise;
    }
}

bool readUser(const rapidjson::Document& reply) {
    // Either a number or a session is enough: number 0 with session "abc" counts as a user, and
    // only a reply with neither is turned down.
    if (JsonUtil::getInt(reply, user2::Number) == 0 && JsonUtil::getString(reply, user2::Session).empty()) return false;
    UserManager::getInstance()->readUser(reply);
    return true;
}

void enterHall() { call("user", "logined"); }

void tip(engine::Node* form, const char* key) { MessageController::tip(form, ui::text(key)); }

FormRequest::FormRequest(qel::QELController* form)
    : form_(form) {
    const auto beFree = [this](const std::any&) {
        // The exchange clears the flag and tells whether it was set, so a form that has not signed
        // in leaves its waiting display alone.
        if (std::exchange(isIn_, false)) WaitingController::hideDataWaiting(form_->owner());
    };
    engine::notifications().observe(GameServices::HallNotLoaded, beFree, this);
}

// The observer captures this object and must not outlive it.
FormRequest::~FormRequest() { engine::notifications().removeAll(this); }

bool FormRequest::isFree() const { return !isIn_ && !isUnderWay_; }

// A request that comes while the form is not free is dropped silently, and its onReply is never
// called. The waiting display is started here, but ending it is left to signIn and send, which do
// so at different moments.
void FormRequest::post(const std::string& path, Form form, user2::Details details, HttpJsonCallback onReply) {
    if (!isFree()) return;
    isUnderWay_ = true;
    WaitingController::showDataWaiting(form_->owner());
    const auto hear = [this, onReply = std::move(onReply)](int status, rapidjson::Document& reply) {
        // Cleared before onReply, because that callback may send the next request or remove the
        // form, and this object with it.
        isUnderWay_ = false;
        onReply(status, reply);
    };
    // The qualifier is needed: a bare `post` would find this method instead of the free function.
    login::post(path, std::move(form), details, hear, form_);
}

void FormRequest::signIn(const std::string& path, Form form, user2::Details details, std::function<void()> onSignedIn) {
    const auto onReply = [this, onSignedIn = std::move(onSignedIn)](int status, const rapidjson::Document& reply) {
        switch (readReply(status, reply)) {
        case Outcome::SignedIn:
            // Set before enterHall, so that the form stays blocked although isUnderWay_ is already
            // false, and so that a failure to load the hall finds the flag to clear. The waiting
            // display is left standing on purpose.
            isIn_ = true;
            if (onSignedIn) onSignedIn();
            return enterHall();
        case Outcome::Refused: // the server's message stands there, and the waiting ends by itself
            return;
        case Outcome::Failed:
            WaitingController::hideDataWaiting(form_->owner());
            return tip(form_->owner(), failureKey(status));
        }
    };
    post(path, std::move(form), details, onReply);
}

void FormRequest::send(const std::string& path, Form form, user2::Details details, HttpJsonCallback onReply) {
    post(path, std::move(form), details, [this, onReply = std::move(onReply)](int status, rapidjson::Document& reply) {
        // Comes first, as it needs the form's owner and onReply may remove the form.
        WaitingController::hideDataWaiting(form_->owner());
        onReply(status, reply);
    });
}

} // namespace login
