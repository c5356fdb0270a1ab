/*
 * Keeps textures by key and brings in the missing ones, in two ways that share one entry and one
 * reading for a key. load() reads and uploads at once; prepare() and loadForeign() go through
 * bring(), where a helper reads and then posts the key into a queue that is uploaded a little at a
 * time. Both end in finish(), which moves the entry from `arriving` to `textures` and tells those
 * who wait. The helper itself works only on its Reading; the maps are changed in what it posts.
 */
#include "engine/core/Limits.h"
#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Screen.h"
#include "engine/store/Files.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <charconv>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <deque>
#include <future>
#include <map>
#include <optional>

namespace engine {

namespace {

// What the parts that arrive may take of a frame.
constexpr std::chrono::milliseconds UploadTime(3);

float densityOf(const std::string& picture) {
    const std::string note = picture + ".density";
    float density = 1;
    // A note in another search path is about another picture.
    if (const std::string path = files().find(note); !path.empty() && path == files().find(picture) + ".density") {
        const std::string text = files().readText(note);
        // Text that is no number leaves the density at 1.
        std::from_chars(text.data(), text.data() + text.size(), density);
    }
    return density;
}

// Strangers' pictures are those with a limit to their sides.
PreparedPicture read(const std::string& file, int longestSide) {
    const bool isForeign = longestSide > 0;
    const std::vector<std::uint8_t> bytes = files().readBytes(file);
    Image image = isForeign ? Image::decodeForeign(bytes) : Image::decode(bytes);
    if (image.empty()) log("%s the picture %s", bytes.empty() ? "cannot find" : "cannot read", file.c_str());
    // No note is read for these. A picture 1000 wide, halved to 500, has density 0.5 and still
    // measures 1000.
    if (isForeign) return PreparedPicture(std::move(image), 1, longestSide);
    return PreparedPicture(std::move(image), densityOf(file));
}

// The reading of one file. It is done once, by a helper or by who cannot wait for one.
class Reading {
public:
    Reading(std::string file, int longestSide)
        : file_(std::move(file))
        , longestSide_(longestSide) {}

    void run() {
        // Whoever comes first reads. If the helper has begun, take() waits for its promise; if
        // not, the engine thread reads, and the helper finds nothing left to do.
        if (!isTaken_.exchange(true)) picture_.set_value(read(file_, longestSide_));
    }
    // On the engine thread, once.
    PreparedPicture take() {
        run();
        return picture_.get_future().get();
    }

private:
    const std::string file_;
    const int longestSide_;
    std::atomic<bool> isTaken_ = false;
    std::promise<PreparedPicture> picture_;
};

} // namespace

struct TextureCache::State {
    struct Kept {
        Ref<Texture> texture;
        bool isPrepared = false; // and nobody has asked for it yet
        unsigned lastAsked = 0;  // of strangers' pictures, counted from 1

        bool isForeign() const { return lastAsked > 0; }
        bool isIdle() const { return texture->holdCount() == 1 && !isPrepared; }
    };

    // A picture on its way into the cache.
    struct Arriving {
        std::shared_ptr<Reading> reading;
        std::optional<TextureUpload> upload;
        std::vector<Arrival> waiting;
        bool isPrepared = false;
        unsigned lastAsked = 0;

        bool advance() {
            if (!upload) upload.emplace(reading->take());
            return upload->advance();
        }
    };

    std::map<std::string, Kept> textures;
    std::map<std::string, Arriving> arriving;
    std::deque<std::string> read; // what waits to be uploaded, some of it in each frame
    bool isUploading = false;
    unsigned asked = 0; // for strangers' pictures, so far

    void uploadLater() {
        // At most one task is posted at a time. It clears the mark before it works, so that it can
        // post the next one itself.
        if (std::exchange(isUploading, true)) return;
        post([this] {
            isUploading = false;
            const auto end = std::chrono::steady_clock::now() + UploadTime;
            // They wait while scenes move: finding room for a large one can take longer than a frame.
            while (!read.empty() && !director().isInTransition()) {
                // At least one part goes in each task that may upload, even if it alone takes
                // longer than the time allowed.
                uploadPart();
                if (std::chrono::steady_clock::now() >= end) break;
            }
            if (!read.empty()) uploadLater();
        });
    }

