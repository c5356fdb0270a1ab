/*
 * Builds the table's screen, ties the layout to actions and keeps what is visible in step with the
 * session. onInitView makes the nodes first, because binding and refreshing use them. onInitEvent
 * connects buttons, posted chat and card events with messages to the server and with methods of
 * the table. The view methods after that show or hide panels according to the state of the table
 * and the turn.
 */
#include "engine/draw/Sprite.h"
#include "engine/scene/Notifications.h"
#include "engine/ui/Button.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardSprite.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker/kit/PokerPlayerController.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/kit/PokerSoundUtil.h"
#include "poker/kit/PokerTableTopController.h"
#include "poker/table/PokerTableController.h"
#include "session/UserManager.h"
#include "tables/Plate.h"
#include "tables/TableParts.h"
#include "ui/ShortText.h"

using engine::Node;
using engine::Vec2;
using qel::QELVisibleRect;

namespace {

constexpr float AboveTheFelt = 250; // of the screen's height
// From back to front among nodes of one parent: actions 3100, notices 3200, panels 5000, the top
// bar 5100. A panel thus covers the actions, while the top bar stays in front of it.
constexpr int PanelZ = 5000;
constexpr int TopBarZ = 5100;
constexpr int ActionsZ = 3100;
constexpr int NoticeZ = 3200;

} // namespace

// --- Building it

void PokerTableController::onInitView() {
    // The order counts: buildTable hangs its nodes on scene_, and refreshPlayerScore asks
    // tableNode_ for a timer.
    scene_ = owner();
    buildTable();
    bindLayout();
    refreshPlayerScore();
}

void PokerTableController::buildTable() {
    const auto layer = [](Node* parent, int z) {
        Node* node = Node::create();
        node->setAnchorPoint({0, 0});
        parent->addChild(node, z);
        return node;
    };
    // The felt gets 5 and this node 10, so the table with its cards lies over the felt. The 5 of
    // the card node counts within the table's node.
    tableNode_ = layer(scene_, 10);
    cardNode_ = layer(tableNode_, 5);
    cardNode_->setName("nodeCard");

    scene_->addChild(tables::background());
    engine::Sprite* felt = tables::felt(QELVisibleRect::getVisibleSize().height - AboveTheFelt);
    scene_->addChild(felt, 5);
    constexpr float LeftOfTheCoins = 120; // of who sits above
    // The tips are a child of the felt and scaled with it, so the distance is divided by the
    // scale: at 1.5, 80 of the felt's units are 120 on the screen.
    if (Node* tips = felt->childByName("tipPlace"))
        tips->setPositionX(tips->position().x - LeftOfTheCoins / felt->scaleX());
    centerTitle_ = engine::as<engine::Sprite>(felt->childByName(tables::FeltTitle));
}

void PokerTableController::bindLayout() {
    const auto place = [this](const char* name, int z, bool visible) {
        // A name that the layout does not have is passed over.
        if (Node* node = reader->find(name)) {
            node->setZOrder(z);
            node->setVisible(visible);
        }
    };
    place("nodeActionTab", ActionsZ, true);
    place("topLayer", TopBarZ, true);
    place("nodeNotice", NoticeZ, false);
    // Starts hidden, which viewAutoBtnShow takes as the sign that auto play is off.
    place("nodeAuto", NoticeZ, false);
    for (const char* panel : {"nodeInvite", "nodeBegin", "nodeResult"})
        place(panel, PanelZ, false);

    // May be null, so it is checked before use.
    topBar_ = qel::findController<PokerTableTopController>(reader->find("topLayer"));
    if (topBar_) topBar_->setParent(this);

    // A match is known by an id above 0. It has no invite button, and its label names the match in
    // place of the table.
    const bool isMatch = table_->matchId > 0;
    setPanelVisible("inviteBtn", !isMatch);
    reader->setLabelString("inviteLabel", qel::StringUtil::formatInt(qel::QELDirector::getInstance()->getResource(
                                                                         "poker", isMatch ? "msg95" : "msg93"),
                                                                     isMatch ? table_->matchId : table_->tableId));

    tables::Plate::under(reader->find<engine::Label>("scoreLabel"), tables::Plate::Wood, tables::Plate::CoinDigits);
    auto* bet = reader->find<engine::Label>("betLabel");
    // The rest needs the bet label for its place and parent. Steps that do not need it belong
    // above this line.
    if (!bet) return;
    tables::Plate::under(bet, tables::Plate::Wood, tables::Plate::BetDigits);
    bet->setOpacity(230);
    bet->setScale(0.6f); // a gap stays to the hand above
    bet->setZOrder(100);
    // An invisible button 52 below the label takes the click. In the fast game viewShowBetDetail
    // is empty, so the click opens nothing there.
    engine::Button* area = engine::Button::create("btn_jixuyouxi.png", "", "", engine::PictureSource::Frame);
    area->setOpacity(0);
    area->setPosition(bet->position() - Vec2(0, 52));
    area->setOnClick(tables::withClick([this](engine::Widget*) { viewShowBetDetail(); }));
    bet->parent()->addChild(area, 3830);
}

