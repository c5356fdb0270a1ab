// Base of the popups from which a player says, shows or throws something at a table: one message, and the popup goes.
#pragma once

#include "framework/QELController.h"
#include "tables/TableGame.h"

class TablePopup : public qel::QELController {
protected:
    explicit TablePopup(const TableGame& game)
        : game_(game) {}

    void send(const TableMessage& message);

    const TableGame& game_;
};
