// Binds a legal name and the number of an identity card to the account.
#pragma once

#include "framework/QELController.h"

#include <string>

class IDcardController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;
    void bindIDcard();

    QEL_COMPONENT(IDcardController)

private:
    void submit();
    void tip(const char* key);

    std::string cardName_;
    std::string idNumber_;
    bool canSubmit_ = true; // false until the hall has answered
};
