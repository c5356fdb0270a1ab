// Exchanges an item for phone credit: asks for the number that gets it.
#pragma once

#include "framework/QELController.h"

#include <string>

class PropertyConvertController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(PropertyConvertController)

private:
    void confirm();

    std::string propertyType_;
};
