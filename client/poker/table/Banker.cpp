#include "engine/core/Log.h"
#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"
#include "engine/scene/Director.h"
#include "framework/JsonUtil.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "landlord/rules/CardUtils.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerCardSprite.h"
#include "poker/kit/PokerPlayerController.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/table/PokerTableController.h"
#include "tables/BetsPanel.h"
#include "tables/TableParts.h"

#include <algorithm>
#include <array>
#include <functional>
#include <utility>

using engine::Vec2;
using qel::QELVisibleRect;
using namespace pokertable;

namespace {

constexpr int BottomCardsZ = 1000;
constexpr int AboveTheBombs = 900;
constexpr float SmallCard = 0.46f; // bottom cards and wildcards are so much smaller than those of a hand
constexpr float CardStep = 30;
constexpr float WildcardsX = 223; // the first wildcard's middle: the multiple has room between it and the bottom cards
constexpr float BottomCardsY = -128; // from the upper edge: between the bar and the left player's name
constexpr float FreshSeconds = 2;    // the landlord's new cards stand out so long, then his hand is put in order
constexpr float WildcardSeconds = 2; // wildcards take so long from the middle of the table to their place

// Under small cards in a row, of which the first has its middle at `first`.
engine::Node* trayUnder(const engine::Node* card, Vec2 first, std::size_t count) {
    const engine::Size size = card->contentSize() * SmallCard;
    return tables::tray(
        {first.x - size.width / 2, first.y - size.height / 2, size.width + CardStep * float(count - 1), size.height},
        5);
}

// At the upper left, in the order of a hand.
void showBottomCards(engine::Node* table, std::vector<int> bottom, int multiple) {
    std::ranges::sort(bottom, std::greater(), [](int card) {
        const int code = PokerCard::toCode(card);
        return std::pair(CardUtils::getCardCaclPoint(code), code);
    });
    const Vec2 corner = QELVisibleRect::leftTop();
    for (std::size_t i = 0; i < bottom.size(); ++i) {
        auto* card = PokerCardSprite::create(bottom[i], false);
        card->setPosition(corner + Vec2(145 + CardStep * float(i), BottomCardsY));
        card->setScale(SmallCard);
        if (i == 0) table->addChild(trayUnder(card, card->position(), bottom.size()), BottomCardsZ - 1);
        table->addChild(card, BottomCardsZ);
    }
    if (multiple < 2) return;
    auto* mark =
        tables::picture("dipaibet.png", corner + Vec2(140 + CardStep * float(bottom.size()), BottomCardsY + 38));
    auto* factor = tables::text(std::to_string(multiple), 28, {184, 57, 47}, {25, 27});
    factor->setFontName("arial bold");
    factor->setRotation(-25);
    mark->addChild(factor);
    table->addChild(mark, BottomCardsZ + 1);
}

// They are shown to everybody in the middle, and go to the bottom cards.
void showWildcards(engine::Node* table, const std::vector<int>& wildcards, std::size_t place, bool isLive) {
    for (std::size_t i = 0; i < wildcards.size(); ++i) {
        engine::log("onBanker laizi num==%d", wildcards[i]);
        const Vec2 target = QELVisibleRect::leftTop() + Vec2(WildcardsX + CardStep * float(place + i), BottomCardsY);
        auto* card = PokerCardSprite::create(wildcards[i], false);
        card->changeLaiziShow(true);
        table->addChild(card, BottomCardsZ);
        if (i == 0) {
            engine::Node* tray = trayUnder(card, target, wildcards.size());
            tray->setVisible(!isLive);
            tray->runAction(engine::sequence({engine::wait(WildcardSeconds), engine::show()}));
            table->addChild(tray, BottomCardsZ - 1);
        }
        if (!isLive) {
            card->setPosition(target);
            card->setScale(SmallCard);
            continue;
        }
        const float aside = wildcards.size() == 1 ? 0 : i == 0 ? -100 : 100;
        card->setPosition(QELVisibleRect::center() + Vec2(aside, 0));
        card->runAction(engine::sequence({engine::wait(1), engine::moveTo(WildcardSeconds - 1, target)}));
        card->runAction(engine::sequence({engine::wait(1), engine::scaleTo(WildcardSeconds - 1, SmallCard)}));
    }
}

} // namespace

// --- The landlord

