// A picture of the screen, for others to see.
#pragma once

#include <functional>
#include <string>

// Writes what is on screen into "screenShot.png" in the writable folder, and passes on the full path. A failure is a
// log line only.
void captureScreen(std::function<void(const std::string& picture)> onDone);

// Shows others what the player sees: takes the picture, and asks him where it goes. A second tap does nothing, or it
// would take a picture of that question. `text` comes with the picture; it is one word, without blanks.
void shareScreen(const std::string& text);
