// Who is whose friend. A friendship is mutual, and before it stands a request that waits for an answer. Players of the
// house have friends as well.
#pragma once

#include <string>
#include <vector>

namespace hall {

struct Hall;

class Friends {
public:
    struct Request {
        int from = 0;
        std::string greeting;
    };

    static constexpr int Most = 500; // of a player, as he is shown them all at once

    explicit Friends(Hall& hall)
        : hall_(hall) {}

    std::vector<int> of(int player) const; // the newest first
    bool areFriends(int one, int other) const;
    bool hasMost(int player) const;

    // What waits for the player's answer, the newest first.
    std::vector<Request> requestsTo(int player) const;
    bool hasAsked(int from, int to) const;
    // The customer service tells the other one of it. A second request only brings its greeting, if it has one. Who
    // asks back is a friend at once, and his greeting is his answer.
    void request(int from, int to, const std::string& greeting);
    // Makes a friend of who has asked for it. Their chat begins with his greeting and the answer, or a usual one. False
    // when he has not asked.
    bool accept(int player, int from, const std::string& answer = {});
    // These two are false when there is no such request: the player turns it down for today, or the other one takes it
    // back.
    bool refuse(int player, int from);
    bool forget(int player, int from);
    // False when they were no friends.
    bool end(int one, int other);

private:
    void announce(int from, int to);
    void endAnnouncement(int player, int from);

    Hall& hall_;
};

} // namespace hall
