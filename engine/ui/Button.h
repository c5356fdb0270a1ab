// A button with a picture for each state and a title, and a check box.
#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Widget.h"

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
    // How much larger the button stands while it is pressed: 0.1 is a tenth.
    void setPressedZoom(float zoom);

    void setTitle(const std::string& text);
    std::string title() const;
    void setTitleFontName(const std::string& name);
    void setTitleFontSize(float size);
    void setTitleColor(Color3 color);
    Label* titleLabel();

protected:
    void showLook(Look look) override;
    void onSizeChanged() override;

private:
    struct Picture {
        Ref<NineSliceSprite> sliced;
        Ref<Sprite> plain;
        Ref<SpriteFrame> frame;
    };
    void setPicture(Picture& picture, const std::string& name, PictureSource source);
    void arrange();
    Picture normal_;
    Picture pressed_;
    Picture disabled_;
    Ref<Label> title_;
    bool nineSlice_ = false;
    Rect capInsets_;
    float pressedZoom_ = 0.1f;
};

class CheckBox : public Widget {
public:
    static CheckBox* create() { return make<CheckBox>(); }
    CheckBox();

    enum class Part { Background, BackgroundPressed, Mark, BackgroundDisabled, MarkDisabled };
    void setPicture(Part part, const std::string& name, PictureSource source = PictureSource::File);
    bool isSelected() const { return selected_; }
    void setSelected(bool selected);
    // Called when the user changes it, before the click handler.
    void setOnChange(std::function<void(CheckBox* sender, bool selected)> handler) { onChange_ = std::move(handler); }

protected:
    void showLook(Look look) override;
    void onSizeChanged() override;
    void onTouchEnded(const Touch& touch) override;

private:
    void arrange();
    Ref<Sprite> parts_[5];
    bool selected_ = false;
    std::function<void(CheckBox*, bool)> onChange_;
};

} // namespace engine
