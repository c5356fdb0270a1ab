#include "hall/Server.h"

#include "hall/Connections.h"
#include "hall/HallLock.h"
#include "hall/MatchNews.h"
#include "hall/Routes.h"
#include "hall/Terminal.h"
#include "hall/landlord/Service.h"
#include "hall/people/ChatLines.h"
#include "hall/poker/Service.h"
#include "hall/tables/HallPlayers.h"
#include "hall/tables/News.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/asio/use_awaitable.hpp>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <optional>
#include <ranges>
#include <set>
#include <stdexcept>
#include <thread>

namespace hall {

namespace asio = boost::asio;

namespace {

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

// They do what would hold up the hall, and each of them one kind of it: see Reply::work.
class Helpers {
public:
    asio::thread_pool& operator[](Helper helper) {
        return helper == Helper::Files ? files_ : helper == Helper::Codes ? codes_ : passwords_;
    }
    void join() {
        for (asio::thread_pool* threads : {&files_, &codes_, &passwords_})
            threads->join();
    }

private:
    asio::thread_pool files_{2}, codes_{1}, passwords_{2};
};

} // namespace

struct Server::State : Host {
    Hall hall;
    std::time_t lastLook = 0; // for what is due, by the hall's clock
    std::string file;         // "" for memory
    HallLock hallLock;        // of the file
    std::string lockFile() const { return file + ".lock"; }
    bool isAwaited() const { return !file.empty() && HallLock::isAwaited(lockFile()); } // by another program
    // With the file: see tellTrouble().
    std::optional<std::chrono::steady_clock::time_point> lastTrouble;

    std::unique_ptr<Host> front; // see putBefore()
    Connections connections{*this};
    asio::steady_timer rest{connections.context()};  // before the next try to take the hall over
    asio::steady_timer pulse{connections.context()}; // of those who live in the hall
    bool isOpen = false;                             // from start() to stop()
    std::function<void()> onFinished;                // when no round is running or read any more
    // Somebody at a table, since then.
    std::optional<std::chrono::steady_clock::time_point> lastThere;
    std::thread thread;
    std::optional<Helpers> helpers;
    std::atomic<unsigned short> port = 0;

    std::function<void(const std::string&)> onComplaint;
    mutable std::mutex mutex; // of the hall, while a request is answered

