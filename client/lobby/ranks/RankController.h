// The players who have won the most today, this week and ever.
#pragma once

#include "framework/QELController.h"
#include "ui/RowList.h"

#include <string>

class RankController : public qel::QELController {
public:
    void onEnter() override;
    // "day", "week" or "total".
    void onTabClick(const std::string& period);
    void loadRank(const std::string& period);

    QEL_COMPONENT(RankController)

private:
    void showRank(const rapidjson::Value& reply);

    ui::RowList players_;
};
