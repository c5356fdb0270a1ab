// A card of the landlord table's own hand.
//
// It stands in the table's container of hand cards, with the tag tag::HandCard + its slot.
#pragma once

#include "tables/HandCard.h"

class BaseGameLayer;

class CardSprite : public HandCard {
public:
    static CardSprite* create(int card, bool touchable = true, bool isWildcard = false) {
        return engine::make<CardSprite>(card, touchable, isWildcard);
    }
    CardSprite(int card, bool touchable, bool isWildcard)
        : HandCard(card, touchable, isWildcard)
        , m_iCard(card) {}

    int card() const { return m_iCard; }

    // Gives the card the wildcard's look when it is of the same rank as the given one.
    void changeLaiziShow(int card);

    void onEnter() override;

protected:
    bool isInHand(const HandCard& neighbour) const override;
    void onTapped() override;
    void onTappedElsewhere(engine::Vec2 point, float above) override;
    void onSlid(bool isLast) override;

private:
    BaseGameLayer* table() const;

    const int m_iCard;
};
