/*
 * Fills a strip of tabs and wires its buttons. show passes the names along as the user data of the
 * layout's node, and onEnter reads them there, chooses the strip by their number and has buildTab
 * set up each place.
 */
#include "ui/TabController.h"

#include "engine/ui/Widget.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "session/UserManager.h"
#include "wire/user2.h"

#include <algorithm>

namespace {

// What the strip is opened with.
struct Tabs {
    std::vector<std::string> names;
    std::string current;
};

} // namespace

void TabController::show(engine::Node* parent, const std::vector<std::string>& tabs, const std::string& current) {
    qel::QELDirector::getInstance()->addNode(parent, "layout/tab.qel", Tabs{tabs, current});
}

void TabController::showShop(engine::Node* parent, const std::string& current) {
    const UserManager* session = UserManager::getInstance();
    std::vector<std::string> tabs{"activity"};
    if (current == "charge" || !session->payments.empty()) tabs.emplace_back("charge");
    if (current == "exchange" || session->getIntegerForKey(preference::ItemShop) != 0) tabs.emplace_back("exchange");
    show(parent, tabs, current);
}

// "activity" gives "layout/activity.qel"; only "exchange" has a layout of another name.
std::string TabController::getQELName(const std::string& tab) {
    return "layout/" + (tab == "exchange" ? "propertymarket" : tab) + ".qel";
}

void TabController::onEnter() {
    QELController::onEnter();
    const auto* tabs = owner()->userData<Tabs>();
    // Without names the strip stays as its layout draws it, and "close" gets no listener.
    if (!tabs || tabs->names.empty()) return;
    // Two names give 3 - 2 = 1: "tab1" is shown, and the places "1_0" and "1_1" are filled.
    const int strip = 3 - std::min(int(tabs->names.size()), 3); // "tab0" has room for three, "tab2" for one
    for (int i = 0; i < 3; ++i)
        reader->setNodeVisiable("tab" + std::to_string(i), i == strip);
    for (int i = 0; i < int(tabs->names.size()); ++i) {
        const std::string& tab = tabs->names[std::size_t(i)];
        buildTab(strip, i, tab, tab == tabs->current);
    }
    reader->addClickEventListener("close", [this] { closePage(); });
}

void TabController::buildTab(int strip, int index, const std::string& tab, bool isCurrent) {
    const std::string place = std::to_string(strip) + "_" + std::to_string(index);
    for (const char* state : {"", isCurrent ? "_on" : ""}) // without words of its own it keeps the usual ones
        reader->setSpriteFrameName("title" + place, "title_" + tab + state + ".png");
    auto* button = reader->find<engine::Widget>("btn" + place);
    if (!button) return;
    // The current tab cannot be pressed, so a page never replaces itself.
    button->setEnabled(!isCurrent);
    button->setOnClick([this, tab](engine::Widget*) {
        closePage();
        qel::QELDirector::getInstance()->openWindow(nullptr, getQELName(tab), false);
    });
}

void TabController::closePage() {
    // Two steps up: the strip's parent is the node given to show, and the parent of that is the
    // page.
    engine::Node* holder = owner()->parent();
    if (engine::Node* page = holder ? holder->parent() : nullptr) page->removeFromParent();
}
