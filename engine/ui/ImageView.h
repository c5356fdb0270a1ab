// A widget that shows one picture.
#pragma once

#include "engine/ui/Picture.h"

namespace engine {

// The widget's natural size is that of its picture; once another size is set, the picture is
// stretched to fill it.
class ImageView : public Widget {
public:
    static ImageView* create() { return make<ImageView>(); }
    ImageView();
    void setPicture(const std::string& name, PictureSource source = PictureSource::File);
    void setSpriteFrame(SpriteFrame* frame);
    SpriteFrame* spriteFrame() const { return picture_.frame(); }
    // Goes up with each call of a setter, even when the frame is the same as before.
    unsigned pictureChanges() const { return pictureChanges_; } // as a sprite's

protected:
    Size naturalSize() const override { return picture_.size(); }
    void onSizeChanged() override;

private:
    void showPicture();
    Picture picture_;
    unsigned pictureChanges_ = 0;
};

} // namespace engine
