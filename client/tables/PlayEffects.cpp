/*
 * Looks up in one table how a combination sounds, is signed and is celebrated. wordsOf(), signOf()
 * and effectOf() share find(), and a combination without a row gets no words, no sign and no
 * effect. sign() builds the picture for a frame that signOf() names, together with the actions
 * that end it.
 */
#include "tables/PlayEffects.h"

#include "engine/scene/Action.h"
#include "framework/StringUtil.h"
#include "tables/GameUtils.h"
#include "tables/TableEffects.h"
#include "tables/TableParts.h"

#include <algorithm>

namespace tables {

namespace {

constexpr int TauntsOf100 = 9;

// Gives the create() of different layer classes one common signature, so that `looks` can hold
// them as plain function pointers.
template <class Effect>
engine::Layer* make() {
    return Effect::create();
}

struct Look {
    Combination what;
    const char* words; // "%d" is the rank of the cards
    // Stays "" and not null, because signOf() makes a std::string of it.
    const char* sign = "";
    engine::Layer* (*effect)() = nullptr;
};

constexpr Look looks[] = {
    {Combination::Single, "%d.mp3"},
    {Combination::Pair, "dui%d.mp3"},
    {Combination::Triple, "tuple%d.mp3"},
    {Combination::TripleWithOne, "sandaiyi.mp3"},
    {Combination::TripleWithPair, "sandaiyidui.mp3"},
    {Combination::FourWithTwo, "sidaier.mp3"},
    {Combination::FourWithTwoPairs, "sidailiangdui.mp3"},
    {Combination::Straight, "shunzi.mp3", "a_shunzi.png"},
    {Combination::PairStraight, "liandui.mp3", "a_liandui.png"},
    {Combination::Plane, "feiji.mp3", "", make<PlaneLayer>},
    {Combination::Bomb, "zhadan.mp3", "", make<BombLayer>},
    {Combination::Rocket, "wangzha.mp3", "", make<SuperBombLayer>},
};

const Look* find(Combination what) {
    const auto* look = std::ranges::find(looks, what, &Look::what);
    return look == std::end(looks) ? nullptr : look;
}

} // namespace

std::string wordsOf(const Play& play) {
    const Look* look = find(play.what);
    if (!look || play.ranks.empty()) return "";
    // A play that does not lead becomes a taunt when the draw is 9 or less.
    if (!play.isLead && GameUtils::getRandomInt(1, 100) <= TauntsOf100)
        return qel::StringUtil::fill("dani%d.mp3", GameUtils::getRandomInt(1, 3));
    // A pair is named by a card that is what it seems.
    const auto honest = std::ranges::find_if(play.ranks, [&](int rank) { return rank != play.wildRank; });
    // With the wild rank 3, a pair of the ranks 3 and 5 says "dui5.mp3". If all its cards are
    // wild, the first one names the play.
    return qel::StringUtil::fill(look->words, honest == play.ranks.end() ? play.ranks.front() : *honest);
}

std::string signOf(Combination what) {
    const Look* look = find(what);
    return look ? look->sign : "";
}

engine::Sprite* sign(const std::string& frame, engine::Vec2 lowerEdge) {
    constexpr float Seconds = 2;
    constexpr float Arriving = 0.2f; // of the cards that it names
    constexpr float Appearing = 0.15f;
    constexpr float Scale = 0.66f;
    engine::Sprite* sign = picture(frame, lowerEdge + engine::Vec2(0, 15));
    sign->setVisible(false);
    sign->setScale(Scale / 2);
    // 0.2 s hidden, 0.15 s growing from 0.33 to 0.66 and 1.65 s standing still make up the 2 s of
    // `Seconds`.
    sign->runAction(engine::sequence({engine::wait(Arriving), engine::show(), engine::scaleTo(Appearing, Scale),
                                      engine::wait(Seconds - Appearing - Arriving), engine::removeSelf()}));
    return sign;
}

engine::Layer* effectOf(Combination what) {
    const Look* look = find(what);
    return look && look->effect ? look->effect() : nullptr;
}

} // namespace tables
