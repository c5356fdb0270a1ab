/*
 * Keeps a row of offer buttons on the table, found by its name rather than by a pointer. show
 * makes the row if needed and asks for the offers, and the answer reaches layOut. The row's
 * presence tells that offers are still wanted: after remove, a late answer changes nothing.
 */
#include "landlord/hud/OfferRow.h"

#include "engine/draw/Sprite.h"
#include "framework/layout/QELReader.h"
#include "landlord/table/VisibleRect.h"

namespace {

constexpr const char* Row = "iconList";
constexpr engine::Size IconSize{160, 160};
constexpr float RowY = 167;
constexpr int TapPause = 2; // seconds
constexpr int TakenOpacity = 110;

} // namespace

void OfferRow::show() {
    if (!table_.childByName(Row)) {
        engine::Node* row = engine::Node::create();
        row->setAnchorPoint({0, 0});
        table_.addChild(row, 1000, Row);
    }
    offers_.load(&table_, [this](const std::vector<tables::Offer>& offers) { layOut(offers); });
}

void OfferRow::remove() {
    if (engine::Node* row = table_.childByName(Row)) row->removeFromParent();
}

void OfferRow::layOut(const std::vector<tables::Offer>& offers) {
    engine::Node* row = table_.childByName(Row);
    if (!row) return; // the next round has begun
    row->removeAllChildren();
    for (std::size_t i = 0; i < offers.size(); ++i) {
        qel::QELReader* reader = qel::QELReader::create();
        auto* button = reader->read<engine::Node>("layout/activity_item1.qel");
        if (!button) return;
        const int step = int(button->contentSize().width + 90);
        // Half of what the steps leave free. With a width of 1000 and an item of 110, two offers
        // have a step of 200 and stand at 400 and 600; a single one stands at 500.
        const float left = (VisibleRect::getVisibleSize().width - float(step) * float(offers.size() - 1)) / 2;
        button->setAnchorPoint({0.5f, 0.5f});
        button->setPosition(float(int(left + float(step) * float(i))), RowY);
        button->setScale(0.9f);
        reader->setSpriteURL("icon", offers[i].picture, IconSize, &table_);
        for (const char* part : {"name", "tag"}) // the lobby shows them
            reader->setNodeVisiable(part, false);
        // The callbacks hold this object, so it has to outlive the buttons. The id is copied,
        // since `offers` is only lent for this call.
        reader->addClickDelayEventListener("visit", TapPause, [this, id = offers[i].id] {
            // Asks again only while the row is there; show would otherwise put a new one up in the
            // middle of a round.
            offers_.take(&table_, id, [this] {
                if (table_.childByName(Row)) show();
            });
        });
        if (offers[i].isTaken) {
            reader->find<engine::Widget>("visit")->setEnabled(false);
            reader->find<engine::Sprite>("icon")->setOpacity(TakenOpacity);
        }
        row->addChild(button, 1);
    }
}
