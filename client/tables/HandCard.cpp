#include "tables/HandCard.h"

#include "engine/scene/Action.h"
#include "tables/CardFace.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

using engine::Rect;
using engine::Touch;
using engine::Vec2;

namespace {

constexpr int MaskTag = 200;
constexpr float RaiseSeconds = 1 / 12.f;

// How far a finger may go and still tap, and from where on it slides.
constexpr int TapWay = 30;
constexpr int MoveWay = 20;
constexpr int SlideHeight = 120;

int way(float a, float b) { return std::abs(int(a - b)); }

} // namespace

HandCard::HandCard(int code, bool touchable, bool isWildcard)
    : m_bTouchable(touchable) {
    initWithSpriteFrame(engine::spriteFrames().find("card_bk.png"));
    largeFace.print(this, code, isWildcard);
    if (touchable)
        engine::input().addListener(this, engine::TouchListener{
                                              .onBegan = [this](const Touch& touch) { return touchBegan(touch); },
                                              .onMoved = [this](const Touch& touch) { touchMoved(touch); },
                                              .onEnded = [this](const Touch& touch) { touchEnded(touch); },
                                              .onCancelled = [this](const Touch&) { setMask(false); },
                                          });
}

void HandCard::onEnter() {
    Sprite::onEnter();
    m_targetPosition = position();
    m_fVisibleRight = area().maxX();
}

Rect HandCard::area() const {
    const engine::Size size{contentSize().width * scaleX(), contentSize().height * scaleY()};
    return {position() - Vec2(size) * 0.5f, size};
}

bool HandCard::isOnStrip(Vec2 point) const {
    const Rect card = area();
    return point.x >= card.x && point.x < m_fVisibleRight && point.y >= card.y && point.y <= card.maxY();
}

bool HandCard::touchBegan(const Touch& touch) {
    if (hasRunningActions() || !m_bCanSelect) return false;
    caclVisibleRect();
    m_bTouchInside = isOnStrip(touch.location);
    slideLeft_ = std::numeric_limits<float>::max();
    slideRight_ = std::numeric_limits<float>::lowest();
    return true;
}

void HandCard::touchMoved(const Touch& touch) {
    const Vec2 point = touch.location;
    if (way(point.x, touch.start.x) <= MoveWay || way(point.y, touch.start.y) >= SlideHeight) return;
    const Rect card = area();
    const bool isAtHeight = point.y >= card.y && point.y <= card.maxY();
    if (isAtHeight) {
        slideLeft_ = std::min({slideLeft_, touch.start.x, point.x});
        slideRight_ = std::max({slideRight_, touch.start.x, point.x});
    }
    const bool hasCrossed = slideLeft_ < card.x && slideRight_ > m_fVisibleRight;
    if ((isAtHeight && m_bTouchInside) || hasCrossed || isOnStrip(point)) setMask(true);
}

void HandCard::touchEnded(const Touch& touch) {
    setMask(false);
    const int across = way(touch.location.x, touch.start.x);
    const int up = way(touch.location.y, touch.start.y);
    if (across > TapWay && up < SlideHeight) beSlided(touch.start, touch.location);
    if (across < TapWay && up < TapWay) beClicked(touch.location);
}

void HandCard::beClicked(Vec2 point) {
    if (!isOnStrip(point)) return onTappedElsewhere(point, point.y - area().maxY());
    setPulled(!m_bPulled, true);
    onTapped();
}

void HandCard::beSlided(Vec2 from, Vec2 to) {
    const Rect card = area();
    const float strip = m_fVisibleRight - card.x;
    const Vec2 middle = (from + to) * 0.5f;
    const bool isHit = float(way(card.x + strip / 2, middle.x)) <= float(way(to.x, from.x)) / 2 + strip / 2 &&
                       float(way(position().y, middle.y)) <= float(way(to.y, from.y)) / 2 + card.height / 2;
    if (!isHit) return;
    setPulled(!m_bPulled, true);
    onSlid((to.x > card.x && to.x < m_fVisibleRight) || (to.x <= card.x && !m_bHasLower) ||
           (to.x >= m_fVisibleRight && !m_bHasUpper));
}

void HandCard::setPulled(bool pulled, bool animated) {
    stopAllActions();
    m_bPulled = pulled;
    const Vec2 place(position().x, pulled ? RaisedY : RestingY);
    if (animated)
        runAction(engine::moveTo(RaiseSeconds, place));
    else
        setPosition(place);
}

void HandCard::setMask(bool on) {
    Node* mask = childByTag(MaskTag);
    if (on == (mask != nullptr)) return;
    if (mask) return mask->removeFromParent();
    mask = Sprite::createWithFrameName("card_mask.png");
    mask->setPosition(Vec2(contentSize()) * 0.5f);
    addChild(mask, 30, MaskTag);
}

void HandCard::caclVisibleRect() {
    if (!parent()) return;
    m_bHasLower = m_bHasUpper = false;
    const float width = contentSize().width * scaleX();
    m_fVisibleRight = m_targetPosition.x + width / 2;
    for (const auto& child : parent()->children()) {
        const auto* other = engine::as<HandCard>(child);
        if (!other || other == this || !isInHand(*other)) continue;
        if (other->zOrder() < zOrder()) m_bHasLower = true;
        if (other->zOrder() > zOrder()) {
            m_bHasUpper = true;
            m_fVisibleRight = std::min(m_fVisibleRight, other->m_targetPosition.x - width / 2);
        }
    }
}
