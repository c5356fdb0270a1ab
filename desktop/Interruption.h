// Ctrl-C, a polite end from outside and a terminal that closes: the program ends in order at its next frame and leaves
// nothing behind.
#pragma once

namespace interruption {

// A terminal that closes asks for the same as SIGTERM, and is heard once; a program that was started to outlive it
// does.
void followTerminal();
// For a program without a window. A window closes by Ctrl-C and SIGTERM on its own.
void listen();
bool hasCome();

} // namespace interruption
