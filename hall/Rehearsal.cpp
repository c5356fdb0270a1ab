/*
 * Puts a Stage in front of the hall, through which requests and WebSockets pass on their way in.
 * There replies are delayed, replaced or distorted as a test has ordered, and requests are
 * remembered; each line is wrapped so that its words are counted in Talks. await() compares these
 * counts, and the number of replies held back, with what the client in the same program reports,
 * and so finds out whether anything is still on its way. Tests and the threads of the server share
 * the Stage's lists, so these are touched only under its mutex.
 */
#include "hall/Rehearsal.h"

#include "engine/net/Transfers.h"
#include "engine/net/WebSocket.h"
#include "hall/Connections.h"
#include "hall/Routes.h"

#include <boost/asio/steady_timer.hpp>
#include <boost/asio/this_coro.hpp>
#include <boost/asio/use_awaitable.hpp>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <exception>
#include <map>
#include <mutex>
#include <thread>

namespace hall {

namespace asio = boost::asio;

namespace {

// How long await() lets the clock stand before it gives up.
constexpr auto Patience = std::chrono::seconds(10);

// Seconds before each answer; negative when HALL_PAUSE does not say.
double pause() {
    const char* seconds = std::getenv("HALL_PAUSE");
    // atof() makes 0 of a text that is no number, so such a HALL_PAUSE counts as quick. Only an
    // unset one gives -1.
    return seconds ? std::atof(seconds) : -1;
}
bool isQuick() { return pause() == 0; }

asio::awaitable<void> wait(double seconds) {
    const std::chrono::milliseconds time(int(seconds * 1000));
    asio::steady_timer timer(co_await asio::this_coro::executor, time);
    co_await timer.async_wait(asio::use_awaitable);
}

// What has been said on the lines that are open, as the hall sees it.
class Talks {
public:
    struct Talk {
        bool isOpen = false;
        bool isAsking = false; // and waits for the answer
        // Words of the hall to the client, whereas `heard` counts those of the client that the
        // service has dealt with.
        int said = 0;
        int heard = 0;
        std::chrono::steady_clock::time_point endOfRest{};
    };

    // Has to come before the service learns of the line, as change() ignores lines it does not
    // know and the first words would go uncounted.
    void begin(const Socket& line) {
        const std::lock_guard lock(mutex_);
        talks_[&line] = {};
    }
    void change(const Socket& line, const std::function<void(Talk&)>& change) {
        const std::lock_guard lock(mutex_);
        // A service may still use a line that has ended. That must not bring its entry back, or
        // the counts would never match the client's again.
        if (const auto talk = talks_.find(&line); talk != talks_.end()) change(talk->second);
    }
    void end(const Socket& line) {
        const std::lock_guard lock(mutex_);
        talks_.erase(&line);
    }

    // Whether something is on its way between these lines and those of the client, who knows the hall by that address.
    bool isGoingOn(const std::string& address) const {
        // Taken before the hall's own counts. What the client says in between makes the numbers
        // differ, which only means another look: 3 said and 2 heard is still going on.
        const engine::WebSocket::Talk client = engine::WebSocket::talk(address);
        int lines = 0, said = 0, heard = 0;
        {
            const std::lock_guard lock(mutex_);
            for (const auto& [line, talk] : talks_) {
                // One resting line ends the waiting for all of them: its words would not be heard
                // before the rest is over, and the client's clock would stand all that time.
                if (talk.endOfRest > std::chrono::steady_clock::now()) return false; // the hall does not listen
                if (talk.isAsking) return true;
                // A line counts only once its service has opened it. Until then the client may
                // have one more, and that difference keeps await() waiting.
                lines += talk.isOpen;
                said += talk.said;
                heard += talk.heard;
            }
        }
        // Whatever the hall answers is said before it counts a word as heard. So the client's ears come last.
        return lines != client.lines || heard != client.said || engine::WebSocket::talk(address).heard != said;
    }

private:
    mutable std::mutex mutex_;
    // The addresses serve as keys only and are not followed, so an entry does not keep its line
    // alive.
    std::map<const Socket*, Talk> talks_;
};

using Distortion = std::function<std::string(const std::string& words)>;

// A line whose words are counted. Services may hold it for longer than the hall stands.
class CountedLine final : public Socket {
public:
    CountedLine(std::shared_ptr<Socket> line, std::shared_ptr<Talks> talks, Distortion distortion)
        : line_(std::move(line))
        , talks_(std::move(talks))
        , distortion_(std::move(distortion)) {}

