// The way from the lobby to the rooms of friends: open one, join one by its number, or look at one's own. The layout
// names a picture for each; what a picture does follows from its place.
#pragma once

#include "framework/QELController.h"
#include "ui/RowList.h"

class RoomMenuController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(RoomMenuController)

private:
    void choose(std::size_t place);

    ui::RowList choices_;
};
