#include "landlord/sprites/BalanceAnimLayer.h"

#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"
#include "framework/QELDirector.h"
#include "landlord/table/VisibleRect.h"

using engine::Sprite;
using engine::Vec2;

void BalanceAnimLayer::onEnter() {
    Layer::onEnter();
    const bool won = isWin(m_eType);
    qel::QELDirector::getInstance()->playEffect(won ? "sound/MusicEx_Win.mp3" : "sound/MusicEx_Lose.mp3");

    Sprite* base = Sprite::createWithFrameName(won ? "goodcoin.png" : "lose_coin.png");
    const engine::Size size = base->contentSize();
    base->setPosition(VisibleRect::top() + Vec2(0, size.height + (won ? 0 : 100)));
    addChild(base, 5);

    constexpr const char* titles[] = {"dizhu_win.png", "dizhu_lose.png", "nongming_win.png", "nongming_lose.png"};
    Sprite* title = Sprite::createWithFrameName(titles[m_eType]);
    title->setPosition(size.width * 0.5f, -40);
    base->addChild(title);

    base->runAction(engine::sequence({engine::moveTo(0.6f, VisibleRect::center()), engine::wait(3.4f),
                                      engine::call([this] { removeFromParent(); })}));
}
