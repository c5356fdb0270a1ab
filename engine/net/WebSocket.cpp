/*
 * Carries WebSocket connections on a network thread of their own and reports to listeners on the
 * engine thread. WebSocket and its Connection keep the state the caller sees; open(), send() and
 * close() are posted to a Link, which connects and reads in a coroutine. Calls reach the link in
 * the order they were made, open() first. Events come back through post() with a weak pointer to
 * the Connection, so those of an abandoned one fall away.
 */
#include "engine/net/WebSocket.h"

#include "engine/core/Limits.h"
#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/net/Mask.h"
#include "engine/net/NotInherited.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/connect.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <type_traits>

namespace engine {

namespace {

namespace beast = boost::beast;
namespace net = boost::asio;
namespace ssl = boost::asio::ssl;
using Tcp = net::ip::tcp;
using Error = boost::system::error_code;

// How long the peer may take to answer an own close.
constexpr std::chrono::seconds CloseTimeout(3);

std::chrono::milliseconds duration(double seconds) { return std::chrono::milliseconds(std::int64_t(seconds * 1000)); }

// The parts of a ws or wss address.
struct Address {
    bool secure = false;
    std::string host;
    std::string port;
    std::string hostHeader;
    std::string target;

    // After the scheme, host:8443/play?x=1#top gives the host "host", the port "8443", the header
    // "host:8443" and the target "/play?x=1"; the fragment is dropped.
    static std::optional<Address> parse(std::string_view url) {
        Address address;
        address.secure = url.starts_with("wss://");
        if (!address.secure && !url.starts_with("ws://")) return {};
        // A blank or a line break would otherwise end up in the request line or a header of the
        // handshake.
        if (std::any_of(url.begin(), url.end(), [](unsigned char c) { return c <= ' ' || c == 127; })) return {};
        url.remove_prefix(url.find("//") + 2);
        url = url.substr(0, url.find('#'));

        const std::size_t end = std::min(url.find_first_of("/?;"), url.size());
        address.hostHeader = url.substr(0, end);
        address.target = url.substr(end);
        if (!address.target.starts_with('/')) address.target.insert(0, "/");

        const std::string& header = address.hostHeader;
        // A host in brackets has colons of its own, so the search for the port starts at the
        // closing one: "[a::b]:90" has the bracket at 5, the colon at 6, the host "a::b" and the
        // port "90".
        const std::size_t bracket = header.starts_with('[') ? header.find(']') : 0;
        const std::size_t colon = header.find(':', bracket);
        address.host = bracket ? header.substr(1, bracket - 1) : header.substr(0, colon);
        address.port = colon != header.npos ? header.substr(colon + 1) : address.secure ? "443" : "80";
        const bool isNumber = address.port.find_first_not_of("0123456789") == std::string::npos;
        // "host:" with nothing behind the colon is refused, not given the default port, and so is
        // a user name before "@".
        if (address.host.empty() || address.port.empty() || !isNumber || header.find('@') != header.npos) return {};
        return address;
    }
};

// The network thread of all connections.
struct Network {
    net::io_context context{1};
    // Without this run() would return as soon as no connection had anything to do.
    net::executor_work_guard<net::io_context::executor_type> work = net::make_work_guard(context);
    std::thread thread{[this] { context.run(); }};

