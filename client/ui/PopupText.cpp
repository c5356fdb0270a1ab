#include "ui/PopupText.h"

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Layout.h"
#include "framework/layout/QELReader.h"

#include <algorithm>

namespace {

void placeOnPage(engine::Label* label, engine::ScrollView* page) {
    const engine::Size size = page->contentSize();
    page->setInnerSize({size.width, std::max(size.height, label->contentSize().height)});
    label->setPosition(engine::Vec2(page->innerSize()) / 2);
    page->jumpToTop();
}

void fitPanel(engine::Label* label, engine::NineSliceSprite* panel) {
    constexpr engine::Size margin{112, 64};
    // The layout's width is that of the longest line; a shorter text takes less.
    if (label->box().width > 0) label->setMaxLineWidth(label->box().width);
    label->setBox({});
    const engine::Size text = label->contentSize();
    const engine::Size smallest = panel->spriteFrame() ? panel->spriteFrame()->originalSize : engine::Size();
    panel->setPreferredSize(
        {std::max(smallest.width, text.width + margin.width), std::max(smallest.height, text.height + margin.height)});
}

} // namespace

void ui::setPopupText(qel::QELReader* popup, const std::string& text) {
    engine::Label* label = popup->setLabelString("msg", text);
    if (!label) return;
    if (auto* page = popup->find<engine::ScrollView>("page")) placeOnPage(label, page);
    if (auto* panel = popup->find<engine::NineSliceSprite>("panel")) fitPanel(label, panel);
}
