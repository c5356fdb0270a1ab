#include "desktop/Upload.h"

#include "engine/core/Loop.h"
#include "engine/draw/Photo.h"
#include "engine/net/HttpClient.h"
#include "engine/store/Files.h"
#include "framework/JsonUtil.h"

#include <algorithm>

namespace {

constexpr int LongestSide = 1600;

engine::Image cutSquare(const engine::Image& picture) {
    const int side = std::min(picture.width, picture.height);
    engine::Image square{side, side, {}};
    for (int y = 0; y < side; ++y) {
        const std::uint8_t* row = picture.at((picture.width - side) / 2, (picture.height - side) / 2 + y);
        square.pixels.insert(square.pixels.end(), row, row + side * 4);
    }
    return square;
}

// The file as it goes out; "" for what is no picture.
std::string prepare(const std::string& file, bool isSquare) {
    // On white before it becomes smaller: hidden colours would shine through at the edges.
    engine::Image picture = engine::onWhite(engine::decodePhoto(engine::files().readBytes(file), engine::OwnPhoto));
    if (picture.empty()) return "";
    if (isSquare) picture = cutSquare(picture);
    return engine::toJpeg(picture.fitInto(LongestSide, LongestSide));
}

} // namespace

void uploadBytes(const std::string& address, std::string bytes, Uploaded onUploaded) {
    if (bytes.empty()) return onUploaded("");
    engine::http().send(
        {engine::HttpRequest::Method::Post, address, std::move(bytes), {"Content-Type: application/octet-stream"}},
        [onUploaded = std::move(onUploaded)](const engine::HttpResponse& response) {
            const bool isThere = response.status == 200;
            onUploaded(isThere ? JsonUtil::getString(JsonUtil::getDocument(response.body), "path") : "");
        });
}

void uploadPicture(const std::string& address, const std::string& file, bool isSquare, Uploaded onUploaded) {
    engine::runAside([=, onUploaded = std::move(onUploaded)] {
        engine::post(
            [address, bytes = prepare(file, isSquare), onUploaded] { uploadBytes(address, bytes, onUploaded); });
    });
}

Uploaded UploadTurns::next() {
    const auto turn = std::make_shared<std::optional<std::string>>();
    queue_->paths.push_back(turn);
    return [queue = queue_, turn](const std::string& path) {
        *turn = path;
        while (!queue->paths.empty() && *queue->paths.front()) {
            const std::string next = **queue->paths.front();
            queue->paths.pop_front();
            queue->tell(next);
        }
    };
}
