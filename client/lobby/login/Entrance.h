// What the loading screen and the login screen have in common.
#pragma once

namespace qel {
class QELReader;
}

namespace login {

// The notice about the game, and the background and logo of this hall.
void showHall(qel::QELReader* reader);

} // namespace login
