// A picture of the screen, for others to see.
#pragma once

#include <functional>
#include <string>

// Writes what is on screen into "screenShot.png" in the writable folder, and passes on the full path. A failure is a
// log line only.
void captureScreen(std::function<void(const std::string& picture)> onDone);
