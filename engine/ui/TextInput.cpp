/*
 * Edits a line of text in a clipped window, with caret, mark and composed text. While a field is
 * edited, an Editing object holds that state, and its text target passes typed text and keys to
 * insert(), erase() and pressKey(). These change text_, move the caret, and let refresh() fill the
 * label and place() arrange everything. Event handlers may end the editing or destroy the field,
 * so events come last in a method or are followed by a new check.
 */
#include "engine/ui/TextInput.h"

#include "engine/draw/ColorLayer.h"
#include "engine/draw/TextLayout.h"
#include "engine/scene/Director.h"

namespace engine {

namespace {

constexpr float CaretWidth = 2;
constexpr float BlinkSeconds = 0.5f;
const Color4 Marked{43, 151, 136, 90};

// Characters are code points here, as are the caret and the length limit, never bytes.
std::size_t countCharacters(std::string_view utf8) { return decodeUtf8(utf8).size(); }

std::string repeated(const std::string& pattern, std::size_t times) {
    std::string all;
    while (times-- > 0)
        all += pattern;
    return all;
}

// The one field of the program that is being edited.
Weak<TextInputWidget>& edited() {
    static Weak<TextInputWidget> edited;
    return edited;
}

} // namespace

// Lives from beginEditing() to stop(). The caret stays between 0 and the number of characters in
// text_, which insert() and refresh() need for their positions in the string.
struct TextInputWidget::Editing {
    std::size_t caret = 0; // characters before it
    bool isMarked = false; // the whole text, which the next one replaces
    std::string composing;
    float scroll = 0; // how far the text has moved to the left
    double blinksSince = 0;
    Ref<ColorLayer> caretLine;
    Ref<ColorLayer> underline;
    Ref<ColorLayer> mark;
    std::shared_ptr<Input::TextTarget> target;
    Input::Handle touches = 0;
};

TextInputWidget::TextInputWidget()
    : window_(ClippingRectangleNode::create())
    , label_(Label::create()) {
    window_->setPassesColor(true);
    window_->setPassesOpacity(true);
    window_->addChild(label_);
    addPart(window_, -1);
    setTouchEnabled(true);
}

// The scheduled caret function holds a bare pointer to the field, so it must not outlive it.
TextInputWidget::~TextInputWidget() { stop(); }

// --- Settings

void TextInputWidget::setText(const std::string& text) {
    if (text_ == text) return;
    text_ = text;
    // Cut by characters, so that no UTF-8 sequence is split.
    if (maxLength_ > 0) text_ = encodeUtf8(decodeUtf8(text).substr(0, std::size_t(maxLength_)));
    if (editing_) {
        editing_->caret = countCharacters(text_);
        editing_->isMarked = false;
    }
    refresh();
}

void TextInputWidget::setFontName(const std::string& name) {
    label_->setFontName(name);
    refresh();
}

void TextInputWidget::setFontSize(float size) {
    label_->setFontSize(size);
    refresh();
}

void TextInputWidget::setFontColor(Color3 color) {
    fontColor_ = color;
    refresh();
}

void TextInputWidget::setPlaceHolder(const std::string& text) {
    placeHolder_ = text;
    refresh();
}

void TextInputWidget::setPlaceHolderColor(Color3 color) {
    placeHolderColor_ = color;
    refresh();
}

// A text that is already longer stays as it is; the limit counts for the next setText() or typed
// input.
void TextInputWidget::setMaxLength(int characters) { maxLength_ = characters; }

void TextInputWidget::setPassword(bool password, const std::string& pattern) {
    password_ = password;
    pattern_ = pattern;
    refresh();
}

void TextInputWidget::callEvent(Event event) {
    // The copy keeps the handler alive if it sets another one while it runs.
    if (const auto handler = onEvent_) handler(this, event);
}

// --- Editing

bool TextInputWidget::isEditing() const { return editing_ != nullptr; }

void TextInputWidget::onClicked() {
    beginEditing();
    // A handler of EditingBegan may have ended the editing already. In a field that was being
    // edited before, the tap only moves the caret.
    if (editing_) {
        // The caret goes to the gap that is nearest to the finger.
        const float x = label_->toNodeSpace(touchEndPosition()).x;
        std::size_t nearest = 0;
        const auto distance = [&](std::size_t i) { return std::abs(label_->caretPosition(shownBefore(i)).x - x); };
        for (std::size_t i = 1; i <= countCharacters(text_); ++i)
            if (distance(i) < distance(nearest)) nearest = i;
        moveCaret(nearest);
    }
    Widget::onClicked();
}

void TextInputWidget::beginEditing() {
    if (editing_ || !isRunning() || !isEnabled()) return;
    // The other field sends its EditingEnded before this one begins. If it has stopped by itself,
    // its endEditing() returns at once.
    if (edited()) edited()->endEditing();
    edited() = this;

    editing_ = std::make_unique<Editing>();
    Editing& editing = *editing_;
    editing.caret = countCharacters(text_);
    editing.blinksSince = director().time();
    editing.caretLine = ColorLayer::create({}, {CaretWidth, 0});
    editing.underline = ColorLayer::create({}, {0, CaretWidth});
    editing.mark = ColorLayer::create(Marked, {});
    window_->addChild(editing.mark, -1);
    window_->addChild(editing.caretLine);
    window_->addChild(editing.underline);

    // The functions below can be called after the field is gone, or destroy it through an event;
    // the weak reference shows that.
    const Weak<TextInputWidget> self = this;
    editing.touches = input().addListener(-1, TouchListener{.onBegan = [self](const Touch& touch) {
        if (self && !self->hitTest(touch.location)) self->endEditing();
        // The touch is only watched, not taken.
        return false;
    }});
    editing.target = std::make_shared<Input::TextTarget>(Input::TextTarget{
        .onText =
            [self](const std::string& utf8) {
                if (!self || !self->editing_) return;
                // The text that arrives replaces what was being composed; left in place, refresh()
                // would show both.
                self->editing_->composing.clear();
                self->insert(utf8);
            },
        .onComposing =
            [self](const std::string& utf8) {
                if (!self || !self->editing_) return;
                // Composing replaces a marked text as typing does. This sends TextChanged, after
                // which the field may be gone or no longer edited, so both are checked again.
                if (!utf8.empty()) self->eraseMarked();
                if (!self || !self->editing_) return;
                self->editing_->composing = utf8;
                self->refresh();
            },
        .onDeleteBackward =
            [self] {
                // While something is composed, the text before it must stay untouched.
                if (!self || !self->editing_ || !self->editing_->composing.empty()) return;
                if (self->editing_->isMarked) return self->eraseMarked();
                // With the caret at 3, the character at index 2 goes, and erase() leaves the caret
                // at 2.
                if (self->editing_->caret > 0) self->erase(self->editing_->caret - 1);
            },
        .onReturn =
            [self] {
                // While something is composed the return key confirms it, and ends nothing.
                if (!self || !self->editing_ || !self->editing_->composing.empty()) return;
                self->callEvent(Event::Returned);
                if (self && self->endsWithReturn()) self->endEditing();
            },
        .onKey =
            [self](KeyCode key) {
                if (self && self->editing_) self->pressKey(key);
            },
        .area = nodeToWorld().apply(Rect({}, contentSize())),
    });
    input().setTextTarget(editing.target);
    // Calls place() again and again, which makes the caret blink.
    schedule("caret", [this](float) { place(); });
    refresh();
    callEvent(Event::EditingBegan);
}

void TextInputWidget::endEditing() {
    if (!editing_) return;
    // Taken out first, as insert() refreshes the label and would otherwise show the composed text
    // twice.
    const std::string composed = std::exchange(editing_->composing, {});
    if (!composed.empty()) insert(composed);
    if (!editing_) return; // a handler of the change ended it
    // Stops before the event, so that a handler finds isEditing() false and can begin anew.
    stop();
    refresh();
    callEvent(Event::EditingEnded);
}

// Ends the editing without an event and without taking over composed text. Calling it again does
// nothing.
void TextInputWidget::stop() {
    if (!editing_) return;
    const std::unique_ptr<Editing> editing = std::move(editing_);
    input().removeListener(editing->touches);
    // Another target may have been set since; that one must stay.
    if (input().textTarget() == editing->target) input().setTextTarget(nullptr);
    editing->caretLine->removeFromParent();
    editing->underline->removeFromParent();
    editing->mark->removeFromParent();
    unschedule("caret");
}

void TextInputWidget::onExit() {
    stop();
    Widget::onExit();
}

void TextInputWidget::insert(const std::string& utf8) {
    std::u32string characters = decodeUtf8(text_);
    std::u32string added = decodeUtf8(utf8);
    // Drops control characters, line breaks among them, and whatever the kind of field does not
    // accept.
    std::erase_if(added, [this](char32_t c) { return c < U' ' || c == 0x7f || !accepts(c); });
    // If nothing is left of the input, the marked text is kept, though moveCaret() below still
    // ends the mark.
    if (editing_->isMarked && !added.empty()) {
        characters.clear();
        editing_->caret = 0;
    }
    // With a limit of 10 and 8 characters there, 5 new ones are cut to 2. The inner minimum keeps
    // the unsigned difference from going below 0 when the text is already longer than the limit.
    if (maxLength_ > 0)
        added.resize(
            std::min(added.size(), std::size_t(maxLength_) - std::min(std::size_t(maxLength_), characters.size())));
    text_ = encodeUtf8(characters.insert(editing_->caret, added));
    // Needs the new text_, since moveCaret() clamps to its length.
    moveCaret(editing_->caret + added.size());
    refresh();
    if (!added.empty()) callEvent(Event::TextChanged);
}

void TextInputWidget::erase(std::size_t character) {
    std::u32string characters = decodeUtf8(text_);
    // The delete key at the end of the text comes here with nothing to remove, and no event is
    // sent.
    if (character >= characters.size()) return;
    text_ = encodeUtf8(characters.erase(character, 1));
    moveCaret(character);
    refresh();
    callEvent(Event::TextChanged);
}

void TextInputWidget::eraseMarked() {
    if (!editing_->isMarked) return;
    text_.clear();
    moveCaret(0);
    refresh();
    callEvent(Event::TextChanged);
}

void TextInputWidget::markAll() {
    moveCaret(countCharacters(text_));
    // Set after moveCaret(), which clears the mark. An empty text cannot be marked.
    editing_->isMarked = !text_.empty();
    place();
}

void TextInputWidget::moveCaret(std::size_t character) {
    editing_->isMarked = false;
    editing_->caret = std::min(character, countCharacters(text_));
    // Starts the blinking afresh, so that the caret is visible right after each move.
    editing_->blinksSince = director().time();
    place();
}

void TextInputWidget::pressKey(KeyCode key) {
    const std::size_t caret = editing_->caret;
    if (!editing_->composing.empty()) return; // the input method moves in its own text
    switch (key) {
    case KeyCode::Left:
        return moveCaret(caret > 0 ? caret - 1 : 0);
    case KeyCode::Right:
        // May be one too far at the end; moveCaret() clamps it.
        return moveCaret(caret + 1);
    case KeyCode::Home:
        return moveCaret(0);
    case KeyCode::End:
        return moveCaret(countCharacters(text_));
    case KeyCode::Delete:
        return editing_->isMarked ? eraseMarked() : erase(caret);
    case KeyCode::SelectAll:
        return markAll();
    case KeyCode::Escape:
        return endEditing();
    case KeyCode::Tab:
        // The next field's beginEditing() ends the editing here. If the next focus is no text
        // input, this field stays in editing.
        if (auto* next = as<TextInputWidget>(nextFocus(FocusDirection::Down))) next->beginEditing();
        return;
    default:
        return;
    }
}

// --- Looks

std::size_t TextInputWidget::shownBefore(std::size_t character) const {
    // With a pattern of two characters, the caret after 3 characters stands after 6 shown ones.
    return password_ ? character * countCharacters(pattern_) : character;
}

void TextInputWidget::refresh() {
    std::u32string whole = decodeUtf8(text_);
    // Composed text is put in for show only; text_ stays without it.
    if (editing_) whole.insert(editing_->caret, decodeUtf8(editing_->composing));
    const std::string shown = password_ ? repeated(pattern_, whole.size()) : encodeUtf8(whole);
    label_->setColor(shown.empty() ? placeHolderColor_ : fontColor_);
    label_->setText(shown.empty() ? placeHolder_ : shown);
    // Comes before place(), as a field that grows with its text changes the area used there.
    onTextSizeChanged(label_->contentSize());
    place();
}

void TextInputWidget::place() {
    const Rect area = textArea();
    window_->setArea(area);
    const float middle = area.center().y;
    label_->setAnchorPoint({0, 0.5f});
    if (!editing_) return label_->setPosition({area.x, middle});

    Editing& editing = *editing_;
    const std::size_t composed = countCharacters(editing.composing);
    // The composed text begins at the stored caret, but the caret is drawn behind it; the
    // underline spans the way between.
    const float composingFrom = label_->caretPosition(shownBefore(editing.caret)).x;
    const float caret = label_->caretPosition(shownBefore(editing.caret + composed)).x;
    // The text moves no further than the caret asks for, and closes up when it gets shorter.
    const float longest = std::max(0.f, std::max(label_->contentSize().width, caret) + CaretWidth - area.width);
    // In an area 100 wide, a caret at 150 allows 52 to 150, so a scroll of 0 becomes 52. If the
    // caret then goes back to 30, the range is 0 to 30 and the scroll becomes 30.
    editing.scroll = std::clamp(editing.scroll, std::max(0.f, caret + CaretWidth - area.width), std::max(0.f, caret));
    editing.scroll = std::min(editing.scroll, longest);

    const float left = area.x - editing.scroll;
    const float height = std::min(label_->lineHeight(), area.height);
    label_->setPosition({left, middle});
    editing.caretLine->setContentSize({CaretWidth, height});
    editing.caretLine->setPosition({left + caret, middle - height / 2});
    editing.caretLine->setColor(fontColor_);
    const double blinks = (director().time() - editing.blinksSince) / BlinkSeconds;
    // Visible in even half seconds: 0.7 seconds after a move gives 1.4, cut to 1, and the caret is
    // hidden.
    editing.caretLine->setVisible(int(blinks) % 2 == 0);
    editing.underline->setContentSize({caret - composingFrom, CaretWidth});
    editing.underline->setPosition({left + composingFrom, middle - height / 2});
    editing.underline->setColor(fontColor_);
    editing.underline->setVisible(!editing.composing.empty());
    editing.mark->setContentSize({label_->contentSize().width, height});
    editing.mark->setPosition({left, middle - height / 2});
    editing.mark->setVisible(editing.isMarked);
}

void TextInputWidget::onSizeChanged() { place(); }

// --- The bare field

TextField::TextField() = default;

void TextField::setContentSize(Size size) {
    // Kept apart from the real size, so that the field can shrink back to it when the text gets
    // shorter.
    room_ = size;
    onTextSizeChanged(textSize_);
}

void TextField::onTextSizeChanged(Size size) {
    textSize_ = size;
    // Calls the Node version, as the override here would store the grown size as room_. A room of
    // 200 by 30 with a text of 240 by 24 gives 240 by 30.
    Node::setContentSize({std::max(room_.width, size.width), std::max(room_.height, size.height)});
}

} // namespace engine
