#include "tables/ItemPanel.h"

#include "engine/ui/Layout.h"
#include "framework/StringUtil.h"
#include "ui/MainUtil.h"

void ItemPanel::onEnter() {
    ItemPopup::onEnter();
    if (auto* list = reader->find<engine::ListView>("animListView")) {
        list->setScrollBarEnabled(false);
        list->setDirection(engine::ScrollView::Direction::Horizontal);
        list->setGravity(engine::ListView::Gravity::CenterVertical);
        MainUtil::showPropertyList("game", list, this);
    }
    qel::QELDirector::getInstance()->enableDialogMode(reader->find("chatbg"), {}, true);
}

// The code alone; a red packet brings along what its gift needs: "-301|1000|1|0".
void ItemPanel::onSpent(const std::string& item) {
    const std::vector<std::string> parts = fn::Function::splitString(item, "|");
    if (parts.empty()) return;
    message_.code = qel::StringUtil::stringToInt(parts[0]);
    if (parts.size() == 1) return send(message_);
    if (parts.size() >= 4 && isRedPacket(message_.code)) give(parts[1] + " " + parts[2] + " " + parts[3]);
}