    void send(const std::string& text) override {
        // Counted before it is sent. The other way round, a word could be on its way while both
        // sides still have equal numbers, and await() would let the clock go on too early.
        count();
        line_->send(distortion_ ? distortion_(text) : text);
    }
    void sendBinary(const std::string& bytes) override {
        count();
        line_->sendBinary(distortion_ ? distortion_(bytes) : bytes);
    }
    void ask() override {
        // Set before the question leaves, as the answer may come on another thread at once; set
        // later, the flag could stay up after the answer.
        talks_->change(*this, [](Talks::Talk& talk) { talk.isAsking = true; });
        line_->ask();
    }
    void close() override { line_->close(); }
    void cut() override { line_->cut(); }
    bool hasSaidGoodbye() const override { return line_->hasSaidGoodbye(); }
    void rest(std::chrono::seconds time) override {
        talks_->change(*this, [&](Talks::Talk& talk) { talk.endOfRest = std::chrono::steady_clock::now() + time; });
        line_->rest(time);
    }

private:
    void count() {
        talks_->change(*this, [](Talks::Talk& talk) { ++talk.said; });
    }

    const std::shared_ptr<Socket> line_;
    // Shared, since a line can outlive the Stage that made it.
    const std::shared_ptr<Talks> talks_;
    const Distortion distortion_;
};

// The same service, with each line counted while it is open.
SocketService counted(const SocketService& service, const std::shared_ptr<Talks>& talks, const Distortion& distortion) {
    // The line is made only when the socket opens, but all four functions need it, so they share a
    // place for it. They pass the counted line on instead of the socket they are given; otherwise
    // the service could speak past the counting. Each connection needs a call of its own, as there
    // is room for one line.
    const auto line = std::make_shared<std::shared_ptr<CountedLine>>();
    SocketService counted;
    counted.opened = [=](std::shared_ptr<Socket> socket, const Request& request) {
        *line = std::make_shared<CountedLine>(std::move(socket), talks, distortion);
        talks->begin(**line);
        if (service.opened) service.opened(*line, request);
        // Open only after the service is done with opening, so that its first words are already in
        // the count when the number of lines matches.
        talks->change(**line, [](Talks::Talk& talk) { talk.isOpen = true; });
    };
    counted.received = [=](Socket&, const std::string& data, bool binary) {
        if (service.received) service.received(**line, data, binary);
        // Counted after the service has dealt with it. Its reply is then in `said` before the
        // client's word stops being outstanding.
        talks->change(**line, [](Talks::Talk& talk) { ++talk.heard; });
    };
    counted.answered = [=](Socket&) {
        if (service.answered) service.answered(**line);
        talks->change(**line, [](Talks::Talk& talk) { talk.isAsking = false; });
    };
    counted.closed = [=](Socket&) {
        if (service.closed) service.closed(**line);
        // The service may still speak while it closes, so the counts go last.
        talks->end(**line);
    };
    return counted;
}

} // namespace

// Stands between the hall and those who call.
class Rehearsal::Stage final : public Host {
public:
    Stage(Server& server, Host& hall)
        : server_(server)
        , hall_(hall) {}

    std::size_t longestBody(const Request& request) override { return hall_.longestBody(request); }
    std::int64_t signedIn(const std::string& session) override { return hall_.signedIn(session); }

