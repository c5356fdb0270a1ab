// Text as a widget, in the kinds of draw/Label.h. It is as large as its text, until a size is set: that is the box in
// which the text wraps and is aligned from then on.
#pragma once

#include "engine/draw/Label.h"
#include "engine/ui/Widget.h"

namespace engine {

class Text : public Widget {
public:
    static Text* create(const std::string& text = {}, const std::string& fontName = {}, float fontSize = 24);
    Text();
    const std::string& text() const { return label_->text(); }
    void setText(const std::string& text);
    void setFontName(const std::string& name);
    void setFontSize(float size);
    void setTextColor(Color3 color);
    void setAlign(HorizontalAlign horizontal, VerticalAlign vertical);
    HorizontalAlign horizontalAlign() const { return label_->horizontalAlign(); }
    VerticalAlign verticalAlign() const { return label_->verticalAlign(); }
    Label* label() const { return label_; }

protected:
    void replaceLabel(Label* label);
    Size naturalSize() const override { return label_->contentSize(); }
    void onSizeChanged() override;

private:
    Ref<Label> label_;
};

class BitmapFontText : public Text {
public:
    static BitmapFontText* create() { return make<BitmapFontText>(); }
    void setFontFile(const std::string& fntFile);
};

class CharacterMapText : public Text {
public:
    static CharacterMapText* create() { return make<CharacterMapText>(); }
    void setCharacterMap(const std::string& text, const std::string& file, int cellWidth, int cellHeight,
                         char32_t firstCharacter);
};

} // namespace engine
