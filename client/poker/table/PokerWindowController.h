// A window that covers a poker table until its server has answered. Meanwhile there is one way out: back to the hall,
// by its button or the back key.
#pragma once

#include "framework/QELController.h"

class PokerWindowController : public qel::QELController {
public:
    // Over everything else at the table. There is one of a name.
    static void open(engine::Node* table, const char* layout, const char* name);

    void onEnter() override;
    void onCommand(const std::string& command) override;

    QEL_COMPONENT(PokerWindowController)

private:
    void leave();
};
