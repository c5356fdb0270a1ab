// Fields that the user types into, with the system's text input and its input methods.
//
// Editing begins with a tap and ends with the return key or a tap elsewhere; that tap's own click comes after the
// "ended" event. Each editing brings "began", a "changed" for every change by the user, "returned" for the return key,
// and "ended". Who wants the text however the user is done with it listens to "ended"; who sends it off, as a chat
// does, to "returned": where that key sends, it ends nothing, and one goes on typing. The tab key goes on to the field
// that is the next focus downwards. A field that leaves the screen while it is edited says nothing more.
//
// With the control key, A marks the whole text: what is typed next, or the delete key, takes its place. Nothing less
// can be marked, and whatever moves the caret ends it.
//
// What an input method is still composing stands underlined at the caret and is no part of the text yet; when editing
// ends, it is taken as it stands.
#pragma once

#include "engine/draw/ClippingRectangleNode.h"
#include "engine/draw/Label.h"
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
    virtual bool endsWithReturn() const { return true; }
    // The text that is shown changed.
    virtual void onTextSizeChanged(Size size) {}
    void onSizeChanged() override;
    void onClicked() override;
    // Where the text stands in the widget; what is longer scrolls with the caret.
    virtual Rect textArea() const { return {{}, contentSize()}; }

private:
    struct Editing;
    void callEvent(Event event);
    void refresh();
    void place();
    void insert(const std::string& utf8);
    void erase(std::size_t character);
    void eraseMarked();
    // How many characters are shown for the first ones of the text.
    std::size_t shownBefore(std::size_t character) const;
    void pressKey(KeyCode key);
    void moveCaret(std::size_t character);
    void markAll();
    void stop();

    std::string text_;
    std::string placeHolder_;
    std::string pattern_ = "*";
    Color3 placeHolderColor_{160, 160, 160};
    Color3 fontColor_;
    int maxLength_ = 0;
    bool password_ = false;
    Ref<ClippingRectangleNode> window_;
    Ref<Label> label_;
    std::unique_ptr<Editing> editing_; // null while the field is not edited
    std::function<void(TextInputWidget*, Event)> onEvent_;
};

// A bare field that is as large as its text, and at least as large as the size it was given.
class TextField : public TextInputWidget {
public:
    static TextField* create() { return make<TextField>(); }
    TextField();
    void setContentSize(Size size) override;

protected:
    void onTextSizeChanged(Size size) override;

private:
    Size room_;
    Size textSize_;
};

} // namespace engine
