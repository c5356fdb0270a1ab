// The music of the hall. Each piece goes round without a hole for a whole evening, and is told in four verses, so that
// nobody hears the same half minute all the time.
#pragma once

#include "Recording.h"

namespace tunes {

Recording lanterns(); // in the lobby
Recording evening();  // at a table, and goes on into the next one
Recording lake();     // at a table
Recording race();     // while players bid against each other

} // namespace tunes
