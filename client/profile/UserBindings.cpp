// What is bound to the user's account: badges for what there is, buttons for what can still be bound, and the way out.
#include "profile/UserInfoController.h"

#include "engine/scene/Director.h"
#include "engine/scene/Notifications.h"
#include "engine/ui/Button.h"
#include "framework/ConfigFunction.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/ConfirmController.h"
#include "ui/Load.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/user2.h"

#include <algorithm>
#include <utility>

using qel::StringUtil;

namespace {

constexpr int GuestType = 10;

// Ties a kind of binding to the node in the layout that shows it.
struct Badge {
    int binding;
    const char* node;
};
// The order matters: visible badges take the places from the first on in the order of this table.
constexpr Badge Badges[] = {{user2::binding::ServiceAccount, "weixinService"},
                            {user2::binding::Phone, "iphoneBind"},
                            {user2::binding::Outside, "weixinBind"},
                            {user2::binding::IdentityCard, "idcardBind"}};

// The row of buttons is centred over this width.
constexpr int RowWidth = 1134;
// The distance between the centres of neighbouring buttons; half of it, rounded down, is the 127
// in the position below.
constexpr int ButtonStep = 255;
constexpr float ButtonHeight = 80;
// Counts the way out as well, so at most six kinds of binding fit beside it.
constexpr std::size_t MostButtons = 7;
constexpr int ButtonTag = 1099;
constexpr const char* Exit = "exit";

// Finds a binding whatever its state, unlike isBindValid. One with a state other than 0 therefore
// gets no badge, yet its kind is no longer offered.
const UserBinder* findBinder(int type) {
    for (const UserBinder* binder : UserManager::getInstance()->userBinders)
        if (binder->bindType == type) return binder;
    return nullptr;
}

bool isBindValid(int type) {
    const auto& binders = UserManager::getInstance()->userBinders;
    const bool isValid = std::ranges::any_of(
        binders, [type](const UserBinder* binder) { return binder->bindType == type && binder->state == 0; });
    engine::log("isBindValid %d %s", type, isValid ? "true" : "false");
    return isValid;
}

// Of the kinds that the hall lets bind, those that the user has not bound yet, and the way out.
std::vector<std::string> kindsToOffer() {
    const int userType = UserManager::getInstance()->getUser()->userType;
    std::vector<std::string> kinds = StringUtil::splitString(fn::config("BIND_TYPE"), ";");
    // A user whose own type is the phone already has that binding even if no binder says so, and
    // the same goes for the outside account below. For the identity card just the binders count.
    if (findBinder(user2::binding::Phone) || userType == user2::binding::Phone) std::erase(kinds, "mobile");
    if (findBinder(user2::binding::Outside) || userType == user2::binding::Outside) std::erase(kinds, "weixinapp");
    if (findBinder(user2::binding::IdentityCard)) std::erase(kinds, "idcard");
    // Makes room for the exit, which must never be the one cut off: nine kinds left over shrink to
    // six, and the exit makes seven.
    if (kinds.size() >= MostButtons) kinds.resize(MostButtons - 1);
    kinds.emplace_back(Exit);
    return kinds;
}

} // namespace

void UserInfoController::openBindings() {
    // The places are read from the layout before the first refresh moves a badge. Nodes that the
    // layout lacks are left out here and skipped in refreshUserBindBtns too, so there are at least
    // as many places as badges to show.
    badgePlaces_.clear();
    for (const Badge& badge : Badges)
        if (const auto* node = reader->find(badge.node)) badgePlaces_.push_back(node->position());
    // The answer of an outside account that was asked to bind itself.
    qel::QELDirector::getInstance()->addFunction(
        "thirdlogin_callback",
        [this](const std::string& answer) {
            const std::vector<std::string> words = StringUtil::splitString(answer, " ");
            // The third word is the proof that goes to the hall: from "loginSuccess a b" it is
            // "b". Shorter answers and other first words are ignored.
            if (words.size() >= 3 && words[0] == "loginSuccess") postUserBindWeChat(words[2]);
        },
        this);
    engine::notifications().observe(
        "refreshUserBinds", [this](const std::any&) { refreshUserBindBtns(); }, this);
    loadUserBinds();
}

void UserInfoController::loadUserBinds() {
    const auto show = [this](const rapidjson::Document& reply) {
        UserManager::getInstance()->readUserBind(reply);
        // Set before the refresh, because onInitBtns looks at it to decide whether bindings may be
        // offered. A refusal or silence leaves it as it was, and the refresh then still draws at
        // least the exit.
        areBindsKnown_ = true;
        refreshUserBindBtns();
    };
    ui::load(owner(), {.url = "/rest/user2/binders",
                       .onAnswered = show,
                       .onRefused = [this](int) { refreshUserBindBtns(); },
                       .onSilent = [this] { refreshUserBindBtns(); },
                       .showsWaiting = false});
}

// The badges that are shown stand together, in the first of the places.
void UserInfoController::refreshUserBindBtns() {
    // Index of the next free place. It advances just for badges that are shown: with the phone and
    // the identity card bound, these stand in places 0 and 1, wherever the layout had put them.
    std::size_t next = 0;
    for (const Badge& badge : Badges) {
        const bool isValid = isBindValid(badge.binding);
        auto* node = reader->find(badge.node);
        if (!node) continue;
        node->setVisible(isValid);
        if (isValid) node->setPosition(badgePlaces_[next++]);
    }
    onInitBtns();
}

