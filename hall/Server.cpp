#include "hall/Server.h"

#include "engine/net/NotInherited.h"
#include "hall/HallLock.h"
#include "hall/Routes.h"
#include "hall/SocketStream.h"
#include "hall/landlord/Service.h"
#include "hall/people/ChatLines.h"
#include "hall/poker/Service.h"
#include "hall/tables/HallPlayers.h"
#include "hall/tables/News.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket/rfc6455.hpp>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <deque>
#include <filesystem>
#include <limits>
#include <mutex>
#include <optional>
#include <ranges>
#include <set>
#include <sstream>
#include <stdexcept>
#include <sys/resource.h>
#include <thread>

namespace hall {

namespace asio = boost::asio;
namespace http = boost::beast::http;
using tcp = asio::ip::tcp;

namespace {

constexpr std::size_t WorkerThreads = 2;
constexpr std::size_t LeastPace = 4096; // bytes a second of who sends or reads something long
constexpr std::size_t MostLines = 6;    // of a session
constexpr std::size_t LongestComplaint = 200;
constexpr auto ShortestSilence = std::chrono::seconds(1); // of a connection that has to go for a new one
constexpr std::size_t MostToGo = 100;                     // at a time
constexpr int MostToCome = 100;

std::vector<std::string> splitAt(const std::string& text, char separator) {
    std::vector<std::string> parts;
    std::stringstream stream(text);
    for (std::string part; std::getline(stream, part, separator);)
        parts.push_back(part);
    return parts;
}

// Whether the path is that of the route; `id` becomes what stands for "{id}".
bool matches(std::string_view route, std::string_view path, std::string& id) {
    if (path.ends_with('/')) path.remove_suffix(1);
    for (;;) {
        const std::string_view wanted = route.substr(0, route.find('/'));
        const std::string_view given = path.substr(0, path.find('/'));
        const bool isLast = wanted.size() == route.size();
        if (wanted == "{id}")
            id = readSegment(given);
        else if (wanted != given)
            return false;
        if (isLast || given.size() == path.size()) return isLast && given.size() == path.size();
        route.remove_prefix(wanted.size() + 1);
        path.remove_prefix(given.size() + 1);
    }
}

// The row for a request, or null; `id` becomes what stands for "{id}".
const Route* findRoute(const Request& request, std::string& id) {
    const std::string path = request.place();
    for (const Route& route : allRoutes())
        if (request.method == route.method && matches(route.path, path, id)) return &route;
    return nullptr;
}

std::string sessionOf(const Request& request) {
    const auto cookie = request.cookies.find("JSESSIONID");
    const std::string session = request.session();
    return session.empty() && cookie != request.cookies.end() ? cookie->second : session;
}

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

// Of strangers' words nothing reaches a terminal but what it can print.
std::string printable(std::string_view text) {
    std::string safe;
    for (const char character : text.substr(0, LongestComplaint)) {
        char code[5];
        std::snprintf(code, sizeof code, "\\x%02x", static_cast<unsigned char>(character));
        const bool isPlain = character >= ' ' && character <= '~';
        safe += isPlain ? std::string(1, character) : code;
    }
    return text.size() > LongestComplaint ? safe + "..." : safe;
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

Request readRequest(const http::request<http::string_body>& message) {
    Request request;
    request.method = std::string(message.method_string());
    const std::string target(message.target());
    request.path = target.substr(0, target.find('?'));
    request.body = message.body();
    request.values = readForm(target.size() > request.path.size() ? target.substr(request.path.size() + 1) : "");
    const std::string_view type = message[http::field::content_type];
    const bool isForm = type.empty() || type.starts_with("application/x-www-form-urlencoded");
    if (isForm && request.body.size() <= LongestForm) request.values.merge(readForm(request.body));
    request.cookies = readCookies(message[http::field::cookie]);
    request.wish = std::string(message[Wishes::Header]);
    return request;
}

} // namespace

struct Server::State {
    Hall hall;
    std::string file;  // "" for memory
    HallLock hallLock; // of the file

