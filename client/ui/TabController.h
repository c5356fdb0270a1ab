// The strip of one to three tabs that a page places inside itself. Pressing a tab replaces the whole page by that of
// the tab.
#pragma once

#include "framework/QELController.h"

#include <string>
#include <vector>

class TabController : public qel::QELController {
public:
    // The page calls it while it enters, with a node of its own as the parent: the page is that node's parent.
    static void show(engine::Node* parent, const std::vector<std::string>& tabs, const std::string& current);
    // The layout of a tab's page.
    static std::string getQELName(const std::string& tab);

    void onEnter() override;

    std::vector<std::string> tabs;
    std::string current;

    QEL_COMPONENT(TabController)

private:
    void buildTab(int strip, int index);
    void closePage();
};
