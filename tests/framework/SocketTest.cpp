/*
 * Connects JsonWebSocket to a Rehearsal server and checks what its listeners hear. open() writes
 * states, as numbers, and messages, as JSON text, into the one list heard, so that a single
 * comparison also covers their order. Events arrive while frames run, so a test waits for a number
 * of entries before it compares.
 */
#include "Screens.h"

#include "framework/JsonUtil.h"
#include "hall/Rehearsal.h"

#include <gmock/gmock.h>

#include <atomic>

using qel::WebSocketState;
using testing::ElementsAre;

namespace {

class Sockets : public Screens {
protected:
    Sockets() { EXPECT_TRUE(hall.start()); }

    // Swaps the leading "http" of the server's address for "ws" and keeps the rest.
    std::string address(const std::string& path) const { return "ws" + hall.url().substr(4) + path; }
    std::unique_ptr<qel::JsonWebSocket> open(const std::string& url) {
        return director()->initWebsocket(
            url, [this](WebSocketState state, qel::JsonWebSocket*) { heard.push_back(std::to_string(int(state))); },
            [this](rapidjson::Document& doc) { heard.push_back(JsonUtil::docToString(doc)); });
    }
    bool waitFor(std::size_t count) {
        return frameUntil([&] { return heard.size() >= count; });
    }

    std::vector<std::string> heard; // messages, and the numbers of states
    hall::Rehearsal hall;
};

} // namespace

TEST_F(Sockets, BringObjectsAndTellWhatIsNone) {
    hall::SocketService service;
    service.received = [](hall::Socket& socket, const std::string& data, bool) {
        socket.sendBinary("{\"c\": 2}");
        for (const char* text : {"[1,2]", "x", ""})
            socket.send(text);
        socket.send(data);
    };
    hall.answerSockets("/chat", service);
    const auto socket = open(address("/chat;jsessionid=1"));
    ASSERT_TRUE(waitFor(1));
    rapidjson::Document doc(rapidjson::kObjectType);
    JsonUtil::add(doc, "a", "春");
    EXPECT_TRUE(socket->sendMessage(doc));
    ASSERT_TRUE(waitFor(6));
    // After the 1 of the opening, the binary message is read like a text. "[1,2]" is JSON but no
    // object and gives 5, "x" and the empty text do not parse and give 4 each, and the connection
    // survives all three.
    EXPECT_THAT(heard, ElementsAre("1", "{\"c\":2}", "5", "4", "4", "{\"a\":\"春\"}"));
}

TEST_F(Sockets, OpenAgainForTheSameListener) {
    std::atomic<int> times = 0;
    hall::SocketService service;
    service.opened = [&](std::shared_ptr<hall::Socket> socket, const hall::Request&) {
        if (++times == 1)
            socket->close();
        else
            socket->send("{}");
    };
    hall.answerSockets("/chat", service);
    director()->webSocketBaseUrl = address("");
    const auto socket = open("/chat");
    ASSERT_TRUE(waitFor(2));
    // The same object connects again and keeps its callbacks: 1 and 2 come from the connection
    // that the server closed, the second 1 and the message from this one.
    ASSERT_TRUE(socket->open());
    ASSERT_TRUE(waitFor(4));
    EXPECT_THAT(heard, ElementsAre("1", "2", "1", "{}"));
}

TEST_F(Sockets, MayBeLetGoByTheirOwnListener) {
    std::atomic<bool> isClosed = false;
    hall::SocketService service;
    service.closed = [&](hall::Socket&) { isClosed = true; };
    hall.answerSockets("/chat", service);
    std::unique_ptr<qel::JsonWebSocket> socket;
    // The first event destroys the socket from within its own callback. It must not come before
    // initWebsocket() has returned, or the assignment would fill the pointer again.
    socket = director()->initWebsocket(address("/chat"), [&](auto...) { socket.reset(); }, {});
    EXPECT_TRUE(frameUntil([&] { return isClosed.load(); }));
    EXPECT_FALSE(socket);
    // Ends the server while isClosed still exists, as the closed handler writes to it.
    hall.stop();
}

TEST_F(Sockets, TellARefusal) {
    const auto socket = open("ws://127.0.0.1:1");
    ASSERT_TRUE(waitFor(2));
    EXPECT_THAT(heard, ElementsAre("3", "2"));
}