    // What was sent before still goes out.
    void stop() {
        net::post(context, [this] { context.stop(); });
        thread.join();
    }
};

Network& network() {
    // Connections that are destroyed late may still use it, so it stays; only its thread ends with the program.
    static Network& network = *new Network;
    static const struct Stopper {
        ~Stopper() { network.stop(); }
    } stopper;
    return network;
}

// What a link reports. Called on the network thread.
struct Events {
    std::function<void()> opened;
    std::function<void(std::string data, bool binary)> message;
    std::function<void(int error)> ended; // exactly once; 0 after a proper close
};

// See WebSocket::talk().
class Talks {
public:
    int begin(const std::string& address) {
        const std::lock_guard lock(mutex_);
        talks_[++last_] = {address};
        return last_;
    }
    void count(int line, int WebSocket::Talk::*what) {
        const std::lock_guard lock(mutex_);
        if (const auto talk = talks_.find(line); talk != talks_.end()) ++(talk->second.talk.*what);
    }
    void end(int line) {
        const std::lock_guard lock(mutex_);
        talks_.erase(line);
    }
    WebSocket::Talk sum(std::string_view address) {
        const std::lock_guard lock(mutex_);
        WebSocket::Talk sum;
        for (const auto& [line, known] : talks_) {
            if (!known.address.starts_with(address)) continue;
            ++sum.lines;
            sum.said += known.talk.said;
            sum.heard += known.talk.heard;
        }
        return sum;
    }

private:
    struct Known {
        std::string address;
        WebSocket::Talk talk{};
    };
    // The engine thread begins lines and counts what is said, the network thread counts what is
    // heard and ends them.
    std::mutex mutex_;
    std::map<int, Known> talks_;
    int last_ = 0;
};

Talks& talks() {
    static Talks& talks = *new Talks; // the network thread ends late
    return talks;
}

// The network side of one connection. All calls come on the network thread.
class Link {
public:
    virtual ~Link() = default;
    virtual void open(double connectTimeout, double idleTimeout) = 0;
    virtual void send(std::string bytes, bool binary) = 0;
    virtual void close() = 0;
};

// The stream below the WebSocket. At the end of a conversation, and after a broken frame, the library would wait until
// the peer hangs up; the link hangs up itself, so the end is known at once.
template <class Stream>
struct Line : Stream {
    using Stream::Stream;
};

// Beast finds this by the type of its argument, so it must stay in the namespace of Line. It
// reports success without waiting, but through post(), because a handler must not run inside the
// call that starts the operation.
template <class Stream, class Handler>
void async_teardown(beast::role_type, Line<Stream>& line, Handler&& handler) {
    net::post(line.get_executor(), beast::bind_front_handler(std::forward<Handler>(handler), Error()));
}

using PlainStream = Line<Tcp::socket>;
using SecureStream = Line<beast::ssl_stream<Tcp::socket>>;

template <class Stream>
class StreamLink final : public Link, public std::enable_shared_from_this<StreamLink<Stream>> {
public:
    StreamLink(Address address, Events events)
        : address_(std::move(address))
        , events_(std::move(events))
        , stream_(makeStream(tls_)) {}

    void open(double connectTimeout, double idleTimeout) override {
        // The library's own time-outs cover the handshake and the idle time, with pings to a quiet
        // peer. Looking up the name and connecting lie before that, so the timer below covers
        // them.
        stream_.set_option({duration(connectTimeout), duration(idleTimeout), true});
        stream_.read_message_max(limits::SocketMessageBytes);
        endAfter(duration(connectTimeout), beast::error::timeout);
        net::co_spawn(network().context, run(this->shared_from_this()), net::detached);
    }

    void send(std::string bytes, bool binary) override {
        queue_.push_back({std::move(bytes), binary});
        // The library allows one write at a time. A longer queue means that one is under way, and
        // written() goes on with it; before the connection is open, opened() starts the first.
        if (open_ && queue_.size() == 1) write();
    }

    // Before the connection is open there is nobody to say goodbye to, so it ends at once.
    // Otherwise the queue is sent first and written() says goodbye after the last message, all
    // within CloseTimeout.
    void close() override {
        closing_ = true;
        if (!open_) return end({});
        endAfter(CloseTimeout, {});
        if (queue_.empty()) sayGoodbye();
    }

private:
    struct Outgoing {
        std::string bytes;
        bool binary;
    };

    static beast::websocket::stream<Stream> makeStream(ssl::context& tls) {
        if constexpr (std::is_same_v<Stream, SecureStream>)
            return beast::websocket::stream<Stream>(network().context, tls);
        else
            return beast::websocket::stream<Stream>(network().context);
    }

    Tcp::socket& socket() { return beast::get_lowest_layer(stream_); }

    // The whole life of the connection. It holds the link, which may have been left by everybody else.
    static net::awaitable<void> run(std::shared_ptr<StreamLink> self) {
        Error error;
        try {
            co_await self->connect();
            self->opened();
            while (!self->ended_)
                co_await self->read();
        } catch (const boost::system::system_error& failure) {
            error = failure.code();
        }
        // The peer's proper close arrives as an exception too, and counts as no error.
        self->end(error == beast::websocket::error::closed ? Error() : error);
    }

