// The way to a table. Its pictures come before it does, so that no frame waits for them.
#pragma once

#include "tables/TableGame.h"

#include <functional>
#include <string>

namespace tables {

// For screens that lead to tables.
void prepare();

// Runs `open` as soon as its first frame can be shown: the room behind the table and the pictures of `layout` are
// there. A player who has gone to another screen by then, or has chosen another table, does not come to this one. Who
// is in the middle of a round is asked first (see TableTopController::leaveRound).
void open(const TableGame& game, std::function<void()> open, const std::string& layout = {});

} // namespace tables
