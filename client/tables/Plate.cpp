#include "tables/Plate.h"

#include <algorithm>

namespace tables {

namespace {

constexpr int BelowTheText = -1;
constexpr const char* Name = "plate";
constexpr const char* frames[] = {"plate_lake.png", "plate_wood.png", "plate_cards.png", "plate_alarm.png"};
constexpr float Margin = 11; // at both ends of the text
constexpr float LineGap = 6; // what a line has above and below its letters
constexpr float CoinScale = 0.56f;
constexpr float CoinRoom = 24;

} // namespace

void Plate::under(engine::Label* label, Ground ground, Digits digits, Coin coin) {
    engine::SpriteFrame* frame = engine::spriteFrames().find(frames[ground]);
    if (!label || !frame) return;
    if (auto* plate = engine::as<Plate>(label->childByName(Name))) return plate->setSpriteFrame(frame);
    label->setPassesOpacity(true);
    label->addChild(engine::make<Plate>(frame, digits, coin), BelowTheText, Name);
}

Plate::Plate(engine::SpriteFrame* frame, Digits digits, Coin coin)
    : digits_(digits)
    , isCoinLeft_(coin == AtLeft) {
    setSpriteFrame(frame);
    setPassesOpacity(true);
    if (coin == None) return;
    coin_ = engine::Sprite::createWithFrameName("coin.png");
    coin_->setScale(CoinScale);
    addChild(coin_);
}

void Plate::visit(engine::Renderer& renderer) {
    const auto* label = engine::as<engine::Label>(parent());
    if (!label || label->text().empty()) return;
    const engine::Size text = label->contentSize();
    // A higher plate grows as a whole: its ends stay round.
    const auto [fullWidth, height] = spriteFrame()->originalSize;
    const float scale = std::max(1.f, (digits_.height > 0 ? digits_.height : text.height - LineGap) / height);
    setScale(scale);
    const float coinRoom = coin_ ? CoinRoom : 0;
    const float middle = text.width / 2 + (isCoinLeft_ ? -coinRoom : coinRoom) / 2;
    const float width = (text.width + 2 * Margin + coinRoom) / scale;
    // One that is narrower than its picture leaves the middle out: squeezed into a few pixels, it would be a smear.
    setCapInsets(width < fullWidth ? engine::Rect(width / 2, 0, fullWidth - width, height) : engine::Rect());
    setPreferredSize({width, height});
    setPosition(middle, text.height / 2 - digits_.drop);
    if (coin_) coin_->setPosition(isCoinLeft_ ? height / 2 : contentSize().width - height / 2, height / 2);
    NineSliceSprite::visit(renderer);
}

} // namespace tables
