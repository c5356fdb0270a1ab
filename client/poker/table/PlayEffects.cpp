#include "tables/PlayEffects.h"
#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "framework/QELVisibleRect.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/table/PokerTableController.h"
#include "tables/TableParts.h"

#include <algorithm>
#include <iterator>
#include <map>

using engine::Vec2;
using qel::QELVisibleRect;
using tables::Combination;

namespace {

// As the tables' server numbers them.
const std::map<int, Combination> combinations{
    {1, Combination::Single},        {2, Combination::Pair},          {3, Combination::Triple},
    {5, Combination::TripleWithOne}, {6, Combination::TripleWithOne}, {7, Combination::TripleWithPair},
    {8, Combination::FourWithTwo},   {9, Combination::FourWithTwo},   {10, Combination::FourWithTwo},
    {11, Combination::FourWithTwo},  {12, Combination::Straight},     {13, Combination::PairStraight},
    {14, Combination::Plane},        {15, Combination::Plane},        {16, Combination::Plane},
    {17, Combination::Bomb},         {18, Combination::Rocket},       {19, Combination::FourWithTwoPairs},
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

} // namespace

std::string PokerTableController::voiceOf(int gender) { return gender != 0 ? "sound/Woman_" : "sound/Man_"; }

void PokerTableController::viewActionEffectCard(const PokerPlayer& player, const Cards& cards, int cardType,
                                                bool lead) {
    const auto found = combinations.find(cardType);
    tables::Play play{.isLead = lead};
    if (found != combinations.end()) play.what = found->second;
    std::ranges::transform(cards, std::back_inserter(play.ranks), PokerCardManager::getCardEffectPoint);

    const std::string words = tables::wordsOf(play);
    engine::log("effectname==%s", words.c_str());
    if (!words.empty()) tables::sound((voiceOf(player.gender) + words).c_str());
    if (const std::string frame = tables::signOf(play.what); !frame.empty()) {
        auto* sign = tables::picture(frame, signPlace(player.seat));
        sign->runAction(engine::sequence({engine::wait(2), engine::removeSelf()}));
        cardNode->addChild(sign, 8600, "cardType");
    }
    if (engine::Layer* effect = tables::effectOf(play.what)) sceneRoot->addChild(effect);
}
