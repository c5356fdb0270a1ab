// The hall server: somebody for the client to talk to.
//
// It answers the REST services on one loopback port, from a world that stands in hall/world/. Tests and the walk start
// it inside their own process, as a Rehearsal.
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace hall {

struct Hall; // all that it knows: hall/Hall.h

class ChatLines;
class Host; // hall/Connections.h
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
    //
    // Where another program waits for this hall, nobody is sent away for that: rounds begin until the last player has
    // left the tables.
    void finish(std::function<void()> then);

    // A connection on which no request begins for so long is closed. A long body or reply may take its time, as long as
    // 4 KB of it pass each second; an open WebSocket may be silent. Set before start().
    void setPatience(double seconds);

    // Runs a task on what the hall knows, between two requests: a table books its scores, a test moves the clock. What
    // it changes in the store is kept as a whole, or not at all when it throws. From any thread; a task does not call
    // the server.
    void visit(const std::function<void(Hall& hall)>& task);

    // The rooms in which the landlord game is played, and the games of the poker family.
    landlord::Service& landlord();
    poker::Service& poker();
    // The lines over which players chat.
    ChatLines& chatLines();

protected:
    // Lets somebody stand between the hall and those who call. Before start().
    void putBefore(const std::function<std::unique_ptr<Host>(Host& hall)>& make);
    // Hears of requests that no client of ours should send, on any thread. Before start().
    void hearComplaints(std::function<void(const std::string& complaint)> hear);

private:
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace hall
