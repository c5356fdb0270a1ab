/*
 * Wraps a label in a widget and keeps their sizes in step. A new text, font or label is followed
 * by followContent(), with the label's size as the natural one. In the other direction,
 * onSizeChanged() turns a size set from outside into the label's box.
 */
#include "engine/ui/Text.h"

namespace engine {

Text* Text::create(const std::string& text, const std::string& fontName, float fontSize) {
    Text* widget = make<Text>();
    widget->label_->setFontName(fontName);
    widget->label_->setFontSize(fontSize);
    widget->setText(text);
    return widget;
}

Text::Text() { replaceLabel(Label::create()); }

void Text::replaceLabel(Label* label) {
    removePart(label_);
    label_ = label;
    label_->setAnchorPoint({0, 0});
    addPart(label_, -1);
    followContent();
}

void Text::setText(const std::string& text) {
    // The same text again costs no new layout.
    if (text == label_->text()) return;
    label_->setText(text);
    followContent();
}

void Text::setFontName(const std::string& name) {
    label_->setFontName(name);
    followContent();
}

void Text::setFontSize(float size) {
    label_->setFontSize(size);
    followContent();
}

void Text::setTextColor(Color3 color) { label_->setColor(color); }

void Text::setAlign(HorizontalAlign horizontal, VerticalAlign vertical) { label_->setAlign(horizontal, vertical); }

void Text::onSizeChanged() {
    // A side that was set wraps or aligns the text; the other one follows it.
    const Size text = label_->contentSize();
    // Equal sizes mean that the widget has merely followed its text, so no box is set.
    if (contentSize() == text) return;
    Size box = label_->box();
    // Only a side that differs is fixed: a label of 80 by 20 in a widget made 50 by 20 gets a box
    // width of 50 and keeps its box height.
    if (contentSize().width != text.width) box.width = contentSize().width;
    if (contentSize().height != text.height) box.height = contentSize().height;
    label_->setBox(box);
    followContent();
}

void BitmapFontText::setFontFile(const std::string& fntFile) {
    // When no label comes back, the old one stays with its text.
    if (Label* changed = Label::createWithBitmapFont(fntFile, text())) replaceLabel(changed);
}

void CharacterMapText::setCharacterMap(const std::string& text, const std::string& file, int cellWidth, int cellHeight,
                                       char32_t firstCharacter) {
    if (Label* changed = Label::createWithCharacterMap(file, cellWidth, cellHeight, firstCharacter, text))
        replaceLabel(changed);
}

} // namespace engine
