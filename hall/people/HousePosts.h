// The players of the house write posts now and then, and have a word for those of others, so that nobody talks to an
// empty room.
#pragma once

namespace hall {

struct Hall;

// Writes what has become due since the last time, under the times at which it was due. Whoever reads the posts calls it
// first.
void letHouseWrite(Hall& hall);

} // namespace hall
