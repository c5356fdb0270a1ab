/*
 * Turns signals into a flag that hasCome() reads, while a hangup is passed on as SIGTERM.
 */
#include "desktop/Interruption.h"

#include <csignal>

namespace {

volatile std::sig_atomic_t signalThatCame = 0;

} // namespace

void interruption::followTerminal() {
    const auto endPolitely = [](int) {
        std::signal(SIGHUP, SIG_IGN); // the shell and the terminal may both say it
        std::raise(SIGTERM);
    };
    // signal() returns the former handler: under nohup that is SIG_IGN, which is put back.
    if (std::signal(SIGHUP, endPolitely) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
}

void interruption::listen() {
    const auto remember = [](int signal) { signalThatCame = signal; };
    std::signal(SIGINT, remember);
    std::signal(SIGTERM, remember);
}

bool interruption::hasCome() { return signalThatCame != 0; }
