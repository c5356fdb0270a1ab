// The shop's page of what is sold for money.
#pragma once

#include "framework/QELController.h"
#include "session/GameData.h"
#include "ui/RowList.h"

#include <vector>

// Rows are filled anew from each successful load, and taps leave the page as commands on the bus.
class ChargeController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;
    virtual void loadCharge();
    // Deletes none of the products; the rows' buttons remember only their ids.
    virtual void loadChargeResult(const std::vector<Product*>& products);

    QEL_COMPONENT(ChargeController)

private:
    void fillRow(qel::QELReader* row, const Product& product);
    void showIcon(qel::QELReader* row, const Product& product);

    ui::RowList products_;
};
