/*
 * Drives the phone's audio player by text orders and paints the bubble of the voice that plays.
 * play() sends the start order and remembers message and bubble; the phone's answers reach hear(),
 * which runs the animation or ends it. message_ decides whether something plays, while bubble_ may
 * be gone sooner, so whatever paints checks it first.
 */
#include "social/chat/ChatVoices.h"

#include "engine/scene/Action.h"
#include "framework/FunctionFactory.h"
#include "ui/MainUtil.h"

#include <vector>

namespace {

constexpr int Volume = 6;
constexpr BubbleColors Colors;

void tellPhone(const std::string& order) { fn::FunctionFactory::getInstance()->invoke("platform", order); }

engine::Node* iconOf(const qel::QELReader* bubble) {
    const engine::Node* root = bubble->find("root");
    return root ? root->childByName("voiceIcon") : nullptr;
}

} // namespace

void ChatVoices::play(const MessageBubble& bubble) {
    if (message_) {
        // Compared before stop(), which clears message_.
        const bool isSame = message_ == bubble.message();
        stop();
        if (isSame) return;
    }
    const std::vector<std::string> files = fn::Function::splitString(bubble.message()->attachment, " ");
    if (files.empty()) return;
    tellPhone("audioPlayer start " + MainUtil::getDownloadAudioUrl("chat", files[0], Volume));
    bubble.parts()->find("contentbg")->setColor(Colors.playing);
    message_ = bubble.message();
    bubble_ = bubble.parts();
    seconds_ = MessageBubble::secondsOf(*bubble.message());
}

void ChatVoices::stop() {
    tellPhone("audioPlayer stop");
    end();
}

// Its bubble looks as before.
void ChatVoices::end() {
    message_ = nullptr;
    if (!bubble_) return;
    if (engine::Node* background = bubble_->find("contentbg")) {
        background->stopAllActions();
        background->setColor(Colors.rest);
    }
    if (engine::Node* icon = iconOf(bubble_.get())) {
        // This also drops the callback that hear() has queued on the icon; left there, it would
        // clear message_ while the next voice plays.
        icon->stopAllActions();
        icon->setVisible(true);
    }
    bubble_ = nullptr;
}

void ChatVoices::hear(const std::string& answer) {
    const std::vector<std::string> words = fn::Function::splitString(answer, " ");
    if (words.size() < 2) return;
    if (words[0] == "finish") return end();
    if (words[0] != "playing" || !bubble_) return;
    const float seconds = float(seconds_);
    engine::Node* background = bubble_->find("contentbg");
    if (!background) return;
    background->setColor(Colors.playing);
    background->runAction(engine::tintTo(seconds, Colors.rest));
    engine::Node* icon = iconOf(bubble_.get());
    if (!icon) return;
    icon->stopAllActions();
    // Two blinks a second: a voice of 5 seconds blinks 10 times. Then message_ is cleared even if
    // no "finish" has come, but bubble_ stays for end().
    icon->runAction(engine::sequence(
        {engine::blink(seconds, seconds_ * 2), engine::show(), engine::call([this] { message_ = nullptr; })}));
}
