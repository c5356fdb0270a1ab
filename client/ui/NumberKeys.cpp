#include "ui/NumberKeys.h"

#include "engine/ui/Widget.h"
#include "framework/layout/QELReader.h"

void ui::addNumberKeys(qel::QELReader* pad, const NumberKeys& keys) {
    auto* board = pad->find<engine::Node>("board");
    const std::vector<std::string> texts = pad->getList("keyList");
    if (!board) return;
    for (std::size_t i = 0; i < texts.size(); ++i) {
        auto* item = qel::QELReader::create();
        auto* key = item->read(keys.itemLayout);
        if (!key) return;
        const int index = int(i);
        item->setLabelString("numLabel", texts[i]);
        key->setAnchorPoint({0.5f, 0.5f});
        key->setPosition(keys.place(index, int(texts.size()), board, key));
        item->addClickEventListener(
            "numBtn", [index, text = texts[i], onPress = keys.onPress](engine::Widget*) { onPress(index, text); });
        board->addChild(key);
    }
}
