/*
 * Handles the bidding part of a hand: whose turn it is, what the player is offered, and what is
 * seen and heard of an action taken. onAction gets both kinds of message; an ActionTurn for the
 * own seat becomes a list of PokerAction that viewActionTabShow turns into buttons, and a press
 * sends back the value of that action. Any other message closes the buttons or the clock, plays
 * the action through viewActionEffectText and handles its factor. The looks table links an
 * action's kind to pictures and voices.
 */
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Action.h"
#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/table/PokerTableController.h"
#include "tables/TableParts.h"

#include <map>

using engine::Vec2;
using qel::QELVisibleRect;
using namespace pokertable;

namespace {

constexpr float SecondsOfOffer = 1.2f;

// How an action is offered, and what is seen and heard when somebody takes it.
struct Look {
    const char* button = "";
    const char* caption = "";
    const char* words = "";
    const char* voice = ""; // "%d" is one of `voices`
    int voices = 1;
};
// A kind that is missing here gets neither a button nor words nor a voice, as both viewers skip
// what they do not find.
const std::map<int, Look> looks{
    {Call, {"game_s_button", "jiaodizhu.png", "a_jiaodizhu.png", "Order.mp3"}},
    {NoCall, {"game_s_button", "bujiao.png", "a_bujiao.png", "NoOrder.mp3"}},
    {Rob, {"game_s_button", "qiangdizhu.png", "a_qiangdizhu.png", "Rob%d.mp3", 3}},
    {NoRob, {"game_s_button", "buqiang.png", "a_buqiang.png", "NoRob.mp3"}},
    {Double, {"btn_double", "", "a_double.png", "jiabei.mp3"}},
    {NoDouble, {"btn_nodouble", "", "a_nodouble.png", "bujiabei.mp3"}},
    {ShowHand, {"game_big_button", "mingpai.png", "", ""}},
    {PassedPlay, {"", "", "a_buchu.png", "buyao%d.mp3", 4}},
};

Vec2 buttonPlace(int kind) {
    if (kind == ShowHand) return QELVisibleRect::bottom() + Vec2(0, 280);
    // The yes answers lie left of the middle and the others right, so Call stands at x -160 and
    // NoCall at 160, both 280 above the lower edge.
    const bool isYes = kind == Call || kind == Rob || kind == Double;
    return QELVisibleRect::bottom() + Vec2(isYes ? -160 : 160, 280);
}

// Each offset leads from the seat's screen edge towards the middle; the default serves the own
// seat.
Vec2 wordsPlace(PokerSeat seat) {
    switch (seat) {
    case SEAT_RIGHT:
        return QELVisibleRect::right() + Vec2(-320, 20);
    case SEAT_TOP:
        return QELVisibleRect::top() + Vec2(0, -320);
    case SEAT_LEFT:
        return QELVisibleRect::left() + Vec2(320, 20);
    default:
        return QELVisibleRect::bottom() + Vec2(0, 288);
    }
}

// The offers to show the hand come one after the other, each worth less than the one before.
void offerInTurn(engine::Button* button, int multiple, int index) {
    const float middle = button->contentSize().height / 2;
    button->addChild(tables::picture("mingpai.png", {80, middle}));
    button->addChild(tables::picture("chengyi.png", {152, middle}));
    auto* number = tables::number("font/num_coin_hover.png", 40, 50, U'0', std::to_string(multiple));
    number->setAnchorPoint({0.5f, 0.5f});
    number->setPosition(190, middle);
    number->setScale(2);
    // The number waits as long as its button, then shrinks from double to normal size within 0.2 s
    // of appearing.
    number->runAction(engine::sequence({engine::wait(float(index) * SecondsOfOffer), engine::scaleTo(0.2f, 1)}));
    button->addChild(number, 1, "doubleLabel");
    button->setZOrder(100 - index);
    button->setVisible(false);
    // With index 2 the button appears after 2.4 s and goes at 3.6 s, just when index 3 would
    // appear.
    button->runAction(engine::sequence({engine::wait(float(index) * SecondsOfOffer), engine::show(),
                                        engine::wait(SecondsOfOffer), engine::removeSelf()}));
}

} // namespace

