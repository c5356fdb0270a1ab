/*
 * Sets up the table's layer when it is entered, keeps the coins and the stake on its front line up
 * to date, and takes it all down on exit. onEnter() creates the nodes first, then fills them
 * through the refresh methods and connects the layer to outside events with listenToBus().
 * refreshCoin() and refreshBet() create their label on the first call and find it by its tag
 * afterwards, so they can be called again whenever a number changes. onExit() cuts the
 * connections, because the callbacks hold a bare pointer to the layer.
 */
#include "engine/scene/Action.h"
#include "engine/scene/Notifications.h"
#include "engine/ui/Button.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/CardColumn.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OwnHand.h"
#include "landlord/table/OwnPlayer.h"
#include "landlord/table/VisibleRect.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "tables/BetsPanel.h"
#include "tables/Plate.h"
#include "ui/ShortText.h"

using engine::Label;
using engine::Node;
using engine::Sprite;
using engine::Vec2;

namespace {

// The interval at which onUpdateSystemTimer() is called while the layer is entered.
constexpr float IdleSeconds = 5;

constexpr float FrontLine = 18;    // the middle of what stands on the front of the table, below the cards
constexpr float WidestCoins = 145; // the name, the stake and the fees stand beside them on the front of the table

} // namespace

// m_pZone must be set before this runs, since refreshBet() reads the base score through it.
void BaseGameLayer::onEnter() {
    Layer::onEnter();
    m_bExciting = m_bRoundRunning = false;

    const auto addNode = [this](Node* node, Vec2 place, int z, int nodeTag = -1) {
        node->setPosition(place);
        addChild(node, z, nodeTag);
        return node;
    };
    // The side seats are lifted by riseOfSides(), the same amount that TableTalk takes off again
    // when it places a bubble beside them.
    addNode(Node::create(), VisibleRect::left() + Vec2(80, tables::riseOfSides() - 80), 0, tag::LeftSeat);
    addNode(Node::create(), VisibleRect::right() + Vec2(-80, tables::riseOfSides() - 80), 0, tag::RightSeat);

    // A child of the felt is placed in the felt's own units, hence the division by its scale
    // below: with the centre at 320 and a scale of 1.25, the title goes to (320 - 55) / 1.25 =
    // 212.
    m_pTableSprite = tables::felt();
    // Its name stands between the buttons and the notices, whose places count from the middle of the screen.
    if (Node* title = m_pTableSprite->childByName(tables::FeltTitle))
        title->setPosition(title->position().x, (VisibleRect::center().y - 55) / m_pTableSprite->scaleY());
    addChild(m_pTableSprite, 2);
    m_pTableMessageNode = Node::create();
    m_pTableSprite->addChild(m_pTableMessageNode);
    // The layout may fail to give a node. If there is one, it goes just above the felt, which has
    // 2.
    if (Node* bar = qel::QELDirector::getInstance()->addNode(this, "layout/ddz_game_bottom.qel")) bar->setZOrder(3);

    // The member is assigned inside the call because addNode() returns a plain Node and would lose
    // the type.
    addNode(m_pSelfCardNode = OwnHand::create(*this), {}, 100);
    addNode(m_pPrevCardNode = CardColumn::create(leftSide), {}, 100);
    addNode(m_pNextCardNode = CardColumn::create(rightSide), {}, 100);
    // With its anchor and place at zero, a menu takes its buttons at the coordinates of the layer,
    // as StartButtons places them.
    const auto addMenu = [&](int z) {
        engine::Menu* menu = engine::Menu::create();
        menu->setAnchorPoint({0, 0});
        addNode(menu, {}, z);
        return menu;
    };
    auto* addScore = engine::Button::create("btn_add_score.png", "", "", engine::PictureSource::Frame);
    addScore->setOnClick(tables::withClick(
        [](engine::Widget*) { fn::FunctionFactory::getInstance()->invoke("showMarket", std::string()); }));
    addNode(addScore, VisibleRect::rightBottom() + Vec2(-30, FrontLine), 830, tag::AddScoreButton);
    m_pButtonMenu = addMenu(850);
    m_pPlayerMenu = addMenu(1);
    m_pPlayerNode = addNode(Node::create(), {}, 10);

    initPlayerAndCard();
    initGameBar();
    // The timer ends with unscheduleAll() in onExit().
    schedule(
        "idle", [this](float) { onUpdateSystemTimer(); }, IdleSeconds);
    createButton();
    createSelf();
    refreshCoin();
    refreshBet();
    refreshTicket(true);
    listenToBus();
    onRestBets();
    refreshCoinData();
}

void BaseGameLayer::onGameMessage(const protocol::RGameMessage& message) { talk_.show(message); }

