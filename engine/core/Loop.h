// The way onto the engine thread, and off it. The thread that starts the engine (the first to call enterEngineThread)
// runs scenes, timers, touches and every answer of the network; all other threads hand their work over with post().
#pragma once

#include <functional>

namespace engine {

void enterEngineThread();
bool isEngineThread();

// Queues `task` to run on the engine thread: once a frame, in order, after timers and actions. A task that is queued
// by a task runs in the next frame. Any thread may post.
void post(std::function<void()> task);

// Runs what is queued now. The director calls it once a frame.
void runPosted();

// Blocks until something is posted or `seconds` have passed; true when something waits. For loops that have nothing
// to draw, and for tests that wait for a real answer without sleeping.
bool waitForPosted(double seconds);

// Runs `task` on one of a few threads that wait for such work: for what would hold up the frames, such as decoding
// pictures. Tasks begin in order. Those that have not begun when the program ends never do.
void runAside(std::function<void()> task);

// Whether any of that is still to be done. For tests, whose clock stands meanwhile.
bool isAnythingAside();

} // namespace engine
