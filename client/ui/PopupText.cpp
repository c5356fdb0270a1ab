#include "ui/PopupText.h"

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/ScrollView.h"
#include "framework/layout/QELReader.h"
#include "ui/ShortText.h"

#include <algorithm>

namespace {

// A long text scrolls. A short one begins at the top, or stands in the middle when its lines are centred.
void placeOnPage(engine::Label* label, engine::ScrollView* page) {
    const engine::Size view = page->contentSize();
    const float height = label->contentSize().height;
    page->setInnerSize({view.width, height});
    const bool inTheMiddle = height < view.height && label->horizontalAlign() == engine::HorizontalAlign::Center;
    label->setPosition(view.width / 2, inTheMiddle ? view.height / 2 : page->innerSize().height - height / 2);
    page->jumpToTop();
}

void fitPanel(engine::Label* label, engine::NineSliceSprite* panel) {
    const float edge = -label->position().y;
    const engine::Size margin{64 + 2 * edge, 2 * edge};
    constexpr int mostLines = 5; // a tip is gone before anybody could read more
    // The layout's width is that of the longest line; a shorter text takes less.
    if (label->box().width > 0) label->setMaxLineWidth(label->box().width);
    label->setBox({});
    ui::cutToLines(label, mostLines);
    const engine::Size text = label->contentSize();
    const engine::Vec2 scale(panel->scaleX(), panel->scaleY());
    const engine::Size smallest = panel->spriteFrame() ? panel->spriteFrame()->originalSize : engine::Size();
    panel->setPreferredSize({std::max(smallest.width, (text.width + margin.width) / scale.x),
                             std::max(smallest.height, (text.height + margin.height) / scale.y)});
}

} // namespace

void ui::setPopupText(qel::QELReader* popup, const std::string& text) {
    constexpr float lineHeight = 1.4f; // times the size of the type: Chinese wants air between its lines
    auto* label = popup->find<engine::Label>("msg");
    if (!label) return;
    auto* page = popup->find<engine::ScrollView>("page");
    auto* panel = popup->find<engine::NineSliceSprite>("panel");
    const bool isCut = !popup->getProperty("cutsLongText").empty();
    if (page || panel || isCut) label->setLineHeight(lineHeight * label->fontSize());
    if (isCut) return setShortText(label, text);
    label->setText(text);
    if (page) placeOnPage(label, page);
    if (panel) fitPanel(label, panel);
}
