/*
 * Shows the hall's offers between two rounds as a row of buttons on the node "iconList".
 * viewResultBtns makes the node if it is absent and asks offers_ to load; the answer goes to
 * showOffers, which rebuilds the row. Taking an offer leads back to viewResultBtns, which loads
 * them afresh.
 */
#include "framework/layout/QELReader.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/VisibleRect.h"

namespace {

constexpr engine::Size IconSize{160, 160};
constexpr float RowY = 167;
constexpr int TapPause = 2; // seconds
constexpr int TakenOpacity = 110;

} // namespace

// They stand under the start buttons, and go with them.
void BaseGameLayer::viewResultBtns() {
    if (!isBetweenRounds()) return;
    if (!childByName("iconList")) {
        engine::Node* list = engine::Node::create();
        list->setAnchorPoint({0, 0});
        addChild(list, 1000, "iconList");
    }
    offers_.load(this, [this](const std::vector<tables::Offer>& offers) { showOffers(offers); });
}

void BaseGameLayer::showOffers(const std::vector<tables::Offer>& offers) {
    engine::Node* list = childByName("iconList");
    // The node may have gone by the time the answer comes.
    if (!list) return;
    list->removeAllChildren();
    for (std::size_t i = 0; i < offers.size(); ++i) {
        qel::QELReader* reader = qel::QELReader::create();
        auto* row = reader->read<engine::Node>("layout/activity_item1.qel");
        if (!row) return;
        const int step = int(row->contentSize().width + 90);
        // Centres the row. With a width of 1280, an item of 110 and three offers, step is 200 and
        // left (1280 - 400) / 2 = 440, so they stand at 440, 640 and 840.
        const float left = (VisibleRect::getVisibleSize().width - float(step) * float(offers.size() - 1)) / 2;
        row->setAnchorPoint({0.5f, 0.5f});
        row->setPosition(float(int(left + float(step) * float(i))), RowY);
        row->setScale(0.9f);
        reader->setSpriteURL("icon", offers[i].picture, IconSize, this);
        for (const char* part : {"name", "tag"}) // the lobby shows them
            reader->setNodeVisiable(part, false);
        reader->addClickDelayEventListener(
            "visit", TapPause, [this, id = offers[i].id] { offers_.take(this, id, [this] { viewResultBtns(); }); });
        if (offers[i].isTaken) {
            reader->find<engine::Widget>("visit")->setEnabled(false);
            reader->find<engine::Sprite>("icon")->setOpacity(TakenOpacity);
        }
        list->addChild(row, 1);
    }
}
