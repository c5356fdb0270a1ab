/*
 * Ties sockets to the poker room. Each signed-in socket gets a line number, the only name by which
 * the room knows it, and two maps lead from one to the other. Socket callbacks, the clock and the
 * calls of Service all enter the room under one mutex. The callbacks share the State, which can
 * therefore outlive the Service.
 */
#include "hall/poker/Service.h"

#include "hall/tables/Clock.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include <cstdlib>
#include <mutex>

namespace hall::poker {

namespace {

struct Address {
    int zone = 0;
    int friendRoom = 0;
};

Address read(const std::string& place) {
    Address address;
    const std::size_t last = place.rfind('/');
    // With no slash, or only one at the very start, zone and friend room both stay 0.
    if (last == std::string::npos || last == 0) return address;
    address.friendRoom = std::atoi(place.c_str() + last + 1); // "*" is 0
    address.zone = std::atoi(place.c_str() + place.rfind('/', last - 1) + 1);
    return address;
}

} // namespace

struct Service::State {
    State(tables::Players& players, std::vector<Zone> zones, std::function<void(const std::string&)> complain)
        : players(players)
        , complain(std::move(complain))
        , room(players, std::move(zones),
               {[this](Room::Line line, const Message& message) {
                    // The room calls this while whoever entered it holds the mutex. It must not be
                    // locked again here, since a std::mutex is not recursive. A line whose socket
                    // is gone is passed over.
                    if (const auto socket = sockets.find(line); socket != sockets.end())
                        socket->second->send(boost::json::serialize(message));
                },
                [this](Room::Line line) {
                    if (const auto socket = sockets.find(line); socket != sockets.end()) socket->second->close();
                },
                this->complain}) {}

    void advance(double seconds) {
        const std::lock_guard lock(mutex);
        room.advance(seconds);
    }

    tables::Players& players;
    const std::function<void(const std::string&)> complain;

    std::mutex mutex; // of all that follows
    std::map<Room::Line, std::shared_ptr<Socket>> sockets;
    std::map<const Socket*, Room::Line> lines;
    Room::Line lastLine = 0;
    Room room;
    // Declared last and so destroyed first, because its callback uses the mutex and the room
    // above.
    tables::Clock clock{[this](double seconds) { advance(seconds); }};
};

Service::Service(tables::Players& players, std::vector<Zone> zones, std::function<void(const std::string&)> complain)
    : state_(std::make_shared<State>(players, std::move(zones), std::move(complain))) {}

// Socket callbacks may still hold the State, so the end of the Service alone would not end its
// clock.
Service::~Service() { stop(); }

void Service::start() { state_->clock.start(); }
void Service::stop() { state_->clock.stop(); }

SocketService Service::sockets() {
    const std::shared_ptr<State> state = state_;
    SocketService service;
    service.opened = [state](std::shared_ptr<Socket> socket, const Request& request) {
        const Address address = read(request.place());
        const std::int64_t player = state->players.signedIn(request.session());
        // Nobody is signed in. No line has been made yet, so closed will find nothing to undo.
        if (player == 0) return socket->close();
        const std::lock_guard lock(state->mutex);
        const Room::Line line = ++state->lastLine;
        // Both maps are filled before the room opens the line, because its answers look for the
        // socket there. The plain pointer is read before the socket is moved away.
        state->lines[socket.get()] = line;
        state->sockets[line] = std::move(socket);
        state->room.open(line, player, address.zone, address.friendRoom);
    };
    service.received = [state](Socket& socket, const std::string& data, bool) {
        boost::system::error_code error;
        const boost::json::value message = boost::json::parse(data, error);
        const std::lock_guard lock(state->mutex);
        if (error || !message.is_object()) return state->complain("somebody sends a message that cannot be read");
        if (const auto line = state->lines.find(&socket); line != state->lines.end())
            state->room.receive(line->second, message.as_object());
    };
    service.closed = [state](Socket& socket) {
        const std::lock_guard lock(state->mutex);
        const auto line = state->lines.find(&socket);
        if (line == state->lines.end()) return;
        // The room is told first, while the line still leads to its socket. The entry in lines
        // goes last, as its iterator is read until then.
        state->room.close(line->second);
        state->sockets.erase(line->second);
        state->lines.erase(line);
    };
    return service;
}

bool Service::isPlaying() const {
    const std::lock_guard lock(state_->mutex);
    return state_->room.isPlaying();
}

void Service::finish() {
    const std::lock_guard lock(state_->mutex);
    state_->room.finish();
}

void Service::holdClock() { state_->clock.hold(); }
// Goes the same way as a tick of the clock, lock included, so time can be moved by hand.
void Service::advance(double seconds) { state_->advance(seconds); }

void Service::dealNext(Deal deal) {
    const std::lock_guard lock(state_->mutex);
    state_->room.dealNext(std::move(deal));
}

void Service::seed(unsigned seed) {
    const std::lock_guard lock(state_->mutex);
    state_->room.seed(seed);
}

std::size_t Service::cutLines() {
    const std::lock_guard lock(state_->mutex);
    // The entries stay in the maps, so the count below is that of the lines cut here; closed takes
    // them out.
    for (const auto& [line, socket] : state_->sockets) {
        socket->cut();
    }
    return state_->sockets.size();
}

} // namespace hall::poker
