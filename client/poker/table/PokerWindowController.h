// A window that covers a poker table until its server has answered. Meanwhile there is one way out: back to the hall,
// by its button "close" or the back key. The hall can still say something in front of it.
#pragma once

#include "framework/QELController.h"

class PokerWindowController : public qel::QELController {
public:
    // Over all that the player has opened. A table has one of a name.
    static void open(engine::Node* table, const char* layout, const char* name);
    static void close(const engine::Node* table, const char* name);
    // Null when it is not open.
    static engine::Node* find(const engine::Node* table, const char* name);

    void onCommand(const std::string& command) override;

    QEL_COMPONENT(PokerWindowController)
};
