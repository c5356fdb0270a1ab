#include "lobby/MainController.h"

#include "engine/scene/Action.h"
#include "engine/scene/Director.h"
#include "engine/scene/Input.h"
#include "engine/scene/Notifications.h"
#include "lobby/DashboardController.h"
#include "session/UserManager.h"
#include "ui/ConfirmController.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/user2.h"

namespace {

constexpr const char* Dashboard = "dashboard";
constexpr const char* DailyData = "/rest/game2/dailydata";
constexpr float DialogDelay = 1; // the lobby is seen before anything covers it
constexpr float SecondsBetweenLooks = 10;
constexpr int DialogTag = 1;

// Kinds of notices that each user sees once: on a board of their own, or as a plain message.
constexpr int BoardOnce = 2;
constexpr int MessageOnce = 3;

fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }

} // namespace

void MainController::onEnter() {
    QELController::onEnter();
    UserManager* session = UserManager::getInstance();
    MainUtil::setBackgroundImage(reader.get());
    addDashboard();
    reader->addClickEventListener("exitButton", [this] { confirmExit(); });
    // An outside login module confirms a sign-out by itself and then tells us, from a thread of its own.
    qel::QELDirector::getInstance()->addFunction(
        "main",
        [this](const std::string& command) {
            if (command == "logout") logout();
        },
        this);
    session->loadDailyData(DailyData, this, [this] { showDialogsSoon(); });
    owner()->schedule(
        "next day", [this](float) { lookForNextDay(); }, SecondsBetweenLooks);
    bus()->invoke("iap", "init");
    WaitingController::hideGlobalWaitting();
    session->setBoolForKey("need_clear_texture", false);
    session->setIntegerForKey("zone_type", 0); // a table left later leads here, not to a zone list
}

void MainController::onExit() {
    engine::notifications().removeAll(this);
    QELController::onExit();
}

void MainController::addDashboard() {
    // A lobby that another scene had covered has one already.
    if (engine::Node* old = owner()->childByName(Dashboard)) old->removeFromParent();
    const bool isRoomHall = UserManager::getInstance()->getIntegerForKey("home") == 1;
    qel::QELDirector* director = qel::QELDirector::getInstance();
    engine::Node* dashboard = director->addNode(owner(), isRoomHall ? "layout/dashboard1.qel" : "layout/dashboard.qel");
    if (!dashboard) dashboard = director->addNode(owner(), "layout/dashboard.qel");
    if (!dashboard) return;
    dashboard->setName(Dashboard);
    dashboard->setZOrder(5);
}

void MainController::confirmExit() {
    const std::string module = UserManager::getInstance()->getStringForKey("thirdlogin_type");
    if (!module.empty() && bus()->invoke(module, "logoutConfirm") == "true") return;
    qel::QELDirector::getInstance()->prepare("layout/login.qel");
    ConfirmController::confirm(ui::text("msg37"), [this](engine::Widget*) { logout(); });
}

void MainController::logout() {
    bus()->invoke("user", "logout");
    UserManager::getInstance()->noticePending = true;
}

// Nobody reads them who is on his way to a game. They wait until he comes back.
void MainController::showDialogsSoon() {
    const auto show = [this] {
        const auto* games = qel::findController<DashboardController>(owner()->childByName(Dashboard));
        const bool isLeaving = engine::director().isInTransition() || (games && !games->clickEnabled);
        isLeaving ? showDialogsSoon() : onDialog();
    };
    owner()->stopActionByTag(DialogTag); // of the last time
    engine::Action* dialogs = engine::sequence({engine::wait(DialogDelay), engine::call(show)});
    dialogs->setTag(DialogTag);
    owner()->runAction(dialogs);
}

// Not for who has no data at all: the lobby has asked for them when it was entered.
void MainController::lookForNextDay() {
    UserManager* session = UserManager::getInstance();
    if (session->dataDay < 0 || !session->isNextDay()) return;
    const engine::Node* exit = reader->find("exitButton");
    const engine::Vec2 middle = exit ? exit->toWorldSpace(engine::Vec2(exit->contentSize()) / 2) : engine::Vec2();
    if (exit && engine::input().isCovered(exit, middle)) return;
    session->loadDailyData(DailyData, this, [this] { showDialogsSoon(); });
}

void MainController::onDialog() {
    UserManager* session = UserManager::getInstance();
    if (!showNotice(Message::PopupKind) && !showNotice(MessageOnce) && !showNotice(BoardOnce)) {
        session->setDoubleForKey("lastScore", double(session->getUser()->score));
        if (session->giftDay >= 1)
            qel::QELDirector::getInstance()->addNode(owner(), "layout/dailygift.qel");
        else if (session->version)
            announceVersion(*session->version);
    }
    checkLevel();
    // What the last rounds have brought may be known only now.
    engine::notifications().remove("refreshData", this);
    engine::notifications().observe(
        "refreshData", [this](const std::any&) { checkLevel(); }, this);
}

// Once for each version.
void MainController::announceVersion(const AppVersion& version) {
    UserManager* session = UserManager::getInstance();
    if (version.versionCode <= session->getIntegerForKey("new_version")) return;
    const auto upgrade = [command = version.command](auto*) { bus()->invoke(command, fn::Source::Server); };
    switch (version.upgradeMode) {
    case 1:
        ConfirmController::confirmRes("main", "version_upgrade", upgrade);
        break;
    case 2:
        MessageController::tipRes("main", "version_upgrade_tip");
        break;
    case 3:
        MessageController::showRes("main", "version_upgrade_force", upgrade);
        break;
    default:
        break;
    }
    session->setIntegerForKey("new_version", version.versionCode);
}

// The level dialog stores the level that it has shown.
void MainController::checkLevel() {
    UserManager* session = UserManager::getInstance();
    if (session->getIntegerForKey(preference::LevelNews, 1) == 0) return;
    const User* user = session->getUser();
    const int seenLevel = session->getIntegerForKey("original_level_value", -1);
    if (seenLevel == -1)
        session->setIntegerForKey("original_level_value", user->level);
    else if (user->level > seenLevel &&
             session->getBoolForKey(("enable_showlevel_" + std::to_string(user->id)).c_str(), true))
        qel::QELDirector::getInstance()->addNode(owner(), "layout/userlevel.qel");
}

bool MainController::showNotice(int kind) {
    UserManager* session = UserManager::getInstance();
    const auto list = session->notices.find(kind);
    if (list == session->notices.end() || list->second.empty()) return false;
    const Message* notice = list->second.front();
    const auto openBoard = [&] {
        qel::QELDirector::getInstance()->addNode(owner(), "layout/notice.qel", std::to_string(kind));
        return true;
    };

    if (kind == Message::PopupKind && session->noticePending) {
        session->noticePending = false;
        return openBoard();
    }
    const std::string viewed = "notice_viewed_" + std::to_string(notice->id);
    if (session->getBoolForKey(viewed.c_str())) return false;
    session->setBoolForKey(viewed.c_str(), true);
    if (kind == BoardOnce) return openBoard();
    if (kind != MessageOnce) return false;
    MessageController::show(nullptr, notice->content);
    return true;
}
