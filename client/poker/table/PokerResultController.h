// How the last hand at a poker table has ended: what each player has won or lost, and what he has now.
//
// Its user data is the message that ended the hand, as a text.
#pragma once

#include "ui/RowList.h"

class PokerResultController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(PokerResultController)

private:
    ui::RowList players_;
};
