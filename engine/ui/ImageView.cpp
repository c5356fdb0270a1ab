/*
 * Shows a sprite frame stretched to the widget's size. Both setters end in setSpriteFrame, which
 * counts the change, lets the size follow the picture and then places the node.
 */
#include "engine/ui/ImageView.h"

namespace engine {

ImageView::ImageView() = default;

void ImageView::setPicture(const std::string& name, PictureSource source) { setSpriteFrame(findPicture(name, source)); }

void ImageView::setSpriteFrame(SpriteFrame* frame) {
    ++pictureChanges_;
    picture_.setFrame(frame);
    followContent();
    showPicture();
}

void ImageView::showPicture() {
    // The node is added once, then reused.
    if (picture_ && !picture_.node()->parent()) addPart(picture_.node(), -1);
    onSizeChanged();
}

void ImageView::onSizeChanged() {
    if (!picture_) return;
    picture_.node()->setPosition(Vec2(contentSize()) / 2);
    picture_.node()->setContentSize(contentSize());
}

} // namespace engine
