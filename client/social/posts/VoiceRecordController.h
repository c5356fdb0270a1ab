// Hold to talk: the phone records while a finger stays on the listener. Letting go sends the recording to the file
// server, sliding off throws it away. Whoever shows the recorder then hears "<seconds> <id of the file>", also when the
// recorder has gone meanwhile.
#pragma once

#include "framework/QELController.h"
#include "session/services/Uploads.h"

#include <functional>
#include <string>

class VoiceRecordController : public qel::QELController {
public:
    using Recorded = std::function<void(const std::string& recording)>;
    // Who hears of one recording, wherever he is by then.
    struct Listener {
        Recorded onRecorded;
        std::function<void(const std::string& file)> onKept = {}; // by the phone, until it has arrived
    };
    using Listen = std::function<Listener(int seconds)>; // asked when a recording ends

    // Under a parent of this tag it looks as it does at a table.
    static constexpr int TableTag = 101;

    // `folder` is where the file server keeps it. Returns the recorder's root.
    static engine::Node* showVoiceListener(engine::Node* parent, engine::Vec2 position, const std::string& folder,
                                           Recorded onRecorded);
    static engine::Node* showVoiceListener(engine::Node* parent, engine::Vec2 position, const std::string& folder,
                                           Listen listen);

    void onEnter() override;
    void onExit() override;

    void voiceStart();
    void voiceDone();
    void voiceCancel();

    QEL_COMPONENT(VoiceRecordController)

private:
    void voiceListener();
    double elapsed() const; // seconds since the recording began
    bool isInside(engine::Vec2 location) const;
    static uploads::Arrived voiceCallBack(int seconds, const Recorded& onRecorded);
    void endRecording(const char* text);

    Recorded onRecorded_; // of the screen
    Listen listen_;
    std::string folder_ = "chat";
    double startedAt_ = 0; // by the director's clock
    bool isRecording_ = false;
    int finger_ = 0; // that holds the microphone
};
