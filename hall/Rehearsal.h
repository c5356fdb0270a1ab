// The hall for tests and for the walk. It misbehaves when it is told to, gives answers that somebody has made up, and
// remembers what came in and what was wrong with it:
//
//     hall::Rehearsal server;
//     server.start();
//     director->httpBaseUrl = server.url();
//     server.misbehave("/rest/game2/data", hall::Fault::refuse(500));
//     ...
//     EXPECT_THAT(server.complaints(), IsEmpty());
//
// Whoever moves the client's clock by himself lets it stand until the hall has answered: see letPass().
#pragma once

#include "hall/Message.h"
#include "hall/Server.h"
#include "hall/Socket.h"

#include <functional>
#include <string>
#include <vector>

namespace hall {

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

class Rehearsal : public Server {
public:
    Rehearsal();

    // The next `times` requests to this path go wrong.
    void misbehave(const std::string& path, Fault fault, int times = 1);
    // Answers this path itself from now on, whatever the hall says; without a handler the hall answers again.
    void answer(const std::string& path, std::function<Reply(const Request&)> handler);
    // Takes the WebSockets of this path, or of all paths below one that ends with "/"; what follows a ";" in their
    // address does not count.
    void answerSockets(const std::string& path, SocketService service);

    // From now on nobody hears what the hall says, but what becomes of it here: the bodies of its answers, and the
    // words on lines that open later. Called on any thread. This may go on for hours, so requests are remembered no
    // more.
    void distort(std::function<std::string(const std::string& words)> distortion);

    // What came in, oldest first; all of it, or that of one path.
    std::vector<Request> requests(const std::string& path = {}) const;
    // Requests that no client of ours should send: unknown paths, unexpected or missing keys.
    std::vector<std::string> complaints() const;
    // The code that was sent to a phone, "" when none was.
    std::string phoneCode(const std::string& number);

    // As for any hall. Nobody is answered before the task has ended.
    void visit(const std::function<void(Hall& hall)>& task);

    // Runs a frame of the client in this program, whose clock stands until all has arrived that is on its way between
    // the two. It does not wait for what is held back on purpose: late replies, and all of them during a visit.
    //
    // HALL_PAUSE says how many seconds each answer takes. Nobody should notice. With 0 a frame also ends with its
    // answers, as when the hall is quicker than whatever comes next.
    void letPass(const std::function<void()>& frame);

private:
    void await();

    class Stage;
    Stage* stage_ = nullptr; // the hall owns it
    bool isVisited_ = false;
    bool isStuck_ = false; // since somebody has waited in vain
};

} // namespace hall
