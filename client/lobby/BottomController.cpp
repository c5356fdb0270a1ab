/*
 * Fills the lobby's bar from the layout and the session and keeps it current while the lobby is
 * open. Entering finds the nodes, subscribes to two notifications, wires the buttons, lays out the
 * row and draws the data already held before it asks the services about the score. Later
 * notifications run through the same drawing methods, which can therefore be repeated at any time.
 * Session keys carry what must outlast this controller: the session of a waiting message, the last
 * score drawn and whether the activity mark has been seen.
 */
#include "lobby/BottomController.h"

#include "engine/device/Device.h"
#include "engine/scene/Action.h"
#include "engine/scene/Notifications.h"
#include "engine/ui/Text.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/user2.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace {

constexpr engine::Color3 LowScoreColor{255, 0, 0};
constexpr engine::Color3 ScoreColor{246, 255, 224};
constexpr std::int64_t LowScore = 999;
constexpr float ButtonStep = 90;

UserManager* session() { return UserManager::getInstance(); }

// Empty when no message waits, which is also what hides the inbox mark.
std::string waitingSession() { return session()->getStringForKey("push_msg_session"); }

// The closing show leaves the node visible in whatever phase the blinking ends. Stopping first
// keeps two blinks from running on one node.
void blink(engine::Node* node, float seconds, int times) {
    node->stopAllActions();
    node->runAction(engine::sequence({engine::blink(seconds, times), engine::show()}));
}

} // namespace

void BottomController::onEnter() {
    QELController::onEnter();
    MainUtil::setBackgroundImage(reader.get());
    nicknameLabel = reader->find<engine::Label>("nicknameLabel");
    scoreLabel = reader->find<engine::Label>("scoreLabel");
    scoreIcon = reader->find("scoreIcon");
    inboxDot = reader->find("inboxDot");
    // The handlers use these four nodes unchecked, so neither observers nor buttons are set up
    // when one is missing.
    if (!nicknameLabel || !scoreLabel || !scoreIcon || !inboxDot)
        return engine::log("the lobby's bar lacks a name, a score or a message mark");

    engine::notifications().observe(
        "refreshData", [this](const std::any&) { refreshData(); }, this);
    engine::notifications().observe(
        "newPushMsg", [this](const std::any&) { newPushMsg(); }, this);

    ui::setShortText(nicknameLabel.get(), session()->getUser()->realName);
    bindButtons();
    showVersion();
    layOutRow();
    refreshData();
    GameServices::refreshScore();
    // The value 1 also makes the main controller choose the other dashboard layout.
    reader->setNodeVisiable("roomCardBtn", session()->getIntegerForKey("home") == 1);
}

void BottomController::onExit() {
    // The observers capture this controller, so they must be gone before it is.
    engine::notifications().removeAll(this);
    QELController::onExit();
}

// --- Buttons

bool BottomController::open(const std::string& screen) {
    return qel::QELDirector::getInstance()->addNode(owner(), "layout/" + screen + ".qel");
}

void BottomController::bindButtons() {
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    reader->addClickEventListener("scoreBtn", [bus] { bus->invoke("showMarket", ""); });
    reader->addClickEventListener("userBtn", [this] { openProfile(); });
    reader->addClickEventListener("inboxBtn", [this] { openInbox(); });
    reader->addClickEventListener("rankBtn", [this] { open("rank"); });
    reader->addClickEventListener("weChatServiceBtn", [bus] { bus->invoke("show", "wechatservice"); });
    reader->addClickEventListener("mobileBtn", [this] { open("mobileapp"); });
    // The activity button reacts only in layouts that have the mark. The mark shows until the
    // screen has really opened once; a failed attempt leaves it in place.
    if (engine::Node* dot = reader->find("dot")) {
        dot->setVisible(session()->getBoolForKey("had_red_dot", true));
        reader->addClickEventListener("hdBtn", [this] {
            if (!open("activity")) return;
            session()->setBoolForKey("had_red_dot", false);
            reader->setNodeVisiable("dot", false);
        });
    }
}

void BottomController::openProfile() {
    const std::string page = session()->getStringForKey(preference::ProfilePage, "info");
    // Any value but the two named ones, also a missing one, leads to the general page.
    open(page == "score" ? "userscore" : page == "props" ? "userproperty" : "userinfo");
}

// The chat marks the session of the message that waits, also when it came while the lobby was open. It reads which one
// when it opens.
void BottomController::openInbox() {
    const std::string waiting = waitingSession();
    const std::string earlier = session()->getStringForKey("new_msg_session");
    if (!waiting.empty()) session()->setStringForKey("new_msg_session", waiting);
    // The key had to be set before the chat opened. If it did not open, the earlier value returns
    // and the message still counts as waiting, so its mark stays.
    if (!open("social")) return session()->setStringForKey("new_msg_session", earlier);
    session()->setStringForKey("push_msg_session", "");
    inboxDot->setVisible(false);
}

