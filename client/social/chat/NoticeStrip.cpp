/*
 * Two timers on the strip's node do the work once open() has found strip and label. "tip" runs
 * showNext(), which decides whether the strip is seen and which notice it shows; "scroll" runs
 * scroll(), which moves a label that is too wide. They share textX_: showNext() puts it back to
 * the start, scroll() counts it down. Without a strip or a label neither timer starts, so the two
 * methods do not check for them.
 */
#include "social/chat/NoticeStrip.h"

#include "framework/FunctionFactory.h"
#include "session/UserManager.h"

namespace {

constexpr int SecondsOfANotice = 10;
constexpr float FirstX = 10;
constexpr float TextY = 40;
constexpr float WidestAtRest = 180; // what is wider scrolls
constexpr float SecondsOfAStep = 0.04f;
constexpr float SecondsToScroll = 3;

} // namespace

void NoticeStrip::open(qel::QELReader* chat) {
    chat_ = chat;
    strip_ = chat->find("noticeNode");
    label_ = chat->find<engine::Label>("noticeLabel");
    if (!strip_ || !label_) return;
    for (const char* timer : {"tip", "scroll"})
        strip_->unschedule(timer);
    strip_->schedule(
        "tip", [this](float) { showNext(); }, 1);
    strip_->schedule(
        "scroll", [this](float) { scroll(); }, SecondsOfAStep, engine::Node::Forever, SecondsToScroll);
}

void NoticeStrip::giveWay(bool givesWay) {
    givesWay_ = givesWay;
    if (strip_) strip_->setVisible(!givesWay);
}

void NoticeStrip::showNext() {
    const int second = seconds_++;
    const bool isWanted = UserManager::getInstance()->getBoolForKey("enable_chat_notice", true);
    if (!isWanted || givesWay_) return strip_->setVisible(false);
    const std::vector<Message*>& notices = UserManager::getInstance()->notices[Message::ChatKind];
    // Counted from 0, so the first notice comes with the first tick and the next ones at 10, 20
    // and so on.
    if (second % SecondsOfANotice != 0 || notices.empty()) return;
    // The list may have become shorter since next_ was stored.
    if (next_ >= notices.size()) next_ = 0;
    const Message& notice = *notices[next_];
    strip_->setVisible(!notice.content.empty());
    if (notice.content.empty()) return;
    // Command and argument are copied, so a later tap does not depend on the notice still being
    // there.
    chat_->addClickEventListener("noticeBtn", [command = notice.action, argument = notice.actionArg] {
        if (!command.empty()) fn::FunctionFactory::getInstance()->invoke(command, argument);
    });
    label_->setText(notice.content);
    textX_ = FirstX;
    label_->setPosition(textX_, TextY);
    next_ = (next_ + 1) % notices.size();
}

void NoticeStrip::scroll() {
    const float width = label_->contentSize().width;
    if (width <= WidestAtRest) return;
    if (--textX_ < -width) textX_ = float(int(strip_->contentSize().width));
    label_->setPosition(textX_, TextY);
}
