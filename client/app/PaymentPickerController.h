// Lets the player choose how to pay for the product that the popup was opened with: one row for each method that the
// hall offers, side by side in the middle of "board".
#pragma once

#include "framework/QELController.h"
#include "session/GameData.h"

class PaymentPickerController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(PaymentPickerController)

private:
    engine::Node* createRow(const Payment& payment);
    void pay(const std::string& type);
};
