// The strip of one to three tabs that a page places inside itself. Pressing a tab replaces the whole page by that of
// the tab.
#pragma once

#include "framework/QELController.h"

#include <string>
#include <vector>

class TabController : public qel::QELController {
public:
    // `parent` is a node of the page itself, as large as the window: its parent goes when the page ends.
    static void show(engine::Node* parent, const std::vector<std::string>& tabs, const std::string& current);
    // The same for the pages of the shop. A page that has nothing to offer has a tab only while it is shown itself.
    static void showShop(engine::Node* parent, const std::string& current);
    // The layout of a tab's page.
    static std::string getQELName(const std::string& tab);

    void onEnter() override;

    QEL_COMPONENT(TabController)

private:
    void buildTab(int strip, int index, const std::string& tab, bool isCurrent);
    void closePage();
};
