// The director's downloads, and the pictures that they bring into nodes.
#include "framework/QELDirector.h"

#include "engine/draw/Sprite.h"
#include "engine/draw/Texture.h"
#include "engine/net/Downloader.h"
#include "engine/net/Mask.h"
#include "engine/scene/Component.h"
#include "engine/ui/ImageView.h"
#include "framework/DownloadedFiles.h"
#include "framework/StringUtil.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

namespace qel {

namespace {

DownloadedFiles& downloads() {
    static DownloadedFiles& files = *new DownloadedFiles; // stays for the threads that end with the program
    return files;
}

void logFailure(const std::string& address, const engine::DownloadError& error) {
    engine::log("download Data onTaskError %d %s: %s", error.code, error.message.c_str(),
                engine::maskSession(address).c_str());
}

// The picture that a node waits for. What the node is given meanwhile is newer and stays: another player has sat down.
class AwaitedPicture : public engine::Component {
public:
    // Serves twice: as the name of the component and as the key of the scheduled question in
    // askAgain.
    static constexpr const char* Name = "picture";

    // Finds the node's record or adds an empty one, so a node has a single record, shared by all
    // requests for it, and the latest request overwrites it.
    static AwaitedPicture* of(engine::Node* node) {
        auto* awaited = engine::as<AwaitedPicture>(node->component(Name));
        if (awaited) return awaited;
        awaited = engine::make<AwaitedPicture>();
        awaited->setName(Name);
        node->addComponent(awaited);
        return awaited;
    }

