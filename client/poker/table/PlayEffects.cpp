/*
 * Shows and voices what a seat does: words for bids and passes, and a sign, a voice and an effect
 * for cards that are played. Two tables translate the server's numbers, one into combinations and
 * one into pictures and sounds. The words carry a name made from the seat, by which silence finds
 * and removes them later. Man or woman only changes the beginning of the sound's name.
 */
#include "tables/PlayEffects.h"
#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker/table/PokerTableController.h"
#include "tables/TableParts.h"

#include <algorithm>
#include <iterator>
#include <map>

using namespace pokertable;

namespace {

// Several kinds of the server fall together here, such as the three planes, because they look and
// sound alike at the table. A kind that is not listed leaves the play with its default
// combination.
const std::map<CombinationKind, tables::Combination> combinations{
    {CombinationKind::Single, tables::Combination::Single},
    {CombinationKind::Pair, tables::Combination::Pair},
    {CombinationKind::Triple, tables::Combination::Triple},
    {CombinationKind::TripleAndOne, tables::Combination::TripleWithOne},
    {CombinationKind(6), tables::Combination::TripleWithOne},
    {CombinationKind::TripleAndPair, tables::Combination::TripleWithPair},
    {CombinationKind::FourAndTwo, tables::Combination::FourWithTwo},
    {CombinationKind(9), tables::Combination::FourWithTwo},
    {CombinationKind(10), tables::Combination::FourWithTwo},
    {CombinationKind(11), tables::Combination::FourWithTwo},
    {CombinationKind::FourAndPairs, tables::Combination::FourWithTwoPairs},
    {CombinationKind::Straight, tables::Combination::Straight},
    {CombinationKind::PairRow, tables::Combination::PairStraight},
    {CombinationKind::Plane, tables::Combination::Plane},
    {CombinationKind::PlaneAndOnes, tables::Combination::Plane},
    {CombinationKind::PlaneAndPairs, tables::Combination::Plane},
    {CombinationKind::Bomb, tables::Combination::Bomb},
    {CombinationKind::Rocket, tables::Combination::Rocket},
};

// What is seen beside a seat and heard when it does something else than play.
struct Utterance {
    const char* words = "";
    const char* voice = ""; // "%d" is one of `voices`
    int voices = 1;
};
// Rob has three voices, so a man's second one is "sound/Man_Rob2.mp3". An entry without a number
// keeps the default of one voice.
const std::map<int, Utterance> utterances{
    {Call, {"a_jiaodizhu.png", "Order.mp3"}},        {NoCall, {"a_bujiao.png", "NoOrder.mp3"}},
    {Rob, {"a_qiangdizhu.png", "Rob%d.mp3", 3}},     {NoRob, {"a_buqiang.png", "NoRob.mp3"}},
    {Double, {"a_double.png", "jiabei.mp3"}},        {NoDouble, {"a_nodouble.png", "bujiabei.mp3"}},
    {PassedPlay, {"a_buchu.png", "buyao%d.mp3", 4}},
};

// One name for each seat, so a seat has at most one set of words to look for.
std::string wordsName(PokerSeat seat) { return "words_" + std::to_string(int(seat)); }

// The beginning of the names of all that a man or a woman says.
std::string voiceOf(int gender) { return gender != 0 ? "sound/Woman_" : "sound/Man_"; }

} // namespace

void PokerTableController::viewActionEffectText(PokerSeat seat, int kind, int gender) {
    const auto said = utterances.find(kind);
    // Tested before silence, so an unknown kind leaves the seat's earlier words in place.
    if (said == utterances.end()) return;
    silence(seat);
    // A missing picture costs only the words; the voice is still heard.
    if (engine::spriteFrames().find(said->second.words)) {
        auto* words = tables::picture(said->second.words, poker::TurnPanel::placeOfWords(seat));
        // A pass gets no timer and stays until silence removes it, while other words go after two
        // seconds.
        if (kind != PassedPlay) // which counts until the next play is led
            words->runAction(engine::sequence({engine::wait(2), engine::removeSelf()}));
        tableNode_->addChild(words, 3000, wordsName(seat));
    }
    if (!*said->second.voice) return;
    const int which = PokerGameUtil::getRandomInt(1, said->second.voices);
    voices_.say(tableNode_, voiceOf(gender) + qel::StringUtil::fill(said->second.voice, which));
}

void PokerTableController::silence(PokerSeat seat) {
    if (engine::Node* words = tableNode_->childByName(wordsName(seat))) words->removeFromParent();
}

void PokerTableController::silenceAll() {
    for (PokerSeat seat : cards()->getSeats())
        silence(seat);
}

void PokerTableController::viewActionEffectCard(const PokerPlayer& player, const Cards& cards, int cardType,
                                                bool lead) {
    const auto found = combinations.find(CombinationKind(cardType));
    // The lead is passed on with the ranks, since the words for a play may depend on more than its
    // combination.
    tables::Play play{.isLead = lead};
    if (found != combinations.end()) play.what = found->second;
    std::ranges::transform(cards, std::back_inserter(play.ranks), PokerCardManager::getCardEffectPoint);

    const std::string words = tables::wordsOf(play);
    engine::log("effectname==%s", words.c_str());
    // Voice, sign and effect are independent: a play may have any of them without the others.
    if (!words.empty()) voices_.say(tableNode_, voiceOf(player.gender) + words);
    if (const std::string sign = tables::signOf(play.what); !sign.empty())
        PokerCardGroup::discardSignShow(cardNode_, player.seat, sign);
    engine::Layer* effect = tables::effectOf(play.what);
    if (!effect) return;
    // Done only when a new effect follows; a play without one leaves the old mark where it is.
    removeFromScene(BetMark); // of the last one
    cardNode_->addChild(effect, PokerCardGroup::UnderThePlays);
}
