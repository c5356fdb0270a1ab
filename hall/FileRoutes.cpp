// Pictures and voices come in here, and go out to whoever knows their names.
#include "hall/Routes.h"

namespace hall {

namespace {

constexpr int UnknownKind = 415;
constexpr int TooMany = 429;
constexpr int UploadsOfADay = 200; // more than anybody has to say

// Counts what comes in, whatever it turns out to be.
bool mayUpload(const Call& call) {
    Store& store = call.hall.store;
    store.run("INSERT INTO uploads(player, day, count) VALUES(?, ?, 1) ON CONFLICT(player) DO UPDATE SET "
              "count = CASE day WHEN excluded.day THEN count + 1 ELSE 1 END, day = excluded.day",
              call.account->id, today(call.hall));
    return store.run("SELECT count FROM uploads WHERE player = ?", call.account->id).front().number(0) <= UploadsOfADay;
}

Reply upload(Call& call) {
    if (!mayUpload(call)) return refuse(TooMany);
    return later([&files = call.hall.files, bytes = call.request.body] {
        const std::string path = files.keep(bytes);
        return path.empty() ? refuse(UnknownKind) : reply({{"path", path}});
    });
}

Reply showPicture(Call& call) {
    return later([&files = call.hall.files, name = call.id, height = call.request.number("height")] {
        const std::string picture = files.thumbnail(name, height);
        return picture.empty() ? refuse(404) : Reply{200, picture, "image/jpeg"};
    });
}

// As loud as it was recorded, whatever volume is asked for.
Reply playVoice(Call& call) {
    return later([&files = call.hall.files, name = call.id] {
        const std::string voice = files.voice(name);
        return voice.empty() ? refuse(404) : Reply{200, voice, "audio/wav"};
    });
}

constexpr Route routes[] = {
    {"POST", "/FileUpload", {"dataType", "app", maybe("folder")}, true, upload, Files::Largest},
    {"GET", "/thumbnail/upload/{id}", {"height"}, false, showPicture},
    {"GET", "/audio/upload/{id}", {"volume", maybe("folder")}, false, playVoice},
};

} // namespace

std::span<const Route> fileRoutes() { return routes; }

} // namespace hall