    // The connections that are open, and since when each has said nothing; max() while the hall answers it.
    using Clock = std::chrono::steady_clock;
    std::map<tcp::socket*, Clock::time_point> sockets;
    struct Line {
        tcp::socket* socket;
        std::int64_t player; // the newest have the highest numbers; who has none counts as newer still
        bool isAtTable;
    };
    std::map<std::string, std::deque<Line>> lines; // the WebSockets of each session, the oldest first

    asio::io_context context;
    std::optional<tcp::acceptor> acceptor;
    asio::steady_timer rest{context};  // before the next try to accept a connection, or to take the hall over
    asio::steady_timer pulse{context}; // of those who live in the hall
    bool isOpen = false;               // from start() to stop()
    std::chrono::milliseconds patience{30000};
    std::function<void()> onFinished; // when no round is running any more
    std::thread thread;
    std::optional<asio::thread_pool> workers; // for what would hold up the others
    std::atomic<unsigned short> port = 0;

    mutable std::mutex mutex; // of what tests ask for, below, and of the hall while a request is answered
    std::map<std::string, std::deque<Fault>> faults;
    std::map<std::string, std::function<Reply(const Request&)>> answers;
    std::map<std::string, SocketService> socketServices;
    bool isWatched = false;
    std::vector<Request> requests;
    std::vector<std::string> complaints;

    tables::HallPlayers players{[this](const std::function<void(Hall&)>& task) {
        const std::lock_guard lock(mutex);
        visit([&] { task(hall); });
    }};
    landlord::Service landlord{players, tables::zonesOf(hall.world, {landlord::NORMAL_GAME, landlord::WILDCARD_GAME}),
                               [this](const std::string& what) {
                                   const std::lock_guard lock(mutex);
                                   complain("/room/landlord: " + what);
                               }};
    poker::Service poker{players, tables::zonesOf(hall.world, poker::gameTypes()), [this](const std::string& what) {
                             const std::lock_guard lock(mutex);
                             complain("/room/poker: " + what);
                         }};

    ChatLines chatLines{[this](const std::function<void(Hall&)>& task) {
                            const std::lock_guard lock(mutex);
                            visit([&] { task(hall); });
                        },
                        [this](const std::string& what) {
                            const std::lock_guard lock(mutex);
                            complain("/socket/json/im: " + what);
                        }};

    void remember(const Request& request) {
        if (isWatched) requests.push_back(request);
    }
    void complain(const std::string& what);
    void complain(const Request& request, const std::string& what) {
        complain(request.method + " " + request.place() + ": " + what);
    }
    void checkKeys(const Request& request, const char* keys);
    std::size_t longestBody(const Request& request);
    Reply route(const Request& request);
    Reply answer(const Request& request);
    Reply work(const Request& request, const Reply& reply);
    std::optional<Fault> takeFault(const std::string& path);
    std::optional<SocketService> takeSocket(const http::request<http::string_body>& message);

    bool open(unsigned short wantedPort);
    bool listen(unsigned short wantedPort);
    void openStore();
    void visit(const std::function<void()>& task);

    bool isPlaying() const { return landlord.isPlaying() || poker.isPlaying(); }
    void lookWhetherFinished();

