#include "poker/kit/PokerCardSprite.h"

PokerCardSprite::PokerCardSprite(int number, bool touchable, bool wildcardMark)
    : number_(number) {
    initWithSpriteFrame(engine::spriteFrames().find("card_bk.png"));
}

void PokerCardSprite::setPulled(bool pulled, bool animate) { pulled_ = pulled; }

void PokerCardSprite::changeLaiziShow(bool show) {}
