// Pictures and voices come in here, and go out to whoever knows their names.
#include "hall/Routes.h"

namespace hall {

namespace {

constexpr int UnknownKind = 415;
constexpr Limit Uploads{"uploads", std::int64_t(400) << 20, OneDay, Limit::Bytes}; // more than anybody has to say

Reply upload(Call& call) {
    return later(Helper::Files, [&files = call.hall.files, &bytes = call.request.body] {
        const std::string path = files.keep(bytes);
        return path.empty() ? refuse(UnknownKind) : reply({{"path", path}});
    });
}

Reply show(Files::Content content, const char* type) {
    return content ? Reply{.type = type, .shared = std::move(content)} : refuse(404);
}

Reply showPicture(Call& call) {
    return later(Helper::Files, [&files = call.hall.files, name = call.id, height = call.request.number("height")] {
        return show(files.thumbnail(name, height), "image/jpeg");
    });
}

// As loud as it was recorded, whatever volume is asked for.
Reply playVoice(Call& call) {
    return later(Helper::Files,
                 [&files = call.hall.files, name = call.id] { return show(files.voice(name), "audio/wav"); });
}

constexpr Route routes[] = {
    limited({"POST", "/FileUpload", {"dataType", "app", maybe("folder")}, true, upload, Files::Largest}, Uploads),
    {"GET", "/thumbnail/upload/{id}", {"height"}, false, showPicture},
    {"GET", "/audio/upload/{id}", {"volume", maybe("folder")}, false, playVoice},
};

} // namespace

std::span<const Route> fileRoutes() { return routes; }

} // namespace hall
