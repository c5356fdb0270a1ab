// The results of a match, or of a friends' room. Its user data is a text: "<id> match" or "<id> friend".
#pragma once

#include "framework/QELController.h"
#include "ui/RowList.h"

#include <string>

class ZoneMatchResultController : public qel::QELController {
public:
    void onEnter() override;
    void loadRank();

    QEL_COMPONENT(ZoneMatchResultController)

private:
    bool isOfFriends() const { return resultMode == "friend"; }
    void showRank(const rapidjson::Document& reply);

    std::string resultId;
    std::string resultMode;
    ui::RowList players_;
};
