/*
 * Lists the player's items and passes a chosen one on to the table's shared record of spent items,
 * together with the gift that its code may describe.
 */
#include "tables/ItemPanel.h"

#include "engine/ui/ListView.h"
#include "framework/StringUtil.h"
#include "ui/MainUtil.h"

void ItemPanel::onEnter() {
    TablePopup::onEnter();
    if (auto* list = reader->find<engine::ListView>("animListView")) {
        list->setScrollBarEnabled(false);
        list->setDirection(engine::ScrollView::Direction::Horizontal);
        list->setGravity(engine::ListView::Gravity::CenterVertical);
        MainUtil::showPropertyList("game", list, this, [this](const std::string& code, int id) { spend(code, id); });
    }
    qel::QELDirector::getInstance()->enableDialogMode(reader->find("chatbg"), {}, true);
}

void ItemPanel::spend(const std::string& code, int id) {
    const std::vector<std::string> parts = fn::Function::splitString(code, "|");
    // "301|1000|5|7" gives the number 301 and the gift "1000 5 7"; with fewer than four parts the
    // gift stays empty.
    const std::string gift = parts.size() < 4 ? "" : parts[1] + " " + parts[2] + " " + parts[3];
    spent_->spend(game_, {code, id, {qel::StringUtil::stringToInt(parts[0])}, gift}, owner());
}
