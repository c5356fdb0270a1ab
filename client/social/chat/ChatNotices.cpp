// The strip above the messages: the hall's notices for those who chat, one after the other.
#include "social/chat/SocialController.h"

#include "session/UserManager.h"

namespace {

constexpr int TicksOfANotice = 10; // seconds
constexpr float FirstX = 10;
constexpr float TextY = 40;
constexpr float WidestAtRest = 180; // what is wider scrolls
constexpr float SecondsOfAStep = 0.04f;
constexpr float SecondsToScroll = 3;

} // namespace

// Can be called again: the old timers go first, so neither job runs twice.
void SocialController::gameNotice() {
    engine::log("gameNotice");
    if (!noticeNode || !noticeLabel) return;
    noticeNode->unschedule("tip");
    noticeNode->schedule(
        "tip", [this](float) { showNextNotice(); }, 1);
    noticeNode->unschedule("scroll");
    noticeNode->schedule(
        "scroll", [this](float) { scrollNotice(); }, SecondsOfAStep, engine::Node::Forever, SecondsToScroll);
}

// Runs once a second and changes the notice at ticks 0, 10, 20 and so on. Ticks count on while the
// strip is hidden, so after that it can take up to ten seconds until a notice shows again.
void SocialController::showNextNotice() {
    const int tick = noticeTicks++;
    const bool isWanted = UserManager::getInstance()->getBoolForKey("enable_chat_notice", true);
    if (!isWanted || (joinRoomNode && joinRoomNode->isVisible())) return noticeNode->setVisible(false);
    const std::vector<Message*>& notices = UserManager::getInstance()->notices[Message::ChatKind];
    if (tick % TicksOfANotice != 0 || notices.empty()) return;
    // The list may have become shorter since the index was set.
    if (noticeIndex >= notices.size()) noticeIndex = 0;
    const Message& notice = *notices[noticeIndex];
    noticeNode->setVisible(!notice.content.empty());
    if (notice.content.empty()) return;
    // The listener takes its own command and argument, so a tap does not need the notice itself.
    reader->addClickEventListener("noticeBtn", [command = notice.action, argument = notice.actionArg] {
        if (!command.empty()) fn::FunctionFactory::getInstance()->invoke(command, argument);
    });
    noticeLabel->setText(notice.content);
    noticeScrollX = FirstX;
    noticeLabel->setPosition(noticeScrollX, TextY);
    noticeIndex = (noticeIndex + 1) % notices.size();
}

void SocialController::scrollNotice() {
    const float width = noticeLabel->contentSize().width;
    if (width <= WidestAtRest) return;
    // One unit in 0.04 seconds makes 25 a second. A text 250 wide runs from 10 to -250, and the
    // next step puts it at the right edge of the strip.
    if (--noticeScrollX < -width) noticeScrollX = float(int(noticeNode->contentSize().width));
    noticeLabel->setPosition(noticeScrollX, TextY);
}
