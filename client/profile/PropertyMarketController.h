// The shop's page of items, which are paid with coins.
#pragma once

#include "framework/QELController.h"
#include "ui/RowList.h"

class PropertyMarketController : public qel::QELController {
public:
    void onEnter() override;
    virtual void loadData(bool useCache);

    QEL_COMPONENT(PropertyMarketController)

private:
    ui::RowList offers_;
};
