// The poker room's lines: WebSockets that the hall hands over. Their address says where the player wants to sit:
// ".../<zone>/<friend room, or *>;jsessionid=<session>".
//
// Its clock runs by itself. A test that lets a whole hand pass in a moment holds it and moves it along with its own:
//
//     server.poker().holdClock();
//     server.poker().dealNext(deal);
//     ...
//     server.poker().advance(1.0 / 60); // with every frame
#pragma once

#include "hall/Socket.h"
#include "hall/poker/Room.h"

namespace hall::poker {

class Service {
public:
    // Complaints come on any thread.
    Service(tables::Players& players, std::vector<Zone> zones, std::function<void(const std::string& what)> complain);
    ~Service();

    void start();
    void stop();
    SocketService sockets();

    bool isPlaying() const; // somewhere a round is running
    void finish();          // no new round begins

    void holdClock();
    void advance(double seconds);
    void dealNext(Deal deal);
    void seed(unsigned seed);
    // As when the network goes away. Tells how many lines there were.
    std::size_t cutLines();

private:
    struct State;
    std::shared_ptr<State> state_; // a late WebSocket may still speak to it
};

} // namespace hall::poker
