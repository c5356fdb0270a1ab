// The voices of a table: a call among friends, and short messages. Both are the phone's to carry; where it does not
// offer them, neither does the table.
#include "engine/scene/Action.h"
#include "framework/StringUtil.h"
#include "framework/URL.h"
#include "session/UserManager.h"
#include "social/posts/VoiceRecordController.h"
#include "tables/TableTopController.h"
#include "wire/user2.h"

using engine::PictureSource;

namespace {

constexpr float SecondsOfNote = 2;
constexpr int SecondsToRest = 2; // between two calls
constexpr const char* CallOff = "btn_voicecall.png";

std::string call(const char* module, const std::string& argument) {
    return fn::FunctionFactory::getInstance()->invoke(module, argument);
}

} // namespace

// Hides all three nodes first, so that whatever the checks below do not allow stays out of sight.
// A call needs its preference switched on, an "rtc" function on the bus and a room id of at least
// 1; messages need a "yes" from the phone's recorder and their own preference.
void TableTopController::offerVoice() {
    for (const char* name : {"voiceCallBtn", "voiceCallNode", "voiceNode"})
        reader->setNodeVisiable(name, false);
    const UserManager* session = UserManager::getInstance();
    if (session->getIntegerForKey(preference::Calls) != 0 &&
        fn::FunctionFactory::getInstance()->containsFunction("rtc") && place_.roomId >= 1)
        setVoiceCallEnable();
    if (call("platform", "audioRecorder check") == "yes" &&
        session->getIntegerForKey(preference::VoiceMessages, 1) != 0)
        setVoiceMessageEnable();
}

// --- The call

void TableTopController::setVoiceCallEnable() {
    voiceCallButton_ = button("voiceCallBtn");
    reader->setNodeVisiable("voiceCallBtn", true);
    reader->addClickEventListener("voiceCallBtn", [this] { toggleVoiceCall(); });
}

// The colon is added together with the port, so an address without a port leaves no stray colon
// before the path. A port of 8080 gives ":8080", an empty one gives nothing.
std::string TableTopController::voiceCallAddress() const {
    const URL server(place_.zone ? place_.zone->address : "");
    const std::string port = server.port.empty() ? "" : ":" + server.port;
    return qel::StringUtil::fill("ws://%s%s/socket/json/rtc/%sroom%d;jsessionid=%s", server.host, port, game_.name,
                                 place_.roomId, UserManager::getInstance()->user.sessionId);
}

// Both branches change voiceCallRunning_ before they reach showRecorder, which reads it to decide
// whether the recorder may be seen.
void TableTopController::toggleVoiceCall() {
    if (voiceCallRunning_) {
        endVoiceCall();
        reader->setBtnEnableDelay("voiceCallBtn", SecondsToRest);
        voiceCallButton_->setColor({255, 255, 255});
        showVoiceNote("webrtc_voice_call_close");
        return showRecorder();
    }
    voiceCallRunning_ = true;
    engine::Actions frames;
    for (const char* frame : {"icon_voicecall0.png", "icon_voicecall1.png", "icon_voicecall2.png"}) {
        // The loop runs on the very button whose bare pointer it captures. Three frames of half a
        // second make a round of 1.5 seconds.
        frames.push_back(engine::call(
            [button = voiceCallButton_.get(), frame] { button->setNormalPicture(frame, PictureSource::Frame); }));
        frames.push_back(engine::wait(0.5f));
    }
    voiceCallButton_->runAction(engine::repeatForever(engine::sequence(frames)));
    call("rtc", "start " + voiceCallAddress());
    showVoiceNote("webrtc_voice_call_open");
    showRecorder();
}

void TableTopController::endVoiceCall() {
    // Clears the flag and tests its old value in one step, so a second call sends no second
    // "stop". The button is looked at only after the phone has been told, so a call ends even
    // where there is no button.
    if (!std::exchange(voiceCallRunning_, false)) return;
    call("rtc", "stop");
    if (!voiceCallButton_) return;
    // The loop must stop before the picture is set, or its next frame would replace it.
    voiceCallButton_->stopAllActions();
    voiceCallButton_->setNormalPicture(CallOff, PictureSource::Frame);
}

void TableTopController::showVoiceNote(const char* key) {
    reader->setLabelString("voiceCallText", game_.text(key));
    auto* note = reader->find("voiceCallNode");
    if (!note) return;
    // Drops the hide of an earlier note. Otherwise a note shown one second after another would
    // vanish after one second instead of two.
    note->stopAllActions();
    note->runAction(engine::sequence({engine::show(), engine::wait(SecondsOfNote), engine::hide()}));
}

// --- The message

void TableTopController::setVoiceMessageEnable() {
    const auto* place = reader->find("voiceNode");
    if (!place) return;
    place->parent()->setTag(VoiceRecordController::TableTag);
    // The callback holds game_ by reference, so it must not run after that object is gone.
    voiceRecorder_ = VoiceRecordController::showVoiceListener(
        place->parent(), place->position(), "game", [&game = game_](const std::string& recording) {
            // A recording needs at least two parts with a space between them; a single word is not
            // sent.
            if (fn::Function::splitString(recording, " ").size() >= 2) game.send({TableMessage::Voice, recording});
        });
}

// Nobody records while he is in a call.
void TableTopController::showRecorder() {
    if (voiceRecorder_) voiceRecorder_->setVisible(buttonsShown_ && !voiceCallRunning_);
}
