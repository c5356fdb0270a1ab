// The hall's connections. Each brings one request after the other and takes the replies back, or becomes a WebSocket.
// When the machine has no more of them to give, whoever says nothing makes room for the others.
//
// They know HTTP and no service: what is answered is for their host to say.
#pragma once

#include "hall/Message.h"
#include "hall/Socket.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http/message.hpp>
#include <boost/beast/http/status.hpp>
#include <boost/beast/http/string_body.hpp>

#include <chrono>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <string>

namespace hall {

// Who answers. Is asked on the thread that runs the context.
class Host {
public:
    virtual ~Host() = default;
    // How much may follow the head of this request.
    virtual std::size_t longestBody(const Request& request) = 0;
    // Nothing when the reply is to break off in the middle.
    virtual boost::asio::awaitable<std::optional<Reply>> answer(const Request& request) = 0;
    // Who takes the WebSocket that the request asks for, if somebody does.
    virtual std::optional<SocketService> socketFor(const Request& request) = 0;
    // Whose session this is; 0 for nobody's. The newest players have the highest numbers.
    virtual std::int64_t signedIn(const std::string& session) = 0;
};

class Connections {
public:
    explicit Connections(Host& host)
        : host_(&host) {}

    // Before listen().
    void setHost(Host& host) { host_ = &host; }

    // Here they run, and whatever else the hall does in between.
    boost::asio::io_context& context() { return context_; }

    // Takes this port of the machine, or a free one for 0. False when it is taken.
    bool listen(unsigned short port);
    unsigned short port() const;
    // Serves everybody who calls, until close().
    boost::asio::awaitable<void> accept();
    // Cuts them all.
    void close();
    // Cuts those that a session has at the tables. From any thread.
    void leaveTables(const std::string& session);

    // A connection on which no request begins for so long is closed.
    std::chrono::milliseconds patience{30000};

private:
    using Socket = boost::asio::ip::tcp::socket;
    using Message = boost::beast::http::request<boost::beast::http::string_body>;

    bool makeRoom();
    boost::asio::awaitable<void> serve(Socket socket);
    boost::asio::awaitable<void> talk(boost::beast::tcp_stream& stream);
    boost::asio::awaitable<bool> respond(boost::beast::tcp_stream& stream, Message message);
    template <class Body>
    boost::asio::awaitable<bool> send(boost::beast::tcp_stream& stream, boost::beast::http::response<Body>& response);
    boost::asio::awaitable<void> waitForTurn(const std::string& session);
    boost::asio::awaitable<void> runLine(Socket& socket, const Message& message, SocketService service);
    boost::asio::awaitable<void> refuse(boost::beast::tcp_stream& stream, boost::beast::http::status status);

    Host* host_;

    // Those that are open, and since when each has said nothing; max() while the hall answers it.
    using Clock = std::chrono::steady_clock;
    std::map<Socket*, Clock::time_point> sockets_;
    struct Line {
        Socket* socket;
        std::int64_t player; // as he was when it opened; 0 for nobody
        bool isAtTable;
    };
    std::map<std::string, std::deque<Line>> lines_; // the WebSockets of each session, the oldest first
    std::map<std::string, int> longBodies_;         // that each session is sending, or waits to have answered
    std::deque<Socket*> longSenders_;               // of all sessions, the first one in front

    boost::asio::io_context context_; // the last of them end with it, and look at what stands above
    std::optional<boost::asio::ip::tcp::acceptor> acceptor_;
    boost::asio::steady_timer rest_{context_}; // before the next try to accept one
};

// Runs by itself on the context. What it cannot deal with ends it with a line in the log, and nobody else.
void spawn(boost::asio::io_context& context, const char* name, boost::asio::awaitable<void> task);

} // namespace hall