// Everything is registered with this as its owner, so that onExit() can remove it by the same
// pointer. A listener left behind would call into a layer that is gone.
void BaseGameLayer::listenToBus() {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->addFunction(
        "ad_callback",
        [this](const std::string& argument) {
            // The first word names the event and the rest is ignored here. An empty argument gives
            // no words, hence the check before words[0].
            const std::vector<std::string> words = fn::Function::splitString(argument, " ");
            if (!words.empty() && words[0] == "interstitialDismiss") showAdMessage();
        },
        this);
    director->addFunction(
        "audioPlayer_callback",
        [this](const std::string& argument) {
            // Expects two words, such as "playing abc", where abc is the address under which
            // TableTalk keeps the message. Outside a running round the sound brings up no bubble.
            const std::vector<std::string> words = fn::Function::splitString(argument, " ");
            if (words.size() >= 2 && words[0] == "playing" && m_bRoundRunning) talk_.onVoiceBegins(words[1]);
        },
        this);
    director->addFunction(
        "property_refreshscore_callback", [this](const std::string&) { refreshCoin(); }, this);
    engine::notifications().observe(
        "refreshData", [this](const std::any&) { refreshCoinData(); }, this);
    engine::notifications().observe(
        "newPushMsg", [](const std::any&) { GameServices::refreshScore(); }, this); // a gift
}

void BaseGameLayer::onExit() {
    Layer::onExit();
    unscheduleAll();
    engine::notifications().removeAll(this);
    qel::Owner(this).leave();
}

void BaseGameLayer::refreshCoin() {
    // While something is scheduled under OwnCoins, the label is left to it, and a refresh must not
    // write over its text.
    if (isScheduled(OwnCoins)) return;
    const std::string score = qel::StringUtil::getNumberByEurope(UserManager::getInstance()->user.score);
    auto* label = childByTag<Label>(tag::CoinLabel);
    if (!label) {
        label = Label::createWithBitmapFont("font/num_coin.fnt", score);
        if (!label) return;
        // Anchored at its right edge, the number grows to the left, away from the button for
        // adding score.
        label->setAnchorPoint({1, 0});
        label->setPosition(VisibleRect::rightBottom() + Vec2(-64, FrontLine - 1));
        addChild(label, 830, tag::CoinLabel);
        tables::Plate::under(label, tables::Plate::Wood, tables::Plate::CoinDigits);
    }
    label->setText(score);
    // Must follow each change of text: a longer score needs a smaller scale to stay within the
    // width.
    ui::shrinkTo(label, WidestCoins);
}

// Later calls end at the existing label. The plate and the tap area are therefore made once,
// together with it.
void BaseGameLayer::refreshBet() {
    const std::string stake = qel::StringUtil::format("%df  x  %db", 50, m_pZone->baseScore, m_iBet);
    if (auto* label = childByTag<Label>(tag::StakeLabel)) return label->setText(stake);
    Label* label = Label::createWithBitmapFont("font/font_bet1.fnt", stake);
    if (!label) return;
    label->setPosition(VisibleRect::bottom() + Vec2(0, 32));
    label->setOpacity(230);
    label->setScale(0.6f);
    addChild(label, 830, tag::StakeLabel);
    tables::Plate::under(label, tables::Plate::Wood, tables::Plate::BetDigits);
    // A tap on the stake tells where it comes from.
    auto* area = engine::Button::create("btn_jixuyouxi.png", "", "", engine::PictureSource::Frame);
    // The button is there for its size alone: it is fully transparent and takes the taps meant for
    // the stake.
    area->setOpacity(0);
    area->setPosition(label->position() + Vec2(0, -53));
    area->setOnClick(tables::withClick([this](engine::Widget*) {
        // Asked at the moment of the tap, not when the area is made, so the panel can be opened as
        // soon as the details are known.
        if (isBetKnown) onGameBets();
    }));
    addChild(area, 3830);
}

void BaseGameLayer::onRestBets() { resetBetDetail(); }

// Collects the parts of the stake under the names by which m_mapBetDetail keeps them. The total is
// taken from m_iBet and not worked out from the parts.
void BaseGameLayer::onGameBets() {
    tables::Bets bets{.landlord = m_mapBetDetail["self_dz"], .own = m_mapBetDetail["self_wd"], .total = m_iBet};
    for (const char* cause : {"public_cs", "public_mp", "public_qdz", "public_dp", "public_zd", "public_ct"})
        bets.shared[cause] = m_mapBetDetail[cause];
    if (engine::Node* panel = tables::showBets(this, bets)) panel->setTag(tag::BetsPanel);
}

// Renews the player's own name and figure as well as the coins.
void BaseGameLayer::refreshCoinData() {
    self().show(UserManager::getInstance()->user.realName, isMale(m_iPosition));
    refreshCoin();
}

// In a match, where m_iMatchId is above 0, nothing is shown. Otherwise the words remove themselves
// after 3 seconds, so no one has to keep the label.
void BaseGameLayer::showAdMessage() {
    if (m_iMatchId > 0) return;
    Label* words = tables::text(tables::resource("msg94"), 32, tables::DarkBrown, VisibleRect::center() + Vec2(0, 80));
    words->runAction(engine::sequence({engine::wait(3), engine::removeSelf()}));
    addChild(words, 3);
}

// A notice that comes while there is no top bar is dropped, not kept for later.
void BaseGameLayer::onNotice(const std::string& content, const std::string& action) {
    if (GameBarLayer* bar = topBar()) bar->onNotice(content, action);
}
