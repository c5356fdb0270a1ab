#include "desktop/Interruption.h"

#include <csignal>

namespace {

volatile std::sig_atomic_t signalThatCame = 0;

} // namespace

void interruption::listen() {
    const auto remember = [](int signal) { signalThatCame = signal; };
    std::signal(SIGINT, remember);
    std::signal(SIGTERM, remember);
}

bool interruption::hasCome() { return signalThatCame != 0; }
