// The lines over which clients chat: a WebSocket for each chat screen that is open. Its frames are JSON objects, whose
// "b" says what they are.
#pragma once

#include "hall/Socket.h"
#include "hall/people/Chats.h"

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace hall {

class ChatLines {
public:
    // Runs a task on the hall, as one change of its store. May throw.
    using Visit = std::function<void(const std::function<void(Hall& hall)>& task)>;
    using Complain = std::function<void(const std::string& what)>;

    ChatLines(Visit visit, Complain complain)
        : visit_(std::move(visit))
        , complain_(std::move(complain)) {}

    // Answers the players' sockets; a session stands in their address, behind ";jsessionid=".
    SocketService sockets();

    // As when the network goes away, for everybody.
    void cut();

    // Whoever signs out neither reads nor writes any more.
    void end(const std::string& session);

    // From any thread.
    void tell(const Chats::News& news);
    std::vector<int> playersThere() const;

private:
    struct Line {
        std::shared_ptr<Socket> socket;
        int player = 0;
        std::string session;
        std::string chat; // that is open on the screen, by its player's key
    };

    void open(std::shared_ptr<Socket> socket, const std::string& session);
    void receive(Socket& socket, const std::string& text);
    void openChat(const Socket& socket, const std::string& key);
    Line lineOf(const Socket& socket) const; // its player is 0 when it has ended

    const Visit visit_;
    const Complain complain_;
    mutable std::mutex mutex_; // of the lines
    std::map<const Socket*, Line> lines_;
    std::set<std::pair<int, const Socket*>> players_; // whose lines they are
};

} // namespace hall
