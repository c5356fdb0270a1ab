// The player's own hand, as it lies before him: a card for each slot that the round has filled. It knows where the
// cards lie and which of them are raised, and leaves to the table what may be done with them.
#pragma once

#include "engine/scene/Node.h"
#include "landlord/table/Round.h"

#include <utility>
#include <vector>

class CardSprite;

class OwnHand : public engine::Node {
public:
    // The round outlives it.
    static OwnHand* create(const Round& round) { return engine::make<OwnHand>(round); }
    explicit OwnHand(const Round& round)
        : round_(round) {}

    // The card in that slot, or null.
    CardSprite* card(int slot) const;
    // The codes of the raised cards, in the order of their slots.
    std::vector<int> raised() const;
    // Raises the cards in these slots, and lowers the others.
    void raise(const std::vector<int>& slots, bool animated);
    // The cards and where they lie, from slot to slot.
    std::vector<std::pair<int, engine::Rect>> areas() const;

    // Lays the card of the next slot before the player, and moves the others aside. Tells how many there are now.
    int dealNext(float seconds);
    // Gives every card of the hand its sprite, and takes the sprites of others away.
    void refresh();
    // One rank is wild from here on.
    void markWildcards();
    // Puts the cards beside each other in this order, in the middle or, when they are many, beside the
    // own figure.
    void layOut(const std::vector<SCard>& order);

private:
    void add(int slot, engine::Vec2 place);

    const Round& round_;
};