    tables::HallPlayers players{[this](const std::function<void(Hall&)>& task) {
        const std::lock_guard lock(mutex);
        visit([&] { task(hall); });
    }};
    landlord::Service landlord{players, tables::zonesOf(hall.world, {landlord::NormalGame, landlord::WildcardGame}),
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

    void tellTrouble(const std::string& what);
    void complain(const std::string& what);
    void complain(const Request& request, const std::string& what) {
        complain(request.method + " " + request.place() + ": " + what);
    }
    void checkKeys(const Request& request, const RequestKeys& keys);
    Reply route(const Request& request);
    Reply answerAtOnce(const Request& request);
    Reply work(const Request& request, const Reply& reply);

    std::size_t longestBody(const Request& request) override;
    asio::awaitable<std::optional<Reply>> answer(const Request& request) override;
    std::optional<SocketService> socketFor(const Request& request) override;
    std::int64_t signedIn(const std::string& session) override { return players.signedIn(session); }

    bool open(unsigned short wantedPort);
    bool listen(unsigned short wantedPort);
    void openStore();
    void visit(const std::function<void()>& task);
    void doWhatIsDue();

    bool isPlaying() const { return landlord.isPlaying() || poker.isPlaying(); }
    bool showsResult() const { return landlord.showsResult() || poker.showsResult(); }
    void lookWhetherFinished();

    asio::awaitable<void> serve();
    asio::awaitable<void> waitForLock();
    asio::awaitable<void> live();
};

// Each player runs into it, again and again. It is told once, until all has gone well for a while.
void Server::State::tellTrouble(const std::string& what) {
    constexpr std::chrono::minutes Recovery(5);
    const auto now = std::chrono::steady_clock::now();
    const auto before = std::exchange(lastTrouble, now);
    if (!before || now - *before > Recovery) terminal().warn("hall: " + file + ": " + what);
}

void Server::State::complain(const std::string& what) {
    if (onComplaint) onComplaint(what);
    terminal().complain("hall: " + what);
}

void Server::State::checkKeys(const Request& request, const RequestKeys& keys) {
    std::set<std::string, std::less<>> unexpected;
    for (const auto& [key, value] : request.values)
        unexpected.insert(key);
    for (const RequestKey& key : keys)
        if (!unexpected.erase(std::string(key.name)) && !key.isOptional)
            complain(request, "no " + std::string(key.name));
    constexpr std::size_t MostNamed = 3; // they may be thousands
    for (const std::string& key : unexpected | std::views::take(MostNamed))
        complain(request, "unexpected " + key);
}

std::size_t Server::State::longestBody(const Request& request) {
    std::string id;
    const Route* route = findRoute(request, id);
    const bool isLong = route && route->longestBody > LongestForm && players.signedIn(request.anySession()) != 0;
    return isLong ? route->longestBody : LongestForm;
}

Reply Server::State::route(const Request& request) {
    Call call{request, hall, {}, nullptr, request.anySession()};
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
    return fulfil(*route, call);
}

Reply Server::State::answerAtOnce(const Request& request) {
    const std::lock_guard lock(mutex);
    try {
        Reply reply;
        visit([&] { reply = route(request); });
        return reply;
    } catch (const DiskError&) { // which visit() has told
        return refuse(500);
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

// What becomes of matches that begin or have ended, and of gifts that nobody has taken.
void Server::State::doWhatIsDue() {
    const std::time_t now = hall.now();
    if (std::exchange(lastLook, now) == now) return;
    tellOfMatches(hall);
    returnGifts(hall);
}

// One change of the store. It reads the accounts anew, so nothing is left of one that failed. What it has to tell goes
// out once it is kept.
void Server::State::visit(const std::function<void()>& task) {
    hall.accounts.forget();
    hall.chats.forget();
    try {
        hall.store.transact([&] {
            doWhatIsDue();
            task();
            hall.accounts.write();
        });
    } catch (const DiskError& error) {
        tellTrouble(error.what() + std::string("; nobody can sign in or is dealt cards until this is mended"));
        throw;
    }
    hall.chats.deliver();
}

void Server::State::openStore() {
    hall.store.open(file);
    hall.files.open(std::filesystem::path(file).replace_extension(".files"));
    hall.store.transact([this] { tables::callOffRounds(hall); });
    hall.openedAt = hall.now();
    const std::string before = std::filesystem::path(file).replace_extension(".json");
    if (!std::filesystem::exists(before)) return;
    try {
        visit([&] {
            if (hall.accounts.isEmpty()) hall.accounts.takeOver(before);
        });
    } catch (const std::exception& error) { // somebody may mend it
        terminal().warn("hall: " + before + ": " + error.what() + "; its accounts are not taken over");
    }
}

bool Server::State::listen(unsigned short wantedPort) {
    if (!connections.listen(wantedPort)) return false;
    port = connections.port();
    hall.address = "http://127.0.0.1:" + std::to_string(port);
    hall.world.openRooms("ws://127.0.0.1:" + std::to_string(port));
    return true;
}

// Opens the hall in this program. Where others may wait for it, it goes on at its last port.
bool Server::State::open(unsigned short wantedPort) {
    if (file.empty()) return listen(wantedPort);
    try {
        openStore();
    } catch (const std::exception& error) {
        tellTrouble(error.what());
        return false;
    }
    if (!(wantedPort == 0 && hallLock.lastPort() != 0 && listen(hallLock.lastPort())) && !listen(wantedPort))
        return false;
    hallLock.tell(port);
    return true;
}

// Another program runs this hall. When it ends, this one opens it at the same port, so that nobody has to look for it.
// Where that fails it tries again, less and less often: somebody may mend what is wrong, or run the hall himself.
asio::awaitable<void> Server::State::waitForLock() {
    constexpr std::chrono::milliseconds Shortest(50);
    constexpr std::chrono::milliseconds Longest(10'000);
    for (std::chrono::milliseconds pause = Shortest;;) {
        boost::system::error_code error;
        rest.expires_after(pause);
        co_await rest.async_wait(asio::redirect_error(asio::use_awaitable, error));
        if (!isOpen) co_return;
        if (!hallLock.take(lockFile())) {
            pause = Shortest;
            continue;
        }
        const std::lock_guard lock(mutex);
        if (open(port)) break;
        hallLock.leave();
        hallLock.wait(lockFile());
        pause = std::min(2 * pause, Longest);
    }
    terminal().warn("hall: this program runs it now, and prints the codes for phones");
    co_await serve();
}

asio::awaitable<void> Server::State::serve() {
    spawn(connections.context(), "the life of the house", live());
    co_await connections.accept();
}

// Who has just left a table for the lobby asks for what he sees there: only then another program goes on with the hall.
void Server::State::lookWhetherFinished() {
    constexpr std::chrono::seconds ToSeeTheLobby(3);
    if (!onFinished) return;
    const auto now = std::chrono::steady_clock::now();
    const bool isAnybodyThere = isPlaying() || showsResult();
    if (isAnybodyThere) lastThere = now;
    if (isAnybodyThere || (lastThere && now - *lastThere < ToSeeTheLobby && isAwaited())) return;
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
        } catch (const DiskError&) {              // which visit() has told
        } catch (const std::exception& failure) { // the next moment may be a better one
            complain(failure.what());
        }
    }
}

std::optional<SocketService> Server::State::socketFor(const Request& request) {
    const std::string path = request.place();
    if (path == "/room/landlord") return landlord.sockets();
    if (path.starts_with("/room/poker/")) return poker.sockets();
    if (path == "/socket/json/im/0") return chatLines.sockets();
    return {};
}

asio::awaitable<std::optional<Reply>> Server::State::answer(const Request& request) {
    const Reply reply = answerAtOnce(request);
    if (!reply.work) co_return reply;
    // Not by co_spawn(): there, what is done waits once more for the helper, behind all that he was asked for since.
    Reply done;
    asio::steady_timer end(connections.context(), asio::steady_timer::time_point::max());
    asio::post((*helpers)[reply.helper], [&] {
        done = work(request, reply);
        asio::post(connections.context(), [&] { end.cancel(); });
    });
    boost::system::error_code cancelled;
    co_await end.async_wait(asio::redirect_error(asio::use_awaitable, cancelled));
    co_return done;
}

Server::Server()
    : state_(std::make_unique<State>()) {
    state_->hall.chats.tell = [this](const Chats::News& news) { state_->chatLines.tell(news); };
    state_->hall.leaveTables = [this](const std::string& session) { state_->connections.leaveTables(session); };
    state_->hall.accounts.onSignOut = [this](const std::string& session) {
        state_->chatLines.end(session);
        state_->hall.leaveTables(session);
    };
    state_->hall.change = [this](const std::function<void()>& task) { visit([&](Hall&) { task(); }); };
    state_->hall.chats.playersThere = [this] { return state_->chatLines.playersThere(); };
}

Server::~Server() { stop(); }

bool Server::start(unsigned short port) {
    State& state = *state_;
    state.lastTrouble.reset();
    const std::string lock = state.lockFile();
    if (!state.file.empty()) {
        const std::filesystem::path folder = std::filesystem::absolute(state.file).parent_path();
        std::error_code error;
        std::filesystem::create_directories(folder, error);
        if (error) {
            terminal().warn("hall: there can be no folder " + folder.string() + ": " + error.message());
            return false;
        }
    }
    const bool runsHere = state.file.empty() || state.hallLock.take(lock);
    if (runsHere) {
        if (!state.open(port)) {
            state.hallLock.leave();
            return false;
        }
    } else if (errno != EWOULDBLOCK) {
        terminal().warn("hall: " + lock + ": " + std::strerror(errno));
        return false;
    } else if ((state.port = HallLock::waitForPort(lock)) == 0) {
        terminal().warn("hall: " + state.file + ": nobody can be reached who runs it");
        return false;
    } else {
        state.hallLock.wait(lock);
        terminal().warn("hall: another program runs it, and prints the codes for phones");
    }
    state.isOpen = true;
    state.landlord.start();
    state.poker.start();
    state.connections.context().restart();
    state.helpers.emplace();
    spawn(state.connections.context(), "the hall", runsHere ? state.serve() : state.waitForLock());
    state.thread = std::thread([&state] { state.connections.context().run(); });
    return true;
}

void Server::stop() {
    if (!state_->thread.joinable()) return;
    asio::post(state_->connections.context(), [this] {
        state_->isOpen = false;
        state_->rest.cancel();
        state_->pulse.cancel();
        state_->connections.close();
        state_->connections.context().stop(); // a late reply is not waited for
    });
    state_->thread.join();
    state_->helpers->join(); // what they do is for connections that are still known
    state_->connections.context().restart();
    state_->connections.context().poll(); // the connections take note of their end
    state_->landlord.stop();
    state_->poker.stop();
    if (state_->file.empty()) return;
    state_->hall.store.close();
    state_->hallLock.leave();
}

bool Server::isPlaying() const { return state_->isPlaying(); }

void Server::finish(std::function<void()> then) {
    const auto isAwaited = [state = state_.get()] { return state->isAwaited(); };
    state_->landlord.finish(isAwaited);
    state_->poker.finish(isAwaited);
    asio::post(state_->connections.context(), [this, then = std::move(then)] {
        state_->onFinished = then;
        state_->lookWhetherFinished();
    });
}

unsigned short Server::port() const { return state_->port; }

std::string Server::url() const { return "http://127.0.0.1:" + std::to_string(state_->port); }

void Server::keepIn(const std::string& file) { state_->file = file; }

void Server::setPatience(double seconds) {
    state_->connections.patience = std::chrono::milliseconds(int(seconds * 1000));
}

landlord::Service& Server::landlord() { return state_->landlord; }
poker::Service& Server::poker() { return state_->poker; }
ChatLines& Server::chatLines() { return state_->chatLines; }

void Server::visit(const std::function<void(Hall&)>& task) {
    const std::lock_guard lock(state_->mutex);
    state_->visit([&] { task(state_->hall); });
}

void Server::putBefore(const std::function<std::unique_ptr<Host>(Host&)>& make) {
    state_->front = make(*state_);
    state_->connections.setHost(*state_->front);
}

void Server::hearComplaints(std::function<void(const std::string&)> hear) { state_->onComplaint = std::move(hear); }

} // namespace hall
