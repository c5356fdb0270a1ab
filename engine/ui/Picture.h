// The pictures that widgets are made of.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/ui/Widget.h"

namespace engine {

// A frame of the cache, or a file as a frame. Null for "", and with a log line when there is no such picture.
SpriteFrame* findPicture(const std::string& name, PictureSource source);

// One picture of a widget: a frame, and the node that shows it, stretched as a whole or by its middle.
class Picture {
public:
    void setFrame(SpriteFrame* frame);
    void setNineSlice(bool enabled, Rect capInsets);
    SpriteFrame* frame() const { return frame_; }
    // Null without a frame. Another one after each change: whoever shows it adds it again.
    Node* node() const { return node_; }
    // As it was drawn; 0 x 0 without a frame.
    Size size() const { return frame_ ? frame_->originalSize : Size{}; }
    explicit operator bool() const { return frame_ != nullptr; }

private:
    void rebuild();
    Ref<SpriteFrame> frame_;
    Ref<Node> node_;
    bool nineSlice_ = false;
    Rect capInsets_;
};

} // namespace engine
