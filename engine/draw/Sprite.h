// A node that shows one picture: a frame of a sheet, a file, or nothing. Its content size is that of the picture; an
// empty sprite keeps the size it is given, and a size given to one that shows a picture stretches it until another
// picture is set.
#pragma once

#include "engine/draw/Renderer.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Node.h"

namespace engine {

class Sprite : public Node {
public:
    static Sprite* create() { return make<Sprite>(); }
    // An empty sprite, with a log line, when the file cannot be loaded.
    static Sprite* create(const std::string& file);
    static Sprite* create(SpriteFrame* frame);
    static Sprite* create(Texture* texture);
    // An empty sprite, with a log line, when no sheet brought that name.
    static Sprite* createWithFrameName(const std::string& name);
    Sprite();

    // Both keep position, scale, rotation, colour, opacity, anchor and flips.
    void setSpriteFrame(SpriteFrame* frame);
    void setTexture(Texture* texture);
    // Starts over with the frame: the anchor returns to the middle, flips and blending to their defaults.
    void initWithSpriteFrame(SpriteFrame* frame);
    SpriteFrame* spriteFrame() const { return frame_; }
    // How often a picture has been set, the same one included: who brings one later sees whether his is still wanted.
    unsigned pictureChanges() const { return pictureChanges_; }

    void setFlipX(bool flip) { flipX_ = flip; }
    void setFlipY(bool flip) { flipY_ = flip; }
    bool isFlipX() const { return flipX_; }
    bool isFlipY() const { return flipY_; }
    void setBlend(Blend blend) { blend_ = blend; }
    Blend blend() const { return blend_; }

    void draw(Renderer& renderer) override;

private:
    Ref<SpriteFrame> frame_;
    unsigned pictureChanges_ = 0;
    bool flipX_ = false;
    bool flipY_ = false;
    Blend blend_ = Blend::Normal;
};

// Frames shown one after another; see animate() in scene/Action.h.
class SpriteAnimation : public Object {
public:
    static SpriteAnimation* create(std::vector<Ref<SpriteFrame>> frames, float secondsPerFrame, int loops = 1);
    std::vector<Ref<SpriteFrame>> frames;
    float secondsPerFrame = 0;
    int loops = 1;
    bool restoresFirstPicture = false;
    float duration() const { return secondsPerFrame * float(frames.size()) * float(loops); }
};

// A picture whose corners keep their size while its middle stretches. `capInsets` is the middle, from the picture's
// upper left corner; an empty one takes the middle third on both axes.
class NineSliceSprite : public Node {
public:
    static NineSliceSprite* create() { return make<NineSliceSprite>(); }
    static NineSliceSprite* create(SpriteFrame* frame, Rect capInsets = {});
    NineSliceSprite();

    void setSpriteFrame(SpriteFrame* frame, Rect capInsets = {});
    SpriteFrame* spriteFrame() const { return frame_; }
    // The size to stretch to; it becomes the content size.
    void setPreferredSize(Size size) { setContentSize(size); }
    void setCapInsets(Rect capInsets);
    Rect capInsets() const { return capInsets_; }

    void draw(Renderer& renderer) override;

private:
    Ref<SpriteFrame> frame_;
    Rect capInsets_;
};

} // namespace engine
