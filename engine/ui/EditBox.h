// A field with a background and a fixed size.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/ui/TextInput.h"

namespace engine {

// Specialises the text input by overriding what it asks of its field: the characters it takes, the
// area for the text and the reaction to a new size.
class EditBox : public TextInputWidget {
public:
    enum class InputMode { Any, EmailAddress, Numeric, PhoneNumber, Url, Decimal, SingleLine };
    enum class ReturnKey { Default, Done, Send, Search, Go };

    // Without a frame the box has no background.
    static EditBox* create(Size size, SpriteFrame* background = nullptr) { return make<EditBox>(size, background); }
    EditBox(Size size, SpriteFrame* background);
    // Only Numeric, Decimal and PhoneNumber restrict characters. The mode is merely stored here,
    // so text already entered is not checked again.
    void setInputMode(InputMode mode) { inputMode_ = mode; }
    InputMode inputMode() const { return inputMode_; }
    void setReturnKey(ReturnKey key) { returnKey_ = key; }

protected:
    bool accepts(char32_t character) const override;
    bool endsWithReturn() const override { return returnKey_ != ReturnKey::Send; }
    void onSizeChanged() override;
    Rect textArea() const override;

private:
    // Null when the box was created without a frame.
    Ref<NineSliceSprite> background_;
    InputMode inputMode_ = InputMode::Any;
    ReturnKey returnKey_ = ReturnKey::Default;
};

} // namespace engine
