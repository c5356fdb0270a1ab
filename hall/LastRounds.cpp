/*
 * Holds the program back until the server reports that its rounds are finished, while another
 * signal can still end it at once.
 */
#include "hall/LastRounds.h"

#include "hall/Server.h"
#include "hall/Terminal.h"

#include <chrono>
#include <csignal>
#include <future>

namespace hall {

namespace {

void endBySignals() {
    std::signal(SIGHUP, SIG_IGN); // he may close the terminal as well
    sigset_t end;
    sigemptyset(&end);
    for (const int signal : {SIGINT, SIGTERM}) {
        std::signal(signal, SIG_DFL);
        sigaddset(&end, signal);
    }
    // A signal blocked in this thread could stay pending, so the default action alone is not
    // enough.
    pthread_sigmask(SIG_UNBLOCK, &end, nullptr);
}

} // namespace

void finishRounds(Server& server) {
    endBySignals();
    std::promise<void> isFinished;
    server.finish([&isFinished] { isFinished.set_value(); });
    const std::future<void> end = isFinished.get_future();
    // A hall that finishes within half a second ends without the message.
    if (end.wait_for(std::chrono::milliseconds(500)) == std::future_status::ready) return;
    terminal().warn("Somebody still plays in the hall, or reads how his round ended; the program ends after that.\n"
                    "Ctrl-C ends both at once.");
    end.wait();
}

} // namespace hall
