// The hall on its own: hall_server [port] [file]
#include "hall/LastRounds.h"
#include "hall/Message.h"
#include "hall/Server.h"
#include "hall/Terminal.h"

#include <csignal>
#include <cstdio>
#include <string_view>

int main(int count, char** words) {
    const std::string_view wanted = count > 1 ? words[1] : "0"; // the system chooses one
    const auto port = hall::readNumber<unsigned short>(wanted);
    if (count > 3 || (port == 0 && wanted != "0")) {
        std::fprintf(stderr, "hall_server [port] [file]\n");
        return 2;
    }

    // The server's thread inherits the mask: only main() hears the signals.
    sigset_t end;
    sigemptyset(&end);
    sigaddset(&end, SIGINT);
    sigaddset(&end, SIGTERM);
    if (std::signal(SIGHUP, SIG_DFL) == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN); // it was started to outlive its terminal
    else
        sigaddset(&end, SIGHUP);
    pthread_sigmask(SIG_BLOCK, &end, nullptr);

    hall::Server server;
    if (count > 2) server.keepIn(words[2]);
    if (!server.start(port)) return 1;
    hall::terminal().say(server.url());
    int signal = 0;
    sigwait(&end, &signal);
    hall::finishRounds(server);
}