void PokerTableController::onBanker(const rapidjson::Value& message) {
    // Who comes back into a hand is told of the landlord together with all else.
    const bool isLive = codeOf(message) == PokerMessageCode::Banker;
    const PokerPlayer* banker = players()->getPlayerByPos(JsonUtil::getInt(message, isLive ? Position : Landlord));
    if (banker) {
        table_->bankerSeat = banker->seat;
        cards()->setBankerSeat(banker->seat);
        showRoles(banker);
    }
    silenceAll(); // the bids are over
    const Cards bottom = cardsOf(message, Bottom);
    const Cards wildcards = cardsOf(message, Wildcards);
    if (isLive && !wildcards.empty()) {
        removeFromScene(BetMark);
        keepMiddleFree(WildcardSeconds);
    }
    const int multiple = JsonUtil::getInt(message, Factor);
    showBottomCards(cardNode_, bottom, multiple);
    if (multiple >= 2) refreshBet(BottomBet, multiple);
    if (isLive && banker) takeBottomCards(message, bottom);

    cards()->setLaizis(wildcards);
    showWildcards(cardNode_, wildcards, bottom.size(), isLive);
    PokerCardGroup::batchCardUpdateLaizi(SEAT_ME, BATCH_INHAND);
    if (!wildcards.empty() && table_->bankerSeat != SEAT_ME) PokerCardGroup::inhandCardSort(cardNode_, SEAT_ME);
}

void PokerTableController::showRoles(const PokerPlayer* landlord) {
    std::array<int, 2> peasants{}; // of either sex
    for (const PokerPlayer* player : players()->getPlayers()) {
        if (!player->controller) continue;
        engine::log("player role id==%d", player->id);
        const bool isLandlord = player == landlord;
        int& alike = peasants[player->gender == 0];
        player->controller->role(isLandlord, player->gender, alike);
        player->controller->bankerMark(player, isLandlord);
        if (!isLandlord) ++alike;
    }
}

void PokerTableController::takeBottomCards(const rapidjson::Value& message, const Cards& bottom) {
    const auto seat = PokerSeat(table_->bankerSeat);
    if (seat == SEAT_ME)
        replaceHand(seat, cardsOf(message, Dealt), bottom);
    else if (!bottom.empty())
        replaceHand(seat, Cards(std::size_t(handSize(seat)) + bottom.size(), PokerCard::Hidden));
    tableNode_->runAction(engine::sequence(
        {engine::wait(FreshSeconds), engine::call([this, seat] { PokerCardGroup::inhandCardSort(cardNode_, seat); })}));
    // He plays against each of the others.
    if (const int others = table_->playerCount - 1; seat == SEAT_ME && others >= 2) refreshBet(LandlordBet, others);
}

// --- The bets

void PokerTableController::betReset() { bets_.reset(); }

void PokerTableController::refreshBet(int type, int value, bool animate) {
    const int before = bets_.of(type);
    bets_.set(type, value);
    if (value < 1) return;
    reader->setLabelString("betLabel", qel::StringUtil::fill("%df  x  %db", table_->baseScore, bets_.total()));
    if (!animate || type == StartBet) return;
    constexpr float BurstSeconds = 1.7f; // a bomb says its name so long in the place of the factor
    if (type == BombBet) keepMiddleFree(BurstSeconds);
    // A kind grows with each bid and each bomb: what has come is shown.
    if (const int grown = value % before == 0 ? value / before : value; grown > 1) viewActionEffectBet(grown);
}

void PokerTableController::keepMiddleFree(float seconds) {
    middleIsFreeAt_ = std::max(middleIsFreeAt_, engine::director().time() + seconds);
}

void PokerTableController::viewActionEffectBet(int value) {
    if (const double wait = middleIsFreeAt_ - engine::director().time(); wait > 0) {
        tableNode_->runAction(
            engine::sequence({engine::wait(float(wait)), engine::call([this, value] { viewActionEffectBet(value); })}));
        return;
    }
    if (!table_->inHand) return; // the result stands there
    auto* mark = tables::picture("betchenyi.png", {});
    mark->setAnchorPoint({1, 0.5f});
    constexpr float OverTheNotices = 66;  // three players: the factor stands over what the next one is told
    constexpr float OverTheTopHand = 150; // two or four: over the top seat's cards
    mark->setPosition(QELVisibleRect::center() + Vec2(0, table_->playerCount == 3 ? OverTheNotices : OverTheTopHand));
    auto* factor = tables::number("font/num_leave.png", 26, 50, U'0', std::to_string(value));
    factor->setAnchorPoint({0, 0.3f});
    factor->setScale(1.5f);
    factor->setPosition(30, 18);
    mark->addChild(factor);
    mark->runAction(engine::sequence({engine::scaleTo(0.5f, 1.1f), engine::scaleTo(0.5f, 1), engine::removeSelf()}));
    scene_->addChild(mark, AboveTheBombs, BetMark);
    keepMiddleFree(1); // one after the other
}

void PokerTableController::viewShowBetDetail() {
    tables::showBets(scene_, {.shared = {{"public_cs", bets_.of(StartBet)},
                                         {"public_mp", bets_.of(ShownHandBet)},
                                         {"public_qdz", bets_.of(RobBet)},
                                         {"public_dp", bets_.of(BottomBet)},
                                         {"public_zd", bets_.of(BombBet)},
                                         {"public_ct", bets_.of(SpringBet)}},
                              .landlord = bets_.of(LandlordBet),
                              .own = bets_.of(OwnDoubleBet) * bets_.of(OwnSecondDoubleBet),
                              .total = bets_.total()});
}
