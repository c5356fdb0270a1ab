#include "hall/Connections.h"

#include "engine/net/NotInherited.h"
#include "hall/SocketStream.h"
#include "hall/Terminal.h"
#include "hall/Wishes.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket/rfc6455.hpp>

#include <algorithm>
#include <array>
#include <exception>
#include <functional>
#include <limits>
#include <ranges>
#include <sys/resource.h>
#include <tuple>
#include <unordered_map>
#include <vector>

namespace hall {

namespace asio = boost::asio;
namespace http = boost::beast::http;
using tcp = asio::ip::tcp;

namespace {

constexpr std::size_t LeastPace = 4096; // bytes a second of who sends or reads something long
constexpr std::size_t MostLines = 6;    // of a session
constexpr int MostLongBodies = 2;       // of a session at a time, as they are held in memory
constexpr std::size_t MostLongBodiesOfAll = 32;
constexpr auto ShortestSilence = std::chrono::seconds(1); // of a connection that has to go for a new one
constexpr std::size_t MostToGo = 100;                     // at a time
constexpr int MostToCome = 100;
constexpr std::int64_t Nobody = 0; // has signed in on that line

std::map<std::string, std::string> readCookies(std::string_view header) {
    std::map<std::string, std::string> cookies;
    for (const std::string& cookie : splitAt(std::string(header), ';')) {
        const std::size_t begin = cookie.find_first_not_of(' ');
        const std::size_t equals = cookie.find('=');
        if (begin < equals && equals != std::string::npos)
            cookies[cookie.substr(begin, equals - begin)] = cookie.substr(equals + 1);
    }
    return cookies;
}

// Everybody has two connections or three, and programs begin with few.
void allowManyConnections() {
    rlimit files{};
    if (::getrlimit(RLIMIT_NOFILE, &files) != 0) return;
    constexpr rlim_t Wanted = 16384;
    files.rlim_cur = std::max(files.rlim_cur, std::min(files.rlim_max, Wanted));
    ::setrlimit(RLIMIT_NOFILE, &files);
}

struct AtEnd {
    std::function<void()> run;
    ~AtEnd() { run(); }
};

// Gives a transfer more time for as long as enough of it goes on: on a poor line a picture takes minutes.
class Pace {
public:
    Pace(boost::beast::tcp_stream& stream, std::chrono::milliseconds patience)
        : stream_(stream)
        , patience_(patience) {
        stream.expires_after(patience);
    }
    void count(std::size_t bytes) {
        moved_ += bytes;
        if (moved_ * 1000 < LeastPace * std::size_t(patience_.count())) return;
        stream_.expires_after(patience_);
        moved_ = 0;
    }

private:
    boost::beast::tcp_stream& stream_;
    const std::chrono::milliseconds patience_;
    std::size_t moved_ = 0;
};

Request readRequest(const http::request<http::string_body>& message, std::string body = {}) {
    Request request;
    request.method = std::string(message.method_string());
    const std::string target(message.target());
    request.path = target.substr(0, target.find('?'));
    request.body = std::move(body);
    request.values = readForm(target.size() > request.path.size() ? target.substr(request.path.size() + 1) : "");
    const std::string_view type = message[http::field::content_type];
    const bool isForm = type.empty() || type.starts_with("application/x-www-form-urlencoded");
    if (isForm && request.body.size() <= LongestForm) request.values.merge(readForm(request.body));
    request.cookies = readCookies(message[http::field::cookie]);
    request.wish = std::string(message[Wishes::Header]);
    return request;
}

template <class Body>
http::response<Body> headOf(const Reply& reply, const http::request<http::string_body>& message) {
    http::response<Body> response(http::status(reply.status), message.version());
    response.set(http::field::content_type, reply.type);
    if (!reply.cookie.empty()) response.set(http::field::set_cookie, reply.cookie);
    response.keep_alive(message.keep_alive());
    return response;
}

bool isOfThisMachine(std::string_view host) {
    const std::string_view name =
        host.starts_with('[') ? host.substr(1, host.find(']') - 1) : host.substr(0, host.find(':')); // without the port
    boost::system::error_code isNoNumber;
    asio::ip::make_address(name, isNoNumber);
    return !isNoNumber || boost::beast::iequals(name, "localhost");
}

// A page of somebody else, open in the player's browser, could speak for him. Its browser says whose it is, by the name
// that it has called or by its origin; programs say neither, or call by number.
bool isOfForeignPage(const http::request<http::string_body>& message) {
    const std::string_view host = message[http::field::host];
    const std::string_view origin = message[http::field::origin];
    if (host.empty()) return false;
    return !isOfThisMachine(host) || (!origin.empty() && !origin.ends_with("://" + std::string(host)));
}

} // namespace

bool Connections::listen(unsigned short port) {
    allowManyConnections();
    try {
        acceptor_.emplace(context_, tcp::endpoint(asio::ip::address_v4::loopback(), port));
        engine::keepFromPrograms(acceptor_->native_handle());
        acceptor_->non_blocking(true);
        return true;
    } catch (const boost::system::system_error& error) {
        terminal().warn("hall: port " + std::to_string(port) + ": " + error.code().message());
        return false;
    }
}

unsigned short Connections::port() const { return acceptor_->local_endpoint().port(); }

void Connections::close() {
    rest_.cancel();
    if (acceptor_) acceptor_->close();
    for (const auto& [socket, since] : sockets_)
        socket->close();
}

void Connections::leaveTables(const std::string& session) {
    asio::post(context_, [this, session] {
        if (const auto open = lines_.find(session); open != lines_.end())
            for (const Line& line : open->second)
                if (line.isAtTable) line.socket->close();
    });
}

// When the machine has no connection left to give, some will be free soon.
asio::awaitable<void> Connections::accept() {
    while (acceptor_->is_open()) {
        boost::system::error_code error;
        tcp::socket socket = co_await acceptor_->async_accept(asio::redirect_error(asio::use_awaitable, error));
        for (int i = 0; i < MostToCome && !error; ++i) { // all who wait, before those who are there go on
            spawn(context_, "a connection", serve(std::move(socket)));
            socket = tcp::socket(context_);
            acceptor_->accept(socket, error);
        }
        if (!error) spawn(context_, "a connection", serve(std::move(socket)));
        if (!error || error == asio::error::would_block) continue;
        if (!acceptor_->is_open()) break;
        if (makeRoom()) continue;
        rest_.expires_after(std::chrono::milliseconds(20));
        co_await rest_.async_wait(asio::redirect_error(asio::use_awaitable, error));
    }
}

// Makes room for new connections: those go that have said nothing for the longest time. When all are busy, whoever came
// has no player loses a line, then who has most of them, then who came to the hall last; rather not the one at a table.
// False when there is nothing to close.
bool Connections::makeRoom() {
    std::vector<std::pair<Clock::time_point, tcp::socket*>> silent;
    for (const auto& [socket, since] : sockets_)
        if (since < Clock::now() - ShortestSilence && socket->is_open()) silent.emplace_back(since, socket);
    std::ranges::sort(silent);
    for (const auto& [since, socket] : silent | std::views::take(MostToGo))
        socket->close();
    if (!silent.empty()) return true;

    std::unordered_map<std::int64_t, std::size_t> counts;
    for (const auto& [session, open] : lines_)
        for (const Line& line : open)
            counts[line.player] += line.socket->is_open();
    const auto order = [&counts](const Line& line) {
        return std::tuple(line.player == Nobody, counts[line.player], line.player, !line.isAtTable);
    };
    const Line* last = nullptr;
    for (const auto& [session, open] : lines_)
        for (const Line& line : open)
            if (line.socket->is_open() && (!last || order(line) > order(*last))) last = &line;
    if (last) last->socket->close();
    return last != nullptr;
}

asio::awaitable<void> Connections::serve(Socket socket) {
    boost::system::error_code error;
    engine::keepFromPrograms(socket.native_handle());
    socket.set_option(tcp::no_delay(true), error);
    boost::beast::tcp_stream stream(std::move(socket));
    const AtEnd forget{[&] { sockets_.erase(&stream.socket()); }};
    co_await talk(stream);
}

asio::awaitable<void> Connections::talk(boost::beast::tcp_stream& stream) {
    boost::system::error_code error;
    boost::beast::flat_buffer buffer;
    for (bool open = true; open;) {
        http::request_parser<http::string_body> parser;
        parser.body_limit(boost::none); // the head says which one
        stream.expires_after(patience);
        sockets_[&stream.socket()] = Clock::now();
        co_await http::async_read_header(stream, buffer, parser, asio::redirect_error(asio::use_awaitable, error));
        if (error) break;
        if (isOfForeignPage(parser.get())) co_return co_await refuse(stream, http::status::forbidden);

        const std::size_t length =
            parser.content_length().value_or(parser.is_done() ? 0 : std::numeric_limits<std::size_t>::max());
        const std::size_t longest = length > LongestForm ? host_->longestBody(readRequest(parser.get())) : LongestForm;
        if (parser.content_length().value_or(0) > longest)
            co_return co_await refuse(stream, http::status::payload_too_large);
        parser.body_limit(longest);
        const bool isLong = longest > LongestForm;
        const std::string sender = isLong ? readRequest(parser.get()).anySession() : "";
        if (isLong) {
            co_await waitForTurn(sender);
            if (longSenders_.size() == MostLongBodiesOfAll) { // who takes longest may only want to hold the memory
                longSenders_.front()->close();
                longSenders_.pop_front();
            }
            longSenders_.push_back(&stream.socket());
        }
        const AtEnd makeWay{[&] {
            if (!isLong) return;
            std::erase(longSenders_, &stream.socket());
            if (--longBodies_[sender] == 0) longBodies_.erase(sender);
        }};
        for (Pace pace(stream, patience); !parser.is_done() && !error;) {
            sockets_[&stream.socket()] = Clock::now();
            pace.count(co_await http::async_read_some(stream, buffer, parser,
                                                      asio::redirect_error(asio::use_awaitable, error)));
        }
        sockets_[&stream.socket()] = Clock::time_point::max();
        if (error == http::error::body_limit) co_return co_await refuse(stream, http::status::payload_too_large);
        if (error) break;

        const Message& message = parser.get();
        stream.expires_never();
        if (boost::beast::websocket::is_upgrade(message))
            if (const std::optional<SocketService> service = host_->socketFor(readRequest(message)))
                co_return co_await runLine(stream.socket(), message, *service);
        open = co_await respond(stream, parser.release());
    }
}

// Who sends many pictures at once has them all taken, two at a time. Nobody waits for those of others.
asio::awaitable<void> Connections::waitForTurn(const std::string& session) {
    for (asio::steady_timer pause(context_); longBodies_[session] >= MostLongBodies;) {
        boost::system::error_code error;
        pause.expires_after(std::chrono::milliseconds(50));
        co_await pause.async_wait(asio::redirect_error(asio::use_awaitable, error));
    }
    ++longBodies_[session];
}

// Of a session's lines the newest count: the others may be those of a network that is gone.
asio::awaitable<void> Connections::runLine(Socket& socket, const Message& message, SocketService service) {
    const Request request = readRequest(message);
    const std::string session = request.session();
    const AtEnd forget{[&] {
        std::erase_if(lines_[session], [&](const Line& line) { return line.socket == &socket; });
        if (lines_[session].empty()) lines_.erase(session);
    }};
    lines_[session].push_back({&socket, host_->signedIn(session), request.path.starts_with("/room/")});
    if (!session.empty() && lines_[session].size() > MostLines) lines_[session].front().socket->close();
    co_await runSocket(socket, message, request, std::move(service));
}

// The client may still be sending. It hears the answer only if the hall listens for a moment longer.
asio::awaitable<void> Connections::refuse(boost::beast::tcp_stream& stream, http::status status) {
    http::response<http::empty_body> response(status, 11);
    response.keep_alive(false);
    response.prepare_payload();
    boost::system::error_code error;
    stream.expires_after(std::chrono::seconds(2));
    co_await http::async_write(stream, response, asio::redirect_error(asio::use_awaitable, error));
    stream.socket().shutdown(tcp::socket::shutdown_send, error);
    for (std::array<char, 4096> rest; !error;)
        co_await stream.async_read_some(asio::buffer(rest), asio::redirect_error(asio::use_awaitable, error));
}

// False when the connection ends with this reply.
asio::awaitable<bool> Connections::respond(boost::beast::tcp_stream& stream, Message message) {
    const Request request = readRequest(message, std::move(message.body()));
    std::optional<Reply> reply = co_await host_->answer(request);
    boost::system::error_code error;
    if (!reply) {
        stream.expires_after(patience);
        // Promises more than it sends.
        const std::string half = "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n{\"half\":";
        co_await asio::async_write(stream, asio::buffer(half), asio::redirect_error(asio::use_awaitable, error));
        co_return false;
    }

    if (reply->shared) {
        auto response = headOf<http::span_body<const char>>(*reply, message);
        response.body() = {reply->shared->data(), reply->shared->size()};
        co_return co_await send(stream, response);
    }
    auto response = headOf<http::string_body>(*reply, message);
    response.body() = std::move(reply->body);
    co_return co_await send(stream, response);
}

template <class Body>
asio::awaitable<bool> Connections::send(boost::beast::tcp_stream& stream, http::response<Body>& response) {
    boost::system::error_code error;
    response.prepare_payload();
    Pace pace(stream, patience);
    for (http::response_serializer<Body> rest(response); !rest.is_done() && !error;) {
        sockets_[&stream.socket()] = Clock::now();
        pace.count(co_await http::async_write_some(stream, rest, asio::redirect_error(asio::use_awaitable, error)));
    }
    co_return !error && response.keep_alive();
}

void spawn(asio::io_context& context, const char* name, asio::awaitable<void> task) {
    asio::co_spawn(context, std::move(task), [name](const std::exception_ptr& failure) {
        try {
            if (failure) std::rethrow_exception(failure);
        } catch (const std::exception& error) {
            terminal().complain("hall: " + std::string(name) + " ends: " + error.what());
        }
    });
}

} // namespace hall
