// The lines of a room: WebSockets that the hall hands over, and the clock of its tables.
//
// The clock runs by itself. A test that lets a whole round pass in a moment holds it and moves it along with its own:
//
//     server.landlord().holdClock();
//     server.landlord().dealNext(deal);
//     ...
//     server.landlord().advance(1.0 / 60); // with every frame
#pragma once

#include "hall/Socket.h"
#include "hall/tables/Clock.h"
#include "hall/tables/Player.h"

#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace hall::tables {

// `Wire` says how the messages of the room travel: it sends one, and reads them from what a line brings.
template <class Room, class Wire>
class Service {
public:
    // Complaints come on any thread.
    Service(Players& players, std::vector<Zone> zones, std::function<void(const std::string& what)> complain)
        : state_(std::make_shared<State>(players, std::move(zones), std::move(complain))) {}
    ~Service() { stop(); }

    void start() { state_->clock.start(); }
    void stop() { state_->clock.stop(); }

    // Answers the WebSockets of players; a session stands in their address, behind ";jsessionid=".
    SocketService sockets() {
        const std::shared_ptr<State> state = state_;
        SocketService service;
        service.opened = [state](std::shared_ptr<Socket> socket, const Request& request) {
            state->open(std::move(socket), request);
        };
        service.received = [state](Socket& socket, const std::string& data, bool) { state->receive(socket, data); };
        service.closed = [state](Socket& socket) { state->close(socket); };
        service.answered = [state](Socket& socket) { state->hasHeard(socket); };
        return service;
    }

    bool isPlaying() const { // somewhere a round is running
        const std::lock_guard lock(state_->mutex);
        return state_->room.isPlaying();
    }
    bool showsResult() const { // somebody still looks at how his has ended
        const std::lock_guard lock(state_->mutex);
        return state_->room.showsResult();
    }
    void finish(std::function<bool()> isHallAwaited) { // see Room
        const std::lock_guard lock(state_->mutex);
        state_->room.finish(std::move(isHallAwaited));
    }

    void holdClock() { state_->clock.hold(); }
    void advance(double seconds) { state_->advance(seconds); }
    void dealNext(typename Room::Deal deal) {
        const std::lock_guard lock(state_->mutex);
        state_->room.dealNext(std::move(deal));
    }
    void seed(unsigned seed) {
        const std::lock_guard lock(state_->mutex);
        state_->room.seed(seed);
    }
    // Runs a task on the room between two messages: a test looks at the tables, or lets others play there over lines
    // that it numbers itself.
    void visit(const std::function<void(Room& room)>& task) {
        const std::lock_guard lock(state_->mutex);
        task(state_->room);
    }
    // As when the network goes away. Tells how many lines there were.
    std::size_t cutLines() {
        const std::lock_guard lock(state_->mutex);
        for (const auto& [line, talk] : state_->talks)
            talk.socket->cut();
        return state_->talks.size();
    }

private:
    using Line = typename Room::Line;

    // What is heard of a player at once and in the long run; nobody at a table says so much. One who did could drown
    // the others in his words.
    static constexpr double MostAtOnce = 100;
    static constexpr double MostEachSecond = 20;

    struct Talk {
        std::shared_ptr<Socket> socket;
        std::int64_t player = 0;
        Wire wire;
    };

    // A late WebSocket may still speak to it.
    struct State {
        State(Players& players, std::vector<Zone> zones, std::function<void(const std::string&)> complain)
            : players(players)
            , complain(std::move(complain))
            , room(players, std::move(zones),
                   {[this](Line line, const typename Room::Message& message) {
                        if (const auto talk = talks.find(line); talk != talks.end())
                            Wire::send(*talk->second.socket, message);
                    },
                    [this](Line line) {
                        if (const auto talk = talks.find(line); talk != talks.end()) talk->second.socket->close();
                    },
                    this->complain,
                    [this](Line line) {
                        if (const auto talk = talks.find(line); talk != talks.end()) talk->second.socket->ask();
                    }}) {}

        void open(std::shared_ptr<Socket> socket, const Request& request) {
            const std::int64_t player = players.signedIn(request.session());
            if (player == 0) return socket->close(); // no line without a session reaches a seat
            const std::lock_guard lock(mutex);
            const Line line = ++lastLine;
            lines[socket.get()] = line;
            talks[line].socket = std::move(socket);
            talks[line].player = player;
            room.welcome(line, player, request.place());
        }

        void receive(Socket& socket, const std::string& data) {
            const std::lock_guard lock(mutex);
            const auto line = lines.find(&socket);
            if (line == lines.end()) return;
            Talk& talk = talks.at(line->second);
            const auto hear = [&](const typename Room::Message& message) {
                double& said = saidLately[talk.player];
                if (said >= MostAtOnce) return;
                ++said;
                room.receive(line->second, message);
            };
            if (const char* fault = talk.wire.read(data, hear)) {
                complain(std::string("somebody sends what cannot be read: ") + fault);
                socket.close();
            }
        }

        void hasHeard(Socket& socket) {
            const std::lock_guard lock(mutex);
            if (const auto line = lines.find(&socket); line != lines.end()) room.hasHeard(line->second);
        }

        void close(Socket& socket) {
            const std::lock_guard lock(mutex);
            const auto line = lines.find(&socket);
            if (line == lines.end()) return;
            const std::int64_t player = talks.at(line->second).player;
            room.close(line->second);
            talks.erase(line->second);
            lines.erase(line);
            const auto isHere = [player](const auto& talk) { return talk.second.player == player; };
            if (socket.hasSaidGoodbye() && std::ranges::none_of(talks, isHere)) players.takeToLobby(player);
        }

        void advance(double seconds) {
            const std::lock_guard lock(mutex);
            for (auto& [player, messages] : saidLately)
                messages -= MostEachSecond * seconds;
            std::erase_if(saidLately, [](const auto& player) { return player.second <= 0; });
            room.advance(seconds);
        }

        Players& players;
        const std::function<void(const std::string&)> complain;

        std::mutex mutex; // of all that follows
        std::map<Line, Talk> talks;
        std::map<const Socket*, Line> lines;
        std::map<std::int64_t, double> saidLately; // messages of each player
        Line lastLine = 0;
        Room room;
        Clock clock{[this](double seconds) { advance(seconds); }};
    };

    std::shared_ptr<State> state_;
};

} // namespace hall::tables