    net::awaitable<void> connect() {
        const auto places = co_await resolver_.async_resolve(address_.host, address_.port, net::use_awaitable);
        // close() or the timer may have ended the link when the result was already in line.
        // Without this the connect would open the closed socket again.
        if (ended_) throw boost::system::system_error(net::error::operation_aborted);
        co_await net::async_connect(socket(), places, net::use_awaitable);
        keepFromPrograms(socket().native_handle());
        socket().set_option(Tcp::no_delay(true));
        if constexpr (std::is_same_v<Stream, SecureStream>) {
            SecureStream& secure = stream_.next_layer();
            // All this must be set before the handshake: the certificate has to lead to an
            // authority the system knows and bear the name of the host. The name also goes out to
            // the server, which may hold several.
            tls_.set_default_verify_paths();
            secure.set_verify_mode(ssl::verify_peer);
            secure.set_verify_callback(ssl::host_name_verification(address_.host));
            SSL_set_tlsext_host_name(secure.native_handle(), address_.host.c_str());
            co_await secure.async_handshake(ssl::stream_base::client, net::use_awaitable);
        }
        co_await stream_.async_handshake(address_.hostHeader, address_.target, net::use_awaitable);
    }

    void opened() {
        if (ended_) return;
        open_ = true;
        timer_.cancel();
        events_.opened();
        if (!queue_.empty()) write();
    }

    net::awaitable<void> read() {
        co_await stream_.async_read(buffer_, net::use_awaitable);
        events_.message(beast::buffers_to_string(buffer_.data()), stream_.got_binary());
        buffer_.clear();
    }

    void write() {
        stream_.binary(queue_.front().binary);
        // The library reads the bytes during the write, so the message stays at the front until
        // written(). A deque doesn't move it when others are added behind.
        stream_.async_write(net::buffer(queue_.front().bytes),
                            [self = this->shared_from_this()](Error error, std::size_t) { self->written(error); });
    }

    void written(Error error) {
        if (error) return end(error);
        queue_.pop_front();
        if (!queue_.empty())
            write();
        else if (closing_)
            sayGoodbye();
    }

    void sayGoodbye() {
        // Whether the peer answered or not, the conversation is over, so the error is left out.
        stream_.async_close(beast::websocket::close_code::normal,
                            [self = this->shared_from_this()](Error) { self->end({}); });
    }

    void endAfter(std::chrono::milliseconds time, Error reason) {
        // Setting the timer anew cancels the earlier wait, so the time for closing replaces any
        // other. A cancelled wait comes with an error and does nothing.
        timer_.expires_after(time);
        timer_.async_wait([self = this->shared_from_this(), reason](Error cancelled) {
            if (!cancelled) self->end(reason);
        });
    }

    // Whatever is still under way fails from here on, and is not reported.
    void end(Error reason) {
        // The first reason counts. A second call, as from run() when its read fails on the closed
        // socket, changes nothing, and so ended() comes once.
        if (std::exchange(ended_, true)) return;
        Error ignored;
        timer_.cancel();
        resolver_.cancel();
        socket().close(ignored);
        // After an own close a failure is no news.
        events_.ended(closing_ ? 0 : reason.value());
    }

    const Address address_;
    const Events events_;
    // Must stand before stream_, which is built from it.
    ssl::context tls_{ssl::context::tls_client};
    beast::websocket::stream<Stream> stream_;
    Tcp::resolver resolver_{network().context};
    net::steady_timer timer_{network().context};
    beast::flat_buffer buffer_;
    std::deque<Outgoing> queue_;
    bool open_ = false;
    bool closing_ = false;
    bool ended_ = false;
};

std::shared_ptr<Link> makeLink(const Address& address, Events events) {
    if (address.secure) return std::make_shared<StreamLink<SecureStream>>(address, std::move(events));
    return std::make_shared<StreamLink<PlainStream>>(address, std::move(events));
}

} // namespace

// The engine's side of one connection. A call to the listener may destroy the socket, or open it anew with another
// connection; this one lives on until the call returns.
struct WebSocket::Connection {
    // Null once the WebSocket is destroyed; nothing is told then.
    WebSocket* socket;
    Listener listener;
    const int line; // of the talks
    State state = State::Connecting;
    std::shared_ptr<Link> link;

