/*
 * Runs the landlord room behind one mutex. Plain connections and the clock live on a thread of
 * their own, while web sockets come in through the callbacks of sockets(). Both sorts become a
 * Talk with a line number: receive() cuts the bytes into messages for the room, and the room
 * answers through the Talk's socket. start() opens the port and launches accept() and runClock(),
 * and accept() starts a serve() for each connection. stop() ends them and waits for the thread.
 */
#include "hall/landlord/Service.h"

#include "room/protocol/RoomFrames.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/buffer.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>

#include <chrono>
#include <cstdio>
#include <mutex>
#include <thread>

namespace hall::landlord {

namespace asio = boost::asio;
using asio::ip::tcp;
using Error = boost::system::error_code;
using Clock = std::chrono::steady_clock;

namespace {

constexpr auto TICK = std::chrono::milliseconds(50);

// A plain connection. Everything but send() belongs to the service's thread.
class PlainSocket final : public Socket, public std::enable_shared_from_this<PlainSocket> {
public:
    explicit PlainSocket(tcp::socket socket)
        : socket_(std::move(socket)) {}

    tcp::socket& connection() { return socket_; }

    void send(const std::string& text) override { sendBinary(text); }
    void sendBinary(const std::string& bytes) override {
        // Posted, so that outgoing_ is touched on the service's thread alone, whoever calls. The
        // captured pointer keeps the socket alive until the task has run.
        asio::post(socket_.get_executor(), [self = shared_from_this(), bytes] {
            self->outgoing_.push_back(bytes);
            // More than one text in the queue means that a write is under way, and its handler
            // takes up the next. Two writes at once would mix their bytes.
            if (self->outgoing_.size() == 1) self->write();
        });
    }
    void close() override { cut(); }
    void cut() override {
        asio::post(socket_.get_executor(), [self = shared_from_this()] {
            Error gone;
            // Closing makes a pending read end with an error, and that is how serve() learns of
            // it.
            self->socket_.close(gone);
        });
    }

private:
    void write() {
        asio::async_write(socket_, asio::buffer(outgoing_.front()), [self = shared_from_this()](Error error, auto) {
            // The text stays at the front until it is written, because the buffer only refers to
            // it. Texts added to the deque meanwhile do not move it.
            self->outgoing_.pop_front();
            if (!error && !self->outgoing_.empty()) self->write();
        });
    }

    tcp::socket socket_;
    std::deque<std::string> outgoing_;
};

} // namespace

struct Service::State {
    struct Talk {
        std::shared_ptr<Socket> socket;
        RoomFrames frames;
    };

    State(Players& players, std::vector<Zone> zones, std::function<void(const std::string&)> complain)
        : players(players)
        , complain(std::move(complain))
        , room(players, std::move(zones),
               {[this](Room::Line line, const protocol::RMessageWrapper& message) {
                    // Runs inside calls to the room, whose callers hold the mutex already. Locking
                    // it here again would hang.
                    talks.at(line).socket->sendBinary(RoomFrames::frame(message));
                },
                this->complain}) {}

    Room::Line open(std::shared_ptr<Socket> socket, std::int64_t player) {
        const std::lock_guard lock(mutex);
        // Lines count from 1, which leaves 0 free to mean no line in sockets().
        const Room::Line line = ++lastLine;
        // The socket must be in place before the room hears of the line, or an answer given at
        // once would find no Talk.
        talks[line].socket = std::move(socket);
        room.open(line, player);
        return line;
    }

    // False when no message can be found in what the line says any more.
    bool receive(Room::Line line, const void* data, std::size_t size) {
        const std::lock_guard lock(mutex);
        RoomFrames& frames = talks.at(line).frames;
        frames.add(data, size);
        // One piece of data may hold several messages or just a part of one; what is incomplete
        // waits in frames for the next piece.
        while (const auto body = frames.next()) {
            if (const auto message = RoomFrames::read(*body)) {
                room.receive(line, *message);
            } else {
                // A message that cannot be read costs only itself, and the stream goes on. After a
                // fault in the framing the caller has to close.
                complain("somebody sends a message that cannot be read");
            }
        }
        if (frames.fault()) complain(std::string("somebody's stream is broken: ") + frames.fault());
        return !frames.fault();
    }

    void close(Room::Line line) {
        const std::lock_guard lock(mutex);
        // The room goes first, so that whatever it still says to this line finds the socket in
        // talks.
        room.close(line);
        talks.erase(line);
    }

    void advance(double seconds) {
        const std::lock_guard lock(mutex);
        room.advance(seconds);
    }

    asio::awaitable<void> accept();
    asio::awaitable<void> serve(tcp::socket connection);
    asio::awaitable<void> runClock();

    Players& players;
    const std::function<void(const std::string&)> complain;

    std::mutex mutex; // of all that follows
    std::map<Room::Line, Talk> talks;
    std::map<const Socket*, Room::Line> webSockets;
    Room::Line lastLine = 0;
    bool isClockHeld = false;
    Room room;

