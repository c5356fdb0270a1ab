// Shows its user data, such as a payment text, as a code that another phone can read. The hall's server draws it.
#pragma once

#include "framework/QELController.h"

class PaymentCodeController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(PaymentCodeController)
};
