/*
 * Connects to a room and passes its messages to the table. initLayer shows the loading layer and
 * opens the connection; update takes events from the queue and gives them to one dispatch for
 * connection notices or the other for room messages. line_ decides which notices still count.
 * m_pCurLayer changes from the loading layer to the table only when the slide ends, so table() is
 * null before that, and hasSeat_ remembers a round that was announced in the meantime. The ways
 * out run through the closures of toHall and leave.
 */
#include "landlord/table/GameScene.h"

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/device/Device.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Action.h"
#include "engine/scene/Input.h"
#include "engine/store/Files.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "landlord/hud/LoadingLayer.h"
#include "landlord/table/GameConfig.h"
#include "landlord/table/LaiziGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/MessageGate.h"
#include "landlord/table/NormalGameLayer.h"
#include "landlord/table/VisibleRect.h"
#include "room/EventManager.h"
#include "room/NetworkManager.h"
#include "session/UserManager.h"
#include "tables/SpentItems.h"
#include "tables/Waiting.h"
#include "ui/MessageController.h"

using engine::Vec2;
using protocol::RMessageWrapper;

namespace {

constexpr const char* TableSheets = "layout/table_sheets.qel";
constexpr int NormalGame = 1;
constexpr int ChatPhrases = 12;
constexpr int ChargeSpinner = 118;
constexpr float PingSeconds = 5;
constexpr float MostSilence = 20;
constexpr float SecondsToNextTry = 2; // to connect

void track(const char* event) { fn::FunctionFactory::getInstance()->invoke("track", event); }

void quitRoom() { NetworkManager::sharedNetworkManager()->quitRoom(); }

// The form in which the room server expects the time.
int timeStamp() {
    const std::tm now = engine::device::localTime();
    return now.tm_sec + 60 * now.tm_min + 3600 * now.tm_hour + 24 * now.tm_mday;
}

} // namespace

engine::Scene* GameScene::scene(Zone* zone, int roomId, const std::string& url, int matchId) {
    engine::Scene* scene = engine::Scene::create();
    scene->addChild(engine::make<GameScene>(zone, roomId, url, matchId));
    return scene;
}

GameScene::GameScene(Zone* zone, int roomId, std::string url, int matchId)
    : m_pZone(zone)
    , m_iRoomId(roomId)
    , m_iMatchId(matchId)
    , m_sUrl(std::move(url)) {
    // Without it update would not run, and no event would leave the queue.
    scheduleUpdate();
}

void GameScene::onEnter() {
    Layer::onEnter();
    qel::QELDirector::getInstance()->loadResource("game", "layout/ddz_game_resource.qel");
    qel::QELDirector::getInstance()->loadResource("ddz", "layout/ddz_resource.qel");
    // The table's pictures come while it connects.
    waiting_ = engine::spriteFrames().addSheetIfThere("ui/waiting.plist");
    qel::QELDirector::getInstance()->prepare(
        TableSheets, [this](const std::string&) { hasPictures_ = true; }, this);
    std::vector<std::string>& phrases = UserManager::getInstance()->chatPhrases;
    // The phrases belong to the user manager and outlast the scene, so a later table finds them
    // filled.
    if (phrases.empty())
        for (int i = 1; i <= ChatPhrases; ++i)
            phrases.push_back(tables::resource(qel::StringUtil::fill("chat_msg%d", i).c_str()));
    track("trackBeginPage GameScene");

    addChild(tables::background(), 0);
    initLayer();
    // The timer runs from the start; checkLive itself does nothing until a table has a round
    // running.
    schedule(
        "checkLive", [this](float) { checkLive(); }, PingSeconds);
}

void GameScene::onExit() {
    Layer::onExit();
    track("trackEndPage GameScene");
}

void GameScene::initLayer() {
    LoadingLayer* loading = LoadingLayer::create();
    m_pCurLayer = loading;
    addChild(loading, 1);
    engine::input().addListener(loading, engine::KeyListener{.onReleased = [leave = leave()](engine::KeyEvent& event) {
                                    if (event.key == engine::KeyCode::Back) leave();
                                }});
    NetworkManager::sharedNetworkManager()->connectRoom(m_sUrl);
}

// The cast gives null for the loading layer, and the weak pointer is empty once its layer is gone,
// so callers check the result.
BaseGameLayer* GameScene::table() const { return engine::as<BaseGameLayer>(m_pCurLayer.get()); }

