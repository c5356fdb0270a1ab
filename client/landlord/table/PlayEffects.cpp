/*
 * Gives a play or a pass its voice, its sign and its effect, and sends the player's own pass to
 * the server. onCardActionResult calls showPass or checkCardType once the hands are up to date.
 * checkCardType translates the server's card type into a Combination and lets that choose words,
 * sign and effect.
 */
#include "tables/PlayEffects.h"
#include "framework/StringUtil.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OwnHand.h"
#include "tables/GameUtils.h"

#include <algorithm>
#include <iterator>
#include <map>

using tables::Combination;

namespace {

// Both plane types lead to the same Combination. A type that is not listed leaves play.what at its
// default.
const std::map<int, Combination> combinations{
    {CT_SINGLE, Combination::Single},
    {CT_PAIR, Combination::Pair},
    {CT_THREE, Combination::Triple},
    {CT_THREE_ONE, Combination::TripleWithOne},
    {CT_THREE_PAIR, Combination::TripleWithPair},
    {CT_FOUR_TWO, Combination::FourWithTwo},
    {CT_FOUR_TWO_PAIRS, Combination::FourWithTwoPairs},
    {CT_STRAIGHT, Combination::Straight},
    {CT_PAIR_STRAIGHT, Combination::PairStraight},
    {CT_PLANE, Combination::Plane},
    {CT_PLANE_ALT, Combination::Plane},
    {CT_BOMB, Combination::Bomb},
    {CT_ROCKET, Combination::Rocket},
};

} // namespace

void BaseGameLayer::showPass(int seat) {
    speak(seat, qel::StringUtil::fill("buyao%d.mp3", GameUtils::getRandomInt(1, 4)));
    lastMoves_.say(seat, "a_buchu.png");
}

void BaseGameLayer::checkCardType(int seat, const std::vector<int>& cards, int cardType, bool isFirstCard) {
    const auto found = combinations.find(cardType);
    tables::Play play{.isLead = isFirstCard, .wildRank = wildcard > 0 ? CardUtils::getCardEffectPoint(wildcard) : 0};
    if (found != combinations.end()) play.what = found->second;
    // One rank for each card, in the order played, so a pair gives its rank twice.
    std::ranges::transform(cards, std::back_inserter(play.ranks), CardUtils::getCardEffectPoint);

    if (const std::string words = tables::wordsOf(play); !words.empty()) speak(seat, words);
    if (const std::string sign = tables::signOf(play.what); !sign.empty()) lastMoves_.name(seat, sign);
    if (engine::Layer* effect = tables::effectOf(play.what)) addChild(effect, LastMoves::UnderTheCards);
    // Bombs and rockets alone raise the bet. restoreBet repeats this same call for each bomb when
    // a round is resumed.
    if (play.what != Combination::Bomb && play.what != Combination::Rocket) return;
    raiseBet(2, "public_zd");
    refreshBet();
}

void BaseGameLayer::passCallback(engine::MenuItem*) {
    closeTurn();
    tables::send(protocol::RMessageWrapper::RCardRequest, [&](protocol::RMessageWrapper& message) {
        protocol::RCardRequest* request = message.mutable_cardrequest();
        request->set_positionid(m_iPosition);
        request->set_tableid(m_iTableId);
        request->set_cardrequesttype(protocol::RCardRequest::CARD_PASS);
    });
    // Also reached without a tap, from the hint and from the turn that passes by itself, so cards
    // may still be raised here; the empty list lowers them.
    m_pSelfCardNode->raise({}, true);
}

std::vector<engine::Rect> BaseGameLayer::getCardVect() const {
    std::vector<engine::Rect> areas;
    for (const auto& [card, area] : m_pSelfCardNode->areas())
        areas.push_back(area);
    return areas;
}
