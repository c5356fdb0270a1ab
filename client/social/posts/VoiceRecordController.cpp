#include "social/posts/VoiceRecordController.h"

#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "engine/scene/Input.h"
#include "engine/sound/Audio.h"
#include "framework/StringUtil.h"
#include "ui/MainUtil.h"

namespace {

constexpr float Shortest = 1;
constexpr float Longest = 60;
constexpr const char* Clock = "voiceTime";
constexpr engine::Color3 Grey{166, 166, 166};
constexpr engine::Color3 White{255, 255, 255};

void tellPhone(const std::string& order) {
    fn::FunctionFactory::getInstance()->invoke("platform", "audioRecorder " + order);
}

} // namespace

engine::Node* VoiceRecordController::showVoiceListener(engine::Node* parent, engine::Vec2 position,
                                                       const std::string& folder, Recorded onRecorded) {
    const bool isAtTable = parent && parent->tag() == TableTag;
    engine::Node* root = qel::QELDirector::getInstance()->addNode(parent, isAtTable ? "layout/socialvoice1.qel"
                                                                                    : "layout/socialvoice.qel");
    if (!root) return nullptr;
    root->setPosition(position);
    if (auto* recorder = qel::findController<VoiceRecordController>(root)) {
        recorder->callback_ = std::move(onRecorded);
        recorder->folder_ = folder;
    }
    return root;
}

void VoiceRecordController::onEnter() {
    QELController::onEnter();
    reader->setNodeVisiable("voiceSpeakNode", false);
    qel::QELDirector::getInstance()->addFunction(
        "audioRecorder_callback",
        [this](const std::string& file) {
            engine::log("fileID==%s", file.c_str());
            const int seconds = sent_.empty() ? int(elapsed_) : sent_.front();
            if (!sent_.empty()) sent_.pop_front();
            if (callback_) callback_(qel::StringUtil::fill("%d %s", seconds, file));
        },
        this);
    voiceListener();
}

void VoiceRecordController::onExit() {
    if (hasRecorded_) voiceCancel();
    QELController::onExit();
}

bool VoiceRecordController::isInside(engine::Vec2 location) const {
    const auto* area = reader->find("voiceListenerNode");
    return area && engine::Rect({}, area->contentSize()).contains(area->toNodeSpace(location));
}

void VoiceRecordController::voiceListener() {
    auto* area = reader->find("voiceListenerNode");
    if (!area) return;
    const auto lift = [this](const engine::Touch& touch) {
        if (isInside(touch.location))
            voiceDone();
        else if (isRecording_) // it slid off faster than the clock ticks
            voiceCancel();
    };
    engine::input().addListener(area, {.onBegan =
                                           [this](const engine::Touch& touch) {
                                               if (!isInside(touch.location)) return false;
                                               voiceStart();
                                               return true;
                                           },
                                       .onMoved =
                                           [this](const engine::Touch& touch) {
                                               if (isRecording_ && elapsed_ > 0 && !isInside(touch.location))
                                                   voiceCancel();
                                           },
                                       .onEnded = lift,
                                       .onCancelled = lift,
                                       .swallows = true});
}

void VoiceRecordController::voiceStart() {
    elapsed_ = 0;
    isRecording_ = hasRecorded_ = true;
    if (auto* panel = reader->find("voiceSpeakNode")) {
        panel->stopAllActions();
        panel->setVisible(true);
        panel->schedule(
            Clock,
            [this](float seconds) {
                elapsed_ += seconds;
                if (elapsed_ > Longest) voiceDone();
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

void VoiceRecordController::voiceDone() {
    if (!isRecording_) return; // the finger lifts after the time was up
    if (elapsed_ <= Shortest) return endRecording("audio_recorder_time_short", "cancel");
    sent_.push_back(int(elapsed_));
    endRecording("audio_recorder_sending", "stop " + MainUtil::getUploadUrl(folder_));
}

void VoiceRecordController::voiceCancel() {
    elapsed_ = 0;
    endRecording("audio_recorder_cancel_ok", "cancel");
}

void VoiceRecordController::endRecording(const char* text, const std::string& order) {
    isRecording_ = false;
    if (auto* icon = reader->find("voiceIcon")) {
        icon->stopAllActions();
        icon->setVisible(false);
    }
    tellPhone(order);
    reader->setLabelRes("voiceText", "main", text);
    engine::audio().resumeAll();
    auto* panel = reader->find("voiceSpeakNode");
    if (!panel) return;
    panel->unschedule(Clock);
    panel->stopAllActions();
    panel->runAction(engine::sequence({engine::wait(0.5f), engine::hide(), engine::call([this] {
                                           if (auto* area = reader->find("voiceListenerNode")) area->setColor(White);
                                       })}));
}