void GameScene::hallCallback() {
    const bool cameFromZones = UserManager::getInstance()->getIntegerForKey("zone_type") != 0;
    qel::QELDirector::getInstance()->replaceScene(cameFromZones ? "layout/zone.qel" : "layout/main.qel",
                                                  "TransitionMoveInR", 0.5f);
}

std::function<void()> GameScene::toHall() {
    return [scene = engine::Weak<GameScene>(this)] {
        // Test and mark are one step: whoever asks second finds Left and stops, so the scene is
        // not replaced twice.
        if (!scene || std::exchange(scene->line_, Line::Left) == Line::Left) return;
        const bool isHere = scene->isRunning(); // the next scene may have sent away what he was to read first
        const bool isSignedIn = !UserManager::getInstance()->user.sessionId.empty(); // else the login screen comes
        if (isHere && isSignedIn) hallCallback();
    };
}

std::function<void()> GameScene::leave() {
    // toHall goes first: line_ is then Left when the connection closes, and dispatch drops the
    // notice of it.
    return [toHall = toHall()] {
        toHall();
        quitRoom();
    };
}

// --- The connection

void GameScene::update(float seconds) {
    // Counts on while the pictures are still loading; an event of either kind sets it back to
    // zero.
    silence_ += seconds;
    if (!hasPictures_) return;
    const std::unique_ptr<GameEvent> event = EventManager::sharedEventManager()->out();
    if (!event) return;
    silence_ = 0;
    if (const RMessageWrapper* message = event->getRoomMessage()) dispatch(*message);
    if (const GameMessage* notice = event->getGameMessage()) dispatch(*notice);
}

void GameScene::checkLive() {
    if (!table() || !table()->m_bRoundRunning) return;
    tables::send(RMessageWrapper::RPing,
                 [](RMessageWrapper& message) { message.mutable_ping()->set_time(timeStamp()); });
    engine::log("msg delay time %d", int(silence_));
    // Looked at every 5 seconds, so during a round the room is left between 20 and 25 seconds
    // after the last event.
    if (silence_ < MostSilence) return;
    engine::log("client timeout %d", int(silence_));
    quitRoom();
}

void GameScene::dispatch(const GameMessage& notice) {
    // After a refusal the closing line would otherwise carry the player to the hall before he has
    // read the reason.
    if (line_ == Line::Refused || line_ == Line::Left) return;
    switch (notice.getMessageType()) {
    case GAME_MESSAGE_ROOM_CONNECTED:
        return onConnected();
    case GAME_MESSAGE_ROOM_DISCONNECTED:
        return toHall()();
    case GAME_MESSAGE_ROOM_CONNECT_FAILED:
        return onConnectFailed();
    case GAME_MESSAGE_REMOVE_CHARGE_LOADING:
        return onRemoveLoading();
    default:
        return;
    }
}

void GameScene::onConnected() {
    line_ = Line::Open;
    // The callback is taken off first, because removing the popup would otherwise run leave and
    // send the player away just as the line is back.
    if (lostLine_) {
        lostLine_->setOnExitCallback({});
        lostLine_->removeFromParent();
    }
    // A regained line builds a new table too, which slides in over the old one; a game type other
    // than 1 gets the wildcard table.
    enterLayer(m_pZone->gameType == NormalGame ? NormalTable : WildcardTable);
}

void GameScene::onConnectFailed() {
    // A player who was refused is not connected again but goes to the hall.
    if (m_pGameLayer && m_pGameLayer->isLeaving) return toHall()();
    scheduleOnce(
        "reconnect",
        [this](float) {
            // Within the two seconds the line may have opened or the player may have left; only a
            // line still lost is tried.
            if (line_ == Line::Lost) NetworkManager::sharedNetworkManager()->connectRoom(m_sUrl);
        },
        SecondsToNextTry);
    // Stands below the scheduling, so that each failure plans the next try but only the first one
    // puts up the popup.
    if (std::exchange(line_, Line::Lost) == Line::Lost) return;
    lostLine_ =
        qel::QELDirector::getInstance()->addNode(Node::scene(), "layout/message.qel", tables::resource("msg16"));
    if (!lostLine_) return;
    windows::putBefore(lostLine_.get());
    // Closing the popup means giving up, which ends the tries because line_ becomes Left.
    lostLine_->setOnExitCallback(leave());
}

