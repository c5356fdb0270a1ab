#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker/table/PokerTableController.h"
#include "tables/TableEffects.h"
#include "tables/TableParts.h"

#include <algorithm>
#include <map>

using engine::Vec2;
using qel::QELVisibleRect;

namespace {

constexpr int TauntsOf100 = 9;

engine::Layer* plane() { return PlaneLayer::create(); }
engine::Layer* bomb() { return BombLayer::create(); }
engine::Layer* rocket() { return SuperBombLayer::create(); }

// How the combinations, as the server numbers them, are named, shown at their seat and celebrated. "%d" in a voice is
// the rank of the cards.
struct Presentation {
    const char* voice = "";
    const char* picture = "";
    engine::Layer* (*effect)() = nullptr;
};
const std::map<int, Presentation> presentations{
    {1, {"%d.mp3"}},
    {2, {"dui%d.mp3"}},
    {3, {"tuple%d.mp3"}},
    {5, {"sandaiyi.mp3"}},
    {6, {"sandaiyi.mp3"}},
    {7, {"sandaiyidui.mp3"}},
    {8, {"sidaier.mp3"}},
    {9, {"sidaier.mp3"}},
    {10, {"sidaier.mp3"}},
    {11, {"sidaier.mp3"}},
    {12, {"shunzi.mp3", "a_shunzi.png"}},
    {13, {"liandui.mp3", "a_liandui.png"}},
    {14, {"feiji.mp3", "", plane}},
    {15, {"feiji.mp3", "", plane}},
    {16, {"feiji.mp3", "", plane}},
    {17, {"zhadan.mp3", "", bomb}},
    {18, {"wangzha.mp3", "", rocket}},
    {19, {"sidailiangdui.mp3"}},
};

Vec2 signPlace(PokerSeat seat) {
    switch (seat) {
    case SEAT_RIGHT:
        return QELVisibleRect::right() + Vec2(-300, -20);
    case SEAT_TOP:
        return QELVisibleRect::top() + Vec2(0, -300);
    case SEAT_LEFT:
        return QELVisibleRect::left() + Vec2(300, -20);
    default:
        return QELVisibleRect::bottom() + Vec2(0, 280);
    }
}

// A pair or a triple is named by a card that is what it seems: not by the one of the skipped rank.
std::string voiceOfCards(const Presentation& shown, const std::vector<int>& cards, int cardType, int skipPoint) {
    const bool maySkip = (cardType == 2 || cardType == 3) && skipPoint >= 1;
    for (int card : cards)
        if (const int point = PokerCardManager::getCardEffectPoint(card); !maySkip || point != skipPoint)
            return qel::StringUtil::fill(shown.voice, point);
    return "";
}

} // namespace

std::string PokerTableController::voiceOf(int gender) { return gender != 0 ? "sound/Woman_" : "sound/Man_"; }

void PokerTableController::viewActionEffectCard(const PokerPlayer& player, const Cards& cards, int cardType, bool lead,
                                                int skipPoint) {
    const auto found = presentations.find(cardType);
    const Presentation shown = found == presentations.end() ? Presentation() : found->second;
    const bool taunts = !lead && cardType != 0 && PokerGameUtil::getRandomInt(1, 100) <= TauntsOf100;
    const std::string voice = taunts ? qel::StringUtil::fill("dani%d.mp3", PokerGameUtil::getRandomInt(1, 3))
                                     : voiceOfCards(shown, cards, cardType, skipPoint);
    engine::log("effectname==%s", voice.c_str());
    if (!voice.empty()) table::sound((voiceOf(player.gender) + voice).c_str());

    if (*shown.picture) {
        auto* sign = table::picture(shown.picture, signPlace(player.seat));
        sign->runAction(engine::sequence({engine::wait(2), engine::removeSelf()}));
        cardNode->addChild(sign, 8600, "cardType");
    }
    if (shown.effect) sceneRoot->addChild(shown.effect());
}