void UserInfoController::onInitBtns() {
    engine::Node* row = reader->find("btnNode");
    if (!row) return;
    // The row is built anew each time, so repeated refreshes do not pile up buttons.
    row->removeAllChildren();
    // Until the binders are known nothing is offered for binding, since it might be bound already;
    // leaving is possible at once.
    const std::vector<std::string> kinds = areBindsKnown_ ? kindsToOffer() : std::vector<std::string>{Exit};
    const int count = int(kinds.size());
    for (int i = 0; i < count; ++i) {
        const std::string& kind = kinds[std::size_t(i)];
        if (kind.empty()) continue;
        // The layout has a property named like the kind, which holds the button's picture. A new
        // kind needs one as well.
        auto* button = engine::Button::create(reader->getProperty(kind), "", "", engine::PictureSource::Frame);
        button->setTag(ButtonTag);
        button->setName(kind);
        // Two buttons take 510 of 1134, which leaves 312 on each side, so their centres lie at 439
        // and 694. From five on the margin turns negative, and the row reaches past both ends but
        // stays centred.
        button->setPosition(float(127 + ButtonStep * i + (RowWidth - ButtonStep * count) / 2), ButtonHeight);
        button->setScale(reader->getPropertyFloat("btnScale"));
        button->setTouchEnabled(true);
        button->setOnClick([this, kind](engine::Widget*) { onBindBtn(kind); });
        row->addChild(button);
    }
}

// The first three kinds are handled here. Another one is itself the name of the function to
// invoke, so a kind added to BIND_TYPE needs a handler registered under exactly that name.
void UserInfoController::onBindBtn(const std::string& kind) {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    if (kind == "idcard")
        director->addNode(owner(), "layout/idcard.qel", "BIND");
    else if (kind == "mobile")
        director->addNode(owner(), "layout/login_phone.qel", "BIND");
    else if (kind == Exit)
        confirmLogout();
    else
        fn::FunctionFactory::getInstance()->invoke(kind, std::string("login binder"));
}

void UserInfoController::postUserBindWeChat(const std::string& code) {
    const auto bound = [this](int status, rapidjson::Document& reply) {
        // The HTTP status is judged first; after a 200 the reply's own code can still refuse, and
        // then the hall's message is shown.
        if (status != 200) return tip(status == user2::AlreadyBound ? "msg28" : "msg29");
        const service::Reply answer{reply, JsonUtil::getInt(reply, user2::Code),
                                    JsonUtil::getString(reply, user2::Message)};
        if (answer.code != 0) return answer.runMessage();
        UserManager* session = UserManager::getInstance();
        // Adds the binding without asking the hall again. State 0 is what isBindValid looks for,
        // so the badge appears with the refresh, and the check keeps a repeated answer from adding
        // a second entry.
        if (!findBinder(user2::binding::Outside))
            session->userBinders.push_back(session->keep(UserBinder{user2::binding::Outside, 0}));
        refreshUserBindBtns();
        tip("msg27");
    };
    qel::QELDirector::getInstance()->httpPostGetJson(
        "/rest/user2/binder", {{user2::Kind, std::to_string(user2::binding::Outside)}, {user2::Proof, code}}, bound,
        this);
}

// --- The way out

// By his phone a guest is found again like everybody else. Without one the name that is kept here is all he has. When
// the hall cannot say which of them he is, he keeps his name.
void UserInfoController::confirmLogout() {
    engine::director().resume(); // replies wait while the frames are paused
    // No question is needed for these users, as they can sign in again. The binders known here may
    // be old or not loaded, which is why a guest without a phone is looked up once more below.
    if (UserManager::getInstance()->getUser()->userType != GuestType || findBinder(user2::binding::Phone))
        return postLogout();
    // A second tap while the lookup runs is dropped; stop clears the flag, so a user who declines
    // the question can try again.
    if (std::exchange(isLeaving_, true)) return;
    WaitingController::showDataWaiting(owner());
    const auto stop = [this] {
        isLeaving_ = false;
        WaitingController::hideDataWaiting(owner());
    };
    const auto leave = [this](const service::Reply& reply) {
        // The fresh list is stored first because findBinder reads the session, not the reply. A
        // phone that was bound in the meantime turns this into a plain logout.
        UserManager::getInstance()->readUserBind(reply.body);
        if (findBinder(user2::binding::Phone)) return postLogout();
        ConfirmController::confirm(owner(), ui::text("msg1"),
                                   [this](engine::Widget*) { postLogout(GameServices::Forget::Guest); });
    };
    service::ask({.method = service::Method::Get,
                  .path = "/rest/user2/binders",
                  .onAnswered = stop,
                  .onSuccess = leave,
                  .onFailed = [this] { postLogout(); },
                  .owner = this});
}

// The words decide what is forgotten: "logout guest" is sent after the guest agreed to lose his
// name, plain "logout" in the other cases.
void UserInfoController::postLogout(GameServices::Forget forget) {
    engine::director().resume(); // replies wait while the frames are paused
    fn::FunctionFactory::getInstance()->invoke("user",
                                               forget == GameServices::Forget::Guest ? "logout guest" : "logout");
}
