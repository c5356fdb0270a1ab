/*
 * Finds frames by name or file and keeps the node that shows one. The setters rebuild that node
 * only on a real change, so a repeated call leaves an attached node in its place.
 */
#include "engine/ui/Picture.h"

#include "engine/core/Log.h"

namespace engine {

SpriteFrame* findPicture(const std::string& name, PictureSource source) {
    if (name.empty()) return nullptr;
    if (source == PictureSource::File) {
        Texture* texture = textures().load(name);
        return texture ? SpriteFrame::create(texture) : nullptr;
    }
    SpriteFrame* frame = spriteFrames().find(name);
    if (!frame) log("no sheet has the picture %s", name.c_str());
    return frame;
}

void Picture::setFrame(SpriteFrame* frame) {
    if (frame_ == frame) return;
    frame_ = frame;
    rebuild();
}

void Picture::setNineSlice(bool enabled, Rect capInsets) {
    if (nineSlice_ == enabled && capInsets_ == capInsets) return;
    nineSlice_ = enabled;
    capInsets_ = capInsets;
    rebuild();
}

void Picture::rebuild() {
    // The old node has to leave its parent before the reference goes, or it could stay on show
    // beside its successor.
    if (node_) node_->removeFromParent();
    node_ = nullptr;
    if (!frame_) return;
    if (nineSlice_)
        node_ = NineSliceSprite::create(frame_, capInsets_);
    else
        node_ = Sprite::create(frame_);
    node_->setAnchorPoint({0.5f, 0.5f});
}

} // namespace engine
