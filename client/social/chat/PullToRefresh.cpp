/*
 * Follows a finger on the list from touch to release and calls onPulled_ when the pull was long
 * enough and did not begin at the list's end. The sign appears during the pull and stays after a
 * release that counts, until tell() lets it fade out of use after a moment or hide() removes it.
 * isPulled_ is kept apart from this: the slightest pull past the top sets it, for takePull().
 */
#include "social/chat/PullToRefresh.h"

#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "ui/Texts.h"

namespace {

constexpr float PullThatCounts = 50;
constexpr float RestsAtTheEnd = -10; // a pull that begins there does not mean older messages

} // namespace

float PullToRefresh::lengthOf(const engine::ListView* list) {
    // With a view of 500 and content of 1200 the top is at y -700, which gives 0. Pulled down to
    // -760 it gives 60, more than PullThatCounts.
    return list->contentSize().height - list->innerSize().height - list->innerPosition().y;
}

void PullToRefresh::open(const qel::QELReader* layout, engine::ListView* list, const char* sign, const char* words,
                         std::function<void()> onPulled) {
    list_ = list;
    sign_ = layout->find(sign);
    words_ = layout->find<engine::Label>(words);
    onPulled_ = std::move(onPulled);
    if (!list || !sign_) return;
    sign_->setVisible(false);
    list->setOnTouch([this](engine::Widget*, engine::TouchPhase phase) { onTouch(phase); });
}

void PullToRefresh::onTouch(engine::TouchPhase phase) {
    if (!sign_) return;
    const float length = lengthOf(list_.get());
    const bool isFarEnough = length > PullThatCounts;
    isTouched_ = phase == engine::TouchPhase::Began || phase == engine::TouchPhase::Moved;
    switch (phase) {
    case engine::TouchPhase::Began:
        hide();
        isPulled_ = false;
        beganY_ = list_->innerPosition().y;
        engine::log("listBeganY==%f", double(beganY_));
        break;
    case engine::TouchPhase::Moved:
        // Stays set when the finger goes back.
        isPulled_ |= length > 0;
        if (!isFarEnough) break;
        sign_->setVisible(true);
        if (words_) words_->setText(ui::text("pulltorefresh_tip"));
        break;
    default:
        engine::log("listEndY==%f", double(list_->innerPosition().y));
        // The length at release decides: who pushes the list back before letting go asks for
        // nothing.
        const bool isMeant = isFarEnough && beganY_ <= RestsAtTheEnd;
        sign_->setVisible(isMeant);
        if (!isMeant) break;
        if (words_) words_->setText(ui::text("pulltorefresh_loading"));
        onPulled_();
    }
}

void PullToRefresh::tell(const char* text) {
    // An answer that comes while no sign is shown is not announced.
    if (!sign_ || !sign_->isVisible()) return;
    sign_->stopAllActions();
    sign_->runAction(engine::sequence({engine::wait(1), engine::hide()}));
    if (words_) words_->setText(ui::text(text));
}

void PullToRefresh::hide() {
    if (!sign_) return;
    sign_->stopAllActions();
    sign_->setVisible(false);
}
