#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"
#include "framework/JsonUtil.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerPlayerController.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/kit/PokerSoundUtil.h"
#include "poker/kit/PokerTableTopController.h"
#include "poker/table/PokerTableController.h"
#include "session/UserManager.h"
#include "tables/TableParts.h"

#include <algorithm>

using engine::Node;
using engine::Vec2;
using qel::QELVisibleRect;
using namespace pokertable;

namespace {

constexpr int ChangeTag = 1000; // and the position: of the labels that rise over the seats
constexpr int MedalTag = 454;
constexpr const char* MedalName = "liansheng";
constexpr float EmblemSeconds = 3; // in which it stands in the middle
constexpr float SmallEmblem = 0.33f;
constexpr std::size_t MostCardsBeside = 20; // a longer hand reaches to the own figure
constexpr tables::Records records{"continueWinCount", "topBetCount"};

std::string signedText(std::int64_t change) {
    return (change >= 0 ? "+" : "-") + qel::StringUtil::getNumberByEurope(std::abs(change));
}

// Where the change of a score comes to rest, seen from the player's figure: beside the own one, and on the others'
// coats, as beside those lie the cards that they had left.
Vec2 changePlace(PokerSeat seat) {
    switch (seat) {
    case SEAT_RIGHT:
        return {-20, -92};
    case SEAT_TOP:
        return {0, -46};
    case SEAT_LEFT:
        return {20, -92};
    default:
        return {120, 50};
    }
}

// What says how the hand has ended for the player moves to his own figure, so that one sees the cards, or vanishes
// there.
engine::FiniteAction* makeRoom(Vec2 place, float scale = SmallEmblem) {
    return engine::sequence(
        {engine::wait(EmblemSeconds), engine::together({engine::moveTo(0.3f, place), engine::scaleTo(0.3f, scale)})});
}

// The message as it came, with the names of those who have played: by the next hand others may sit there.
std::string withNames(const rapidjson::Document& message) {
    rapidjson::Document result;
    auto& memory = result.GetAllocator();
    result.CopyFrom(message, memory);
    const auto entries = result.FindMember(Results);
    if (entries != result.MemberEnd() && entries->value.IsArray())
        for (rapidjson::Value& entry : entries->value.GetArray()) {
            if (!entry.IsObject()) continue;
            const PokerPlayer* player =
                PokerPlayerManager::getInstance()->getPlayerByPos(JsonUtil::getInt(entry, Position));
            if (player && !entry.HasMember(Name))
                entry.AddMember(Name, rapidjson::Value(player->nickname.c_str(), memory), memory);
        }
    return JsonUtil::docToString(result);
}

// The list of what was shown is one for all players. It is about these cards when wildcards alone make a difference.
bool isAbout(const std::vector<int>& cards, const std::vector<int>& shown) {
    return std::ranges::equal(cards, shown, [](int card, int seen) {
        return card == seen || PokerCardManager::getInstance()->isLaiziNumber(card);
    });
}

} // namespace

void PokerTableController::onEnd(const Document& message) {
    table_->state = PokerTable::Ended;
    onResult(message);
    occasion().countRound(this, [this] { isLastHand = true; });
    showTicket();
    turnSeconds = 0;
    table_->inHand = false;
    PokerSoundUtil::playBeginEffect();
    viewActionTabClose();
    viewAutoBtnClose();
    closeSync();
    if (!topBar) return;
    topBar->forgetQuestion();
    topBar->setRobotEnable(false); // until the next hand begins
}

void PokerTableController::onResult(const Document& message) {
    lastResultText = withNames(message);
    if (Node* panel = reader->find("nodeResult")) {
        panel->setVisible(true);
        bool localWin = false;
        for (const rapidjson::Value& entry : JsonUtil::getArray(message, Results)) {
            const PokerPlayer* player = playerOf(entry);
            if (player && player->seat == SEAT_ME) localWin = JsonUtil::getLong(entry, Change) > 0;
            showResult(entry, cardsOf(message, Shown));
        }
        viewResultBtns(localWin);
        viewResultMatchRank();
    }
    UserManager::getInstance()->showInterstitialAd();
}