    template <class... Arguments>
    void tell(const std::function<void(WebSocket*, Arguments...)>& listen,
              const std::type_identity_t<Arguments>&... arguments) {
        if (socket && listen) listen(socket, arguments...);
    }

    void opened() {
        // close() may have been called while this was on its way; then the listener hears only of
        // the end.
        if (state != State::Connecting) return;
        state = State::Open;
        tell(listener.onOpen);
    }

    void received(const std::string& data, bool binary) {
        if (state == State::Open) tell(listener.onMessage, data, binary);
    }

    void ended(int error) {
        // In onError the socket is still closing and can't be opened; in onClose it is Closed and
        // can. If onError destroys the socket, tell() finds null and onClose isn't called.
        state = State::Closing;
        if (error) tell(listener.onError, error);
        state = State::Closed;
        tell(listener.onClose);
    }
};

WebSocket::WebSocket() = default;

WebSocket::~WebSocket() {
    if (!connection_) return;
    // The link says goodbye and ends alone. With the pointer cleared, even an event that is just
    // being told finds no socket any more.
    close();
    connection_->socket = nullptr;
}

bool WebSocket::open(const std::string& url, Listener listener) {
    const std::optional<Address> address = Address::parse(url);
    if (!address || state() != State::Closed) {
        const std::string shown = maskSession(url.substr(0, url.find('?')));
        log("Cannot open the WebSocket %s: %s", shown.c_str(), address ? "it is in use" : "no such address");
        return false;
    }
    connection_ = std::make_shared<Connection>(Connection{this, std::move(listener), talks().begin(url)});

    // The link outlives the connection by a little; then its last words go nowhere.
    const auto tell = [connection = std::weak_ptr(connection_)](auto event) {
        post([connection, event = std::move(event)] {
            if (const std::shared_ptr<Connection> alive = connection.lock()) event(*alive);
        });
    };
    Events events;
    events.opened = [tell] { tell([](Connection& connection) { connection.opened(); }); };
    events.message = [tell, line = connection_->line](std::string data, bool binary) {
        tell([data = std::move(data), binary](Connection& connection) { connection.received(data, binary); });
        // Counted after the post, so whoever sees the count has the message already on its way.
        talks().count(line, &Talk::heard);
    };
    events.ended = [tell, line = connection_->line](int error) {
        tell([error](Connection& connection) { connection.ended(error); });
        talks().end(line);
    };

    connection_->link = makeLink(*address, std::move(events));
    // The time-outs are copied, so a later change holds for the next open().
    net::post(network().context, [link = connection_->link, connect = connectTimeout_, idle = idleTimeout_] {
        link->open(connect, idle);
    });
    return true;
}

bool WebSocket::send(std::string_view text) { return queue(text, false); }
bool WebSocket::sendBinary(std::string_view bytes) { return queue(bytes, true); }

// True means taken, not delivered. The bytes are copied, as what the view shows may be gone after
// this call.
bool WebSocket::queue(std::string_view bytes, bool binary) {
    if (state() != State::Connecting && state() != State::Open) return false;
    talks().count(connection_->line, &Talk::said);
    net::post(network().context, [link = connection_->link, bytes = std::string(bytes), binary]() mutable {
        link->send(std::move(bytes), binary);
    });
    return true;
}

void WebSocket::close() {
    if (state() != State::Connecting && state() != State::Open) return;
    // The state changes at once, which refuses further sends; onClose comes later, when the link
    // reports its end.
    connection_->state = State::Closing;
    net::post(network().context, [link = connection_->link] { link->close(); });
}

WebSocket::Talk WebSocket::talk(std::string_view address) { return talks().sum(address); }
WebSocket::State WebSocket::state() const { return connection_ ? connection_->state : State::Closed; }
void WebSocket::setConnectTimeout(double seconds) { connectTimeout_ = seconds; }
void WebSocket::setIdleTimeout(double seconds) { idleTimeout_ = seconds; }

} // namespace engine
