// Pictures and voices come in here, and go out to whoever knows their names.
#include "hall/Routes.h"

namespace hall {

namespace {

constexpr int UnknownKind = 415;

Reply upload(Call& call) {
    const std::string path = call.hall.files.keep(call.request.body);
    return path.empty() ? refuse(UnknownKind) : reply({{"path", path}});
}

Reply showPicture(Call& call) {
    const std::string picture = call.hall.files.thumbnail(call.id, call.request.number("height"));
    return picture.empty() ? refuse(404) : Reply{200, picture, "image/jpeg"};
}

// As loud as it was recorded, whatever volume is asked for.
Reply playVoice(Call& call) {
    const std::string voice = call.hall.files.voice(call.id);
    return voice.empty() ? refuse(404) : Reply{200, voice, "audio/wav"};
}

constexpr Route routes[] = {
    {"POST", "/FileUpload", "dataType app folder?", true, upload},
    {"GET", "/thumbnail/upload/{id}", "height", false, showPicture},
    {"GET", "/audio/upload/{id}", "volume folder?", false, playVoice},
};

} // namespace

std::span<const Route> fileRoutes() { return routes; }

} // namespace hall