    asio::awaitable<void> waitForLock();
    asio::awaitable<void> accept();
    asio::awaitable<void> live();
    bool makeRoom();
    asio::awaitable<void> serve(tcp::socket socket);
    asio::awaitable<void> talk(boost::beast::tcp_stream& stream);
    asio::awaitable<bool> respond(boost::beast::tcp_stream& stream, const http::request<http::string_body>& message);
    asio::awaitable<void> runLine(tcp::socket& socket, const http::request<http::string_body>& message,
                                  SocketService service);
    asio::awaitable<void> refuseBody(boost::beast::tcp_stream& stream);
};

void Server::State::complain(const std::string& what) {
    const std::string complaint = printable(what);
    if (isWatched) complaints.push_back(complaint);
    std::fprintf(stderr, "hall: %s\n", complaint.c_str());
}

void Server::State::checkKeys(const Request& request, const char* keys) {
    std::set<std::string> unexpected;
    for (const auto& [key, value] : request.values)
        unexpected.insert(key);
    for (std::string key : splitAt(keys, ' ')) {
        const bool optional = key.back() == '?';
        if (optional) key.pop_back();
        if (!unexpected.erase(key) && !optional) complain(request, "no " + key);
    }
    constexpr std::size_t MostNamed = 3; // they may be thousands
    for (const std::string& key : unexpected | std::views::take(MostNamed))
        complain(request, "unexpected " + key);
}

// How much may follow the head of this request.
std::size_t Server::State::longestBody(const Request& request) {
    std::string id;
    const Route* route = findRoute(request, id);
    const bool isLong = route && route->longestBody > LongestForm && players.signedIn(sessionOf(request)) != 0;
    return isLong ? route->longestBody : LongestForm;
}

Reply Server::State::route(const Request& request) {
    Call call{request, hall, {}, nullptr, sessionOf(request)};
    const Route* route = findRoute(request, call.id);
    if (!route) {
        complain(request, "no such service");
        return refuse(404);
    }
    if (!isText(call.id) || !isText(request.wish) || request.wish.size() > Wishes::LongestNumber ||
        !std::all_of(request.values.begin(), request.values.end(),
                     [](const auto& value) { return isText(value.second); }))
        return refuse(400);
    checkKeys(request, route->keys);
    if (!call.session.empty()) call.account = hall.accounts.bySession(call.session);
    if (route->needsUser && !call.account) return refuse(403);
    hall.matches.settle(hall.now(), [this](int player, int reward) {
        if (Account* winner = hall.accounts.byId(player)) winner->earn(reward, "比赛奖励");
        sendMail(hall, player, {"比赛奖励到账", "您在比赛里赢得了 " + std::to_string(reward) + " 金币。"});
    });
    if (call.account) returnGifts(hall, call.account->id);
    return fulfil(*route, call);
}

Reply Server::State::answer(const Request& request) {
    const std::lock_guard lock(mutex);
    remember(request);
    const auto own = answers.find(request.place());
    try {
        if (own != answers.end()) return own->second(request);
        Reply reply;
        visit([&] { reply = route(request); });
        return reply;
    } catch (const std::exception& error) { // a value that no service can do anything with
        complain(request, error.what());
        return refuse(500);
    }
}

// On a thread of its own.
Reply Server::State::work(const Request& request, const Reply& reply) {
    try {
        return reply.work();
    } catch (const std::exception& error) {
        const std::lock_guard lock(mutex);
        complain(request, error.what());
        return refuse(500);
    }
}

std::optional<Fault> Server::State::takeFault(const std::string& path) {
    const std::lock_guard lock(mutex);
    const auto waiting = faults.find(path);
    if (waiting == faults.end() || waiting->second.empty()) return {};
    Fault fault = std::move(waiting->second.front());
    waiting->second.pop_front();
    return fault;
}

// One change of the store. It reads the accounts anew, so nothing is left of one that failed. What it has to tell goes
// out once it is kept.
void Server::State::visit(const std::function<void()>& task) {
    hall.accounts.forget();
    hall.chats.forget();
    hall.store.transact([&] {
        task();
        hall.accounts.write();
    });
    hall.chats.deliver();
}

void Server::State::openStore() {
    hall.store.open(file);
    hall.files.open(std::filesystem::path(file).replace_extension(".files"));
    hall.store.transact([this] { tables::callOffRounds(hall); });
    const std::string before = std::filesystem::path(file).replace_extension(".json");
    if (!std::filesystem::exists(before)) return;
    try {
        visit([&] {
            if (hall.accounts.isEmpty()) hall.accounts.takeOver(before);
        });
    } catch (const std::exception& error) { // somebody may mend it
        std::fprintf(stderr, "hall: %s: %s; its accounts are not taken over\n", before.c_str(), error.what());
    }
}

bool Server::State::listen(unsigned short wantedPort) {
    try {
        acceptor.emplace(context, tcp::endpoint(asio::ip::address_v4::loopback(), wantedPort));
        engine::keepFromPrograms(acceptor->native_handle());
        acceptor->non_blocking(true);
    } catch (const boost::system::system_error& error) {
        std::fprintf(stderr, "hall: port %d: %s\n", wantedPort, error.what());
        return false;
    }
    port = acceptor->local_endpoint().port();
    hall.address = "http://127.0.0.1:" + std::to_string(port);
    hall.world.openRooms("ws://127.0.0.1:" + std::to_string(port));
    return true;
}

// Opens the hall in this program. Where others may wait for it, it goes on at its last port.
bool Server::State::open(unsigned short wantedPort) {
    allowManyConnections();
    if (file.empty()) return listen(wantedPort);
    try {
        openStore();
    } catch (const StoreError& error) {
        std::fprintf(stderr, "hall: %s: %s\n", file.c_str(), error.what());
        return false;
    }
    if (!(wantedPort == 0 && hallLock.lastPort() != 0 && listen(hallLock.lastPort())) && !listen(wantedPort))
        return false;
    hallLock.tell(port);
    return true;
}

// Another program runs this hall. When it ends, this one opens it at the same port, so that nobody has to look for it.
asio::awaitable<void> Server::State::waitForLock() {
    for (;;) {
        boost::system::error_code error;
        rest.expires_after(std::chrono::milliseconds(50));
        co_await rest.async_wait(asio::redirect_error(asio::use_awaitable, error));
        if (!isOpen) co_return;
        if (!hallLock.take(file + ".lock")) continue;
        const std::lock_guard lock(mutex);
        if (open(port)) break;
        hallLock.leave();
    }
    co_await accept();
}

// Only the end of the hall ends it. When the machine has no connection left to give, some will be free soon.
asio::awaitable<void> Server::State::accept() {
    asio::co_spawn(context, live(), asio::detached);
    while (isOpen) {
        boost::system::error_code error;
        tcp::socket socket = co_await acceptor->async_accept(asio::redirect_error(asio::use_awaitable, error));
        for (int i = 0; i < MostToCome && !error; ++i) { // all who wait, before those who are there go on
            asio::co_spawn(context, serve(std::move(socket)), asio::detached);
            socket = tcp::socket(context);
            acceptor->accept(socket, error);
        }
        if (!error) asio::co_spawn(context, serve(std::move(socket)), asio::detached);
        if (!error || error == asio::error::would_block) continue;
        if (!isOpen) break;
        if (makeRoom()) continue;
        rest.expires_after(std::chrono::milliseconds(20));
        co_await rest.async_wait(asio::redirect_error(asio::use_awaitable, error));
    }
}

void Server::State::lookWhetherFinished() {
    if (!onFinished || isPlaying()) return;
    std::exchange(onFinished, nullptr)();
}

// The players of the house go about their evening.
asio::awaitable<void> Server::State::live() {
    while (isOpen) {
        boost::system::error_code error;
        pulse.expires_after(std::chrono::milliseconds(300));
        co_await pulse.async_wait(asio::redirect_error(asio::use_awaitable, error));
        if (!isOpen) break;
        lookWhetherFinished();
        const std::lock_guard lock(mutex);
        try {
            visit([this] {
                hall.inhabitants.live();
                tables::deliverNews(hall);
            });
        } catch (const std::exception& failure) { // the next moment may be a better one
            std::fprintf(stderr, "hall: %s\n", failure.what());
        }
    }
}

// Makes room for new connections: those go that have said nothing for the longest time. When all are busy, whoever came
// to the hall last loses a line, rather not the one at a table. False when there is nothing to close.
bool Server::State::makeRoom() {
    std::vector<std::pair<Clock::time_point, tcp::socket*>> silent;
    for (const auto& [socket, since] : sockets)
        if (since < Clock::now() - ShortestSilence && socket->is_open()) silent.emplace_back(since, socket);
    std::ranges::sort(silent);
    for (const auto& [since, socket] : silent | std::views::take(MostToGo))
        socket->close();
    if (!silent.empty()) return true;

    const Line* last = nullptr;
    for (const auto& [session, open] : lines)
        for (const Line& line : open) {
            const auto order = [](const Line& one) { return std::pair(one.player, !one.isAtTable); };
            if (line.socket->is_open() && (!last || order(line) > order(*last))) last = &line;
        }
    if (last) last->socket->close();
    return last != nullptr;
}

asio::awaitable<void> Server::State::serve(tcp::socket socket) {
    boost::system::error_code error;
    engine::keepFromPrograms(socket.native_handle());
    socket.set_option(tcp::no_delay(true), error);
    boost::beast::tcp_stream stream(std::move(socket));
    const AtEnd forget{[&] { sockets.erase(&stream.socket()); }};
    co_await talk(stream);
}

asio::awaitable<void> Server::State::talk(boost::beast::tcp_stream& stream) {
    boost::system::error_code error;
    boost::beast::flat_buffer buffer;
    for (bool open = true; open;) {
        http::request_parser<http::string_body> parser;
        parser.body_limit(boost::none); // the head says which one
        stream.expires_after(patience);
        sockets[&stream.socket()] = Clock::now();
        co_await http::async_read_header(stream, buffer, parser, asio::redirect_error(asio::use_awaitable, error));
        if (error) break;

        const std::size_t length = parser.content_length().value_or(parser.is_done() ? 0 : Files::Largest);
        const std::size_t longest = length > LongestForm ? longestBody(readRequest(parser.get())) : LongestForm;
        if (parser.content_length().value_or(0) > longest) co_return co_await refuseBody(stream);
        parser.body_limit(longest);
        for (Pace pace(stream, patience); !parser.is_done() && !error;) {
            sockets[&stream.socket()] = Clock::now();
            pace.count(co_await http::async_read_some(stream, buffer, parser,
                                                      asio::redirect_error(asio::use_awaitable, error)));
        }
        sockets[&stream.socket()] = Clock::time_point::max();
        if (error == http::error::body_limit) co_return co_await refuseBody(stream);
        if (error) break;

        const http::request<http::string_body>& message = parser.get();
        stream.expires_never();
        if (const std::optional<SocketService> service = takeSocket(message))
            co_return co_await runLine(stream.socket(), message, *service);
        open = co_await respond(stream, message);
    }
}

// Of a session's lines the newest count: the others may be those of a network that is gone.
asio::awaitable<void> Server::State::runLine(tcp::socket& socket, const http::request<http::string_body>& message,
                                             SocketService service) {
    const Request request = readRequest(message);
    const std::string session = request.session();
    const AtEnd forget{[&] {
        std::erase_if(lines[session], [&](const Line& line) { return line.socket == &socket; });
        if (lines[session].empty()) lines.erase(session);
    }};
    const std::int64_t player = players.signedIn(session);
    lines[session].push_back(
        {&socket, player ? player : std::numeric_limits<std::int64_t>::max(), request.path.starts_with("/room/")});
    if (!session.empty() && lines[session].size() > MostLines) lines[session].front().socket->close();
    co_await runSocket(socket, message, request, std::move(service));
}

// The client may still be sending. It hears the answer only if the hall listens for a moment longer.
asio::awaitable<void> Server::State::refuseBody(boost::beast::tcp_stream& stream) {
    constexpr int TooLarge = 413;
    http::response<http::empty_body> response(http::status(TooLarge), 11);
    response.keep_alive(false);
    response.prepare_payload();
    boost::system::error_code error;
    stream.expires_after(std::chrono::seconds(2));
    co_await http::async_write(stream, response, asio::redirect_error(asio::use_awaitable, error));
    stream.socket().shutdown(tcp::socket::shutdown_send, error);
    for (std::array<char, 4096> rest; !error;)
        co_await stream.async_read_some(asio::buffer(rest), asio::redirect_error(asio::use_awaitable, error));
}

// The service that the message wants to talk to over a WebSocket, if it does.
std::optional<SocketService> Server::State::takeSocket(const http::request<http::string_body>& message) {
    if (!boost::beast::websocket::is_upgrade(message)) return {};
    const Request request = readRequest(message);
    const std::lock_guard lock(mutex);
    const std::string path = request.place();
    const auto service = std::find_if(socketServices.begin(), socketServices.end(), [&path](const auto& known) {
        return path == known.first || (known.first.ends_with('/') && path.starts_with(known.first));
    });
    if (service == socketServices.end()) return {};
    remember(request);
    return service->second;
}

// False when the connection ends with this reply.
asio::awaitable<bool> Server::State::respond(boost::beast::tcp_stream& stream,
                                             const http::request<http::string_body>& message) {
    const Request request = readRequest(message);
    const std::optional<Fault> fault = takeFault(request.place());
    Reply reply = answer(request);
    if (reply.work) {
        const auto atWork = [&]() -> asio::awaitable<Reply> { co_return work(request, reply); };
        reply = co_await asio::co_spawn(*workers, atWork, asio::use_awaitable);
    }
    if (fault && fault->kind == Fault::Kind::Refused) reply = refuse(fault->status);
    if (fault && fault->kind == Fault::Kind::Nonsense) reply = {fault->status, fault->body};
    if (fault && fault->kind == Fault::Kind::Late) {
        asio::steady_timer timer(context, std::chrono::milliseconds(int(fault->seconds * 1000)));
        co_await timer.async_wait(asio::use_awaitable);
    }

    http::response<http::string_body> response(http::status(reply.status), message.version());
    response.set(http::field::content_type, reply.type);
    if (!reply.cookie.empty()) response.set(http::field::set_cookie, reply.cookie);
    response.body() = reply.body;
    response.keep_alive(message.keep_alive());
    response.prepare_payload();

    boost::system::error_code error;
    Pace pace(stream, patience);
    if (fault && fault->kind == Fault::Kind::Cut) {
        // Promises more than it sends.
        const std::string half = "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n{\"half\":";
        co_await asio::async_write(stream, asio::buffer(half), asio::redirect_error(asio::use_awaitable, error));
        co_return false;
    }
    for (http::response_serializer<http::string_body> rest(response); !rest.is_done() && !error;) {
        sockets[&stream.socket()] = Clock::now();
        pace.count(co_await http::async_write_some(stream, rest, asio::redirect_error(asio::use_awaitable, error)));
    }
    co_return !error && response.keep_alive();
}

Server::Server()
    : state_(std::make_unique<State>()) {
    answerSockets("/room/landlord", state_->landlord.sockets());
    answerSockets("/room/poker/", state_->poker.sockets());
    answerSockets("/socket/json/im/0", state_->chatLines.sockets());
    state_->hall.chats.tell = [this](const Chats::News& news) { state_->chatLines.tell(news); };
    state_->hall.accounts.onSignOut = [this](const std::string& session) { state_->chatLines.end(session); };
    state_->hall.change = [this](const std::function<void()>& task) { visit([&](Hall&) { task(); }); };
    state_->hall.chats.playersThere = [this] { return state_->chatLines.playersThere(); };
}

Server::~Server() { stop(); }

bool Server::start(unsigned short port) {
    State& state = *state_;
    const std::string lock = state.file + ".lock";
    if (!state.file.empty()) {
        std::error_code error; // else opening the store says it
        std::filesystem::create_directories(std::filesystem::absolute(state.file).parent_path(), error);
    }
    const bool runsHere = state.file.empty() || state.hallLock.take(lock);
    if (runsHere) {
        if (!state.open(port)) {
            state.hallLock.leave();
            return false;
        }
    } else if ((state.port = HallLock::waitForPort(lock)) == 0) {
        std::fprintf(stderr, "hall: %s: nobody can be reached who runs it\n", state.file.c_str());
        return false;
    } else {
        std::fprintf(stderr, "hall: another program runs it, and prints the codes for phones\n");
    }
    state.isOpen = true;
    state.landlord.start();
    state.poker.start();
    state.context.restart();
    state.workers.emplace(WorkerThreads);
    asio::co_spawn(state.context, runsHere ? state.accept() : state.waitForLock(), asio::detached);
    state.thread = std::thread([&state] { state.context.run(); });
    return true;
}

void Server::stop() {
    if (!state_->thread.joinable()) return;
    asio::post(state_->context, [this] {
        state_->isOpen = false;
        state_->rest.cancel();
        state_->pulse.cancel();
        if (state_->acceptor) state_->acceptor->close();
        for (const auto& [socket, since] : state_->sockets)
            socket->close();
        state_->context.stop(); // a late reply is not waited for
    });
    state_->thread.join();
    state_->workers->join(); // what they do is for connections that are still known
    state_->context.restart();
    state_->context.poll(); // the connections take note of their end
    state_->landlord.stop();
    state_->poker.stop();
    if (state_->file.empty()) return;
    state_->hall.store.close();
    state_->hallLock.leave();
}

bool Server::isPlaying() const { return state_->isPlaying(); }

void Server::finish(std::function<void()> then) {
    state_->landlord.finish();
    state_->poker.finish();
    asio::post(state_->context, [this, then = std::move(then)] {
        state_->onFinished = then;
        state_->lookWhetherFinished();
    });
}

unsigned short Server::port() const { return state_->port; }

std::string Server::url() const { return "http://127.0.0.1:" + std::to_string(state_->port); }

void Server::keepIn(const std::string& file) { state_->file = file; }

void Server::setPatience(double seconds) { state_->patience = std::chrono::milliseconds(int(seconds * 1000)); }

void Server::misbehave(const std::string& path, Fault fault, int times) {
    const std::lock_guard lock(state_->mutex);
    for (int i = 0; i < times; ++i)
        state_->faults[path].push_back(fault);
}

void Server::answer(const std::string& path, std::function<Reply(const Request&)> handler) {
    const std::lock_guard lock(state_->mutex);
    if (handler)
        state_->answers[path] = std::move(handler);
    else
        state_->answers.erase(path);
}

void Server::answerSockets(const std::string& path, SocketService service) {
    const std::lock_guard lock(state_->mutex);
    state_->socketServices[path] = std::move(service);
}

landlord::Service& Server::landlord() { return state_->landlord; }
poker::Service& Server::poker() { return state_->poker; }
ChatLines& Server::chatLines() { return state_->chatLines; }

void Server::visit(const std::function<void(Hall&)>& task) {
    const std::lock_guard lock(state_->mutex);
    state_->visit([&] { task(state_->hall); });
}

void Server::watch() {
    const std::lock_guard lock(state_->mutex);
    state_->isWatched = true;
}

std::vector<Request> Server::requests(const std::string& path) const {
    const std::lock_guard lock(state_->mutex);
    if (!state_->isWatched) throw std::logic_error("nobody watched the hall");
    std::vector<Request> found;
    std::copy_if(
        state_->requests.begin(), state_->requests.end(), std::back_inserter(found),
        [&](const Request& request) { return path.empty() || request.path == path || request.place() == path; });
    return found;
}

std::vector<std::string> Server::complaints() const {
    const std::lock_guard lock(state_->mutex);
    if (!state_->isWatched) throw std::logic_error("nobody watched the hall");
    return state_->complaints;
}

std::string Server::phoneCode(const std::string& number) const {
    const std::lock_guard lock(state_->mutex);
    return state_->hall.phoneCodes.find(number);
}

} // namespace hall
