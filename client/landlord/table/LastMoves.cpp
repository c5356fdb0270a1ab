/*
 * Shows on the table what each seat did last, and its remaining cards after the round. No list of
 * the pieces is kept: each is a child of the table, found again by a tag that follows from the
 * seat's position. Plays, words and leftover cards have separate tags, so each sort can be
 * replaced or cleared without the others.
 */
#include "landlord/table/LastMoves.h"

#include "engine/scene/Action.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/TableTags.h"
#include "landlord/table/VisibleRect.h"
#include "tables/PlayEffects.h"
#include "tables/TableParts.h"

using engine::Vec2;

namespace {

constexpr int WordsZ = 860;
constexpr int CardsZ = 841;
constexpr int OverTheCounts = 843;
constexpr int OwnCardsZ = 842; // they lie nearer, and cover no more than the feet of others

int wordsTag(int position) { return position == POS_SELF ? tag::OwnAction : sideAt(position).action; }

} // namespace

void LastMoves::say(int seat, const std::string& frame) {
    constexpr float OverTheEdge = 20; // below the suits
    // The words of a seat share one tag, so the old ones go before new ones are added.
    silence(seat);
    const int position = round_.caclPosition(seat);
    const Vec2 edge = position == POS_LEFT ? VisibleRect::left() : VisibleRect::right();
    Vec2 place = position == POS_SELF ? VisibleRect::bottom() + Vec2(0, tables::OverTheHand)
                                      : edge + Vec2(368 * sideAt(position).inward, 15);
    // Cards on the table override the place chosen above, and the words then stand at their lower
    // edge.
    if (const auto* cards = table_.childByTag<CardShowSprite>(tag::PlayedCards + position))
        place = cards->lowerEdge() + Vec2(0, OverTheEdge);
    table_.addChild(tables::picture(frame, place), WordsZ, wordsTag(position));
}

void LastMoves::name(int seat, const std::string& frame) {
    silence(seat);
    const int position = round_.caclPosition(seat);
    // Unlike say, this shows nothing if the seat has no cards lying there, though its old words
    // are gone by now.
    if (const auto* cards = table_.childByTag<CardShowSprite>(tag::PlayedCards + position))
        table_.addChild(tables::sign(frame, cards->lowerEdge()), WordsZ, wordsTag(position));
}

void LastMoves::silence(int seat) { tables::remove<engine::Sprite>(&table_, {wordsTag(round_.caclPosition(seat))}); }

void LastMoves::silenceAll() {
    tables::remove<engine::Sprite>(&table_, {tag::OwnAction, tag::LeftAction, tag::RightAction});
}

void LastMoves::layDown(int seat, const Round::Play& play) {
    takeAway(seat);
    const int position = round_.caclPosition(seat);
    table_.addChild(CardShowSprite::create(play, EPosition(position), false, round_.wildcard),
                    position == POS_SELF ? OwnCardsZ : CardsZ, tag::PlayedCards + position);
}

void LastMoves::play(int seat, const Round::Play& play, const std::map<int, engine::Rect>& hand) {
    constexpr float AsideFromEdge = 192; // of the others' hands
    const int position = round_.caclPosition(seat);
    // Runs before layDown, or the new play would be dimmed along with the beaten ones.
    for (int other : {POS_LEFT, POS_RIGHT, POS_SELF})
        if (auto* beaten = table_.childByTag<CardShowSprite>(tag::PlayedCards + other)) {
            beaten->setColor(tables::Beaten);
            beaten->setZOrder(UnderTheCards - 1);                       // and an effect may cover them
            tables::remove<engine::Sprite>(&table_, {wordsTag(other)}); // only the highest play is named
        }
    layDown(seat, play);
    auto* fan = table_.childByTag<CardShowSprite>(tag::PlayedCards + position);
    if (position == POS_SELF) return fan->comeFrom(hand);
    // The fan already lies where it belongs. That place is kept as the goal before the fan is put
    // back to the edge it comes from.
    const Vec2 place = fan->position();
    fan->setPosition((position == POS_LEFT ? VisibleRect::left() : VisibleRect::right()) +
                     Vec2(AsideFromEdge * sideAt(position).inward, -50));
    fan->setZOrder(OverTheCounts); // while it passes what is left
    // On arrival it returns from 843 to the usual 841, or it would go on covering the counts.
    fan->runAction(engine::sequence(
        {engine::moveTo(tables::PlaySeconds, place), engine::call([fan] { fan->setZOrder(CardsZ); })}));
}

void LastMoves::layOpen(int seat, const Round::Play& rest, bool hasEnded) {
    // A seat with no cards left keeps its last play on the table.
    if (rest.cards.empty()) return;
    takeAway(seat);
    const int position = round_.caclPosition(seat);
    CardShowSprite* fan = CardShowSprite::create(rest, EPosition(position), true, round_.wildcard);
    if (hasEnded)
        fan->addChild(tables::sealed({{}, fan->contentSize()}), 1000);
    else
        fan->setColor(tables::Beaten);
    // Leftover cards have a tag of their own, so that takeAwayPlays does not clear them.
    const int restTag = position == POS_SELF ? tag::OwnLeftOver : sideAt(position).leftOver;
    tables::remove<CardShowSprite>(&table_, {restTag});
    table_.addChild(fan, CardsZ, restTag);
}

void LastMoves::keepLast(int seat) {
    const auto* last = table_.childByTag<CardShowSprite>(tag::PlayedCards + round_.caclPosition(seat));
    // The copy matters: layOpen takes this fan away before it reads the play, and a reference into
    // the fan might no longer be valid then.
    if (last) layOpen(seat, Round::Play(last->play()), true);
}

void LastMoves::takeAway(int seat) {
    tables::remove<CardShowSprite>(&table_, {tag::PlayedCards + round_.caclPosition(seat)});
}

void LastMoves::takeAwayPlays() {
    tables::remove<CardShowSprite>(
        &table_, {tag::PlayedCards + POS_LEFT, tag::PlayedCards + POS_RIGHT, tag::PlayedCards + POS_SELF});
}

void LastMoves::takeAwayRests() {
    tables::remove<CardShowSprite>(&table_, {leftSide.leftOver, rightSide.leftOver, tag::OwnLeftOver});
}
