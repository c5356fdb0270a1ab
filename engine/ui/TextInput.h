// Fields that the user types into, with the system's text input and its input methods.
//
// Editing begins with a tap and ends with the return key or a tap elsewhere; that tap's own click comes after the
// "ended" event.
#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Widget.h"

namespace engine {

class TextInputWidget : public Widget {
public:
    const std::string& text() const { return text_; }
    void setText(const std::string& text);
    void setFontName(const std::string& name);
    void setFontSize(float size);
    void setFontColor(Color3 color);
    void setPlaceHolder(const std::string& text);
    void setPlaceHolderColor(Color3 color);
    // In characters, not bytes; 0 or less: no limit.
    void setMaxLength(int characters);
    int maxLength() const { return maxLength_; }
    void setPassword(bool password, const std::string& pattern = "*");
    bool isPassword() const { return password_; }

    bool isEditing() const;
    void beginEditing();
    void endEditing();

    enum class Event { EditingBegan, TextChanged, Returned, EditingEnded };
    void setOnEvent(std::function<void(TextInputWidget* sender, Event event)> handler) {
        onEvent_ = std::move(handler);
    }

    void onExit() override;

protected:
    TextInputWidget();
    ~TextInputWidget() override;
    virtual bool accepts(char32_t character) const { return true; }
    void onSizeChanged() override;
    void onTouchEnded(const Touch& touch) override;
    void callEvent(Event event);
    void refresh();
    Rect textArea_; // where the text stands in the widget

private:
    struct Editing;
    std::string text_;
    std::string placeHolder_;
    std::string pattern_ = "*";
    Color3 placeHolderColor_{160, 160, 160};
    Color3 fontColor_;
    int maxLength_ = 0;
    bool password_ = false;
    Ref<Label> label_;
    std::shared_ptr<Editing> editing_;
    std::function<void(TextInputWidget*, Event)> onEvent_;
};

// A bare field that is as large as its text.
class TextField : public TextInputWidget {
public:
    static TextField* create() { return make<TextField>(); }
    TextField();
};

// A field with a background and a fixed size.
class EditBox : public TextInputWidget {
public:
    enum class InputMode { Any, EmailAddress, Numeric, PhoneNumber, Url, Decimal, SingleLine };
    enum class ReturnKey { Default, Done, Send, Search, Go };

    // Without a frame the box has no background.
    static EditBox* create(Size size, SpriteFrame* background = nullptr) { return make<EditBox>(size, background); }
    EditBox(Size size, SpriteFrame* background);
    void setInputMode(InputMode mode) { inputMode_ = mode; }
    InputMode inputMode() const { return inputMode_; }
    void setReturnKey(ReturnKey key) { returnKey_ = key; }
    ReturnKey returnKey() const { return returnKey_; }

protected:
    bool accepts(char32_t character) const override;
    void onSizeChanged() override;

private:
    Ref<NineSliceSprite> background_;
    InputMode inputMode_ = InputMode::Any;
    ReturnKey returnKey_ = ReturnKey::Default;
};

} // namespace engine
