// What the loading screen and the login screen have in common.
#pragma once

namespace qel {
class QELReader;
}

namespace login {

// The notice about the game, and the background and logo of this hall.
void showHall(qel::QELReader* reader);
// Brings the lobby's pictures while the player is still outside. Each screen that leads there asks for them: what the
// one before it has prepared is let go of.
void prepareLobby();

} // namespace login
