// The end of a program that runs a hall: nobody at its tables loses his round by that.
#pragma once

namespace hall {

class Server;

// Lets no new round begin, and returns when none is running and everybody has read how his has ended. When that takes
// time, the terminal says why. Who asks the program to end once more, by Ctrl-C say, ends it and the rounds at once.
void finishRounds(Server& server);

} // namespace hall
