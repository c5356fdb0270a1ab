// The keypad at the lower edge of a screen. It types straight into a label of that screen.
#pragma once

#include "engine/draw/Label.h"
#include "framework/QELController.h"

#include <string>

class NumInputBottomController : public qel::QELController {
public:
    // The keypad that `parent` has already goes on with the other label. A text that is remembered from the last time
    // gives way to the first digit.
    static void showKeyBoard(engine::Node* parent, engine::Label* label, const std::string& remembered = {});

    void onEnter() override;

    engine::Weak<engine::Label> target;
    std::string text; // what has been typed; begins with the label's text

    QEL_COMPONENT(NumInputBottomController)

private:
    void comeBack();
    void press(int index, const std::string& key);

    bool isRemembered_ = false;
};
