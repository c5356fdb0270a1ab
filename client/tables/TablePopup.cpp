#include "tables/TablePopup.h"

#include "engine/scene/Action.h"

void TablePopup::send(const TableMessage& message) {
    owner()->setVisible(false); // which also keeps further touches from it
    game_.send(message);
    owner()->runAction(engine::sequence({engine::wait(0.1f), engine::removeSelf()}));
}
