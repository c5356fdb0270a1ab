// What the customer service tells players of their matches: that one has begun for which they have signed up, and the
// place that they have won in it, with its prize. Each of these once, also when the hall has been closed meanwhile.
#pragma once

#include "hall/Hall.h"

namespace hall {

// What is due by now. Who is still in a round is called when it has ended, and who is away when he comes.
void tellOfMatches(Hall& hall);

} // namespace hall