void GameScene::onRemoveLoading() {
    tables::remove<AnimateLoading>(this, {ChargeSpinner});
    if (!table()) return;
    table()->refreshCoin();
    table()->enableButton();
}

void GameScene::enterLayer(LayerId id) {
    if (slideShield_) return; // one slide after the other
    if (engine::files().exists(TableSheets)) qel::QELDirector::getInstance()->addNode(this, TableSheets);
    BaseGameLayer* layer = nullptr;
    if (id == NormalTable)
        layer = NormalGameLayer::create(m_pZone, m_iRoomId, m_iMatchId);
    else
        layer = LaiziGameLayer::create(m_pZone, m_iRoomId, m_iMatchId);
    // Set at once, while m_pCurLayer waits for the end of the slide, so stopEntering also reaches
    // a table that is still moving.
    m_pGameLayer = layer;
    if (auto* loading = engine::as<LoadingLayer>(m_pCurLayer.get())) loading->switchProgress(100);

    const float width = VisibleRect::getVisibleSize().width;
    const auto slide = [](Vec2 place) {
        return engine::easePower(engine::PowerEase::In, engine::moveTo(GameConfig::g_fLayerSlideTime, place), 0.5f);
    };
    // The old layer goes out to the left and removes itself; the new one starts one screen width
    // to the right and follows.
    if (m_pCurLayer) m_pCurLayer->runAction(engine::sequence({slide({-width, 0}), engine::removeSelf()}));
    layer->setPosition(width, 0);
    addChild(layer);
    // The raw pointer holds because the layer itself runs this action.
    layer->runAction(engine::sequence({slide({0, 0}), engine::call([this, layer] { slideEndCallback(layer); })}));

    engine::Node* shield = engine::Node::create();
    // onBegan claims each touch and swallows it, so the buttons of the moving table underneath do
    // not get it.
    engine::input().addListener(
        shield, engine::TouchListener{.onBegan = [](const engine::Touch&) { return true; }, .swallows = true});
    addChild(shield, 3000);
    slideShield_ = shield;
}

void GameScene::slideEndCallback(engine::Node* layer) {
    if (slideShield_) slideShield_->removeFromParent();
    // An empty shield also tells enterLayer and dispatch that no slide is running.
    slideShield_ = nullptr;
    m_pCurLayer = layer;
    // The new table was not there when the round began, so it has to ask for it.
    if (hasSeat_ && table()) table()->returnToRound(); // over a new line
}

// --- What the room says

void GameScene::dispatch(const RMessageWrapper& message) {
    // The handlers below read the fields as they come, so a message with a fault must stop here.
    if (const char* fault = faultOf(message))
        return engine::log("room message %d dropped: %s", int(message.messagetype()), fault);
    switch (message.messagetype()) { // what is for the player, with or without a table
    case RMessageWrapper::REnterResult:
        return onEnterResult(message.enterresult());
    case RMessageWrapper::RNotice:
        return onNotice(message.notice());
    case RMessageWrapper::RPing: {
        const int time = message.ping().time();
        return engine::log("ping time %d span %d", time, timeStamp() - time);
    }
    default:
        break;
    }
    BaseGameLayer* layer = table();
    const bool isRound = message.messagetype() == RMessageWrapper::RReconnectResult;
    hasSeat_ |= isRound; // who hears so before his table is there asks for it then
    // A reconnect result during a slide is dropped without loss: hasSeat_ is already set, and
    // slideEndCallback asks for the round once the table is in place.
    if (!layer || (isRound && slideShield_)) return;
    if (isRound && !layer->hasAskedForSeat) return layer->returnToRound(); // the hall hears only who has one
    switch (message.messagetype()) {
    case RMessageWrapper::RPlayerJoin:
        return layer->onPlayerEnter(message.playjoin());
    case RMessageWrapper::RBeginCardResult:
        layer->onBeginGame(message.begincardresult());
        return tables::SpentItems::ofTheTable()->onSeated();
    case RMessageWrapper::RPlayerLeave:
        return layer->onPlayerLeave(message.playleave());
    case RMessageWrapper::RRobActionResult:
        return layer->onRobResult(message.robactionresult());
    case RMessageWrapper::RRobEndResult:
        return layer->onRobEndResult(message.robendresult());
    case RMessageWrapper::RCardActionResult:
        return layer->onCardActionResult(message.cardactionresult());
    case RMessageWrapper::RCardEndResult:
        // The round is over, so a table built on a new line has none to return to until a seat or
        // a reconnect is reported again.
        hasSeat_ = false;
        return layer->onEndGame(message.cardendresult());
    case RMessageWrapper::RReconnectResult:
        layer->onReconnectResult(message.reconnectresult());
        return tables::SpentItems::ofTheTable()->onSeated();
    case RMessageWrapper::RRobotNotify:
        return layer->onRobotNotify(message.robotnotify());
    case RMessageWrapper::RDuboResult:
        return layer->onDuboResult(message.duboresult());
    case RMessageWrapper::RDoubleResult:
        return layer->onDoubleResult(message.doubleresult());
    case RMessageWrapper::RDizhuChupai:
        return layer->onDizhuchupai(message.dizhuchupai());
    case RMessageWrapper::RGameMessage:
        return layer->onGameMessage(message.gamemessage());
    case RMessageWrapper::RCardTypeSelect:
        // Card types are chosen at the wildcard table only; at the normal one the cast gives null
        // and the message passes by.
        if (auto* wildcardTable = engine::as<LaiziGameLayer>(layer))
            wildcardTable->onSelectCardType(message.cardtypeselect());
        return;
    default:
        return;
    }
}

