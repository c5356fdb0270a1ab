/*
 * Turns touches into raised and lowered cards. Each touch first measures which strip of the card
 * is uncovered; moves then only show the mask, and the end of the touch decides between a tap and
 * a slide. Both change the card through one method and afterwards tell the subclass. The resting
 * place is kept apart from the current position, so a card can be raised, lowered or moved along
 * while the hand is laid out anew.
 */
#include "tables/HandCard.h"

#include "engine/scene/Action.h"
#include "engine/scene/Director.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <utility>

using engine::Rect;
using engine::Touch;
using engine::Vec2;

namespace {

constexpr int MaskTag = 200;
constexpr int RimTag = 204;
constexpr int MaskZ = 30; // over what is printed on the card
constexpr int RimZ = 29;
constexpr float RaiseSeconds = 1 / 12.f;
constexpr float SettleSeconds = 0.15f;

// How far a finger may go and still tap, and from where on it slides.
constexpr int TapWay = 30;
// Beyond 20 the mask may appear, but up to 30 the card is not yet slid. A finger that goes 25
// across and stays level shows the mask and still taps.
constexpr int MoveWay = 20;
constexpr int SlideHeight = 120;

int way(float a, float b) { return std::abs(int(a - b)); }

} // namespace

HandCard::HandCard(int code, bool touchable, bool isWildcard, const CardFace& face)
    : face_(face)
    , m_bTouchable(touchable) {
    initWithSpriteFrame(engine::spriteFrames().find("card_bk.png"));
    print(code, isWildcard);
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
    // Gives the card a resting place from where it stands, for use until it is settled.
    home_ = Vec2(position().x, RestingY);
    m_fVisibleRight = area().maxX();
}

void HandCard::settle(Vec2 home, float scale) {
    stopAllActions();
    home_ = home;
    homeScale_ = scale;
    // The first place is taken at once, later ones with a glide. A card already in place starts no
    // action, as a running one would make it refuse touches.
    if (!std::exchange(isSettled_, true)) {
        setPosition(place());
        setScale(scale);
    } else if (position() != place() || scaleX() != scale) {
        runAction(engine::ease(engine::Ease::SineOut, engine::together({engine::moveTo(SettleSeconds, place()),
                                                                        engine::scaleTo(SettleSeconds, scale)})));
    }
}

// The lift shrinks with the card: 20 at full scale, 16 at a scale of 0.8.
Vec2 HandCard::place() const { return home_ + Vec2(0, m_bPulled ? (RaisedY - RestingY) * homeScale_ : 0); }

bool HandCard::isSecondTap() {
    const double now = engine::director().time();
    // The time is replaced with each call, so a second question about the same tap would answer
    // true. The starting value of -0.5 keeps a first tap at time 0 from counting as the second.
    return now - std::exchange(lastTap_, now) < SecondsOfDoubleTap;
}

Rect HandCard::area() const {
    const engine::Size size{contentSize().width * scaleX(), contentSize().height * scaleY()};
    return {position() - Vec2(size) * 0.5f, size};
}

Rect HandCard::strip() const {
    const Rect card = area();
    // Cut from the right by the next card and from below by the front row. A card from 50 to 150
    // whose neighbour starts at 80 keeps a strip 30 wide.
    return {card.x, card.y + covered_, m_fVisibleRight - card.x, card.height - covered_};
}

bool HandCard::isOnStrip(Vec2 point) const {
    const Rect seen = strip();
    // The right edge is left out, since the next card begins there: a point on the border belongs
    // to one card only.
    return point.x >= seen.x && point.x < seen.maxX() && point.y >= seen.y && point.y <= seen.maxY();
}

bool HandCard::touchBegan(const Touch& touch) {
    if (hasRunningActions() || !m_bCanSelect) return false;
    // Neighbours may have come, gone or moved since the last touch, so the strip is measured anew.
    caclVisibleRect();
    m_bTouchInside = isOnStrip(touch.location);
    // An empty range, left of which is everything: the first move at the card's height replaces
    // both ends, and until then nothing counts as crossed.
    slideLeft_ = std::numeric_limits<float>::max();
    slideRight_ = std::numeric_limits<float>::lowest();
    return true;
}