    asio::io_context context;
    // Acceptor and timer are built on the context, so they must stay declared after it.
    tcp::acceptor acceptor{context};
    unsigned short port = 0;
    asio::steady_timer timer{context};
    std::thread thread;
};

asio::awaitable<void> Service::State::accept() {
    while (acceptor.is_open()) {
        Error error;
        tcp::socket socket = co_await acceptor.async_accept(asio::redirect_error(asio::use_awaitable, error));
        // After stop() has closed the acceptor the wait ends with an error too, and the loop
        // condition then ends the coroutine.
        if (error) continue;
        asio::co_spawn(context, serve(std::move(socket)), asio::detached);
    }
}

asio::awaitable<void> Service::State::serve(tcp::socket connection) {
    const auto socket = std::make_shared<PlainSocket>(std::move(connection));
    Error error;
    socket->connection().set_option(tcp::no_delay(true), error);
    // A plain connection brings no session, so its line opens with player 0.
    const Room::Line line = open(socket, 0);
    std::string chunk(4096, '\0');
    for (bool isClear = true; isClear;) {
        const std::size_t size = co_await socket->connection().async_read_some(
            asio::buffer(chunk), asio::redirect_error(asio::use_awaitable, error));
        isClear = !error && receive(line, chunk.data(), size);
    }
    socket->connection().close(error);
    close(line);
}

asio::awaitable<void> Service::State::runClock() {
    for (Clock::time_point last = Clock::now(); acceptor.is_open();) {
        Error cancelled;
        timer.expires_after(TICK);
        co_await timer.async_wait(asio::redirect_error(asio::use_awaitable, cancelled));
        const Clock::time_point now = Clock::now();
        // Measures the time that really passed, so a late tick of 70 ms advances the room by 0.07
        // s and nothing is lost.
        const std::chrono::duration<double> passed = now - std::exchange(last, now);
        // Taken after the wait and released at the end of the turn, so the mutex is not held while
        // the coroutine sleeps.
        const std::lock_guard lock(mutex);
        if (!isClockHeld) room.advance(passed.count());
    }
}

Service::Service(Players& players, std::vector<Zone> zones, std::function<void(const std::string& what)> complain)
    : state_(std::make_shared<State>(players, std::move(zones), std::move(complain))) {}

Service::~Service() { stop(); }

bool Service::start() {
    Error error;
    // A context that has run out of work stays stopped; without this a start() after a stop()
    // would serve nobody.
    state_->context.restart();
    state_->acceptor.open(tcp::v4(), error);
    // Port 0 lets the system pick a free one, which is read back below for port(). The loopback
    // address takes connections from this machine only.
    state_->acceptor.bind({asio::ip::address_v4::loopback(), 0}, error);
    if (!error) state_->acceptor.listen(asio::socket_base::max_listen_connections, error);
    if (error) {
        std::fprintf(stderr, "hall: no port for the landlord room: %s\n", error.message().c_str());
        return false;
    }
    state_->port = state_->acceptor.local_endpoint().port();
    asio::co_spawn(state_->context, state_->accept(), asio::detached);
    asio::co_spawn(state_->context, state_->runClock(), asio::detached);
    state_->thread = std::thread([this] { state_->context.run(); });
    return true;
}

void Service::stop() {
    // Makes a second call harmless, such as the one from the destructor after an explicit stop().
    if (!state_->thread.joinable()) return;
    // The bare pointer is enough, because join() below keeps the state in place until this has
    // run. The same join() means that stop() must not be called on the service's own thread or
    // with the mutex held.
    asio::post(state_->context, [state = state_.get()] {
        Error gone;
        state->acceptor.close(gone);
        state->timer.cancel();
        const std::lock_guard lock(state->mutex);
        for (auto& [line, talk] : state->talks) {
            talk.socket->cut();
        }
    });
    state_->thread.join(); // once every connection has taken note of its end
}

unsigned short Service::port() const { return state_->port; }

SocketService Service::sockets() {
    // The callbacks share the state, so it lives on for as long as somebody keeps them, even after
    // the Service is gone.
    const std::shared_ptr<State> state = state_;
    SocketService service;
    service.opened = [state](std::shared_ptr<Socket> socket, const Request& request) {
        const std::int64_t player = state->players.signedIn(request.session());
        if (player == 0) return socket->close();
        // Taken before the socket is moved away. The address serves as a key and is not followed.
        const Socket* key = socket.get();
        const Room::Line line = state->open(std::move(socket), player);
        // Locked only now, since open() locks the same mutex itself and it cannot be taken twice.
        const std::lock_guard lock(state->mutex);
        state->webSockets[key] = line;
    };
    const auto lineOf = [state](const Socket& socket) {
        const std::lock_guard lock(state->mutex);
        const auto line = state->webSockets.find(&socket);
        // 0 for a socket that was turned away in opened, so its data and its end are ignored.
        return line == state->webSockets.end() ? 0 : line->second;
    };
    service.received = [state, lineOf](Socket& socket, const std::string& data, bool) {
        const Room::Line line = lineOf(socket);
        if (line != 0 && !state->receive(line, data.data(), data.size())) socket.close();
    };
    service.closed = [state, lineOf](Socket& socket) {
        const Room::Line line = lineOf(socket);
        if (line == 0) return;
        state->close(line);
        const std::lock_guard lock(state->mutex);
        // The entry has to go, or a later socket at the same address would be taken for this line.
        state->webSockets.erase(&socket);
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

void Service::holdClock() {
    const std::lock_guard lock(state_->mutex);
    // From now on time passes for the room through advance() alone. The clock goes on ticking, but
    // what it measures is dropped.
    state_->isClockHeld = true;
}

void Service::advance(double seconds) { state_->advance(seconds); }

void Service::dealNext(Deal deal) {
    const std::lock_guard lock(state_->mutex);
    state_->room.dealNext(std::move(deal));
}

void Service::seed(unsigned seed) {
    const std::lock_guard lock(state_->mutex);
    state_->room.seed(seed);
}

} // namespace hall::landlord
