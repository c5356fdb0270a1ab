// A card of the own hand. A tap raises or lowers it, and so does a finger that slides across several cards.
//
// The hand is a row of cards that overlap, and a card takes touches only where the next one leaves it uncovered: on its
// strip. Every card of the hand follows every touch, which is how one slide reaches them all.
//
// The card stands in the table's container of hand cards, with the tag tag::HandCard + its slot. Whoever moves it tells
// it where its home is (setTargetPosition), and afterwards lets all cards work out their strips (caclVisibleRect).
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Input.h"

class BaseGameLayer;

class CardSprite : public engine::Sprite {
public:
    static constexpr float RestingY = 131;
    static constexpr float RaisedY = 151;

    static CardSprite* create(int card, bool touchable = true, bool isWildcard = false) {
        return engine::make<CardSprite>(card, touchable, isWildcard);
    }
    CardSprite(int card, bool touchable, bool isWildcard);

    int card() const { return m_iCard; }

    // Whether the card takes part in touches; not at first.
    void setCanSelect(bool can) { m_bCanSelect = can; }
    bool getCanSelect() const { return m_bCanSelect; }

    bool isPulled() const { return m_bPulled; }
    void setPulled(bool pulled, bool animated);

    void setTargetPosition(engine::Vec2 position) { m_targetPosition = position; }
    engine::Vec2 getTargetPosition() const { return m_targetPosition; }
    void caclVisibleRect();

    // Shows that the finger is passing over the card.
    void setMask(bool on);

    // Gives the card the wildcard's look when it is of the same rank as the given one.
    void changeLaiziShow(int card);

    void onEnter() override;

private:
    BaseGameLayer* table() const;
    engine::Rect area() const; // of the whole card
    bool isOnStrip(engine::Vec2 point) const;

    bool touchBegan(const engine::Touch& touch);
    void touchMoved(const engine::Touch& touch);
    void touchEnded(const engine::Touch& touch);
    void beClicked(engine::Vec2 point);
    void beSlided(engine::Vec2 from, engine::Vec2 to);

    const int m_iCard;
    const bool m_bLaizi;
    bool m_bPulled = false;
    bool m_bCanSelect = false;
    bool m_bHasLower = false; // a card lies under this one, to its left
    bool m_bHasUpper = false; // a card lies on this one, to its right
    bool m_bTouchInside = false;
    long m_iLastClickTime = 0;
    float m_fVisibleRight = 0; // where the strip ends
    engine::Vec2 m_targetPosition;
    // How far to the left and right the finger has come at the height of the card.
    float slideLeft_ = 0;
    float slideRight_ = 0;
};