    void uploadPart() {
        // A copy, since pop_front() destroys the name that finish() still needs. An unfinished
        // picture stays in front, so it is completed before the next begins.
        const std::string file = read.front();
        const auto found = arriving.find(file); // gone when somebody could not wait
        if (found != arriving.end() && !found->second.advance()) return;
        read.pop_front();
        if (found != arriving.end()) finish(file);
    }

    Texture* finish(const std::string& file) {
        // Expects an entry whose upload is done. After a failure the key is in neither map, and
        // whoever asks next starts a new reading.
        const Arriving arrived = std::move(arriving.extract(file).mapped());
        const Ref<Texture> texture = arrived.upload->texture();
        if (texture) textures[file] = {texture, arrived.isPrepared, arrived.lastAsked};
        // Each posted call holds the texture until it has run, even if the cache lets go of it
        // before. A failure is told too, as null.
        for (const Arrival& done : arrived.waiting)
            post([texture, done] { done(texture); });
        // The newcomer is held by `texture` here, so it is not idle and stays.
        if (arrived.lastAsked > 0) forgetStrangers();
        return texture;
    }

    // Those that were asked for last stay.
    void forgetStrangers() {
        std::map<unsigned, std::string, std::greater<>> idle;
        for (const auto& [key, kept] : textures)
            if (kept.isForeign() && kept.isIdle()) idle[kept.lastAsked] = key;
        std::size_t bytes = 0;
        for (const auto& [lastAsked, key] : idle) {
            // Those that go count on as well: with a limit of 100 and sizes of 60, 50 and 10, the
            // latest stays and both older ones go.
            bytes += textures[key].texture->bytes();
            if (bytes > limits::IdlePictureBytes) textures.erase(key);
        }
    }
};

TextureCache& textures() {
    // Never destroyed: textures outlive the order in which statics go.
    static TextureCache& cache = *new TextureCache;
    return cache;
}

TextureCache::TextureCache()
    : state_(std::make_unique<State>()) {}
// Stands here, where State is complete: unique_ptr cannot delete it from the header.
TextureCache::~TextureCache() = default;

Texture* TextureCache::load(const std::string& file) {
    if (const auto known = state_->textures.find(file); known != state_->textures.end()) {
        // From now on removeUnused() may take it once nobody else holds it.
        known->second.isPrepared = false;
        return known->second.texture;
    }
    const auto begin = std::chrono::steady_clock::now();
    // Joins what prepare() began, or starts anew. The reference ends with finish(), and a key that
    // is still queued for it is dropped by uploadPart().
    State::Arriving& picture = state_->arriving[file];
    picture.isPrepared = false;
    if (!picture.reading) picture.reading = std::make_shared<Reading>(file, 0);
    while (!picture.advance()) {
    }
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - begin;
    Texture* texture = state_->finish(file);
    if (texture) log("the frame waited %.0f ms for the picture %s", time.count(), file.c_str());
    return texture;
}

void TextureCache::prepare(const std::string& file, Arrival done) { bring(file, file, 0, std::move(done)); }

// Half of what is kept still covers the pixels that show it. Few sizes are kept of one picture: powers of two.
void TextureCache::loadForeign(const std::string& file, Arrival done, float longestSide) {
    const float pixels = 2 * longestSide * std::max(screen().scaleX(), screen().scaleY());
    // 50 units at a scale of 1.5 are 75 pixels, doubled 150, kept 256: a picture of 1000 is halved
    // to 250. The default side lies far beyond the limit and gets the limit.
    const int kept = pixels >= 1 && pixels < limits::PictureSideKept ? int(std::bit_ceil(unsigned(std::ceil(pixels))))
                                                                     : limits::PictureSideKept;
    // Each size is a texture of its own, under a key such as a.png@256; find() and remove() need
    // that whole key.
    bring(kept < limits::PictureSideKept ? file + "@" + std::to_string(kept) : file, file, kept, std::move(done));
}

void TextureCache::bring(const std::string& key, const std::string& file, int longestSide, Arrival done) {
    const bool isForeign = longestSide > 0;
    const unsigned asked = isForeign ? ++state_->asked : 0;
    if (const auto known = state_->textures.find(key); known != state_->textures.end()) {
        const Ref<Texture> texture = known->second.texture;
        // The program's own picture is marked as prepared again, so removeUnused() spares it until
        // load() asks; a stranger's becomes the latest asked for.
        known->second = {texture, !isForeign, asked};
        if (done) done(texture);
        return;
    }
    State::Arriving& picture = state_->arriving[key];
    picture.isPrepared = !isForeign;
    picture.lastAsked = asked;
    if (done) picture.waiting.push_back(std::move(done));
    if (picture.reading) return;
    picture.reading = std::make_shared<Reading>(file, longestSide);
    // The helper shares the reading, because load() may finish first and drop it from the map. The
    // plain pointer to the state holds because the cache is never destroyed.
    runAside([state = state_.get(), key, reading = picture.reading] {
        reading->run();
        post([state, key] {
            state->read.push_back(key);
            state->uploadLater();
        });
    });
}

Texture* TextureCache::add(const std::string& key, const Image& image) {
    Texture* texture = Texture::create(image);
    // Replaces what had the key; whoever holds the old texture keeps it. An image that makes no
    // texture leaves the entry as it was.
    if (texture) state_->textures[key] = {texture};
    return texture;
}

Texture* TextureCache::find(const std::string& key) const {
    const auto entry = state_->textures.find(key);
    return entry == state_->textures.end() ? nullptr : entry->second.texture.get();
}

std::string TextureCache::keyOf(const Texture* texture) const {
    const auto isIt = [texture](const auto& entry) { return entry.second.texture.get() == texture; };
    const auto found = std::ranges::find_if(state_->textures, isIt);
    return found == state_->textures.end() ? "" : found->first;
}

// A picture that is still arriving is not stopped and enters the cache later.
void TextureCache::remove(const std::string& key) { state_->textures.erase(key); }

void TextureCache::removeUnused() {
    std::erase_if(state_->textures, [](const auto& entry) { return entry.second.isIdle(); });
}

std::vector<Ref<Texture>> TextureCache::shown(const std::map<const Texture*, int>& others) const {
    std::vector<Ref<Texture>> shown;
    for (const auto& [key, kept] : state_->textures) {
        const auto other = others.find(kept.texture);
        // One for the cache and those in `others`: with one other hold, a count of three means
        // shown.
        const int holds = 1 + (other == others.end() ? 0 : other->second);
        if (!kept.isForeign() && kept.texture->holdCount() > holds) shown.push_back(kept.texture);
    }
    return shown;
}

std::vector<Ref<Texture>> TextureCache::takePrepared() {
    std::vector<Ref<Texture>> prepared;
    for (auto& [key, kept] : state_->textures)
        if (std::exchange(kept.isPrepared, false)) prepared.push_back(kept.texture);
    return prepared;
}

void TextureCache::removeAll() { state_->textures.clear(); }

std::string TextureCache::describe() const {
    std::string text;
    std::size_t bytes = 0;
    char line[64];
    for (const auto& [key, kept] : state_->textures) {
        const Texture& texture = *kept.texture;
        std::snprintf(line, sizeof line, ": %d x %d, %zu KB\n", texture.pixelWidth(), texture.pixelHeight(),
                      texture.bytes() / 1024);
        // The key stays out of `line`, where a long one would be cut.
        text += key + line;
        bytes += texture.bytes();
    }
    std::snprintf(line, sizeof line, "%zu textures, %zu KB", state_->textures.size(), bytes / 1024);
    return text + line;
}

} // namespace engine
