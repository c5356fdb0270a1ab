// What the user owns: each item can be looked up in its history, and some can be exchanged.
#pragma once

#include "framework/QELController.h"
#include "ui/RowList.h"

class UserPropertyController : public qel::QELController {
public:
    void onEnter() override;
    virtual void loadData(bool useCache);

    QEL_COMPONENT(UserPropertyController)

private:
    void exchange(int type, int exchangeKind);

    ui::RowList items_;
    engine::Weak<engine::Node> convertPopup_; // asks for the number that gets the phone credit
};
