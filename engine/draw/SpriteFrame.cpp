/*
 * Reads sheets into named frames and decides when frames and textures may go. addSheet() parses
 * the list, loads the picture, checks each frame against it and files the frames in State, where
 * find() looks them up. Whether something is in use is told by hold counts: what exceeds the
 * cache's own holds comes from outside. The functions at the end use this to clean up between
 * scenes, in posted steps, because frames have to let go of their textures before those can go.
 */
#include "engine/draw/SpriteFrame.h"

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/draw/PropertyList.h"
#include "engine/scene/Director.h"
#include "engine/store/Files.h"

#include <map>
#include <set>

namespace engine {

SpriteFrame* SpriteFrame::create(Texture* texture, Rect rect) {
    SpriteFrame* frame = make<SpriteFrame>();
    frame->texture = texture;
    frame->rect = rect;
    frame->originalSize = rect.size();
    return frame;
}

SpriteFrame* SpriteFrame::create(Texture* texture) {
    return create(texture, texture ? Rect({}, texture->size()) : Rect{});
}

// No name keeps an empty list of entries, which find() relies on. A sheet's record outlives its
// frames, and only removeAll() drops it.
struct SpriteFrameCache::State {
    struct Entry {
        Ref<SpriteFrame> frame;
        std::string sheet; // "" when none brought it
    };
    // Several sheets may have a frame of one name. The last one counts, until it goes.
    std::map<std::string, std::vector<Entry>> frames;
    struct Sheet {
        Ref<SpriteSheet> held;
        bool isWhole = false; // when a frame has been removed, the sheet is read again as it is asked for
    };
    std::map<std::string, Sheet> sheets;

    void add(const std::string& name, SpriteFrame* frame, const std::string& sheet) {
        std::vector<Entry>& entries = frames[name];
        // A sheet has one entry for a name at most. When A and then B brought a name and A is read
        // again, the order becomes B, A, and A's frame counts.
        std::erase_if(entries, [&](const Entry& entry) { return entry.sheet == sheet; });
        entries.push_back({frame, sheet});
    }

    // An alias holds its frame as well.
    std::map<const SpriteFrame*, int> holds() const {
        // A frame with one alias counts 2 here. A hold count of 3 then means that somebody outside
        // the cache has it.
        std::map<const SpriteFrame*, int> holds;
        for (const auto& [name, entries] : frames)
            for (const Entry& entry : entries)
                ++holds[entry.frame];
        return holds;
    }

