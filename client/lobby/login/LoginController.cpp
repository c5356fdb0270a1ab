#include "lobby/login/LoginController.h"

#include "engine/core/Log.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Director.h"
#include "engine/scene/Notifications.h"
#include "engine/store/Secrets.h"
#include "framework/ConfigFunction.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "lobby/login/Entrance.h"
#include "lobby/login/LoginRequest.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "ui/MessageController.h"
#include "ui/PlainButton.h"

namespace {

constexpr float LongestWait = 30;
constexpr float CalmInterval = 1 / 30.f; // seconds
constexpr int MostButtons = 7;
constexpr int ButtonTag = 700;

constexpr char ThirdLoginType[] = "thirdlogin_type";

// One or two buttons stand in a row of their own; more of them where the layout says.
constexpr int LongestRow = 2;
constexpr float RowStep = 350;

// The forms that lie over this screen.
struct LoginForm {
    const char* type;
    const char* layout;
};
constexpr LoginForm Forms[] = {
    {"mobile", "layout/login_phone.qel"},
    {"account", "layout/login_account.qel"},
    {"weixinweb", "layout/login_qrcode.qel"},
};

const LoginForm* findForm(const std::string& type) {
    for (const LoginForm& form : Forms)
        if (type == form.type) return &form;
    return nullptr;
}

// What the server offers, without the types that this player has been denied.
std::vector<std::string> readTypes() {
    const std::string offered = fn::config("LOGIN_TYPE");
    engine::log("loginTypeString==%s", offered.c_str());
    std::vector<std::string> types = qel::StringUtil::splitString(offered, ";");
    std::erase_if(types, [](const std::string& type) {
        return !UserManager::getInstance()->getBoolForKey(("login_" + type).c_str(), true);
    });
    return types;
}

} // namespace

void LoginController::onEnter() {
    QELController::onEnter();
    intervalBefore_ = engine::director().frameInterval();
    if (engine::canvas().isOpen() && engine::canvas().renderer().isSoftware())
        engine::director().setFrameInterval(CalmInterval);
    auto* director = qel::QELDirector::getInstance();
    director->addFunction(
        "thirdlogin_callback", [this](const std::string& answer) { onModuleAnswer(answer); }, this);
    director->clearHttpCache();

    login::showHall(reader.get());
    login::prepareLobby();
    setWaiting(false);
    reader->setNodeVisiable("exitTip", true);
    reader->setNodeVisiable("offline", fn::config("LOGIN_TYPE").empty());
    onInitBtns();
    engine::notifications().observe(
        GameServices::HallNotLoaded, [this](const std::any&) { setWaiting(false); }, this);
}

void LoginController::onExit() {
    engine::director().setFrameInterval(intervalBefore_);
    QELController::onExit();
    engine::notifications().removeAll(this);
}

void LoginController::onInitBtns() {
    const std::vector<std::string> types = readTypes();
    while (engine::Node* old = owner()->childByTag(ButtonTag)) // the screen comes back
        old->removeFromParent();
    const int count = int(types.size());
    for (int i = 0; i < std::min(count, MostButtons); ++i)
        if (!types[i].empty()) addButton(types[i], i, count);
    showHint(types);
}

void LoginController::addButton(const std::string& type, int index, int count) {
    const std::string& picture = reader->getProperty(type);
    engine::Button* button = ui::createPlainButton();
    button->setNormalPicture(picture.empty() ? "btn_login_game.png" : picture, engine::PictureSource::Frame);
    button->setTag(ButtonTag);
    button->setName(type);
    owner()->addChild(button);
    if (count <= LongestRow) {
        const float rowStart = (owner()->contentSize().width - float(count) * RowStep) / 2;
        button->setPosition(rowStart + (float(index) + 0.5f) * RowStep,
                            qel::QELVisibleRect::getVisibleSize().height / 2 - 40);
    } else if (const auto* place = reader->find("btnPos" + std::to_string(index))) {
        button->setPosition(place->position());
    } else {
        return;
    }
    button->setScale(index < 3 ? 1.1f : 0.65f);
    button->setTouchEnabled(true);
    button->setOnClick([this, type](engine::Widget*) {
        if (!isWaiting()) clickLogin(type);
    });
}

// Who has been here before is reminded of his way in, who has not is shown the easiest one. With a single button there
// is nothing to choose.
void LoginController::showHint(const std::vector<std::string>& types) {
    const std::string last = UserManager::getInstance()->getStringForKey("last_login_type");
    const std::string& name = reader->getProperty(last + "_name");
    const bool isReminded = types.size() >= 2 && !name.empty();
    reader->setNodeVisiable("lastLoginLabel", isReminded);
    if (isReminded) reader->setLabelFormatString("lastLoginLabel", name);
    reader->setNodeVisiable("guestTip", last.empty() && types.size() >= 2 && qel::StringUtil::contains(types, "guest"));
}

void LoginController::clickLogin(const std::string& type) {
    UserManager* session = UserManager::getInstance();
    if (type == "guest") {
        loginGuest();
    } else if (const LoginForm* form = findForm(type)) {
        qel::QELDirector::getInstance()->addNode(form->layout);
    } else {
        session->setStringForKey(ThirdLoginType, type);
        fn::FunctionFactory::getInstance()->invoke(type, "login " + type);
    }
    session->setStringForKey("last_login_type", type);
}

void LoginController::loginGuest() {
    std::string name = engine::secrets().get(UserManager::GuestName);
    if (name.empty()) name = engine::secrets().get("username");
    setWaiting(true);
    login::post(
        "login/guest", {{user2::LoginName, name}}, user2::AllDetails,
        [this](int status, const rapidjson::Document& reply) {
            UserManager* session = UserManager::getInstance();
            session->setStringForKey(ThirdLoginType, "");
            const login::Outcome outcome = login::readReply(status, reply);
            const std::string& account = session->user.account;
            // A reply that leaves the name out must not cost the guest his account.
            if (outcome == login::Outcome::SignedIn && !account.empty())
                engine::secrets().set(UserManager::GuestName, account);
            finish(outcome);
        },
        this);
}

void LoginController::onModuleAnswer(const std::string& answer) {
    const std::vector<std::string> words = qel::StringUtil::splitString(answer, " ");
    if (words.size() >= 3 && words[0] == "loginSuccess") loginThird(words[2], words[1]);
}

void LoginController::loginThird(const std::string& first, const std::string& second) {
    const std::string module = UserManager::getInstance()->getStringForKey(ThirdLoginType);
    setWaiting(true);
    login::post(
        "login/third", {{user2::ThirdProof, first}, {user2::ThirdKey, second}}, user2::AllDetails,
        [this, module](int status, const rapidjson::Document& reply) {
            finish(login::readReply(status, reply, module));
        },
        this);
}

// After a refusal the player reads the server's message, and the buttons come back with the end of the waiting.
void LoginController::finish(login::Outcome outcome) {
    if (outcome == login::Outcome::SignedIn) login::enterHall();
    if (outcome != login::Outcome::Failed) return;
    setWaiting(false);
    MessageController::tipRes("main", "msg3");
}

bool LoginController::isWaiting() const {
    const auto* waiting = reader->find("waiting");
    return waiting && waiting->isVisible();
}

void LoginController::setWaiting(bool isWaiting) {
    auto* waiting = reader->find("waiting");
    if (!waiting) return;
    waiting->setVisible(isWaiting);
    waiting->unschedule("login_waiting");
    if (isWaiting)
        waiting->scheduleOnce(
            "login_waiting", [waiting](float) { waiting->setVisible(false); }, LongestWait);
}
