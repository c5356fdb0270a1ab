// What is printed on a card: the rank over the suit in its upper left corner, and large in the lower right one the suit
// again, or a figure on J, Q and K.
#pragma once

#include "engine/draw/Sprite.h"

struct CardFace {
    engine::Vec2 suit; // places on the card, from its lower left corner
    engine::Vec2 rank;
    engine::Vec2 corner;
    engine::Vec2 joker; // the middle of his picture
    float suitScale;
    float rankScale;
    float jokerScale;
    float wholeScale; // of what is drawn for a large card

    static constexpr int GroundTag = 205;
    static constexpr int SuitTag = 201;
    static constexpr int RankTag = 202;
    static constexpr int CornerTag = 203;

    // Takes the place of what the card has shown. A wildcard has its own mark instead of the suit. `code` is one of the
    // landlord game (CardUtils.h), and 0 prints nothing.
    void print(engine::Sprite* card, int code, bool isWildcard) const;
    // What stands in the lower right one: on a card that others cover it would only peep out.
    static void showCorner(const engine::Sprite* card, bool isSeen);
};

// The faces of a hand card ("card_bk.png"), of one that poker tables draw much smaller ("card_bk_table.png"), and of a
// small one ("card_bk_s.png").
extern const CardFace largeFace;
extern const CardFace tableFace;
extern const CardFace smallFace;
