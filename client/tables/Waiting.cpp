/*
 * Builds two animated sprites for waiting, both with a ring of fading dots from addRing.
 * AnimateLoading only moves, large or small, until its owner removes it. AnimateRunner also counts
 * down once a second and calls giveUp at zero.
 */
#include "tables/Waiting.h"

#include "engine/draw/Label.h"
#include "engine/scene/Action.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "tables/FrameAnimation.h"

#include <cmath>
#include <numbers>

using engine::Sprite;

namespace {

constexpr int TextTag = 5;

// Who waits sees them before the table has brought its own.
engine::SpriteFrame* picture(const char* name) {
    engine::spriteFrames().addSheetIfThere("ui/waiting.plist");
    return engine::spriteFrames().find(name);
}

std::string text(const char* key) { return qel::QELDirector::getInstance()->getResource("ddz", key); }

// Eight dots that fade one after the other.
void addRing(Sprite* owner, double radius, float dotScale) {
    const engine::Size size = owner->contentSize();
    for (int i = 0; i < 8; ++i) {
        double angle = i * std::numbers::pi / 4;
        if (angle > std::numbers::pi) angle = std::numbers::pi - angle;
        Sprite* dot = Sprite::createWithFrameName("loading_point.png");
        dot->setScale(dotScale);
        dot->setPosition(float(radius * std::cos(angle)) + size.width / 2,
                         float(radius * std::sin(angle)) + size.height / 2);
        // The starting opacity rises from 0 for the first dot to 222 for the eighth.
        dot->setOpacity(int(float(i) * 31.75f));
        // Fading out and in always add up to 1.5 seconds, so the dots keep their distance in time.
        // The first takes all of it to fade out, the eighth 0.1875 seconds out and 1.3125 back in.
        const float out = 1.5f / float(i + 1);
        dot->runAction(engine::repeatForever(engine::sequence({engine::fadeOut(out), engine::fadeIn(1.5f - out)})));
        owner->addChild(dot);
    }
}

} // namespace

AnimateLoading::AnimateLoading(bool isSmall) {
    initWithSpriteFrame(picture(isSmall ? "loading_point.png" : "loading1.png"));
    if (!isSmall) {
        runAction(engine::repeatForever(playFrames("loading%d.png", 1, 6, 0.2f, true)));
        addRing(this, 85, 1);
        return;
    }
    // Hides the sprite's own dot; its frame still gives the size around which the ring is centred.
    setOpacity(0);
    addRing(this, 15, 0.2f);
    engine::Label* words =
        engine::Label::create(text("msg82"), qel::QELReader::getFontName(), 28, {}, engine::HorizontalAlign::Center);
    words->setColor({233, 233, 172});
    words->setAnchorPoint({0, 0.5f});
    words->setPosition(50, 15);
    addChild(words, 11);
}

AnimateRunner::AnimateRunner(std::function<void()> giveUp)
    : giveUp_(std::move(giveUp)) {
    initWithSpriteFrame(picture("run1.png"));
    runAction(engine::repeatForever(playFrames("run%d.png", 1, 5, 0.2f, true)));
    addRing(this, 85, 1);
    engine::Label* words =
        engine::Label::create(text("msg80"), qel::QELReader::getFontName(), 32, {}, engine::HorizontalAlign::Center);
    words->setColor({252, 236, 207});
    words->setPosition(30, -110);
    words->setOutline({58, 28, 12, 255}, 2);
    // The tag lets each tick find the label again and replace the first text by the seconds left,
    // beginning with 29.
    addChild(words, 1, TextTag);
    schedule(
        "tick", [this](float) { onUpdateSystemTimer(); }, 1);
}

void AnimateRunner::onUpdateSystemTimer() {
    // Ticks go on after zero, and this keeps them from giving up a second time.
    if (m_iSecond < 1) return;
    --m_iSecond;
    if (auto* words = childByTag<engine::Label>(TextTag))
        words->setText(qel::StringUtil::fill(text("msg81"), m_iSecond));
    // Comes last, when the runner has finished with its own fields and label. giveUp_ must not be
    // empty, since calling an empty std::function throws.
    if (m_iSecond == 0) giveUp_();
}
