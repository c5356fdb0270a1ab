// The small ground that a number or a name has for itself at a card table, so that nothing behind it disturbs the
// reader. It lies under its label, is as wide as the text, and comes, fades and goes with it.
#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"

namespace tables {

class Plate : public engine::NineSliceSprite {
public:
    // What lies behind: the lake, the board along the table's front, or cards. The last is as that for cards, but red.
    enum Ground { Lake, Wood, Cards, Alarm };
    enum Coin { None, AtLeft, AtRight };

    // How far the digits of a font hang below the middle of their box, and how high their plate is: 0 for that of a
    // line.
    struct Digits {
        float drop;
        float height;
    };
    static constexpr Digits CoinDigits{18, 34}; // num_coin.fnt
    static constexpr Digits BetDigits{26, 46};  // font_bet1.fnt

    // A label that has a plate already keeps it, in the look for the new ground. Without the picture there is none.
    static void under(engine::Label* label, Ground ground, Digits digits = {}, Coin coin = None);

    Plate(engine::SpriteFrame* frame, Digits digits, Coin coin);
    void visit(engine::Renderer& renderer) override;

private:
    const Digits digits_;
    engine::Sprite* coin_ = nullptr;
    const bool isCoinLeft_;
};

} // namespace tables