void PokerTableController::onAction(const Document& message) {
    const PokerPlayer* player = playerOf(message);
    if (!player) return;
    const bool isOwn = player->seat == SEAT_ME;
    if (codeOf(message) == PokerMessageCode::ActionTurn) {
        turnSeconds = JsonUtil::getInt(message, Seconds, table_->actionSeconds);
        if (!isOwn) return viewThinkingClockShow(player->seat);
        // Without a list of offers the buttons already on the table stay as they are.
        if (!JsonUtil::getValue(message, Offers).IsArray()) return;
        std::vector<PokerAction> actions;
        for (const rapidjson::Value& offer : JsonUtil::getArray(message, Offers)) {
            PokerAction action{.value = JsonUtil::getInt(offer, Choice),
                               .kind = std::max(0, JsonUtil::getInt(offer, Action))};
            // An offer to show the hand brings the factor it is worth; for other kinds the cards
            // are read.
            if (action.kind == ShowHand)
                action.number = JsonUtil::getInt(offer, ShowFactor);
            else
                action.cards = cardsOf(offer, ActionCards);
            actions.push_back(std::move(action));
        }
        return viewActionTabShow(actions);
    }
    if (isOwn)
        viewActionTabClose();
    else
        viewThinkingClockClose(player->seat);
    viewActionEffectText(player->seat, JsonUtil::getInt(message, Action), player->gender);
    turnSeconds = -1;
    // What others double does not count for the player himself.
    const int type = JsonUtil::getInt(message, Bet);
    // refreshBet stores the factor and so changes the total; viewActionEffectBet shows it and
    // leaves bets_ alone.
    const int value = JsonUtil::getInt(message, Factor);
    if (!isOwn && (type == OwnDoubleBet || type == OwnSecondDoubleBet))
        viewActionEffectBet(value);
    else
        refreshBet(type, value);
}

void PokerTableController::viewActionTabShow(const std::vector<PokerAction>& actions) {
    // A new list replaces the old one; otherwise the buttons of two turns would lie over each
    // other.
    viewActionTabClose();
    engine::Node* panel = reader->find("nodeActionTab");
    if (!panel) return;
    int made = 0;
    bool showsHand = false;
    for (const PokerAction& action : actions) {
        const auto look = looks.find(action.kind);
        if (look == looks.end() || !engine::spriteFrames().find(look->second.button + std::string(".png"))) continue;
        engine::Button* button =
            tables::touchButton(look->second.button, buttonPlace(action.kind), [this, value = action.value] {
                viewActionTabClose();
                onWebSocketSendActionMsg(value);
            });
        panel->addChild(button, 2);
        if (action.kind == ShowHand) {
            offerInTurn(button, action.number, made);
            showsHand = true;
        } else if (engine::spriteFrames().find(look->second.caption)) {
            button->addChild(tables::picture(look->second.caption, Vec2(button->contentSize()) / 2), 1);
        }
        // Counts only buttons that were made, so a skipped offer leaves no gap of 1.2 s in the
        // sequence.
        ++made;
    }
    // Offers to show the hand go by themselves after their 1.2 s, so the clock is shown only when
    // none was made.
    if (!showsHand) viewThinkingClockShow(SEAT_ME);
}

void PokerTableController::viewActionEffectText(PokerSeat seat, int kind, int gender) {
    const auto look = looks.find(kind);
    if (look == looks.end()) return;
    if (engine::spriteFrames().find(look->second.words)) {
        auto* words = tables::picture(look->second.words, wordsPlace(seat));
        words->runAction(engine::sequence({engine::wait(2), engine::removeSelf()}));
        tableNode->addChild(words, 3000);
    }
    if (!*look->second.voice) return;
    // With Rob a draw of 2 gives "Rob2.mp3"; for a file name without %d the number makes no
    // difference.
    const int which = PokerGameUtil::getRandomInt(1, look->second.voices);
    tables::sound((voiceOf(gender) + qel::StringUtil::fill(look->second.voice, which)).c_str());
}