void BottomController::showVersion() {
    std::string version = engine::device::version();
    // Only a version announced in the session makes the label react to a tap. The listener keeps
    // its own copy of the command and does not depend on that object later.
    if (const AppVersion* newest = session()->version) {
        reader->addClickEventListener("versionLabel", [command = newest->command] {
            fn::FunctionFactory::getInstance()->invoke(command, fn::Source::Server);
        });
        version += ui::text("version_newer");
    }
    reader->setTextFormatString("versionLabel", version);
}

// From the settings button leftwards, without gaps.
void BottomController::layOutRow() {
    std::vector<engine::Node*> row;
    // A button that the layout lacks is skipped and an unwanted one is hidden. Neither takes a
    // place, so the next one closes up.
    const auto offer = [&](const char* name, bool isWanted = true) {
        engine::Node* button = reader->find(name);
        if (!button) return;
        button->setVisible(isWanted);
        if (isWanted) row.push_back(button);
    };
    offer("settingBtn");
    offer("inboxBtn");
    offer("addFriBtn");
    offer("recommendBtn", session()->getIntegerForKey(preference::Recommendations) != 0);
    offer("rankBtn", session()->getIntegerForKey(preference::Rankings) != 0);
    // The first button found keeps its place and the others count from it. Without the recommend
    // button, the rank button has index 3 and stands 3 * 90 = 270 to the left.
    for (std::size_t i = 1; i < row.size(); ++i)
        row[i]->setPosition(row[0]->position() - engine::Vec2(ButtonStep * float(i), 0));
    reader->setNodeVisiable("weChatServiceBtn", false);
    reader->setNodeVisiable("mobileBtn", false);
    reader->setNodeVisiable("earnBtn", session()->getIntegerForKey(preference::Earnings) != 0);
}

// --- The user

void BottomController::refreshData() {
    refreshScore();
    onUserAvatar(false);
}

// The hall may have booked coins by itself, such as a match's prize.
void BottomController::newPushMsg() {
    inboxDot->setVisible(true);
    GameServices::refreshScore();
}

void BottomController::onUserAvatar(bool) {
    auto* avatar = reader->find<engine::Sprite>("avatar");
    if (!avatar) return;
    MainUtil::showSelfAvatar(avatar, {55, 55}, this);

    constexpr const char* Name = "medals";
    engine::Node* frame = avatar->parent();
    // The medals hang beside the avatar in its parent, not in the avatar itself. The fixed name
    // finds the set of the last call, without which they would pile up with each refresh.
    if (engine::Node* old = frame->childByName(Name)) old->removeFromParent();
    engine::Node* medals = engine::Node::create();
    frame->addChild(medals, 100, Name);
    MainUtil::showMedals(medals, avatar->position() - engine::Vec2(15, 28), session()->getUser()->medals, 0.5f);
}

void BottomController::refreshScore() {
    User* user = session()->getUser();
    ui::setShortText(nicknameLabel.get(), user->realName);
    onUserAvatar(false);
    inboxDot->setVisible(!waitingSession().empty());
    // Stores the new score and compares the old one in a single step. On the first call the
    // optional is empty and differs from every score, even 0, so the text is drawn at least once.
    if (std::exchange(shownScore_, user->score) == user->score) return; // it may still blink
    scoreLabel->setText(qel::StringUtil::getNumberByEurope(user->score));
    ui::shrinkTo(scoreLabel.get(), reader->getPropertyFloat("scoreWidth"));
    // Must be read before the next line overwrites it; the comparison at the end needs the old
    // value.
    const double lastScore = session()->getDoubleForKey("lastScore");
    session()->setDoubleForKey("lastScore", double(user->score));

    // 999 is still low, 1000 is not. Both nodes are made visible because a blink stopped halfway
    // may have left them hidden.
    const bool isLow = user->score <= LowScore;
    for (engine::Node* node : {scoreIcon.get(), static_cast<engine::Node*>(scoreLabel.get())}) {
        node->stopAllActions();
        node->setVisible(true);
        if (isLow) blink(node, 3, 6);
    }
    scoreLabel->setColor(isLow ? LowScoreColor : ScoreColor);
    // Runs after the low-score blink and replaces it on the label only. From 500 to 800 the icon
    // blinks six times in three seconds, while the label blinks four times in one.
    if (std::trunc(lastScore) < double(user->score)) blink(scoreLabel.get(), 1, 4);
}
