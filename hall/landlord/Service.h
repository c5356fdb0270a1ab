// The landlord room's lines: WebSockets that the hall hands over, and plain connections on a port of its own.
//
// Its clock runs by itself. A test that lets a whole round pass in a moment holds it and moves it along with its own:
//
//     server.landlord().holdClock();
//     server.landlord().dealNext(deal);
//     ...
//     server.landlord().advance(1.0 / 60); // with every frame
#pragma once

#include "hall/Socket.h"
#include "hall/landlord/Room.h"

namespace hall::landlord {

class Service {
public:
    // Complaints come on any thread.
    Service(Players& players, std::vector<Zone> zones, std::function<void(const std::string& what)> complain);
    ~Service(); // stops

    bool start();
    void stop(); // cuts every plain connection
    // Where plain connections are taken, on the loopback address.
    unsigned short port() const;

    // Answers the WebSockets of players; a session stands in their address, behind ";jsessionid=".
    SocketService sockets();

    bool isPlaying() const; // somewhere a round is running
    void finish();          // no new round begins

    void holdClock();
    void advance(double seconds);
    void dealNext(Deal deal);
    void seed(unsigned seed);

private:
    struct State;
    std::shared_ptr<State> state_; // a late WebSocket may still speak to it
};

} // namespace hall::landlord
