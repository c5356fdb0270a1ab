/*
 * Prepares files for the server, posts them and reports the path they got. uploadFile() reads and
 * converts aside, then hands the bytes to uploadBytes() in a posted call; send() repeats itself
 * while the server cannot be reached. UploadTurns stands apart from this: it wraps the callbacks
 * so that results are told in the order of asking.
 */
#include "desktop/Upload.h"

#include "engine/core/Loop.h"
#include "engine/draw/Photo.h"
#include "engine/net/HttpClient.h"
#include "engine/scene/Scheduler.h"
#include "engine/sound/Voice.h"
#include "engine/store/Files.h"
#include "framework/JsonUtil.h"
#include "ui/MessageController.h"

#include <algorithm>
#include <ctime>

namespace {

constexpr int TooMany = 429;
constexpr int LongestSide = 1600;
constexpr float SecondsToSendAgain = 5;
constexpr std::time_t SecondsToGiveUp = 600; // a tunnel is shorter

engine::Image cutSquare(const engine::Image& picture) {
    // The middle is kept: of 1000 by 600 pixels the square has side 600 and starts at x 200, y 0.
    // A pixel has four bytes.
    const int side = std::min(picture.width, picture.height);
    engine::Image square{side, side, {}};
    for (int y = 0; y < side; ++y) {
        const std::uint8_t* row = picture.at((picture.width - side) / 2, (picture.height - side) / 2 + y);
        square.pixels.insert(square.pixels.end(), row, row + side * 4);
    }
    return square;
}

// The file as it goes out; "" for what is neither a picture nor a voice.
std::string prepare(const std::string& file, bool isSquare) {
    const std::vector<std::uint8_t> bytes = engine::files().readBytes(file);
    std::string voice(bytes.begin(), bytes.end());
    if (engine::isVoice(voice)) return voice;
    // On white before it becomes smaller: hidden colours would shine through at the edges.
    engine::Image picture = engine::onWhite(engine::decodePhoto(bytes, engine::OwnPhoto));
    if (picture.empty()) return "";
    // Cut before it is made smaller, so that LongestSide applies to the square and not to the part
    // that falls away.
    if (isSquare) picture = cutSquare(picture);
    return engine::toJpeg(picture.fitInto(LongestSide, LongestSide));
}

// What is kept until it is up or given up.
struct File {
    std::string address;
    std::string bytes;
    Uploaded onUploaded;
    std::time_t since = std::time(nullptr);
};

void send(const std::shared_ptr<const File>& file) {
    engine::HttpRequest request{
        engine::HttpRequest::Method::Post, file->address, file->bytes, {"Content-Type: application/octet-stream"}};
    request.isUpload = true;
    engine::http().send(std::move(request), [file](const engine::HttpResponse& response) {
        // No answer or a server error is worth another try; other answers, such as 429, are final.
        const bool isLost = response.status < 0 || response.status >= 500;
        if (isLost && std::time(nullptr) < file->since + SecondsToGiveUp)
            return engine::scheduler().schedule(
                file.get(), "again", [file](float) { send(file); }, 0, 0, SecondsToSendAgain);
        const bool isThere = response.status == 200;
        if (!isThere)
            MessageController::tipRes("main", isLost                       ? "msg3"
                                              : response.status == TooMany ? "desktop_enough_uploads"
                                                                           : "desktop_no_upload");
        file->onUploaded(isThere ? JsonUtil::getString(JsonUtil::getDocument(response.body), "path") : "");
    });
}

} // namespace

void uploadBytes(const std::string& address, std::string bytes, Uploaded onUploaded) {
    if (bytes.empty()) return onUploaded("");
    send(std::make_shared<const File>(File{address, std::move(bytes), std::move(onUploaded)}));
}

void uploadFile(const std::string& address, const std::string& file, bool isSquare, Uploaded onUploaded) {
    // Moved on, so that no helper is the last to hold what the callback holds.
    engine::runAside([=, onUploaded = std::move(onUploaded)]() mutable {
        // `bytes` is worked out while the capture is made, still aside, so decoding a big picture
        // does not hold up the loop. The tip and the upload wait for the posted call.
        engine::post([address, bytes = prepare(file, isSquare), onUploaded = std::move(onUploaded)] {
            if (bytes.empty()) MessageController::tipRes("main", "desktop_no_upload");
            uploadBytes(address, bytes, onUploaded);
        });
    });
}

Uploaded UploadTurns::next(Uploaded onTold) {
    const auto turn = std::make_shared<Turn>(Turn{std::move(onTold), {}});
    queue_->turns.push_back(turn);
    // Holds the queue and the turn themselves, so an upload may end after the UploadTurns is gone.
    return [queue = queue_, turn](const std::string& path) {
        turn->path = path;
        // If the second upload ends first, its path is stored and the loop stops at the unfinished
        // first; when that ends, both are told in order. A failure's "" counts as an end too,
        // while a turn that is never told blocks those behind it.
        while (!queue->turns.empty() && queue->turns.front()->path) {
            const std::shared_ptr<Turn> next = queue->turns.front();
            // Removed before anyone is told, so a callback that asks for a new turn finds the
            // queue in order.
            queue->turns.pop_front();
            queue->tell(*next->path);
            if (next->onTold) next->onTold(*next->path);
        }
    };
}