void PokerTableController::onInitEvent() {
    // The clock's node lends its timer to the connection, once a second. The layout has to keep a
    // node of this name, or keepAlive is not scheduled here.
    if (Node* clock = reader->find("clockLabel"))
        clock->schedule(
            KeepAliveTimer, [this](float) { line_.keepAlive(); }, 1);
    reader->addClickEventListener("inviteBtn", [this] {
        // For table 17 the window is given "room 17 0 0".
        qel::QELDirector::getInstance()->openWindow(scene_, "layout/invitetype.qel",
                                                    qel::StringUtil::formatInt("room %d 0 0", table_->tableId));
    });
    reader->addClickEventListener("beginBtn", [this] {
        onWebSocketSendJoinMsg();
        setPanelVisible("nodeBegin", false);
    });
    reader->addClickEventListener("cancelAutoBtn", [this] {
        // The panel closes right after sending, without waiting for an answer.
        onWebSocketSendAutoMsg(false);
        viewAutoBtnClose();
    });
    reader->addClickEventListener("scoreBtn",
                                  [] { fn::FunctionFactory::getInstance()->invoke("showMarket", std::string()); });
    viewPlayerMatching();

    engine::notifications().observe(
        PokerChatMessage::Posted,
        [this](const std::any& payload) {
            // The pointer form of any_cast gives null for a payload of another type, which is then
            // ignored and throws nothing.
            if (const auto* message = std::any_cast<PokerChatMessage>(&payload)) onWebSocketSendChatMsg(*message);
        },
        this);
    engine::notifications().observe(
        PokerCardEvent::Linked, [this](const std::any&) { cardRelate(); }, this);
    engine::notifications().observe(
        PokerCardEvent::Reset,
        [this](const std::any& payload) {
            if (const auto* event = std::any_cast<PokerCardEvent>(&payload)) cardRelateReset(event->reset);
        },
        this);
}

// --- What it shows

void PokerTableController::removeFromScene(const char* name) {
    if (Node* node = scene_->childByName(name)) node->removeFromParent();
}

void PokerTableController::refreshData() {
    UserManager* session = UserManager::getInstance();
    const User& user = session->user;
    // Without a seat of his own there is no player to update; the popup and the player's own line
    // below still follow the session.
    if (PokerPlayer* mine = players()->getMine()) {
        mine->avatar = user.avatar;
        mine->gender = user.gender;
        mine->level = user.level;
        mine->score = user.score;
        if (mine->controller) mine->controller->score(user.score);
    }
    // Having exactly the minimum is enough to take the popup away.
    if (user.score >= table_->minScore) removeFromScene(LowScorePopup);
    refreshPlayerScore();
}

void PokerTableController::refreshPlayerScore() {
    constexpr float WidestName = 390; // the stake stands beside it
    if (auto* name = reader->setLabelString("ownName", ui::onOneLine(UserManager::getInstance()->user.realName)))
        ui::cutToWidth(name, WidestName);
    // The session has the new score as soon as the result is worked through. Showing it now would
    // give the outcome away before the amounts appear; showCoins calls this method again when they
    // do.
    if (tableNode_->isScheduled(CoinsTimer)) return; // they come with all amounts
    reader->setLabelString("scoreLabel", qel::StringUtil::getNumberByEurope(UserManager::getInstance()->user.score));
}

void PokerTableController::viewBeginBtnShow() {
    Node* panel = reader->find("nodeBegin");
    if (!panel) return;
    panel->setVisible(true);
    panel->removeAllChildren();
    engine::Button* start =
        tables::touchButton("game_big_button", QELVisibleRect::center() + Vec2(0, -110), [this, panel] {
            onWebSocketSendJoinMsg();
            panel->setVisible(false);
        });
    start->addChild(tables::picture("startgame.png", Vec2(start->contentSize()) / 2), 1);
    cardNode_->addChild(start, 1100, "startBtn");
}

// A friend room waits for friends as long as a seat is free.
void PokerTableController::viewInviteShow() {
    // With playerCount 3 and two players at the table it waits; the third ends that, and so does
    // othersPlay.
    const bool isWaiting = table_->level == PokerTable::FriendRoom && !table_->othersPlay &&
                           int(players()->getPlayers().size()) < table_->playerCount;
    const Node* panel = reader->find("nodeInvite");
    auto* button = reader->find<engine::Widget>("inviteBtn");
    // Done when the panel goes from hidden to shown, so that further calls while it is open do not
    // start it again.
    if (isWaiting && button && panel && !panel->isVisible()) tables::restAtFirst(button);
    setPanelVisible("nodeInvite", isWaiting);
}

void PokerTableController::viewAutoBtnShow() {
    Node* panel = reader->find("nodeAuto");
    // The visible panel is the mark that auto play is on. A second call ends here, so neither the
    // sound nor the reset of the cards is repeated.
    if (!panel || panel->isVisible()) return;
    panel->setVisible(true);
    turn_.setAutoPlay(true);
    PokerCardGroup::inhandCardPullReset();
    if (topBar_) topBar_->setRobotEnable(false);
    PokerSoundUtil::playAutoEffect();
}

void PokerTableController::viewAutoBtnClose() {
    Node* panel = reader->find("nodeAuto");
    // It is not asked whether the panel was open: with a panel in the layout, each call turns auto
    // play off and the robot button on. A caller that wants the button off has to switch it off
    // afterwards, as onEnd does.
    if (!panel) return;
    panel->setVisible(false);
    turn_.setAutoPlay(false);
    if (topBar_) topBar_->setRobotEnable(true);
}
