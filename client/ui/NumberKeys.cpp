/*
 * Builds a key for each text of the pad's list and gives the buttons and the real keyboard the
 * same handler, so both ways of typing behave alike. The usual number pad is one user of this: it
 * adds its own placing, and a handler that edits the caller's string and then reports the change.
 */
#include "ui/NumberKeys.h"

#include "engine/scene/Input.h"
#include "engine/ui/Widget.h"
#include "framework/layout/QELReader.h"
#include "ui/ShortText.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace {

void listenToKeyboard(engine::Node* board, const std::vector<std::string>& texts, const ui::NumberKeys& keys,
                      engine::Widget* done) {
    const auto press = [board, texts, onPress = keys.onPress, deleteKey = keys.deleteKey,
                        done](engine::KeyEvent& event) {
        const engine::Vec2 middle = engine::Vec2(board->contentSize()) / 2;
        if (engine::input().isCovered(board, board->toWorldSpace(middle))) return; // he types into what lies above
        if (done && (event.key == engine::KeyCode::Enter || event.key == engine::KeyCode::KeypadEnter)) {
            event.stop();
            return done->click();
        }
        // A digit is looked up by its text and not by its place, since the layout orders the keys.
        // Any other key searches for "none", which must not be a text of the list, and so finds
        // nothing.
        const int digit = int(event.key) - int(engine::KeyCode::Digit0);
        auto key = std::ranges::find(texts, digit >= 0 && digit <= 9 ? std::to_string(digit) : "none");
        // Backspace goes by index, as the delete key may carry any text; a list too short to have
        // that key ignores it.
        if (event.key == engine::KeyCode::Backspace && deleteKey < int(texts.size())) key = texts.begin() + deleteKey;
        if (key == texts.end()) return;
        event.stop();
        onPress(int(key - texts.begin()), *key);
    };
    engine::input().addListener(board, engine::KeyListener{.onPressed = press});
}

} // namespace

void ui::addNumberKeys(qel::QELReader* pad, const NumberKeys& keys) {
    auto* board = pad->find<engine::Node>("board");
    const std::vector<std::string>& texts = pad->getList("keyList");
    // This also keeps a second keyboard listener from being added, which would type each digit
    // twice.
    if (!board || board->childCount() > 0) return; // they stand when the pad comes back from behind another screen
    for (int i = 0; i < int(texts.size()); ++i) {
        const std::string& text = texts[std::size_t(i)];
        auto* item = qel::QELReader::create();
        auto* key = item->read(keys.itemLayout);
        if (!key) return;
        item->setLabelString("numLabel", text);
        key->setAnchorPoint({0.5f, 0.5f});
        key->setPosition(keys.place(i, int(texts.size()), board, key));
        auto* button = item->addClickEventListener("numBtn", [i, text, onPress = keys.onPress] { onPress(i, text); });
        // A button of 240 in a key of 200 with a gap of 20 is scaled to 180 / 240 = 0.75.
        if (button && keys.gap > 0 && button->contentSize().width > 0)
            button->setScaleX((key->contentSize().width - float(keys.gap)) / button->contentSize().width);
        board->addChild(key);
    }
    listenToKeyboard(board, texts, keys, pad->find<engine::Widget>(keys.doneButton));
}

void ui::addNumberPad(qel::QELReader* pad, std::string& text, std::function<void()> onTyped, const char* doneButton) {
    enum { Clear = 9, Delete = 11 };
    constexpr int columns = 3;
    constexpr int gap = 20;
    const auto place = [](int index, int, engine::Node*, engine::Node* key) {
        const int width = int(key->contentSize().width);
        const int height = int(key->contentSize().height);
        // Rows count from the top while y grows upwards. With keys of 200 by 100, index 4 is in
        // column 1 and row 1 and stands at 300, 250; indexes 9 to 11 fill the lowest row.
        return engine::Vec2(float(width * (index % columns) + width / 2),
                            float(height * (3 - index / columns) + height / 2));
    };
    // Shared, because the handler is copied into each button and the keyboard listener; a flag in
    // each copy would let every key clear the text once.
    const auto isRemembered = std::make_shared<bool>(!text.empty());
    const auto press = [&text, isRemembered, onTyped = std::move(onTyped)](int index, const std::string& key) {
        const bool beginsAnew = std::exchange(*isRemembered, false) && index != Delete;
        if (index == Clear || beginsAnew) text.clear();
        if (index == Delete)
            removeLastCharacter(text);
        else if (index != Clear)
            text += key;
        onTyped();
    };
    addNumberKeys(pad, {"layout/inputcenter_item.qel", place, press, Delete, gap, doneButton});
}

void ui::removeLastCharacter(std::string& text) {
    // An empty text must be kept out, as its size less 1 would wrap around to a huge number.
    if (!text.empty()) text.resize(firstBytes(text, text.size() - 1).size());
}
