// A card of a poker table, face up. Those of the own hand can be touched: a tap raises or lowers one, a finger that
// slides across several turns them all, and a double tap above the hand lowers what is raised.
//
// The table hears of it by notifications with a PokerCardEvent: "link_card" when a tap has raised a card, "reset_card"
// for each card that a double tap has lowered.
#pragma once

#include "engine/draw/Sprite.h"
#include "poker/kit/PokerCard.h"

#include <string>

struct PokerCardEvent {
    static constexpr const char* Linked = "link_card";
    static constexpr const char* Reset = "reset_card";

    int card = 0;
    bool reset = false;
    std::string text;
};

class PokerCardSprite : public engine::Sprite {
public:
    static PokerCardSprite* create(int number, bool touchable, bool reserved = false, bool wildcardMark = false) {
        return engine::make<PokerCardSprite>(number, touchable, wildcardMark);
    }
    PokerCardSprite(int number, bool touchable, bool wildcardMark);

    int getPoker() const { return number_; }

    bool isPulled() const { return pulled_; }
    void setPulled(bool pulled, bool animate);

    void setCanSelect(bool can) { canSelect_ = can; }
    bool getCanSelect() const { return canSelect_; }

    void setTargetPosition(engine::Vec2 position) { targetPosition_ = position; }
    engine::Vec2 getTargetPosition() const { return targetPosition_; }

    // Shows the card as a wildcard, whatever it was shown as before.
    void changeLaiziShow(bool show);

private:
    const int number_;
    bool pulled_ = false;
    bool canSelect_ = false;
    engine::Vec2 targetPosition_;
};
