// Ctrl-C, and a polite end from outside, for a program without a window: it ends in order at its next frame and leaves
// nothing behind. A window closes by them on its own.
#pragma once

namespace interruption {

void listen();
bool hasCome();

} // namespace interruption
