// A card of a poker table, face up. Those of the own hand can be touched, and a double tap above the hand lowers what
// is raised.
//
// The table hears of touches by notifications with a PokerCardEvent: when a tap has raised a card, and for each card
// that a double tap has lowered.
#pragma once

#include "poker/kit/PokerCard.h"
#include "tables/HandCard.h"

#include <string>

struct PokerCardEvent {
    static constexpr const char* Linked = "link_card";
    static constexpr const char* Reset = "reset_card";

    int card = 0;
    bool reset = false;
    std::string text;
};

class PokerCardSprite : public HandCard {
public:
    static PokerCardSprite* create(int number, bool touchable, bool reserved = false, bool wildcardMark = false) {
        return engine::make<PokerCardSprite>(number, touchable, wildcardMark);
    }
    PokerCardSprite(int number, bool touchable, bool wildcardMark);

    int getPoker() const { return number_; }

    // Raises it because it goes with a card that was tapped. Whoever taps his cards one by one taps it too, a moment
    // later: that leaves it raised, and lowers those that have come along and that he has not tapped. Of five equal
    // cards he can pick three. A card of another rank than his own is one that he doesn't want: it goes down.
    void goAlong(bool isOfHisRank);
    void forgetCompany() { aloneUntil_ = 0; } // he has chosen anew

    // Gives the card the looks of a wildcard, in a hand and on the table.
    void changeLaiziShow(bool inHand);

protected:
    void onTapped() override;
    void onTappedElsewhere(engine::Vec2 point, float above) override;

private:
    void pickAlone();

    const int number_;
    double aloneUntil_ = 0; // a tap means this card and no other; by the director's time
    bool canBePicked_ = false;
};
