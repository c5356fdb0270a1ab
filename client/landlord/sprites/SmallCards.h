// Cards that are not in the own hand: small ones, and the fan of what a seat has played or still holds.
#pragma once

#include "engine/draw/Sprite.h"
#include "landlord/table/Round.h"

#include <map>
#include <vector>

// A small card, face up: a bottom card, the wildcard's sign, a card of a fan.
class SmallCardSprite : public engine::Sprite {
public:
    static SmallCardSprite* create(int card, bool isWildcard) {
        return engine::make<SmallCardSprite>(card, isWildcard);
    }
    SmallCardSprite(int card, bool isWildcard);

    int card() const { return m_iCard; }
    // Before the lake cards lie on a tray, with others that reach so far beyond this one.
    void layOnTray(float beyond = 0);

private:
    const int m_iCard;
};

// The same where a negative code stands for no card at all.
class ShowCardSprite : public SmallCardSprite {
public:
    static ShowCardSprite* create(int card, bool isWildcard) {
        return card < 0 ? nullptr : engine::make<ShowCardSprite>(card, isWildcard);
    }
    using SmallCardSprite::SmallCardSprite;
};

// The cards of one seat, highest first, in a play those first of which there are most, at the seat's place on the
// table. Those of the others never meet: where there are many they are smaller, and lie in two rows. In the wildcard
// game a wildcard shows the card that it stands for, with the wildcard's sign.
//
// Its tag is tag::PlayedCards until the table gives it that of its seat.
class CardShowSprite : public engine::Sprite {
public:
    // `isLeftOver`: what is left in a hand at the settlement, and no play. `wildcard` is any card of the wild rank, if
    // there is one.
    static CardShowSprite* create(Round::Play play, EPosition position, bool isLeftOver, int wildcard = 0) {
        return engine::make<CardShowSprite>(std::move(play), position, isLeftOver, wildcard);
    }
    static CardShowSprite* create(std::vector<int> cards, EPosition position, bool isLeftOver, int wildcard = 0) {
        return create(Round::Play{std::move(cards)}, position, isLeftOver, wildcard);
    }
    CardShowSprite(Round::Play play, EPosition position, bool isLeftOver, int wildcard);

    // What the wildcards of a play show. `codes` are the play's true cards: the natural ones, then those that the
    // wildcards stand for. Equal cards take different suits, and no card shows twice.
    static std::vector<int> findLaizi(const std::vector<int>& cards, const std::vector<int>& codes);

    const Round::Play& play() const { return play_; } // as it is shown
    const std::vector<int>& cards() const { return play_.cards; }
    // The cards have just been played: each comes from where it stood in the hand, by its code there. Others lie here
    // already.
    void comeFrom(const std::map<int, engine::Rect>& hand);
    // The middle of the lower edge where they come to rest.
    engine::Vec2 lowerEdge() const { return lowerEdge_; }

private:
    // One row or two. Step and lift are those of cards at their full size.
    struct Rows {
        std::size_t upper; // how many cards lie in the first one
        float scale;
        float step;
        float lift;
    };
    Rows rowsFor(EPosition position, bool isLeftOver); // and takes their size
    // Puts what the wildcards stand for into the play, and tells which cards these are.
    std::vector<bool> replaceWildcards(int wildcard, bool isPlay);
    void layOut(const std::vector<bool>& isWild, const Rows& rows, bool isPlay);
    void takePlace(EPosition position, bool isLeftOver);

    Round::Play play_;
    engine::Vec2 lowerEdge_;
};
