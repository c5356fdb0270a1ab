// A button with a picture for each state, and a title.
#pragma once

#include "engine/draw/Label.h"
#include "engine/ui/Picture.h"

#include <array>

namespace engine {

class Button : public Widget {
public:
    static Button* create() { return make<Button>(); }
    static Button* create(const std::string& normal, const std::string& pressed = {}, const std::string& disabled = {},
                          PictureSource source = PictureSource::File);
    Button();

    // "" takes the state's picture away.
    void setNormalPicture(const std::string& name, PictureSource source = PictureSource::File);
    void setPressedPicture(const std::string& name, PictureSource source = PictureSource::File);
    void setDisabledPicture(const std::string& name, PictureSource source = PictureSource::File);
    // Stretches the pictures by their middle instead of as a whole.
    void setNineSlice(bool enabled, Rect capInsets = {});
    // How much larger the button is drawn while it is pressed: 0.1 is a tenth. Its own scale does not change.
    void setPressedZoom(float zoom) { pressedZoom_ = zoom; }

    void setTitle(const std::string& text);
    std::string title() const { return title_ ? title_->text() : std::string(); }
    void setTitleFontName(const std::string& name);
    void setTitleFontSize(float size);
    void setTitleColor(Color3 color);
    Label* titleLabel();

    void visit(Renderer& renderer) override;

protected:
    void showLook(Look look) override;
    Size naturalSize() const override;
    void onSizeChanged() override;

private:
    void setPicture(Look look, const std::string& name, PictureSource source);
    void showPicture(Picture& picture);
    void changeTitle(const std::function<void(Label&)>& change);
    float zoom() const;

    std::array<Picture, 3> pictures_; // by Look
    Ref<Label> title_;
    float pressedZoom_ = 0.1f;
    // The zoom moves from one value to another, from a moment on.
    float zoomFrom_ = 1;
    float zoomTo_ = 1;
    double zoomChanged_ = 0;
};

} // namespace engine