    template <class Condition>
    void removeIf(Condition condition) {
        for (auto& [name, entries] : frames)
            std::erase_if(entries, [&, &name = name](const Entry& entry) {
                if (!condition(name, entry)) return false;
                // The next addSheet() must read the list again to bring the frame back.
                if (const auto sheet = sheets.find(entry.sheet); sheet != sheets.end()) sheet->second.isWhole = false;
                return true;
            });
        std::erase_if(frames, [](const auto& named) { return named.second.empty(); });
    }
};

SpriteFrameCache& spriteFrames() {
    // The cache is never deleted, so it does not let go of its textures in a static destructor at
    // the program's end.
    static SpriteFrameCache& cache = *new SpriteFrameCache;
    return cache;
}

SpriteFrameCache::SpriteFrameCache()
    : state_(std::make_unique<State>()) {}
// Defined here because the unique_ptr can delete State only where that type is complete.
SpriteFrameCache::~SpriteFrameCache() = default;

namespace {

// The picture beside the list: the list may name it, else it has the list's own name.
std::string pictureOf(const std::string& plistFile, const PropertyList& metadata) {
    const std::size_t slash = plistFile.rfind('/');
    const std::string folder = slash == plistFile.npos ? "" : plistFile.substr(0, slash + 1);
    for (const char* key : {"realTextureFileName", "textureFileName"})
        if (metadata.has(key)) return folder + metadata[key].text;
    // "ui/menu.plist" leads to "ui/menu.png".
    return plistFile.substr(0, plistFile.rfind('.')) + ".png";
}

// Sheet packers write one of two vocabularies.
SpriteFrame* readFrame(Texture* texture, const PropertyList& entry) {
    const bool newer = entry.has("textureRect");
    SpriteFrame* frame = SpriteFrame::create(texture, entry[newer ? "textureRect" : "frame"].rect());
    frame->rotated = entry[newer ? "textureRotated" : "rotated"].truth();
    const Size offset = entry[newer ? "spriteOffset" : "offset"].size();
    frame->offset = Vec2(offset);
    const Size original = entry[newer ? "spriteSourceSize" : "sourceSize"].size();
    // Otherwise the original size stays that of the trimmed picture, as create() has set it.
    if (original.width > 0 && original.height > 0) frame->originalSize = original;
    return frame;
}

// A turned frame of 40 by 20 covers 20 by 40 in the texture.
Rect placeInTexture(const SpriteFrame& frame) {
    const Rect& rect = frame.rect;
    return frame.rotated ? Rect(rect.x, rect.y, rect.height, rect.width) : rect;
}

bool liesInTexture(const SpriteFrame& frame) {
    const Size size = frame.texture->size();
    const Rect place = placeInTexture(frame);
    return place.width > 0 && place.height > 0 && place.x >= 0 && place.y >= 0 && place.maxX() <= size.width &&
           place.maxY() <= size.height;
}

void findMargins(const std::vector<SpriteFrame*>& frames) {
    for (SpriteFrame* frame : frames) {
        // Rectangles that touch count as meeting, so this asks for a little less than the two pixels.
        const float margin = 1.9f / frame->texture->density();
        const Rect place = placeInTexture(*frame);
        const Rect around(place.x - margin, place.y - margin, place.width + 2 * margin, place.height + 2 * margin);
        const Size size = frame->texture->size();
        frame->hasMargin = around.x > 0 && around.y > 0 && around.maxX() < size.width && around.maxY() < size.height;
        for (const SpriteFrame* other : frames) {
            if (!frame->hasMargin) break;
            // Equal pictures may share their place.
            const Rect there = placeInTexture(*other);
            // The list includes the frame itself, which the comparison for equality lets pass as
            // well.
            frame->hasMargin = there == place || !around.intersects(there);
        }
    }
}

} // namespace

SpriteSheet* SpriteFrameCache::addSheet(const std::string& plistFile) {
    const auto known = state_->sheets.find(plistFile);
    if (known != state_->sheets.end() && known->second.isWhole) return known->second.held;
    const std::string text = files().readText(plistFile);
    const PropertyList sheet = PropertyList::parse(text);
    const PropertyList& entries = sheet["frames"];
    if (entries.entries.empty()) {
        log("%s the sheet %s", text.empty() ? "cannot find" : "cannot read", plistFile.c_str());
        return nullptr;
    }
    Texture* texture = textures().load(pictureOf(plistFile, sheet["metadata"]));
    if (!texture) return nullptr;
    // The density has to be set before findMargins(), which turns pixels into design units with
    // it.
    texture->setDensity(sheet["metadata"]["density"].number());
    texture->makeShrinkable(); // something on it is always shown small
    std::vector<SpriteFrame*> read;
    for (const auto& [name, entry] : entries.entries) {
        SpriteFrame* frame = readFrame(texture, entry);
        if (!liesInTexture(*frame)) {
            // Only this frame is dropped; the others are added, and the sheet still counts as
            // whole.
            log("the frame %s reaches beyond the picture of %s", name.c_str(), plistFile.c_str());
            continue;
        }
        frame->name = name;
        state_->add(name, frame, plistFile);
        for (const PropertyList& alias : entry["aliases"].items)
            state_->add(alias.text, frame, plistFile);
        read.push_back(frame);
    }
    findMargins(read);
    State::Sheet& added = state_->sheets[plistFile];
    // A sheet that is read again keeps its old object, so whoever has held it since the first time
    // holds the new frames too.
    if (!added.held) added.held = make<SpriteSheet>();
    added.isWhole = true;
    return added.held;
}

SpriteSheet* SpriteFrameCache::addSheetIfThere(const std::string& plistFile) {
    return files().exists(plistFile) ? addSheet(plistFile) : nullptr;
}

void SpriteFrameCache::prepareSheet(const std::string& plistFile, TextureCache::Arrival done) {
    // The list is read here only for the picture's name, and no frame is added: addSheet() still
    // has to be called. The texture cache is first used in the posted step.
    runAside([plistFile, done = std::move(done)]() mutable {
        const PropertyList sheet = PropertyList::parse(files().readText(plistFile));
        post([picture = pictureOf(plistFile, sheet["metadata"]), done = std::move(done)] {
            textures().prepare(picture, done);
        });
    });
}

void SpriteFrameCache::add(const std::string& name, SpriteFrame* frame) {
    if (!frame) return;
    if (frame->name.empty()) frame->name = name;
    state_->add(name, frame, {});
}

SpriteFrame* SpriteFrameCache::find(const std::string& name) const {
    const auto entry = state_->frames.find(name);
    return entry == state_->frames.end() ? nullptr : entry->second.back().frame.get();
}

void SpriteFrameCache::remove(const std::string& name) {
    // This takes the name from every sheet that brought it, not just the last one, and each of
    // those is then read again when asked for.
    state_->removeIf([&](const std::string& key, const State::Entry&) { return key == name; });
}

void SpriteFrameCache::removeSheet(const std::string& plistFile) {
    state_->removeIf([&](const std::string&, const State::Entry& entry) { return entry.sheet == plistFile; });
}

SpriteFrameCache::Usage SpriteFrameCache::usage() const {
    Usage usage;
    const std::map<const SpriteFrame*, int> holds = state_->holds();
    for (const auto& [frame, count] : holds)
        ++usage.frames[frame->texture];
    std::set<std::string> used;
    // One frame held from outside is enough to put its sheet in use.
    for (const auto& [name, entries] : state_->frames)
        for (const State::Entry& entry : entries)
            if (entry.frame->holdCount() > holds.at(entry.frame)) used.insert(entry.sheet);
    // One hold is the cache's own. The list returned adds another, so a sheet counts as in use for
    // as long as somebody keeps the result.
    for (const auto& [name, sheet] : state_->sheets)
        if (sheet.held->holdCount() > 1 || used.contains(name)) usage.sheets.push_back(sheet.held);
    return usage;
}

void SpriteFrameCache::removeUnused() {
    const std::map<const SpriteFrame*, int> holds = state_->holds();
    state_->removeIf([&](const std::string&, const State::Entry& entry) {
        const auto sheet = state_->sheets.find(entry.sheet);
        const bool isHeld = sheet != state_->sheets.end() && sheet->second.held->holdCount() > 1;
        // The holds were counted before the removal began, while the hold count falls as entries
        // go. A frame with one alias that nobody else has is met with 2 and then with 1, so the
        // test has to be "at most", not "equal".
        return !isHeld && entry.frame->holdCount() <= holds.at(entry.frame);
    });
}

void SpriteFrameCache::removeAll() {
    state_->frames.clear();
    state_->sheets.clear();
}

namespace {

// What the scene before this one has shown.
struct WayBack {
    std::vector<Ref<SpriteSheet>> sheets;
    std::vector<Ref<Texture>> textures;
};
WayBack& wayBack() {
    static WayBack& pictures = *new WayBack;
    return pictures;
}

void forgetTextures() { textures().removeUnused(); }

using Pictures = std::shared_ptr<const std::vector<Ref<Texture>>>;

// Holds the pictures until then.
void forgetTexturesAt(double time, const Pictures& pictures) {
    // Each step hands the pictures on to the next until the time has come. The last one posts
    // forgetTextures() and does not call it, because its own copy of `pictures` still holds the
    // textures while it runs.
    post([=] { director().time() < time ? forgetTexturesAt(time, pictures) : post(forgetTextures); });
}

} // namespace

void forgetUnused(std::function<void()> done) {
    // The way back holds sheets and textures, and removeUnused() would take them for used.
    wayBack() = {};
    const auto forget = [done = std::move(done)] {
        spriteFrames().removeUnused();
        // The textures follow in a step of their own, after the frames that held them, and `done`
        // comes last.
        post([done] {
            forgetTextures();
            if (done) done();
        });
    };
    post([forget] { post(forget); });
}

void forgetScenesBefore() {
    // This must come before usage(): sheets still held here would count as in use, be held again,
    // and so never go.
    wayBack() = {};
    SpriteFrameCache::Usage usage = spriteFrames().usage();
    wayBack() = {std::move(usage.sheets), textures().shown(usage.frames)};
    // The new scene may want what was prepared, as soon as it has come to rest.
    constexpr double Arrival = 1;
    // What was prepared leaves the texture cache's care here and lives on in this shared list
    // until the second is over.
    forgetTexturesAt(director().time() + Arrival,
                     std::make_shared<const std::vector<Ref<Texture>>>(textures().takePrepared()));
}

} // namespace engine
