/*
 * A touch on the listener node drives one recording. Pressing begins it, lifting inside the node
 * ends it through voiceDone, and sliding off, a cancelled touch or leaving the scene ends it
 * through voiceCancel. The phone gets its orders as text, while isRecording_ and finger_ decide
 * which touches count and startedAt_ tells how long it has lasted. All ways out meet in
 * endRecording, which resumes the sound that voiceStart has paused and puts the panel away.
 */
#include "social/posts/VoiceRecordController.h"

#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "engine/scene/Director.h"
#include "engine/scene/Input.h"
#include "engine/sound/Audio.h"
#include "framework/StringUtil.h"

#include <algorithm>

namespace {

// In seconds. A recording of exactly Shortest still counts as too short, and a longer one than
// Longest is ended by the clock.
constexpr double Shortest = 1;
constexpr double Longest = 60;
constexpr const char* Clock = "voiceTime";
constexpr engine::Color3 Grey{166, 166, 166};
constexpr engine::Color3 White{255, 255, 255};

void tellPhone(const std::string& order) {
    fn::FunctionFactory::getInstance()->invoke("platform", "audioRecorder " + order);
}

} // namespace

engine::Node* VoiceRecordController::showVoiceListener(engine::Node* parent, engine::Vec2 position,
                                                       const std::string& folder, Recorded onRecorded) {
    // The empty Listen picks the other overload and leaves listen_ empty, which makes voiceDone
    // fall back on onRecorded_.
    engine::Node* root = showVoiceListener(parent, position, folder, Listen());
    if (auto* recorder = qel::findController<VoiceRecordController>(root))
        recorder->onRecorded_ = std::move(onRecorded);
    return root;
}

engine::Node* VoiceRecordController::showVoiceListener(engine::Node* parent, engine::Vec2 position,
                                                       const std::string& folder, Listen listen) {
    const bool isAtTable = parent && parent->tag() == TableTag;
    engine::Node* root = qel::QELDirector::getInstance()->addNode(parent, isAtTable ? "layout/socialvoice1.qel"
                                                                                    : "layout/socialvoice.qel");
    if (!root) return nullptr;
    root->setPosition(position);
    if (auto* recorder = qel::findController<VoiceRecordController>(root)) {
        recorder->listen_ = std::move(listen);
        recorder->folder_ = folder;
    }
    return root;
}

void VoiceRecordController::onEnter() {
    QELController::onEnter();
    reader->setNodeVisiable("voiceSpeakNode", false);
    voiceListener();
}

void VoiceRecordController::onExit() {
    if (isRecording_) voiceCancel(); // else the phone might take it for a recording that is on its way
    QELController::onExit();
}

bool VoiceRecordController::isInside(engine::Vec2 location) const {
    const auto* area = reader->find("voiceListenerNode");
    // The touch is brought into the node's own space, so the rectangle can begin at 0, 0 wherever
    // the node stands.
    return area && engine::Rect({}, area->contentSize()).contains(area->toNodeSpace(location));
}

void VoiceRecordController::voiceListener() {
    auto* area = reader->find("voiceListenerNode");
    if (!area) return;
    // Whoever else touches it meanwhile changes nothing.
    const auto isSpeaker = [this](const engine::Touch& touch) { return isRecording_ && touch.id == finger_; };
    const auto begin = [this](const engine::Touch& touch) {
        if (!isInside(touch.location)) return false;
        // A second finger is accepted but neither restarts the recording nor replaces finger_, so
        // its moves and its lift are ignored.
        if (isRecording_) return true;
        finger_ = touch.id;
        voiceStart();
        return true;
    };
    const auto move = [this, isSpeaker](const engine::Touch& touch) {
        if (isSpeaker(touch) && elapsed() > 0 && !isInside(touch.location)) voiceCancel();
    };
    const auto lift = [this, isSpeaker](const engine::Touch& touch) {
        // Once the time limit or sliding off has ended the recording, isRecording_ is false, and
        // the lift that follows sends nothing a second time.
        if (!isSpeaker(touch)) return;
        isInside(touch.location) ? voiceDone() : voiceCancel(); // it may slide off faster than the clock ticks
    };
    const auto cancel = [this, isSpeaker](const engine::Touch& touch) {
        if (isSpeaker(touch)) voiceCancel();
    };
    engine::input().addListener(
        area, {.onBegan = begin, .onMoved = move, .onEnded = lift, .onCancelled = cancel, .swallows = true});
}