    std::string url;
    engine::Size size;
    unsigned changes = 0; // of the node's picture, when it was asked for
    bool isHere = false;
};

// While the node is on screen and still waits for this picture, less and less often: it may have been deleted.
template <class Picture>
void askAgain(Picture* node, std::function<void()> ask, float pause = 1) {
    const auto* awaited = AwaitedPicture::of(node);
    // Remembers the address and the count of picture changes as they are now, to compare them with
    // the record when the time comes.
    const auto again = [node, ask = std::move(ask), pause, url = awaited->url, changes = awaited->changes](float) {
        const auto* awaited = AwaitedPicture::of(node);
        // Three reasons to stop asking: the picture has arrived, the node waits for another
        // address, or its picture was changed by someone else.
        if (awaited->isHere || awaited->url != url || changes != node->pictureChanges()) return;
        ask();
        // The pause doubles with each round: 1, 2, 4, 8 seconds and so on, until one of the checks
        // above ends it.
        askAgain(node, ask, 2 * pause);
    };
    node->unschedule(AwaitedPicture::Name); // it would go on asking for the picture before
    node->scheduleOnce(AwaitedPicture::Name, again, pause);
}

void showPicture(engine::Sprite* sprite, engine::Texture* texture) {
    sprite->initWithSpriteFrame(engine::SpriteFrame::create(texture));
}

void showPicture(engine::ImageView* view, engine::Texture* texture) {
    view->setSpriteFrame(engine::SpriteFrame::create(texture));
}

} // namespace

std::string QELDirector::downloadAddress(const std::string& url) const {
    if (url.starts_with("http://") || url.starts_with("https://")) return url;
    // A relative address gets the download server in front, or the ordinary one when no download
    // server is set.
    return (downloadBaseUrl.empty() ? httpBaseUrl : downloadBaseUrl) + url;
}

void QELDirector::downloadFile(const std::string& url, FileCallback onDone, Owner owner) {
    const std::string address = downloadAddress(url);
    const std::string path = DownloadedFiles::pathOf(url, address);
    // A file that is already here is reported before this method returns, so the caller must have
    // its state ready before asking.
    if (downloads().use(path)) {
        if (onDone) onDone(path);
        return;
    }
    // The path is the key: the first to ask creates the list and starts the download, later ones
    // only add their callback to it.
    const auto [file, isNew] = filesUnderWay_.try_emplace(path);
    file->second.push_back(whileOwned(owner, std::move(onDone)));
    if (!isNew) return; // one download for all who ask
    engine::log("download %s ", engine::maskSession(address).c_str());
    engine::downloader().toFile(
        address, path, [this](const std::string& done) { deliverFile(done); },
        [this, path, address](const engine::DownloadError& error) {
            logFailure(address, error);
            // The waiting callbacks are dropped without being called. With the entry gone, the
            // next request for this path starts a new download, which is what the repeated
            // question of a waiting picture relies on.
            filesUnderWay_.erase(path);
        });
}

void QELDirector::deliverFile(const std::string& path) {
    // The list is taken out of the table before any callback runs, since a callback may itself ask
    // for a file and change the table.
    auto file = filesUnderWay_.extract(path);
    if (file.empty()) return;
    // Registered before the callbacks, so that one asking for the same path again can be served
    // from the file.
    downloads().arrive(path);
    for (const FileCallback& onDone : file.mapped())
        if (onDone) onDone(path);
}

template <class Picture>
void QELDirector::downloadPicture(const std::string& url, Picture* node, engine::Size size, FileCallback onDone,
                                  Owner owner) {
    if (!node) {
        engine::log("invalid sprite");
        return;
    }
    auto* awaited = AwaitedPicture::of(node);
    // Overwriting the record outdates earlier requests for this node: their pictures may still
    // arrive, but no longer match it.
    awaited->url = url;
    awaited->size = size;
    awaited->changes = node->pictureChanges();
    awaited->isHere = false;
    const auto show = [url, onDone = std::move(onDone),
                       awaiting = engine::Weak<Picture>(node)](const std::string& path, engine::Texture* texture) {
        // The node is held weakly and may have gone while the file was on its way; then nothing is
        // shown and onDone is not called.
        Picture* node = awaiting.get();
        if (!node) return;
        auto* awaited = AwaitedPicture::of(node);
        // If a node asks for A and then for B, a late A finds B in the record and is dropped. The
        // count catches the other case, a picture set directly in the meantime.
        if (awaited->url != url || awaited->changes != node->pictureChanges()) return;
        node->setVisible(true);
        node->setUserData(path);
        showPicture(node, texture);
        // Showing the picture is itself a change. Without taking over the new count, a second
        // request for the same address would fail the check above and its onDone would never run.
        awaited->changes = node->pictureChanges(); // who asked twice is told twice
        awaited->isHere = true;
        node->scaleToSize(awaited->size); // that was asked for last
        if (onDone) onDone(path);
    };
    const auto load = [this, owner, show, size](const std::string& path) {
        // The owner is checked again here because loading the texture is a second wait after the
        // download.
        const auto showWhileOwned =
            whileOwned<engine::Texture*>(owner, [path, show](engine::Texture* texture) { show(path, texture); });
        const auto arrive = [path, showWhileOwned](engine::Texture* texture) {
            if (texture) return showWhileOwned(texture);
            // Some networks answer every address with a page of their own: the next attempt is to load it anew.
            std::error_code ignored;
            // Removing the file matters: left in place, it would be found by the next request and
            // fail to load again. The record still says that the picture is not here, so askAgain
            // goes on. An error in the removal is ignored.
            std::filesystem::remove(path, ignored);
        };
        // The longer side of the wanted size goes along: 64 for 64 by 48.
        engine::textures().loadForeign(path, arrive, std::max(size.width, size.height));
    };
    downloadFile(url, load, owner);
    askAgain(node, [this, url, load, owner, path = DownloadedFiles::pathOf(url, downloadAddress(url))] {
        // While the download is under way nothing is added, or the list would gather one more
        // callback with each round.
        if (!filesUnderWay_.contains(path)) downloadFile(url, load, owner);
    });
}

void QELDirector::downloadSprite(const std::string& url, engine::Sprite* sprite, Owner owner) {
    // A null sprite passes with an empty size; downloadPicture logs it and returns.
    const engine::Size size = sprite ? sprite->contentSize() : engine::Size();
    // Whole units only: a width of 63.7 asks for 63.
    downloadSprite(url, sprite, {std::trunc(size.width), std::trunc(size.height)}, owner);
}

void QELDirector::downloadSprite(const std::string& url, engine::Sprite* sprite, engine::Size size, Owner owner) {
    downloadPicture(url, sprite, size, {}, owner);
}

void QELDirector::downloadSprite(const std::string& url, engine::Sprite* sprite, engine::Size size, FileCallback onDone,
                                 Owner owner) {
    downloadPicture(url, sprite, size, std::move(onDone), owner);
}

void QELDirector::downloadImageView(const std::string& url, engine::ImageView* view, engine::Size size, Owner owner) {
    downloadPicture(url, view, size, {}, owner);
}

void QELDirector::downloadData(const std::string& url, std::function<void(std::vector<std::uint8_t>&)> onDone,
                               Owner owner) {
    const std::string address = downloadAddress(url);
    engine::log("downloadData %s ", engine::maskSession(url).c_str());
    // Unlike files, data is neither kept on disk nor shared: each call starts its own download,
    // and a failure is only logged, without a call of onDone.
    const auto deliver = whileOwned(owner, std::move(onDone));
    engine::downloader().toMemory(
        address,
        [deliver](std::vector<std::uint8_t> bytes) {
            if (deliver) deliver(bytes);
        },
        [address](const engine::DownloadError& error) { logFailure(address, error); });
}

} // namespace qel
