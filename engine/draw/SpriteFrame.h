// Named parts of sheets. A sheet is an XML property list as sheet packers export them, with the picture beside it;
// frames may be trimmed and turned. Frame names are global: the last sheet that brings a name wins, and when it goes,
// the one before it is back.
//
// All measures are in design units. The picture may hold more pixels: the sheet's metadata name them as its `density`.
#pragma once

#include "engine/draw/Texture.h"

namespace engine {

class SpriteFrame : public Object {
public:
    static SpriteFrame* create(Texture* texture, Rect rect);
    static SpriteFrame* create(Texture* texture); // all of it

    Ref<Texture> texture;
    Rect rect;            // in the texture, from its upper left corner, as it stands there
    bool rotated = false; // stands in the texture turned by 90 degrees clockwise; `rect` has the upright size
    Vec2 offset;          // of the trimmed picture's centre from that of the original, y upwards
    Size originalSize;    // before trimming: what a sprite takes as its content size
    // Nothing else stands within two pixels around it: what is drawn at an angle gets soft edges.
    bool hasMargin = false;
    std::string name;
};

// A sheet that was added. As long as somebody holds it, all of its frames are in use, whether they are shown or not.
class SpriteSheet : public Object {};

class SpriteFrameCache {
public:
    // Loads the sheet once; null with a log line when it cannot be read.
    SpriteSheet* addSheet(const std::string& plistFile);
    // The same for one that only some looks have: where there is no such file, nobody is told.
    SpriteSheet* addSheetIfThere(const std::string& plistFile);
    // Brings the sheet's picture ahead of addSheet(), as TextureCache::prepare() does.
    void prepareSheet(const std::string& plistFile, TextureCache::Arrival done = {});
    void add(const std::string& name, SpriteFrame* frame);
    // Null when there is none of that name, without a log line: "absent" is an answer.
    SpriteFrame* find(const std::string& name) const;
    void remove(const std::string& name);
    void removeSheet(const std::string& plistFile);
    void removeUnused();
    void removeAll();
    // The sheets that are in use, and how many frames hold each texture, shown or not.
    struct Usage {
        std::vector<Ref<SpriteSheet>> sheets;
        std::map<const Texture*, int> frames;
    };
    Usage usage() const;

private:
    friend SpriteFrameCache& spriteFrames();
    SpriteFrameCache();
    ~SpriteFrameCache();
    struct State;
    std::unique_ptr<State> state_;
};

SpriteFrameCache& spriteFrames();

// Lets go of all pictures that nobody shows or holds: frames, the sheets that they stood on, and textures of their own.
// That is done two frames later: what was taken away lives to the end of a frame, and so do the frames of its pictures.
void forgetUnused(std::function<void()> done = {});

// One scene gives way to another, which the director tells while both are there. Textures that nobody shows or holds
// go. The pictures of the old scene stay until the next change, so that the way back is short; what was prepared in it
// stays a second longer. Frames stay until somebody removes them, and their textures with them: who knows a frame's
// name may ask for it in any later scene.
void forgetScenesBefore();

} // namespace engine
