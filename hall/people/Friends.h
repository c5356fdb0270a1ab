// Who is whose friend. A friendship is mutual, and before it stands a request that waits for an answer. Players of the
// house have friends as well.
#pragma once

#include "hall/Store.h"

#include <string>
#include <vector>

namespace hall {

class Friends {
public:
    struct Request {
        int from = 0;
        std::string greeting;
    };

    explicit Friends(Store& store)
        : store_(store) {}

    std::vector<int> of(int player) const; // the newest first
    bool areFriends(int one, int other) const;

    // What waits for the player's answer, the newest first.
    std::vector<Request> requestsTo(int player) const;
    bool hasAsked(int from, int to) const;
    // A second request only brings the new greeting. Who asks back is a friend at once.
    void request(int from, int to, const std::string& greeting);
    // False when nobody has asked.
    bool accept(int player, int from);
    bool refuse(int player, int from);
    // False when they were no friends.
    bool end(int one, int other);

private:
    Store& store_;
};

} // namespace hall
