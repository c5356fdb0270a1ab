// The hall server: somebody for the client to talk to, under ./run and in tests.
//
// It answers the REST services on one loopback port, from a world that stands in hall/world/. A test starts it inside
// its own process, tells it to misbehave, and asks afterwards what the client sent and what was wrong with it:
//
//     hall::Server server;
//     server.watch();
//     server.start();
//     director->httpBaseUrl = server.url();
//     server.misbehave("/rest/game2/data", hall::Fault::refuse(500));
//     ...
//     EXPECT_THAT(server.complaints(), IsEmpty());
#pragma once

#include "hall/Message.h"
#include "hall/Socket.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace hall {

struct Hall; // all that it knows: hall/Hall.h

// How a reply goes wrong.
struct Fault {
    enum class Kind { Late, Refused, Cut, Nonsense } kind;
    int status = 200;
    double seconds = 0;
    std::string body;

    static Fault late(double seconds) { return {Kind::Late, 200, seconds, {}}; }
    static Fault refuse(int status) { return {Kind::Refused, status, 0, {}}; }
    static Fault cut() { return {Kind::Cut, 200, 0, {}}; }
    static Fault answer(std::string body) { return {Kind::Nonsense, 200, 0, std::move(body)}; }
};

class ChatLines;
namespace landlord {
class Service;
}
namespace poker {
class Service;
}

class Server {
public:
    Server();
    ~Server(); // stops

    // Port 0 takes a free one. False when the port is taken or the file of keepIn() cannot be used.
    bool start(unsigned short port = 0);
    // Cuts every connection. The server may start again, on its old port too.
    void stop();
    unsigned short port() const;
    std::string url() const; // "http://127.0.0.1:<port>"

    // Keeps the hall in this file from start to start; without one it is in memory. Accounts from the time before are
    // taken over from "<file>.json" in place of "<file>.db". Set before start().
    //
    // Only one program runs the hall of a file. In another one start() joins that hall, and url() leads there. When the
    // first program ends, one of the others goes on in its place within a moment: at the same address, with the same
    // accounts and sessions. Connections are cut then, and what is not in the store is lost: phone codes, open tables.
    void keepIn(const std::string& file);

    // Whether this program runs the hall and somebody's round is running in it.
    bool isPlaying() const;
    // Lets no new round begin, and calls `then` once none is running and everybody has had some seconds to read how his
    // has ended, on a thread of the hall: at once when there was none, or when another program runs the hall. The hall
    // goes on until stop(), which `then` must not call itself.
    void finish(std::function<void()> then);

    // A connection on which no request begins for so long is closed. A long body or reply may take its time, as long as
    // 4 KB of it pass each second; an open WebSocket may be silent. Set before start().
    void setPatience(double seconds);

    // The next `times` requests to this path go wrong.
    void misbehave(const std::string& path, Fault fault, int times = 1);
    // Answers this path itself from now on, whatever the routes say; without a handler the routes answer again.
    void answer(const std::string& path, std::function<Reply(const Request&)> handler);
    // Takes the WebSockets of this path, or of all paths below one that ends with "/"; what follows a ";" in their
    // address does not count.
    void answerSockets(const std::string& path, SocketService service);
    // Runs a task on what the hall knows, between two requests: a table books its scores, a test moves the clock. What
    // it changes in the store is kept as a whole, or not at all when it throws. From any thread; a task does not call
    // the server.
    void visit(const std::function<void(Hall& hall)>& task);

    // The rooms in which the landlord game is played, and the games of the poker family.
    landlord::Service& landlord();
    poker::Service& poker();
    // The lines over which players chat.
    ChatLines& chatLines();
    // Remembers what comes in from now on. Nobody else's hall does: there are passwords in it.
    void watch();
    // What came in since then, oldest first; all of it, or that of one path.
    std::vector<Request> requests(const std::string& path = {}) const;
    // Requests that no client of ours should send: unknown paths, unexpected or missing keys.
    std::vector<std::string> complaints() const;
    // The code that was sent to a phone, "" when none was.
    std::string phoneCode(const std::string& number) const;

private:
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace hall
