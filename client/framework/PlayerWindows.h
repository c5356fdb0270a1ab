// The windows that the player has opened himself: settings, the rules, a chat, the shop.
//
// At a card table they cover his cards while his time runs out. So the table calls him, when cards are dealt, when a
// third of his own time is over, and once more before it ends (see tables/ClockSprite.h): these windows go, and what he
// has half written in them is there when he opens them again (see HalfWritten.h).
//
// Whoever opens a window because the player wants to see it marks it, in code: layouts may be anybody's. The director's
// openWindow does so; what comes on the screen in another way is passed to ofPlayer.
//     director->openWindow("layout/report.qel", id);
//
// What stands inside such a window goes with it and needs no mark of its own. All else stays: what the hall wants to be
// read or answered, payments, waiting signs, tips, and what says that the line is lost. Some of these lead out of the
// table when they are removed. Questions are the player's unless one is told to stay (ui/ConfirmController.h).
#pragma once

namespace engine {
class Node;
}

namespace windows {

// Every card table has a controller that is this as well, and nothing else is: so it is known here.
struct CardTable {};

// Whether a card table is on the screen. Nothing covers it that the player need not wait for.
bool areAtTable();

// Marks the window, and gives it back. Null is none.
engine::Node* ofPlayer(engine::Node* window);
// Takes the mark away.
engine::Node* ofOthers(engine::Node* window);

// Closes the marked ones of the running scene. If the player has seen one go, no finger counts for a moment: it was
// meant for what has gone.
void callPlayer();

// Whether he has opened one a moment ago, and is about to read or to answer it: a call that is followed by another
// leaves it.
bool hasJustOpened();

// Puts it before those that the player has opened over the same scene, and behind what the hall has to say there.
void putBefore(engine::Node* window);

} // namespace windows
