// The end of a program that runs a hall: nobody at its tables loses his round by that.
#pragma once

namespace hall {

class Server;

// Returns when no round is running and everybody has read how his has ended, see Server::finish(). When that takes
// time, the terminal says why. Who asks the program to end once more, by Ctrl-C say, ends it and the rounds at once.
void finishRounds(Server& server);

} // namespace hall
