// The shop's page of activities. Each row's button starts one; ads of the phone's network may stand among them.
#pragma once

#include "framework/QELController.h"
#include "ui/NativeAds.h"
#include "ui/RowList.h"

#include <vector>

class ActivityController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;
    virtual void loadActivity(bool useCache);
    virtual void loadActivityResult(const rapidjson::Document& reply);

    QEL_COMPONENT(ActivityController)

private:
    void fillRow(qel::QELReader* row, const rapidjson::Value& activity);
    void onNativeAd(const std::vector<ui::NativeAd>& ads);
    void fillSlot(qel::QELReader* row);

    ui::RowList activities_;
    std::vector<engine::Weak<qel::QELReader>> adRows_; // hidden until there are ads
    std::vector<ui::NativeAd> ads_;
};