void PokerTableController::showResult(const rapidjson::Value& entry, const Cards& shown) {
    PokerPlayer* player = playerOf(entry);
    if (!player) return;
    const std::int64_t change = JsonUtil::getLong(entry, Change);
    Node* panel = reader->find("nodeResult");
    tables::remove<engine::Label>(panel, {ChangeTag + player->position});
    if (auto* label = engine::Label::createWithBitmapFont("font/font_over_score.fnt", signedText(change));
        label && player->view) {
        const Vec2 place = player->view->position() + changePlace(player->seat);
        if (player->seat != SEAT_ME) label->setScale(0.75f);
        label->setPosition(place - Vec2(0, 100));
        label->runAction(engine::moveTo(2, place));
        panel->addChild(label, 0, ChangeTag + player->position);
    }
    player->score = JsonUtil::getLong(entry, Coins, player->score + change);
    if (player->controller) {
        player->controller->score(player->score);
        player->controller->animation(player, change < 0 ? PokerPlayerController::Cry : PokerPlayerController::Smile);
    }

    // What everybody still held is laid open. Who held nothing has ended the hand, and his last play stays.
    const Cards left = player->seat == SEAT_ME && !entry.HasMember(Hand)
                           ? cards()->getCardBatchData(SEAT_ME, BATCH_INHAND)->cards
                           : cardsOf(entry, Hand);
    PokerCardGroup::inhandCardDelete(cardNode, player->seat);
    if (!left.empty())
        PokerCardGroup::discardCardRestore(cardNode, player->seat, left, isAbout(left, shown) ? shown : left);
    PokerCardGroup::discardCardGather(player->seat);
    if (player->seat == SEAT_ME) showOwnResult(entry, change, player->score);
}

// Of the coins of who sat there.
void PokerTableController::removeChange(int position) {
    tables::remove<engine::Label>(reader->find("nodeResult"), {ChangeTag + position});
}

void PokerTableController::showOwnResult(const rapidjson::Value& entry, std::int64_t change, std::int64_t score) {
    UserManager* session = UserManager::getInstance();
    session->setDoubleForKey("game_win_score", double(change));
    session->user.score = score;
    refreshPlayerScore();

    const bool hasWon = change > 0;
    Node* panel = reader->find("nodeResult");
    tables::sound(hasWon ? "sound/MusicEx_Win.mp3" : "sound/MusicEx_Lose.mp3");
    auto* coin = tables::picture(hasWon ? "goodcoin.png" : "lose_coin.png", {});
    const engine::Size size = coin->contentSize();
    coin->setPosition(QELVisibleRect::top() + Vec2(0, size.height + (hasWon ? 0.f : 100)));
    coin->addChild(tables::picture(hasWon ? "game_win.png" : "game_lose.png", {size.width / 2, -30}));
    const bool hasPlace = cardsOf(entry, Hand).size() <= MostCardsBeside;
    coin->runAction(
        engine::sequence({engine::moveTo(0.6f, QELVisibleRect::center() + Vec2(0, 150)),
                          makeRoom(QELVisibleRect::leftBottom() + Vec2(213, 92), hasPlace ? SmallEmblem : 0)}));
    panel->addChild(coin, 5, "coin");

    if (const tables::Medal medal = records.count(hasWon, bets_.total())) showMedal(medal);
    for (const rapidjson::Value& bet : JsonUtil::getArray(entry, LastBets))
        refreshBet(JsonUtil::getInt(bet, Bet), JsonUtil::getInt(bet, Factor), false);
}

void PokerTableController::viewResultWinKeep(int count) { showMedal({tables::Medal::WinStreak, count}); }

void PokerTableController::viewResultWinWeekly(int multiple) { showMedal({tables::Medal::BestMultiple, multiple}); }

void PokerTableController::showMedal(tables::Medal earned) {
    Node* panel = reader->find("nodeResult");
    if (!panel) return;
    Node* medal = earned.create(QELVisibleRect::center() + Vec2(0, 80));
    medal->setName(MedalName);
    medal->runAction(makeRoom(QELVisibleRect::leftBottom() + Vec2(370, 80)));
    panel->addChild(medal, 1000, MedalTag);
}

void PokerTableController::viewResultClose() {
    Node* panel = reader->find("nodeResult");
    if (!panel) return;
    panel->setVisible(false);
    for (int position = 1; position <= PokerTable::MostPlayers; ++position)
        removeChange(position);
    for (const char* name : {"coin", MedalName})
        if (Node* node = panel->childByName(name)) node->removeFromParent();
    tables::remove(sceneRoot, {RankTag});
}
