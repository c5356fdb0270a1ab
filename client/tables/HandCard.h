// A card of the own hand, at any table. A tap raises or lowers it, and so does a finger that slides across several.
//
// The hand is a row of cards that overlap, and a card takes touches only where the next one leaves it uncovered: on its
// strip. A large hand may stand in two rows, of which the one in front covers the lower part of the other. Every card
// of the hand follows every touch, which is how one slide reaches them all.
//
// Whoever lays out the hand tells each card where it belongs (settle).
#pragma once

#include "engine/scene/Input.h"
#include "tables/CardFace.h"

class HandCard : public engine::Sprite {
public:
    static constexpr float RestingY = 131;
    static constexpr float RaisedY = 151;

    // Whether the card takes part in touches; not at first.
    void setCanSelect(bool can) { m_bCanSelect = can; }
    bool getCanSelect() const { return m_bCanSelect; }

    // The card's place in the hand while it is not raised, by its middle. One that had another place glides over, as
    // the hand closes up.
    void settle(engine::Vec2 home, float scale = 1);
    float homeX() const { return home_.x; }

    bool isPulled() const { return m_bPulled; }
    void setPulled(bool pulled, bool animated); // a raised card has a golden rim

    // A golden rim also marks cards that have just come.
    void setRim(bool on);

    // Finds out how far the card is uncovered, as the cards of the hand have it now.
    void caclVisibleRect();

    // Shows that the finger is passing over the card.
    void setMask(bool on);

    void onEnter() override;

protected:
    // A code of the landlord game.
    HandCard(int code, bool touchable, bool isWildcard, const CardFace& face = largeFace);

    // Takes the place of what the card has shown.
    void print(int code, bool isWildcard) { face_.print(this, code, isWildcard); }

    // Whether that card beside this one lies in the hand as well, and may cover it.
    virtual bool isInHand(const HandCard& neighbour) const { return neighbour.m_bTouchable; }
    // A tap has raised or lowered the card.
    virtual void onTapped() {}
    // A tap somewhere else. `above` is how far it was over the upper edge of the card and of the rows behind it.
    virtual void onTappedElsewhere(engine::Vec2 point, float above) {}
    // Asked once for each of these taps: whether it follows the last one quickly.
    bool isSecondTap();
    // The finger has raised or lowered the card in passing. Of all that it passed, one is the last.
    virtual void onSlid(bool isLast) {}

private:
    static constexpr double SecondsOfDoubleTap = 0.5;

    void cover(const char* frame, int tag, int z, bool on);

    engine::Vec2 place() const; // where it stands, raised or not
    engine::Rect area() const;  // of the whole card
    engine::Rect strip() const;
    bool isOnStrip(engine::Vec2 point) const;

    bool touchBegan(const engine::Touch& touch);
    void touchMoved(const engine::Touch& touch);
    void touchEnded(const engine::Touch& touch);
    void beClicked(engine::Vec2 point);
    void beSlided(engine::Vec2 from, engine::Vec2 to);

    const CardFace& face_;
    const bool m_bTouchable;
    bool m_bPulled = false;
    bool m_bCanSelect = false;
    bool m_bHasLower = false; // a card lies under this one, to its left
    bool m_bHasUpper = false; // a card lies on this one, to its right
    bool m_bTouchInside = false;
    float m_fVisibleRight = 0; // where the strip ends
    bool isSettled_ = false;
    engine::Vec2 home_;
    float homeScale_ = 1;
    float covered_ = 0;                    // how high the row in front reaches over the card's lower edge
    float rowsBehind_ = 0;                 // how high the rows behind reach over its upper edge
    double lastTap_ = -SecondsOfDoubleTap; // somewhere else
    // How far to the left and right the finger has come at the height of the card.
    float slideLeft_ = 0;
    float slideRight_ = 0;
};