void VoiceRecordController::voiceStart() {
    // Must be set before the clock below first ticks, as elapsed() counts from here.
    startedAt_ = engine::director().clock();
    isRecording_ = true;
    if (auto* panel = reader->find("voiceSpeakNode")) {
        // The previous recording may have ended less than half a second ago. Its waiting hide
        // would otherwise take the panel away in the middle of this one.
        panel->stopAllActions();
        panel->setVisible(true);
        panel->schedule(
            Clock,
            [this](float) {
                // Looked at every tenth of a second, so a recording can run slightly over the
                // limit before it is sent. It is sent, not thrown away.
                if (elapsed() > Longest) voiceDone();
            },
            0.1f);
    }
    if (auto* icon = reader->find("voiceIcon")) {
        icon->stopAllActions();
        icon->setVisible(true);
        icon->runAction(engine::repeatForever(engine::blink(1, 2)));
    }
    tellPhone("start");
    reader->setLabelRes("voiceText", "main", "audio_recorder_cancel_tip");
    if (auto* area = reader->find("voiceListenerNode")) area->setColor(Grey);
    engine::audio().pauseAll();
}

// The frames' own time would do for a clock only where none of them is slow.
double VoiceRecordController::elapsed() const { return engine::director().clock() - startedAt_; }

void VoiceRecordController::voiceDone() {
    // A mere tap ends here: nothing is uploaded and no listener is asked.
    if (elapsed() <= Shortest) {
        tellPhone("cancel");
        return endRecording("audio_recorder_time_short");
    }
    // Whole seconds, rounded down: 7.9 becomes 7, and 60.05 is first capped to 60. The check above
    // guarantees at least 1.
    const int seconds = int(std::min(elapsed(), Longest));
    // listen_ is asked anew for each recording, at its end, so the host can bind the answer to
    // what is current now. Without it the listener has no onKept.
    const Listener listener = listen_ ? listen_(seconds) : Listener{onRecorded_};
    const std::string file = uploads::sendRecording(listen_ ? nullptr : owner()->parent(), folder_,
                                                    voiceCallBack(seconds, listener.onRecorded));
    // Called at once with the name that the upload has returned, whereas onRecorded waits for the
    // file to arrive.
    if (listener.onKept) listener.onKept(file);
    endRecording("audio_recorder_sending");
}

// Tells the host of the recording that ends now.
uploads::Arrived VoiceRecordController::voiceCallBack(int seconds, const Recorded& onRecorded) {
    // Holds copies and not the recorder, so it can still run when the recorder is gone. For 7
    // seconds and a file "abc" the host hears "7 abc".
    return [seconds, onRecorded](const std::string& file) {
        engine::log("fileID==%s", file.c_str());
        if (onRecorded) onRecorded(qel::StringUtil::fill("%d %s", seconds, file));
    };
}

void VoiceRecordController::voiceCancel() {
    tellPhone("cancel");
    endRecording("audio_recorder_cancel_ok");
}

void VoiceRecordController::endRecording(const char* text) {
    isRecording_ = false;
    if (auto* icon = reader->find("voiceIcon")) {
        icon->stopAllActions();
        icon->setVisible(false);
    }
    reader->setLabelRes("voiceText", "main", text);
    engine::audio().resumeAll();
    auto* panel = reader->find("voiceSpeakNode");
    if (!panel) return;
    // Otherwise the clock would go on ticking and call voiceDone again as soon as Longest is over.
    panel->unschedule(Clock);
    panel->stopAllActions();
    // The panel stays for half a second so that the closing text can be read, and only then does
    // the listener lose its grey. A new press in between stops this sequence, and voiceStart sets
    // the grey again.
    panel->runAction(engine::sequence({engine::wait(0.5f), engine::hide(), engine::call([this] {
                                           if (auto* area = reader->find("voiceListenerNode")) area->setColor(White);
                                       })}));
}
