// A poker table whose room says what the test wants, and nothing else.
#pragma once

#include "framework/JsonUtil.h"
#include "poker/PokerTest.h"

#include <mutex>

// Takes the place of the hall's room: the test sends each message itself and counts what the
// player answers. The socket's callbacks and the test both use room_ and heard_, so each access
// holds mutex_.
class ScriptedTable : public PokerTest {
protected:
    // Who has the position 1 at a table for three, with others on 2 and 3.
    void sitDown(engine::Size pixels = {1334, 750}) {
        // The answer has to be set before openTable(), which makes the connection. The greeting
        // goes out as soon as the socket opens, and the join follows once the start button is
        // there.
        server.answerSockets("/room/poker/", {[this](std::shared_ptr<hall::Socket> socket, const hall::Request&) {
                                                  const std::lock_guard lock(mutex_);
                                                  room_ = std::move(socket);
                                                  room_->send(R"({"b": 2, "O": 23, "P": 1, "Q": 10, "4": 15})");
                                              },
                                              [this](hall::Socket&, const std::string& message, bool) {
                                                  const std::lock_guard lock(mutex_);
                                                  const rapidjson::Document said = JsonUtil::getDocument(message);
                                                  ++heard_[PokerMessageCode(JsonUtil::getInt(said, "b"))];
                                              },
                                              {}});
        openTable(ThreePlayers, pixels);
        say(ownJoin());
    }
    // What is given as more lands behind the user's id and before the closing brace, so it has to
    // begin with a comma.
    static std::string ownJoin(const std::string& more = "") {
        return R"({"b": 0, "e": 1, "F": 3, "J": 54, "l": 17, "f": [{"e": 2, "g": 7}, {"e": 3, "g": 8}], "g": )" +
               std::to_string(session()->user.id) + more + "}";
    }
    // There is no room_ until the socket has opened, so this may be called only after sitDown().
    void say(const std::string& message) {
        const std::lock_guard lock(mutex_);
        room_->send(message);
    }

    // How often the player has said it.
    int heard(PokerMessageCode code) {
        // A code that was never heard gets an entry of 0 here, so asking for it is no error.
        const std::lock_guard lock(mutex_);
        return heard_[code];
    }

private:
    std::mutex mutex_;
    std::map<PokerMessageCode, int> heard_;
    std::shared_ptr<hall::Socket> room_;
};
