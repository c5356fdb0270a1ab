// What the user has earned by his invitations, settlement by settlement. What is open can be asked for.
#pragma once

#include "framework/QELController.h"
#include "ui/PagedList.h"

class EarnStatementController : public qel::QELController {
public:
    void onEnter() override;
    virtual void loadData();

    QEL_COMPONENT(EarnStatementController)

private:
    void fillRow(qel::QELReader* row, const rapidjson::Value& statement);
    void settle(int id);

    ui::PagedList statements_;
};