void HandCard::touchMoved(const Touch& touch) {
    const Vec2 point = touch.location;
    if (way(point.x, touch.start.x) <= MoveWay || way(point.y, touch.start.y) >= SlideHeight) return;
    const Rect seen = strip();
    const bool isAtHeight = point.y >= seen.y && point.y <= seen.maxY();
    if (isAtHeight) {
        slideLeft_ = std::min({slideLeft_, touch.start.x, point.x});
        slideRight_ = std::max({slideRight_, touch.start.x, point.x});
    }
    // A quick finger can jump over a strip between two reports. With a strip from 50 to 80 and a
    // finger seen at 40 and then 95, no point lies on it, yet the range encloses it.
    const bool hasCrossed = slideLeft_ < seen.x && slideRight_ > m_fVisibleRight;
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
    if (!isOnStrip(point)) return onTappedElsewhere(point, point.y - area().maxY() - rowsBehind_);
    // The state changes before the subclass hears of it, so `isPulled` already gives the new one
    // there.
    setPulled(!m_bPulled, true);
    onTapped();
}

void HandCard::beSlided(Vec2 from, Vec2 to) {
    const Rect seen = strip();
    const Vec2 middle = (from + to) * 0.5f;
    // Two spans meet when their middles are no further apart than both halves together. A strip
    // from 50 to 80 and a slide from 40 to 95 have middles about 2 apart and halves of 15 and
    // 27.5, so they meet. The same must hold for the height.
    const bool isHit = float(way(seen.x + seen.width / 2, middle.x)) <= float(way(to.x, from.x)) / 2 + seen.width / 2 &&
                       float(way(seen.y + seen.height / 2, middle.y)) <= float(way(to.y, from.y)) / 2 + seen.height / 2;
    if (!isHit) return;
    setPulled(!m_bPulled, true);
    // The last card is the one where the finger stopped, or the outermost card if it went past the
    // end of the row.
    onSlid((to.x > seen.x && to.x < m_fVisibleRight) || (to.x <= seen.x && !m_bHasLower) ||
           (to.x >= m_fVisibleRight && !m_bHasUpper));
}

void HandCard::setPulled(bool pulled, bool animated) {
    stopAllActions();
    // Stopping a glide halfway would leave the card between two sizes, so its final scale is set
    // here.
    if (isSettled_) setScale(homeScale_);
    m_bPulled = pulled;
    setRim(pulled);
    if (animated)
        runAction(engine::moveTo(RaiseSeconds, place()));
    else
        setPosition(place());
}

void HandCard::setRim(bool on) { cover("card_rim.png", RimTag, RimZ, on); }

void HandCard::setMask(bool on) { cover("card_mask.png", MaskTag, MaskZ, on); }

void HandCard::cover(const char* frame, int tag, int z, bool on) {
    Node* cover = childByTag(tag);
    // Covers never pile up: asking for the state that is already there does nothing.
    if (on == (cover != nullptr)) return;
    if (cover) return cover->removeFromParent();
    if (!engine::spriteFrames().find(frame)) return;
    cover = Sprite::createWithFrameName(frame);
    cover->setPosition(Vec2(contentSize()) * 0.5f);
    addChild(cover, z, tag);
}

void HandCard::caclVisibleRect() {
    if (!parent()) return;
    m_bHasLower = m_bHasUpper = false;
    const Rect card = area();
    const float width = card.width;
    // Resting places decide here, so a raised or gliding neighbour does not shift the strip. All
    // cards are taken to be as wide as this one.
    m_fVisibleRight = home_.x + width / 2;
    covered_ = rowsBehind_ = 0;
    for (const auto& child : parent()->children()) {
        const auto* other = engine::as<HandCard>(child);
        if (!other || other == this || !isInHand(*other)) continue;
        if (other->home_.y > home_.y) rowsBehind_ = std::max(rowsBehind_, other->area().maxY() - card.maxY());
        if (other->home_.y < home_.y && std::abs(other->home_.x - home_.x) < width)
            covered_ = std::max(covered_, other->area().maxY() - card.y);
        if (other->home_.y != home_.y) continue;
        if (other->zOrder() < zOrder()) m_bHasLower = true;
        if (other->zOrder() > zOrder()) {
            m_bHasUpper = true;
            // Of the cards lying above in the same row, the one whose left edge is furthest left
            // ends the strip.
            m_fVisibleRight = std::min(m_fVisibleRight, other->home_.x - width / 2);
        }
    }
}
