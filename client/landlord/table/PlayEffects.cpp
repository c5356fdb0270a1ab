#include "framework/StringUtil.h"
#include "landlord/sprites/CardSprite.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/GameConfig.h"
#include "landlord/table/TableParts.h"
#include "tables/GameUtils.h"
#include "tables/TableEffects.h"

#include <algorithm>
#include <map>

namespace {

engine::Layer* plane() { return PlaneLayer::create(); }
engine::Layer* bomb() { return BombLayer::create(); }
engine::Layer* rocket() { return SuperBombLayer::create(); }

// How a combination is named, shown at its seat and celebrated. "%d" in a voice is the rank of its cards.
struct Presentation {
    const char* voice = "";
    const char* picture = "";
    engine::Layer* (*effect)() = nullptr;
    bool doublesBet = false;
};

const std::map<int, Presentation> presentations{
    {CT_PASS, {"", "a_buchu.png"}},
    {CT_PLANE, {"feiji.mp3", "", plane}},
    {CT_FOUR_TWO_PAIRS, {"sidailiangdui.mp3"}},
    {CT_FOUR_TWO, {"sidaier.mp3"}},
    {CT_PLANE_ALT, {"feiji.mp3", "", plane}},
    {CT_STRAIGHT, {"shunzi.mp3", "a_shunzi.png"}},
    {CT_BOMB, {"zhadan.mp3", "", bomb, true}},
    {CT_ROCKET, {"wangzha.mp3", "", rocket, true}},
    {CT_THREE_PAIR, {"sandaiyidui.mp3"}},
    {CT_THREE_ONE, {"sandaiyi.mp3"}},
    {CT_THREE, {"tuple%d.mp3"}},
    {CT_PAIR_STRAIGHT, {"liandui.mp3", "a_liandui.png"}},
    {CT_PAIR, {"dui%d.mp3"}},
    {CT_SINGLE, {"%d.mp3"}},
};

const Presentation& presentation(int cardType) {
    static const Presentation none;
    const auto found = presentations.find(cardType);
    return found == presentations.end() ? none : found->second;
}

} // namespace

void BaseGameLayer::checkCardType(int seat, const std::vector<int>& cards, int cardType, bool isFirstCard,
                                  int wildcardNumber) {
    std::string voice;
    if (isFirstCard)
        caclCardTypeEffect(voice, cardType, cards, wildcardNumber);
    else if (cardType == CT_PASS)
        voice = qel::StringUtil::fill("buyao%d.mp3", GameUtils::getRandomInt(1, 4));
    else if (GameUtils::getRandomInt(1, 100) >= GameConfig::g_iSayDaniRate)
        caclCardTypeEffect(voice, cardType, cards, wildcardNumber);
    else
        voice = qel::StringUtil::fill("dani%d.mp3", GameUtils::getRandomInt(1, 3));
    if (!voice.empty()) speak(seat, voice);

    const Presentation& shown = presentation(cardType);
    if (*shown.picture) showAction(seat, shown.picture);
    if (shown.effect) addChild(shown.effect());
    if (!shown.doublesBet) return;
    raiseBet(2, " 炸弹X2", "public_zd");
    refreshBet();
}

void BaseGameLayer::caclCardTypeEffect(std::string& path, int cardType, const std::vector<int>& cards,
                                       int wildcardNumber) const {
    if (cards.empty()) return;
    // A pair or a triple is named by a card that is what it seems.
    const bool mayHoldWildcards = cardType == CT_THREE || cardType == CT_PAIR;
    const auto card = std::find_if(cards.begin(), cards.end(), [&](int code) {
        return !mayHoldWildcards || wildcardNumber < 1 || CardUtils::getCardEffectPoint(code) != wildcardNumber;
    });
    if (card != cards.end())
        path += qel::StringUtil::fill(presentation(cardType).voice, CardUtils::getCardEffectPoint(*card));
}

void BaseGameLayer::passCallback(engine::MenuItem*) {
    closeTurn();
    table::send(protocol::RMessageWrapper::RCardRequest, [&](protocol::RMessageWrapper& message) {
        protocol::RCardRequest* request = message.mutable_cardrequest();
        request->set_positionid(m_iPosition);
        request->set_tableid(m_iTableId);
        request->set_cardrequesttype(protocol::RCardRequest::CARD_PASS);
    });
    for (int slot = 0; slot < HAND_SLOTS; ++slot)
        if (CardSprite* card = handCard(slot); card && card->isPulled()) card->setPulled(false, true);
}

std::vector<engine::Rect> BaseGameLayer::getCardVect() const {
    std::vector<engine::Rect> areas;
    for (int slot = 0; slot < HAND_SLOTS; ++slot)
        if (const CardSprite* card = handCard(slot))
            areas.emplace_back(card->position() - engine::Vec2(card->contentSize()) * 0.5f, card->contentSize());
    return areas;
}
