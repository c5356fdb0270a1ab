/*
 * Maps one command word to a trial from a table, to a screen, or to one of two direct calls. A
 * trial names a function on the bus and one or two arguments; run fills the braces of the first
 * with current servers, session and texts, then invokes the function. Trials that need a picture
 * go through captureScreen first and run in its callback. A word found nowhere leaves only the log
 * line.
 */
#include "app/TestController.h"

#include "app/GameApplication.h"
#include "engine/core/Log.h"
#include "framework/FunctionFactory.h"
#include "session/UserManager.h"
#include "ui/ScreenCapture.h"
#include "ui/WaitingController.h"

#include <algorithm>

namespace {

// Calls a module, or a command of the hall, once or twice. Names in braces stand for what is known only when the word
// comes; a text with {picture} waits until the screen is captured.
struct Trial {
    // Compared with the whole command, so case and spelling must match what the layout sends.
    std::string_view word;
    const char* module;
    const char* argument;
    // Null means that the module is called once. An empty argument is different: it still makes a
    // call, with an empty text.
    const char* secondArgument = nullptr;
};

// A macro, since neighbouring string literals join at compile time; a named constant could not be
// joined to "pick " inside this table.
#define FILE_UPLOAD "{upload}/FileUpload;jsessionid={session}?dataType=json&app=ddz"

// Searched from the top, and the first matching word wins, so a second entry with the same word
// would never run. Names in braces belong in the first argument only, because the second is sent
// as it stands.
constexpr Trial Trials[] = {
    {"admob", "oneway", "init", "show interstitial"},
    {"admobvideo", "oneway", "init", "show video"},
    {"gdtad", "ucad", "init", "show interstitial"},
    {"inmobiad", "inmobiad", "init", "show interstitial"},
    {"inmobivideo", "inmobivideo", "init", "show video"},
    {"unityad", "unityad", "init", "show video"},
    {"videoad", "videoad", "show video"},
    {"openweb", "browser", "{game}/mobile/launcher.jsp;jsessionid={session}"},
    {"share", "platform", "share Image {picture}"},
    {"captureShareWeixinSession", "weixin", "{msg14} {picture}"},
    {"captureShareWeixinTimeline", "weixin", "{msg15} {picture}"},
    {"nativead", "gdtnad", "init", "show interstitial"},
    {"showVideo", "showVideoAd", ""},
    {"startScreenRecorder", "screenRecorder", "start"},
    {"stopScreenRecorder", "screenRecorder", "stop"},
    {"startScreenBroadcast", "screenRecorder", "broadcast"},
    {"startAudioRecorder", "platform", "audioRecorder start " FILE_UPLOAD},
    {"stopAduioRecorder", "platform", "audioRecorder stop " FILE_UPLOAD},
    {"startPlayAudio", "platform", "audioPlayer start {download}/upload/ddz/mp4/2017/02/28/2017022806573383.mp4"},
    {"pickImage", "imagePicker", "pick " FILE_UPLOAD},
    {"takeImage", "imagePicker", "take " FILE_UPLOAD},
    {"takeAvatar", "imagePicker", "takeAvatar " FILE_UPLOAD},
    {"pickAvatar", "imagePicker", "pickAvatar " FILE_UPLOAD},
    {"stopRtc", "rtc", "stop"},
    {"startRtc", "rtc", "start ws://{voice}/socket/json/rtc/ddz01;jsessionid={session}"},
    {"shareList", "showShare", "45"},
    {"friendList", "showFriend", "137"},
    {"createShare", "createShare", "1 图片分享 {picture}"},
    {"snapshotShare", "share", "game 图片分享 {site} {picture}"},
    {"gamead", "gamead", "init", "show"},
    {"turntable", "show", "turntable"},
    {"treasurebox", "show", "treasurebox 恭喜获得金币好多好多"},
    {"comment", "appstore", ""},
    {"ddz21", "showZones", "21"},
    {"ddz22", "showZones", "22"},
    {"ddz23", "showZones", "23"},
    {"ddz24", "showZones", "24"},
    {"ddz25", "showZones", "25"},
};

// Screens that leave with the console.
constexpr std::pair<std::string_view, const char*> Screens[] = {
    {"chat", "layout/social.qel"},
    {"match", "layout/zonematch.qel"},
    {"roomcreate", "layout/roomcreate.qel"},
};

// The text is taken by value and edited in place, so the table's own argument stays as it is.
std::string fillIn(std::string text, const std::string& picture) {
    const Servers& servers = GameApplication::getInstance()->servers;
    const qel::QELDirector* director = qel::QELDirector::getInstance();
    // Each name is replaced once, at its first occurrence, and a name that is absent is skipped.
    // The pairs are tried in this order on the text as changed so far:
    // "{upload}/FileUpload;jsessionid={session}" first gets the server, then the session.
    for (const auto& [name, value] : {std::pair<std::string_view, const std::string&>{"{game}", servers.game},
                                      {"{upload}", servers.upload},
                                      {"{download}", servers.download},
                                      {"{voice}", servers.voice},
                                      {"{site}", servers.webSite},
                                      {"{session}", UserManager::getInstance()->user.sessionId},
                                      {"{msg14}", director->getResource("ddz", "msg14")},
                                      {"{msg15}", director->getResource("ddz", "msg15")},
                                      {"{picture}", picture}})
        if (const std::size_t at = text.find(name); at != text.npos) text.replace(at, name.size(), value);
    return text;
}

void run(const Trial& trial, const std::string& picture = {}) {
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    // Filled in at the moment of the call, so the session and servers are those of now. The second
    // call follows at once: "init" goes out before "show video", without waiting for an answer.
    bus->invoke(trial.module, fillIn(trial.argument, picture));
    if (trial.secondArgument) bus->invoke(trial.module, trial.secondArgument);
}

} // namespace

void TestController::onCommand(const std::string& command) {
    engine::log("TestController onCommand %s ", command.c_str());
    const auto isMeant = [&](const Trial& trial) { return trial.word == command; };
    const Trial* trial = std::find_if(std::begin(Trials), std::end(Trials), isMeant);
    if (trial != std::end(Trials)) {
        // Without {picture} there is nothing to wait for and the trial runs at once. Otherwise the
        // callback keeps a pointer into the table, which stays valid however late the picture
        // comes, as the table lives as long as the program.
        if (std::string_view(trial->argument).find("{picture}") == std::string_view::npos)
            run(*trial);
        else
            captureScreen([trial](const std::string& picture) { run(*trial, picture); });
    }
    // Checked even after a trial has matched, so a word put in both tables would do both. The
    // screen is added under the console's owner.
    for (const auto& [word, layout] : Screens)
        if (word == command) qel::QELDirector::getInstance()->addNode(owner(), layout);
    if (command == "showInterstitial") UserManager::getInstance()->showInterstitialAd();
    if (command == "waiting") WaitingController::showGlobalWaitting("waiting");
}
