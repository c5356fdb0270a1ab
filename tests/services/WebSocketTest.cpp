#include "services/Peers.h"
#include "support/EngineTest.h"

#include "engine/net/WebSocket.h"
#include "hall/Rehearsal.h"

#include <cstdlib>
#include <fstream>
#include <optional>

using engine::WebSocket;

namespace {

class WebSocketTest : public EngineTest {
protected:
    WebSocketTest() {
        server.answerSockets("/echo", {{},
                                       [](hall::Socket& peer, const std::string& data, bool binary) {
                                           if (data == "close")
                                               peer.close();
                                           else if (data == "cut")
                                               peer.cut();
                                           else if (binary)
                                               peer.sendBinary(data);
                                           else
                                               peer.send(data);
                                       },
                                       {}});
        server.start();
    }

    std::string echo() const { return "ws" + server.url().substr(4) + "/echo"; }

    // Writes down what happens, in words.
    WebSocket::Listener listener() {
        return {[this](WebSocket*) { events += "open "; },
                [this](WebSocket*, const std::string& data, bool binary) {
                    events +=
                        (binary ? "binary:" : "text:") + (data.size() < 20 ? data : std::to_string(data.size())) + " ";
                },
                [this](WebSocket*) { events += "closed "; }, [this](WebSocket*, int) { events += "error "; }};
    }

    bool waitFor(const std::string& end) {
        return frameUntil([&] { return events.ends_with(end + " "); });
    }

    hall::Rehearsal server;
    std::string events;
    WebSocket socket;
};

} // namespace

TEST_F(WebSocketTest, TalksAndOpensAgain) {
    EXPECT_FALSE(socket.send("nobody listens"));
    ASSERT_TRUE(socket.open(echo() + ";jsessionid=1?a=b", listener()));
    EXPECT_FALSE(socket.open(echo(), listener()));
    EXPECT_TRUE(socket.send("early")); // it waits for the connection
    EXPECT_TRUE(socket.sendBinary("bytes"));
    EXPECT_TRUE(socket.send(std::string(60'000, 'x')));
    ASSERT_TRUE(waitFor("text:60000"));
    EXPECT_EQ(events, "open text:early binary:bytes text:60000 ");

    // What was sent before an own close still arrives; what comes after it is not heard any more.
    socket.send("last");
    socket.close();
    EXPECT_FALSE(socket.send("late"));
    ASSERT_TRUE(waitFor("closed"));
    EXPECT_EQ(events, "open text:early binary:bytes text:60000 closed ");

    events.clear();
    ASSERT_TRUE(socket.open(echo(), listener()));
    socket.send("again");
    ASSERT_TRUE(waitFor("text:again"));
}

TEST_F(WebSocketTest, EveryAttemptEndsInOneClose) {
    using Then = RawPeer::Then;
    RawPeer nonsense("what?\r\n\r\n", Then::HangUp), silent("", Then::StaySilent);
    SecurePeer stranger;
    BrokenPeer broken;
    server.answer("/refused", [](const hall::Request&) { return hall::Reply{403}; });
    const struct {
        std::string address;
        std::string say;
        std::string events;
    } cases[] = {
        {"ws://127.0.0.1:1/", "", "error closed "},
        {echo().replace(echo().size() - 5, 5, "/refused"), "", "error closed "},
        {nonsense.address("ws"), "", "error closed "},
        {silent.address("ws"), "", "error closed "},
        {silent.address("wss"), "", "error closed "},
        {stranger.address("wss"), "", "error closed "},
        {echo(), "close", "open closed "},
        {echo(), "cut", "open error closed "},
        {broken.address("ws"), "", "open error closed "},
    };
    socket.setConnectTimeout(0.5);
    for (const auto& attempt : cases) {
        SCOPED_TRACE(attempt.address + " " + attempt.say);
        events.clear();
        ASSERT_TRUE(socket.open(attempt.address, listener()));
        if (!attempt.say.empty()) socket.send(attempt.say);
        EXPECT_TRUE(waitFor("closed"));
        EXPECT_EQ(events, attempt.events);
        EXPECT_EQ(socket.state(), WebSocket::State::Closed);
    }
    for (const char* address : {"", "http://127.0.0.1/", "ws://", "ws://a b/", "ws://host:port/", "ws://h/\r\nX: y"})
        EXPECT_FALSE(socket.open(address, listener())) << address;
}

TEST_F(WebSocketTest, APeerThatFallsSilentCountsAsDead) {
    std::promise<void> end;
    server.answerSockets("/dead", {[&](auto, auto&) { end.get_future().wait(); }, {}, {}});
    const std::string dead = echo().replace(echo().size() - 5, 5, "/dead");
    socket.setIdleTimeout(0.4);
    ASSERT_TRUE(socket.open(dead, listener()));
    EXPECT_TRUE(waitFor("closed"));
    EXPECT_EQ(events, "open error closed ");
    end.set_value();
}

TEST_F(WebSocketTest, AnOwnCloseDoesNotWaitForASilentPeer) {
    std::promise<void> end;
    server.answerSockets("/dead", {[&](auto, auto&) { end.get_future().wait(); }, {}, {}});
    ASSERT_TRUE(socket.open(echo().replace(echo().size() - 5, 5, "/dead"), listener()));
    ASSERT_TRUE(waitFor("open"));
    socket.close();
    EXPECT_TRUE(waitFor("closed"));
    EXPECT_EQ(events, "open closed ");
    end.set_value();
}

TEST_F(WebSocketTest, MayBeDestroyedOrOpenedInItsOwnCallbacks) {
    std::optional<WebSocket> fleeting(std::in_place);
    WebSocket::Listener last = listener();
    last.onMessage = [&](WebSocket*, const std::string&, bool) {
        fleeting.reset();
        events += "destroyed ";
    };
    ASSERT_TRUE(fleeting->open(echo(), last));
    fleeting->send("1");
    fleeting->send("2");
    ASSERT_TRUE(waitFor("destroyed"));

    WebSocket::Listener again = listener();
    again.onClose = [&](WebSocket* closed) { EXPECT_TRUE(closed->open(echo(), listener())); };
    ASSERT_TRUE(socket.open(echo(), again));
    socket.send("cut");
    ASSERT_TRUE(waitFor("error open"));
    EXPECT_EQ(events, "open destroyed open error open ");
}

TEST_F(WebSocketTest, TalksToASecurePeerThatTheSystemTrusts) {
    SecurePeer peer;
    const std::string trusted = (folder() / "trusted.pem").string();
    std::ofstream(trusted) << peer.certificate();
    ::setenv("SSL_CERT_FILE", trusted.c_str(), 1);
    ASSERT_TRUE(socket.open(peer.address("wss") + "/", listener()));
    socket.send("hello");
    EXPECT_TRUE(waitFor("text:hello"));
    socket.close();
    EXPECT_TRUE(waitFor("closed"));
    ::unsetenv("SSL_CERT_FILE");
}
