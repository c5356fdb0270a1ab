#include "desktop/Phone.h"

#include "desktop/PictureFolder.h"
#include "desktop/PicturePicker.h"
#include "engine/core/Loop.h"
#include "engine/device/Device.h"
#include "engine/draw/Canvas.h"
#include "engine/store/Files.h"
#include "engine/store/PartFile.h"
#include "engine/store/Settings.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"

#include <chrono>
#include <filesystem>
#include <sys/utsname.h>

namespace {

fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }

// Tells the installations apart, and nothing about the machine or its owner.
std::string installation() {
    constexpr char Key[] = "installation";
    if (!engine::settings().has(Key))
        engine::settings().setString(Key, "desktop-" + std::to_string(engine::device::milliseconds()) + "-" +
                                              std::to_string(engine::randomInt(0, 999999)));
    return engine::settings().getString(Key);
}

std::string system() {
    utsname name{};
    uname(&name);
    return name.sysname;
}

std::string say(const char* text) {
    MessageController::tipRes("main", text);
    return "";
}

std::string copyText(const std::string& text) {
    engine::device::setClipboard(text);
    return "";
}

std::string voicesFolder() { return engine::files().writablePath() + "voices/"; }

// Removes a voice that has arrived, once its message knows the place: the game hears of it in the next frame. Who has
// signed out meanwhile sends it again when he is back. Pictures are the player's own.
Uploaded forget(const std::string& file) {
    const auto remove = UserManager::getInstance()->forThisUser([file] {
        std::error_code ignored; // the file is not missed
        std::filesystem::remove(file, ignored);
    });
    return [file, remove](const std::string& path) {
        if (!path.empty() && file.starts_with(voicesFolder())) engine::post(remove);
    };
}

// Those that nobody wanted to send again.
void removeOldVoices() {
    constexpr auto LongEnough = std::chrono::hours(7 * 24);
    std::error_code ignored; // there may be none
    for (const auto& voice : std::filesystem::directory_iterator(voicesFolder(), ignored))
        if (voice.last_write_time(ignored) + LongEnough < std::filesystem::file_time_type::clock::now())
            std::filesystem::remove(voice, ignored);
}

// "file <path>": the picture with the player's code becomes one of his own. The game keeps it under its address, by
// which nobody would find it again.
std::string keepPicture(const std::string& order) {
    const std::filesystem::path file = order.substr(std::min(order.find(' ') + 1, order.size()));
    const std::filesystem::path folder = PictureFolder::standard();
    const std::string name =
        qel::StringUtil::fill(ui::text("desktop_picture_name"), UserManager::getInstance()->user.id);
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    const bool isKept =
        std::filesystem::copy_file(file, folder / name, std::filesystem::copy_options::overwrite_existing, error);
    const char* text = isKept && !error ? "desktop_picture_kept" : "desktop_picture_lost";
    bus()->invoke("download_callback", ui::text(text));
    return "";
}

} // namespace

struct Phone::Task {
    const char* word;
    std::string (*run)(Phone& phone, const std::string& rest);
};

const Phone::Task Phone::tasks[] = {
    {"channel", [](Phone&, const std::string&) { return std::string("desktop"); }},
    {"uid", [](Phone&, const std::string&) { return installation(); }},
    {"dm", [](Phone&, const std::string&) { return std::string("PC"); }},
    {"os", [](Phone&, const std::string&) { return system(); }},
    {"ip", [](Phone&, const std::string&) { return std::string("127.0.0.1"); }},
    {"appDisplayName", [](Phone&, const std::string&) { return std::string("灯下棋牌"); }},
    {"pasteBoard", [](Phone&, const std::string& text) { return copyText(text); }},
    {"upload", [](Phone& phone, const std::string& order) { return phone.upload(order); }},
    {"download", [](Phone&, const std::string& order) { return keepPicture(order); }},
    {"audioRecorder", [](Phone& phone, const std::string& order) { return phone.record(order); }},
    {"audioPlayer", [](Phone& phone, const std::string& order) { return phone.play(order); }},
    // There is no camera to hold over a code; a number can be typed.
    {"openScanQR", [](Phone&, const std::string&) { return say("desktop_no_scan"); }},
};

Phone::Phone()
    : recordings_([](const std::string& file) { bus()->invoke("audioRecorder_callback", file); })
    , uploads_([](const std::string& path) { bus()->invoke("upload_callback", path); }) {
    removeOldVoices();
}

void Phone::connect() {
    bus()->addFunction("platform", std::make_shared<Phone>());
    bus()->addFunction("imagePicker", std::make_shared<PicturePicker>(engine::canvas().isWindow()));
    for (const auto& [name, order] : {std::pair{"addBlock", "add "}, {"deleteBlock", "delete "}})
        bus()->addHandler(name,
                          [order](const std::string& session) { return bus()->invoke("block", order + session); });
}

std::string Phone::invoke(const std::string& order) {
    const std::size_t blank = std::min(order.find(' '), order.size());
    for (const Task& task : tasks)
        if (order.compare(0, blank, task.word) == 0)
            return task.run(*this, order.substr(std::min(blank + 1, order.size())));
    return "";
}

std::string Phone::record(const std::string& order) {
    const std::vector<std::string> words = splitString(order, " ");
    const std::string verb = words.empty() ? "" : words[0];
    if (verb == "check") return VoiceRecorder::hasMicrophone() ? "yes" : "no";
    if (verb == "start" && !recorder_.start()) return say("desktop_no_microphone");
    if (verb == "cancel") recorder_.cancel();
    return verb == "stop" && words.size() > 1 ? sendVoice(words[1], recorder_.stop()) : "";
}

// Kept until it has arrived: when its upload is given up, or the program ends, the game sends the file again.
std::string Phone::sendVoice(const std::string& address, const std::string& voice) {
    std::string file = voicesFolder() + std::to_string(engine::device::milliseconds()) + ".wav";
    std::string error;
    if (voice.empty() || !engine::PartFile::write(file, voice, 0600, error)) file.clear();
    uploadBytes(address, voice, recordings_.next(forget(file)));
    return file;
}

// "<address> <picture or voice>"
std::string Phone::upload(const std::string& order) {
    const std::size_t blank = order.find(' ');
    if (blank == std::string::npos) return "";
    const std::string file = order.substr(blank + 1);
    uploadFile(order.substr(0, blank), file, false, uploads_.next(forget(file)));
    return "";
}

std::string Phone::play(const std::string& order) {
    const std::vector<std::string> words = splitString(order, " ");
    if (!words.empty() && words[0] == "stop") player_.stop();
    if (words.size() > 1 && words[0] == "start") player_.start(words[1]);
    return "";
}
