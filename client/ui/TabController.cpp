#include "ui/TabController.h"

#include "engine/ui/Widget.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"

#include <algorithm>

void TabController::show(engine::Node* parent, const std::vector<std::string>& tabs, const std::string& current) {
    engine::Node* strip = qel::QELDirector::getInstance()->addNode(parent, "layout/tab.qel");
    if (auto* controller = qel::findController<TabController>(strip)) {
        controller->tabs = tabs;
        controller->current = current;
    }
}

std::string TabController::getQELName(const std::string& tab) {
    return "layout/" + (tab == "exchange" ? "propertymarket" : tab) + ".qel";
}

void TabController::onEnter() {
    QELController::onEnter();
    if (tabs.empty()) return;
    const int strip = 3 - std::min(int(tabs.size()), 3); // "tab0" has room for three, "tab2" for one
    for (int i = 0; i < 3; ++i)
        reader->setNodeVisiable("tab" + std::to_string(i), i == strip);
    for (std::size_t i = 0; i < tabs.size(); ++i)
        buildTab(strip, int(i));
    reader->addClickEventListener("close", [this] { closePage(); });
}

void TabController::buildTab(int strip, int index) {
    const std::string tab = tabs[std::size_t(index)];
    const std::string place = std::to_string(strip) + "_" + std::to_string(index);
    reader->setSpriteFrameName("title" + place, "title_" + tab + ".png");
    auto* button = reader->find<engine::Widget>("btn" + place);
    if (!button) return;
    button->setEnabled(tab != current);
    button->setOnClick([this, tab](engine::Widget*) {
        closePage();
        qel::QELDirector::getInstance()->addNode(nullptr, getQELName(tab), false);
    });
}

void TabController::closePage() {
    engine::Node* holder = owner()->parent();
    if (engine::Node* page = holder ? holder->parent() : nullptr) page->removeFromParent();
}
