// The player's own hand, as it lies before him: a card for each filled slot. It knows where cards lie and which of them
// are raised, and leaves to the table what the hand holds and what may be done with it.
#pragma once

#include "engine/scene/Node.h"
#include "landlord/rules/CardUtils.h"

#include <array>
#include <vector>

class CardSprite;

class OwnHand : public engine::Node {
public:
    static OwnHand* create() { return engine::make<OwnHand>(); }

    // The card in that slot, or null.
    CardSprite* card(int slot) const;
    // The codes of the raised cards, in the order of their slots.
    std::vector<int> raised() const;
    // Raises the cards in these slots, and lowers the others.
    void raise(const std::vector<int>& slots, bool animated);
    // Where the cards lie.
    std::vector<engine::Rect> areas() const;

    // Lays one card more before the player, who is dealt a whole hand, and moves the others aside. Tells how many there
    // are now.
    int deal(int code, float seconds);
    // Gives every card of the hand its sprite, and takes the sprites of others away.
    void show(const std::array<int, HAND_SLOTS>& cards, int wildcard);
    void markWildcard(int wildcard);
    // Puts the cards beside each other in this order, spread out over the whole width or in the middle.
    void layOut(const std::vector<SCard>& order, bool isSpread);

private:
    void add(int slot, int code, engine::Vec2 place);
};
