// What the phone's own side would supply: the bus module "platform", which tells of the device, records and plays
// voices, copies texts and uploads pictures; and beside it "imagePicker" (see PicturePicker.h).
#pragma once

#include "desktop/Upload.h"
#include "desktop/VoicePlayer.h"
#include "desktop/VoiceRecorder.h"
#include "framework/FunctionFactory.h"

class Phone : public fn::Function {
public:
    Phone();

    // Puts both on the bus.
    static void connect();

    // "uid", "os", ...: a question each. "pasteBoard <text>", "audioRecorder start", ...: something to do. What this
    // machine cannot do is answered by "".
    std::string invoke(const std::string& order) override;

private:
    struct Task;
    static const Task tasks[];

    std::string record(const std::string& order);
    std::string sendVoice(const std::string& address, const std::string& voice);
    std::string play(const std::string& order);
    std::string upload(const std::string& order);

    VoiceRecorder recorder_;
    VoicePlayer player_;
    UploadTurns recordings_;
    UploadTurns uploads_;
};