    // A fault changes only what the client gets to hear. The hall or the handler has dealt with
    // the request all the same, so a purchase whose reply is refused or cut has still been made.
    asio::awaitable<std::optional<Reply>> answer(const Request& request) override {
        const std::optional<Fault> fault = takeFault(request.place());
        const bool isLate = fault && fault->kind == Fault::Kind::Late;
        // From here until the wait is over await() leaves this request out; otherwise the client's
        // clock would stand until the late reply came.
        heldBack += isLate;
        const Handler handler = handlerFor(request.place());
        std::optional<Reply> reply;
        if (handler)
            reply = answerBy(handler, request);
        else
            reply = co_await hall_.answer(request);
        // Before the waits, so that requests() already shows a request whose reply is held back.
        remember(request);
        if (pause() > 0) co_await wait(pause());
        if (isLate) co_await wait(fault->seconds);
        // Lowered before the reply leaves, so await() waits for its arrival again.
        heldBack -= isLate;
        if (fault && fault->kind == Fault::Kind::Refused) reply = refuse(fault->status);
        if (fault && fault->kind == Fault::Kind::Nonsense) reply = Reply{fault->status, fault->body};
        // Without a reply there is nothing to distort below, whereas refusals and made-up bodies
        // are distorted like any other.
        if (fault && fault->kind == Fault::Kind::Cut) reply.reset();
        if (const Distortion distort = distortionNow(); distort && reply) reply->body = distort(reply->body);
        co_return reply;
    }

    std::optional<SocketService> socketFor(const Request& request) override {
        // A service of the test goes before the hall's. A path that neither knows is not
        // remembered.
        std::optional<SocketService> service = ownSocketFor(request.place());
        if (!service) service = hall_.socketFor(request);
        if (!service) return {};
        remember(request);
        // The line gets a copy of the distortion as it is now; a later distort() does not reach
        // it.
        return counted(*service, talks, distortionNow());
    }

    using Handler = std::function<Reply(const Request&)>;
    // Atomic because it is not under the mutex: answer() changes it while await() reads it from
    // another thread.
    std::atomic<std::size_t> heldBack = 0; // replies
    const std::shared_ptr<Talks> talks = std::make_shared<Talks>();

    std::mutex mutex; // of all that follows
    std::map<std::string, std::deque<Fault>> faults;
    std::map<std::string, Handler> handlers;
    std::map<std::string, SocketService> sockets;
    std::vector<Request> requests;
    std::vector<std::string> complaints;
    Distortion distortion;

private:
    // Returns a copy, so that the function runs without the lock and may take its time.
    // handlerFor() does the same.
    Distortion distortionNow() {
        const std::lock_guard lock(mutex);
        return distortion;
    }

    std::optional<Fault> takeFault(const std::string& path) {
        const std::lock_guard lock(mutex);
        const auto waiting = faults.find(path);
        // A queue that has run dry stays in the map, hence the second test.
        if (waiting == faults.end() || waiting->second.empty()) return {};
        Fault fault = std::move(waiting->second.front());
        waiting->second.pop_front();
        return fault;
    }

    Handler handlerFor(const std::string& path) {
        const std::lock_guard lock(mutex);
        const auto handler = handlers.find(path);
        // An empty handler that was set with Rehearsal::answer() comes back empty as well, and so
        // the hall answers again.
        return handler == handlers.end() ? nullptr : handler->second;
    }

    // In its turn, like every answer of the hall.
    Reply answerBy(const Handler& handler, const Request& request) {
        Reply reply;
        try {
            server_.visit([&](Hall&) { reply = handler(request); });
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s: %s\n", request.path.c_str(), error.what());
            // A handler that throws spoils its own request only.
            reply = refuse(500);
        }
        return reply;
    }

    std::optional<SocketService> ownSocketFor(const std::string& path) {
        const std::lock_guard lock(mutex);
        // The first match in the order of the map wins, not the longest: with "/a/" and "/a/b"
        // both set, "/a/b" goes to "/a/", which sorts first.
        const auto service = std::ranges::find_if(sockets, [&](const auto& known) {
            return path == known.first || (known.first.ends_with('/') && path.starts_with(known.first));
        });
        return service == sockets.end() ? std::nullopt : std::optional(service->second);
    }

    void remember(const Request& request) {
        const std::lock_guard lock(mutex);
        if (!distortion) requests.push_back(request);
    }

