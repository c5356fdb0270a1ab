/*
 * Runs the landlord table's top bar. The table's states come in through the do... methods and
 * decide which parts show, while presses on the auto-play, quit and help buttons go back to the
 * BaseGameLayer that table() finds. everySecond drives the clock and the ticker, which puts a
 * pending notice before the advice gathered in onEnter.
 */
#include "landlord/hud/GameTopController.h"

#include "engine/device/Device.h"
#include "engine/scene/Action.h"
#include "framework/StringUtil.h"
#include "landlord/hud/LandlordTalk.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "room/NetworkManager.h"
#include "session/GameTypes.h"
#include "session/UserManager.h"
#include "tables/GameUtils.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"

namespace {

constexpr int NormalGame = 1;

// The auto-play button tells by its opacity what a press does.
constexpr int HandsOver = 250;
constexpr int TakesBack = 200;

// One idle second in 16 starts a piece, so the strip rests for about 16 seconds on average.
constexpr int OneIn = 16; // seconds bring a piece of advice
constexpr float SecondsOfAdvice = 5;

} // namespace

GameTopController::GameTopController()
    : TableTopController(landlordTable) {}

// Two steps up: the bar's node hangs in the GameBarLayer, and that in the table. Null when a step
// is missing or the top one is another kind of node, so callers check.
BaseGameLayer* GameTopController::table() const {
    const engine::Node* bar = owner() ? owner()->parent() : nullptr;
    return bar ? engine::as<BaseGameLayer>(bar->parent()) : nullptr;
}

void GameTopController::onEnter() {
    TableTopController::onEnter();
    const BaseGameLayer* layer = table();
    // Comes before the title and the advice, which both read place_.
    build(layer ? tables::Place{layer->m_pZone, layer->m_iRoomId, layer->m_iMatchId} : tables::Place{});
    if (place_.zone) setTitle(place_.zone->gameType, place_.zone->kind);
    collectAdvice();
    showsNotices_ = UserManager::getInstance()->getBoolForKey("enable_notice", true);

    MainUtil::setBtnEnableWithOpacity(button("robotBtn"), true);
    // Must have the last word on the button's opacity, which toggleAutoPlay reads back as its
    // state.
    setRobotEnable(true);
    reader->addClickDelayEventListener("robotBtn", 1, [this] { toggleAutoPlay(); }); // a double tap means one
    reader->addClickEventListener("quitBtn", [this] { askToQuit(); });
    reader->addClickEventListener("helpBtn", [this] { showHelp(); });
}

void GameTopController::onCommand(const std::string& command) {
    if (command == "quit") askToQuit();
}

// --- What the table is doing

void GameTopController::endRound() {
    showHideBtns(false);
    hideChat();
}

void GameTopController::doPlaying() {
    canCount_ = true;
    showHideBtns(true);
}

void GameTopController::doReconnection() {
    canCount_ = false;
    showHideBtns(true);
    reader->setNodeVisiable("countNode", false);
}

void GameTopController::doVerdict() {
    forgetQuestion();
    auto* strip = reader->find("noticeNode");
    if (!strip) return;
    strip->stopAllActions();
    strip->setVisible(false);
}

// --- Auto-play

void GameTopController::setRobotEnable(bool enabled) {
    if (auto* robot = button("robotBtn")) robot->setOpacity(enabled ? HandsOver : TakesBack);
}

void GameTopController::toggleAutoPlay() {
    BaseGameLayer* layer = table();
    const auto* robot = button("robotBtn");
    if (!layer || !robot) return;
    // Read before setRobotEnable changes it. At 250 the press hands over and leaves 200; at 200 it
    // takes back and leaves 250.
    const bool handsOver = robot->opacity() == HandsOver;
    setRobotEnable(!handsOver);
    handsOver ? layer->tuoguanCallback() : layer->quxiaotuoguanCallback(nullptr);
}

// --- The way out

void GameTopController::askToQuit() {
    if (!isInRound()) return quitGame();
    askToLeave(owner(), [this] { quitGame(); });
}

bool GameTopController::isInRound() const { return table() && table()->m_bRoundRunning; }

void GameTopController::quitGame() {
    BaseGameLayer* layer = table();
    if (!layer) return;
    // Set before quitRoom, so that whatever the leaving sets off finds the flag up.
    layer->isLeaving = true;
    NetworkManager::sharedNetworkManager()->quitRoom();
}

void GameTopController::showHelp() {
    if (!table() || !place_.zone) return;
    const GameType& game = gameOfType(place_.zone->gameType);
    if (game.article > 0) GameUtils::showHelp(table(), game.type, game.article);
}

// --- The ticker

void GameTopController::collectAdvice() {
    // Asks for numbered keys from 0 on, so 30 means notice_0_all to notice_29_all. Numbers without
    // a text are skipped and may leave gaps.
    const auto collect = [this](const char* key, int count) {
        for (int i = 0; i < count; ++i)
            if (std::string text = game_.text(qel::StringUtil::fill(key, i)); !text.empty())
                notices_.push_back(std::move(text));
    };
    collect("notice_%d_all", 30);
    collect(place_.zone && place_.zone->gameType == NormalGame ? "notice_%d_jd" : "notice_%d_lz", 10);
    if (UserManager::getInstance()->containUserService(0)) collect("notice_%d_pay", 5);
}

void GameTopController::onNotice(const std::string& content, const std::string&) {
    // Hides the strip only when a notice gives way to nothing; an empty one on top of none leaves
    // running advice alone.
    if (content.empty() && !pendingNotice_.empty()) reader->setNodeVisiable("noticeNode", false);
    pendingNotice_ = content;
}

void GameTopController::everySecond() {
    showClock();
    auto* strip = reader->find("noticeNode");
    auto* label = reader->find<engine::Label>("noticeLabel");
    if (!showsNotices_ || !strip || !label) return;
    if (table() && table()->childByName(tables::PartOfResult)) return; // the verdict falls there
    if (!pendingNotice_.empty()) {
        // Advice may still be running, and its closing hide() would take the notice away after its
        // five seconds.
        strip->stopAllActions();
        strip->setVisible(true);
        return ui::setTwoLines(label, pendingNotice_);
    }
    // Advice never cuts off advice: the strip has to be hidden before a new piece is drawn.
    if (notices_.empty() || strip->isVisible() || engine::randomInt(1, OneIn) != 1) return;
    // Both ends can be drawn, as the next line relies on too, so 5 of the 11 numbers are odd and
    // choose notice_say1.
    const char* speaker = engine::randomInt(0, 10) % 2 == 1 ? "notice_say1" : "notice_say0";
    const std::string& advice = notices_[std::size_t(engine::randomInt(0, int(notices_.size()) - 1))];
    ui::setTwoLines(label, game_.text(speaker) + advice);
    strip->runAction(engine::sequence({engine::show(), engine::wait(SecondsOfAdvice), engine::hide()}));
}
