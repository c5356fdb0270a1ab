// The hall on its own: hall_server [port] [file]
#include "hall/Server.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>

int main(int count, char** words) {
    // The server's thread inherits the mask: only main() hears the signals.
    sigset_t end;
    sigemptyset(&end);
    sigaddset(&end, SIGINT);
    sigaddset(&end, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &end, nullptr);

    hall::Server server;
    if (count > 2) server.keepIn(words[2]);
    if (!server.start(count > 1 ? static_cast<unsigned short>(std::atoi(words[1])) : 0)) return 1;
    std::printf("%s\n", server.url().c_str());
    std::fflush(stdout);
    int signal = 0;
    sigwait(&end, &signal);
}
