/*
 * Lists the layout's pictures side by side and acts on the place of the one tapped: 0 opens the
 * form for a new room, 1 asks for a number, any later place shows the friend rooms.
 */
#include "lobby/rooms/RoomMenuController.h"

#include "lobby/rooms/Rooms.h"

void RoomMenuController::onEnter() {
    QELController::onEnter();
    choices_.open(this, "listView", "layout/roommenu_item.qel", ui::RowList::Direction::Horizontal);
    if (choices_.view()) choices_.view()->setBounceEnabled(false);
    // Each row copies the counter before it moves on, so the pictures must keep their order in the
    // layout.
    choices_.show(reader->getList("btnImageNames"),
                  [this, place = std::size_t(0)](qel::QELReader* row, const std::string& picture) mutable {
                      rooms::fillPictureRow(row, picture, [this, chosen = place] { choose(chosen); });
                      ++place;
                  });
}

void RoomMenuController::choose(std::size_t place) {
    enum : std::size_t { Create, JoinByNumber };
    if (place == JoinByNumber) return rooms::joinByNumber(owner(), "");
    qel::QELDirector::getInstance()->addNode(place == Create ? "layout/roomcreate.qel" : "layout/zonefriend.qel");
}