void GameScene::onEnterResult(const protocol::REnterResult& result) {
    switch (result.enterresulttype()) {
    case protocol::REnterResult::ROOMOK:
        if (!table()) return;
        table()->removeLoading();
        table()->onRoomEnter(result);
        hasSeat_ = true;
        return tables::SpentItems::ofTheTable()->onSeated();
    case protocol::REnterResult::ROOMFULL:
        return refuse("msg18", true, leave());
    case protocol::REnterResult::ROOMERROR:
        // A notice still unread has told him the reason, so no second popup comes. Refused holds
        // back the loss of the line, and closing that notice leads him out through run in
        // onNotice.
        if (notice_.expired()) return refuse("msg17", false, leave());
        line_ = Line::Refused;
        return stopEntering();
    case protocol::REnterResult::ROOMLOWSCORE:
        return refuse("msg19", false, leave());
    case protocol::REnterResult::ROOMHIGHTSCORE:
        return refuse("msg20", false, leave());
    case protocol::REnterResult::ROOMTABLEFULL:
        // Unlike the other refusals this one takes toHall, which does not itself close the
        // connection.
        refuse("msg21", true, toHall());
        if (table()) table()->updateButtonStart();
        return;
    default:
        return;
    }
}

void GameScene::stopEntering() {
    if (table()) table()->removeLoading();
    // Tells onConnectFailed to go to the hall instead of trying the line again.
    if (m_pGameLayer) m_pGameLayer->isLeaving = true;
}

// The room does not let the player in.
void GameScene::refuse(const char* key, bool isMessage, std::function<void()> onClosed) {
    stopEntering();
    // The popup closes long after this call has returned, so the closure owns onClosed.
    const auto closed = [onClosed = std::move(onClosed)](engine::Node*) { onClosed(); };
    if (isMessage)
        MessageController::show(this, tables::resource(key), closed);
    else
        MessageController::tip(this, tables::resource(key), closed);
}

void GameScene::onNotice(const protocol::RNotice& notice) {
    enum { InTheBar = 0, AsMessage = 1, AsTip = 2 };
    engine::log("notice type%d %s %s", notice.type(), notice.content().c_str(), notice.action().c_str());
    // A token whose value means nothing: it lives as long as a copy of run does, and notice_
    // watches it without holding it. A notice for the bar hands run to nobody, so its token dies
    // with this call and counts as read.
    const auto unread = std::make_shared<char>();
    notice_ = unread;
    const auto run = [action = notice.action(), unread, scene = engine::Weak<GameScene>(this)](engine::Node*) {
        // The action may replace the scene, hence the weak pointer that is tested after it.
        fn::FunctionFactory::getInstance()->invoke(action, fn::Source::Server);
        // Only the newest notice leads out. With two open, closing the older one finds another
        // token in notice_, and the player stays to read the newer.
        if (scene && scene->line_ == Line::Refused && scene->notice_.lock() == unread) scene->leave()();
    };
    if (notice.type() == InTheBar && table()) table()->onNotice(notice.content(), notice.action());
    if (notice.type() == AsMessage) MessageController::show(nullptr, notice.content(), run);
    if (notice.type() == AsTip) MessageController::tip(nullptr, notice.content(), run);
}