    Server& server_;
    Host& hall_;
};

Rehearsal::Rehearsal() {
    // putBefore() has to run this function before it returns, because hearComplaints() below
    // copies stage_. The server owns the Stage; stage_ only points to it.
    putBefore([this](Host& hall) {
        auto stage = std::make_unique<Stage>(*this, hall);
        stage_ = stage.get();
        return stage;
    });
    hearComplaints([stage = stage_](const std::string& complaint) {
        const std::lock_guard lock(stage->mutex);
        stage->complaints.push_back(complaint);
    });
}

void Rehearsal::misbehave(const std::string& path, Fault fault, int times) {
    const std::lock_guard lock(stage_->mutex);
    // Added behind what is waiting already: two late ones and then a refusal spoil three requests
    // in that order.
    stage_->faults[path].insert(stage_->faults[path].end(), std::size_t(times), fault);
}

void Rehearsal::answer(const std::string& path, std::function<Reply(const Request&)> handler) {
    const std::lock_guard lock(stage_->mutex);
    stage_->handlers[path] = std::move(handler);
}

void Rehearsal::answerSockets(const std::string& path, SocketService service) {
    const std::lock_guard lock(stage_->mutex);
    stage_->sockets[path] = std::move(service);
}

void Rehearsal::distort(Distortion distortion) {
    const std::lock_guard lock(stage_->mutex);
    stage_->distortion = std::move(distortion);
}

std::vector<Request> Rehearsal::requests(const std::string& path) const {
    const std::lock_guard lock(stage_->mutex);
    std::vector<Request> found;
    std::ranges::copy_if(stage_->requests, std::back_inserter(found), [&](const Request& request) {
        return path.empty() || request.path == path || request.place() == path;
    });
    return found;
}

std::vector<std::string> Rehearsal::complaints() const {
    const std::lock_guard lock(stage_->mutex);
    return stage_->complaints;
}

std::string Rehearsal::phoneCode(const std::string& number) {
    std::string code;
    // The visit of the base class, as no foreign task runs here that might call await().
    Server::visit([&](Hall& hall) { code = hall.phoneCodes.find(number); });
    return code;
}

void Rehearsal::visit(const std::function<void(Hall& hall)>& task) {
    Server::visit([&](Hall& hall) {
        isVisited_ = true;
        // Deletes nothing: it only resets the flag at the end of the block, also when the task
        // throws. While the flag is up await() returns at once, as nobody is answered before the
        // task has ended.
        const std::unique_ptr<bool, void (*)(bool*)> end(&isVisited_, [](bool* isVisited) { *isVisited = false; });
        task(hall);
    });
}

void Rehearsal::await() {
    // Drops the four letters of "http" and puts "ws" in their place, which is the address by which
    // the client knows its lines.
    const std::string address = "ws" + url().substr(4);
    const auto isAnswering = [&] {
        // With three transfers under way and one reply held back it waits, as 3 > 1; once only the
        // late one is left, 1 > 1 ends it.
        return engine::transfers().underWay() > stage_->heldBack || stage_->talks->isGoingOn(address);
    };
    if (isVisited_) return;
    const auto begin = std::chrono::steady_clock::now();
    for (int tries = 0; isAnswering(); ++tries) {
        // After one wait in vain the next calls look once and go on, instead of losing ten seconds
        // on each frame. The flag falls when nothing is on its way any more.
        if (isStuck_) return;
        // The first 50 looks only yield, as a sleep would slow down each frame whose answers are
        // nearly there.
        if (tries < 50) {
            std::this_thread::yield();
            continue;
        }
        std::this_thread::sleep_for(std::chrono::microseconds(100));
        if (std::chrono::steady_clock::now() - begin < Patience) continue;
        std::fprintf(stderr, "hall: somebody waits in vain, and the clock goes on\n");
        isStuck_ = true;
    }
    isStuck_ = false;
}

void Rehearsal::letPass(const std::function<void()>& frame) {
    // Takes in what earlier frames have asked for. What this frame asks is normally awaited before
    // the next one; only a quick hall has answered by its end.
    await();
    frame();
    if (isQuick()) await();
}

} // namespace hall
