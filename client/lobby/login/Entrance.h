// What the loading screen and the login screen have in common.
#pragma once

#include <string>

namespace qel {
class QELReader;
}

namespace login {

// The value that the program, the server or the Java side has set under that key, "" when nobody has.
std::string config(const std::string& key);
// The notice about the game, and the background and logo of this hall.
void showHall(qel::QELReader* reader);

} // namespace login
