// The backgrounds that the hall offers: the user looks at each at its full size, buys it, and chooses the one that all
// screens show behind their things.
#pragma once

#include "engine/ui/Widget.h"
#include "framework/QELController.h"
#include "ui/RowList.h"

#include <set>
#include <string>
#include <vector>

class StyleController : public qel::QELController {
public:
    void onEnter() override;
    void loadStyle();

    QEL_COMPONENT(StyleController)

private:
    struct Style {
        int id = 0;
        std::string background; // an address, a file of this program, or "" for the hall's own
        engine::Weak<qel::QELReader> row;
    };

    void fillRow(qel::QELReader* row, const rapidjson::Value& record);
    void select(const Style& style);
    void showBackground(const std::string& background);
    void showChoice();
    void onOpenLock(bool isOwned, qel::QELReader* row);
    bool hadStyle(int id) const { return myStyles_.contains(id); }

    void onAction();
    void onBuyStyle(const Style& style);
    void onUseStyle(const Style& style);

    ui::RowList list_;
    std::vector<Style> styles_;
    std::set<int> myStyles_; // bought, or free
    Style selected_;
};
