/*
 * Plays the room server against the NetworkManager, over a WebSocket and over a socket of the Java
 * side, and checks what reaches the event queue. A test connects, writes or closes as a RoomPeer
 * on a loopback port and then takes events with next(), which also runs the work posted to the
 * engine thread. Network, queue and Java VM are shared by the whole process, so a test can meet
 * what an earlier one left.
 */
#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "framework/FunctionFactory.h"
#include "room/EventManager.h"
#include "room/NetworkManager.h"
#include "room/RoomPeer.h"
#include "session/UserManager.h"

#include <gtest/gtest.h>
#include <jni.h>

#include <algorithm>
#include <chrono>
#include <future>
#include <mutex>
#include <vector>

namespace {

// Starts the one Java VM that a process can have.
void startJava() {
    static JavaVM* machine = nullptr;
    if (machine) return;
    // The VM options only point into these strings, so the array has to live until
    // JNI_CreateJavaVM has returned.
    std::string options[] = {"-Djava.class.path=" JAVA_SIDE, "-Dclient.library=" CLIENT_LIBRARY, "-Xss1m"};
    std::vector<JavaVMOption> list;
    for (std::string& option : options) {
        list.push_back({option.data(), nullptr});
    }
    JavaVMInitArgs arguments{JNI_VERSION_1_8, static_cast<jint>(list.size()), list.data(), JNI_FALSE};
    JNIEnv* environment = nullptr;
    ASSERT_EQ(JNI_CreateJavaVM(&machine, reinterpret_cast<void**>(&environment), &arguments), JNI_OK);
}

protocol::RMessageWrapper ping(int time) {
    protocol::RMessageWrapper message;
    message.set_messagetype(protocol::RMessageWrapper::RPing);
    message.mutable_ping()->set_time(time);
    return message;
}

class RoomConnection : public testing::Test {
protected:
    RoomConnection() {
        engine::enterEngineThread();
        // Lines may be logged by other threads, hence the lock; log() takes the same one.
        engine::setLogSink([this](const std::string& line) {
            const std::lock_guard lock(mutex_);
            log_ += line + "\n";
        });
        fn::FunctionFactory::getInstance()->addHandler("track", [this](const std::string& event) {
            tracked.push_back(event);
            return std::string();
        });
        UserManager::getInstance()->getUser()->sessionId = "S3cret";
    }
    ~RoomConnection() override {
        engine::setLogSink({});
        fn::FunctionFactory::getInstance()->removeFunction("track");
    }

    static NetworkManager& network() { return *NetworkManager::sharedNetworkManager(); }

    // The next event, within ten seconds.
    static std::unique_ptr<GameEvent> next() {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (std::chrono::steady_clock::now() < end) {
            // Posted work runs before the look into the queue, so what it adds is found in the
            // same pass.
            engine::runPosted();
            if (auto event = EventManager::sharedEventManager()->out()) return event;
            engine::waitForPosted(0.01);
        }
        return nullptr;
    }

    // The next event must be a notice; -1 if it is none.
    static int nextNotice() {
        const auto event = next();
        return event && event->getGameMessage() ? event->getGameMessage()->getMessageType() : -1;
    }

    // The next event must be a ping; its time, or -1 if it is none.
    static int nextPing() {
        const auto event = next();
        return event && event->getRoomMessage() ? event->getRoomMessage()->ping().time() : -1;
    }

    std::string log() {
        const std::lock_guard lock(mutex_);
        return log_;
    }

    std::vector<std::string> tracked;

private:
    std::mutex mutex_;
    std::string log_;
};

TEST_F(RoomConnection, ThatCannotEvenBeTriedEndsTheWaiting) {
    for (const std::string address : {"socket://room.example", "socket://room.example:0", "socket://room.example:x",
                                      "http://room.example:80", "ws:nowhere", ""}) {
        network().connectRoom(address);
        EXPECT_EQ(nextNotice(), GAME_MESSAGE_ROOM_CONNECT_FAILED) << address;
        EXPECT_EQ(tracked.back(), "trackCustomEndKVEvent connectRoom") << address;

        // The socket of an earlier table is there only now, and its server speaks.
        const std::string late = RoomFrames::frame(ping(1));
        network().onRoomConnected();
        network().onRoomConnectFailed();
        network().recvRoom(late.data(), late.size());
        network().onRoomDisconnected(false);
        EXPECT_EQ(EventManager::sharedEventManager()->out(), nullptr) << address;
    }
}

// A Java side that is not there, or that has nothing to close, answers nothing.
TEST_F(RoomConnection, NeedsNoAnswerOfTheJavaSideToEnd) {
    // This fixture does not start Java. Even after a failed attempt quitRoom() has to lead to a
    // notice of its own.
    network().connectRoom("socket://127.0.0.1:1");
    EXPECT_EQ(nextNotice(), GAME_MESSAGE_ROOM_CONNECT_FAILED);
    network().quitRoom();
    EXPECT_EQ(nextNotice(), GAME_MESSAGE_ROOM_DISCONNECTED);
}

// Both transports do the same; only the notice of the end differs.
struct Transport {
    const char* name;
    const char* scheme;
    // The notice that ends a connection, whether the server closes it, its bytes make no sense or
    // quitRoom() is called.
    int closed;
    std::unique_ptr<RoomPeer> (*listen)();
};

// PrintToStringParamName() makes the test names with this, so a name may have only letters, digits
// and underscores.
std::ostream& operator<<(std::ostream& out, const Transport& transport) { return out << transport.name; }

class RoomTransport : public RoomConnection, public testing::WithParamInterface<Transport> {
protected:
    RoomTransport() {
        if (GetParam().scheme == std::string("socket")) startJava();
    }

    std::unique_ptr<RoomPeer> connect() {
        auto peer = GetParam().listen();
        // The peer listens before anybody connects to it. accept() then blocks this thread until
        // the client has come, so connectRoom() must return without waiting for the server.
        network().connectRoom(GetParam().scheme + std::string("://127.0.0.1:") + std::to_string(peer->port()) +
                              "/room/7");
        peer->accept();
        EXPECT_EQ(nextNotice(), GAME_MESSAGE_ROOM_CONNECTED);
        return peer;
    }
};

TEST_P(RoomTransport, CarriesMessagesBothWays) {
    const auto peer = connect();
    const std::string frame = RoomFrames::frame(ping(41));
    network().sendRoom(ping(41));
    // For a WebSocket this also demands that the whole frame comes as one binary message.
    EXPECT_EQ(peer->read(frame.size()), frame);

    std::string answers;
    for (int time = 0; time < 300; ++time) {
        answers += RoomFrames::frame(ping(time));
    }
    // A ping takes 8 bytes, or 9 from time 128 on, while WebSocketPeer writes pieces of 1 to 7:
    // there no frame arrives in a single message.
    peer->write(answers);
    for (int time = 0; time < 300; ++time) {
        ASSERT_EQ(nextPing(), time);
    }
    peer->close();
    EXPECT_EQ(nextNotice(), GetParam().closed);
    if (const auto* webSocket = dynamic_cast<WebSocketPeer*>(peer.get())) {
        EXPECT_EQ(webSocket->target, "/room/7;jsessionid=S3cret");
    }
    EXPECT_EQ(log().find("S3cret"), std::string::npos);
}

TEST_P(RoomTransport, CanBeLeftWhenTheServerIsSilent) {
    const auto silent = connect();
    // Five of the frame's eight bytes. The peer then neither reads nor closes, so leaving cannot
    // depend on its answer.
    silent->write(RoomFrames::frame(ping(1)).substr(0, 5));
    network().quitRoom();
    EXPECT_EQ(nextNotice(), GetParam().closed);

    // The half message of that connection does not spoil the next one.
    const auto peer = connect();
    peer->write(RoomFrames::frame(ping(2)));
    EXPECT_EQ(nextPing(), 2);
}

TEST_P(RoomTransport, CanBeDroppedWithoutAWord) {
    const auto peer = connect();
    peer->write(RoomFrames::frame(ping(1)));
    network().dropRoom();
    // A read ends with an error once the connection is gone; otherwise it would block.
    EXPECT_THROW(peer->read(1), boost::system::system_error) << "still connected";
    engine::waitForPosted(0.1);
    engine::runPosted();
    // Neither the ping nor a notice of the end may come through.
    EXPECT_EQ(EventManager::sharedEventManager()->out(), nullptr);
}

TEST_P(RoomTransport, IsGivenUpWhenItsBytesMakeNoSense) {
    const auto peer = connect();
    peer->write(RoomFrames::frame(ping(1)) + "\xff\xff\xff\xff\xff");
    // The read has to wait on a thread of its own, because this one must go on running posted work
    // and taking events.
    auto hungUp = std::async(std::launch::async,
                             [&] { EXPECT_THROW(peer->read(1), boost::system::system_error) << "still connected"; });
    EXPECT_EQ(nextPing(), 1);
    EXPECT_EQ(nextNotice(), GetParam().closed);
    hungUp.get();
}

TEST_P(RoomTransport, LeavesNothingToTheNextTable) {
    const auto refused = connect();
    refused->write(RoomFrames::frame(ping(1)));
    network().quitRoom(); // the hall is back on screen, nobody takes the events
    // connect() wants the notice of the new connection first, so the old ping and the notice of
    // the old end must be gone by then.
    const auto peer = connect();
    refused->close();
    peer->write(RoomFrames::frame(ping(2)));
    EXPECT_EQ(nextPing(), 2);
}

TEST_P(RoomTransport, TellsWhenNobodyAnswers) {
    // The peer lives only to the end of this statement, so nobody listens on its port when the
    // client tries it.
    const int port = GetParam().listen()->port(); // closed again at once
    network().connectRoom(GetParam().scheme + std::string("://127.0.0.1:") + std::to_string(port));
    EXPECT_EQ(nextNotice(), GAME_MESSAGE_ROOM_CONNECT_FAILED);
}

// Each lambda names its return type because listen has to return a pointer to the base class, not
// to the derived one that make_unique gives.
INSTANTIATE_TEST_SUITE_P(
    Over, RoomTransport,
    testing::Values(Transport{"JavaSocket", "socket", GAME_MESSAGE_ROOM_DISCONNECTED,
                              []() -> std::unique_ptr<RoomPeer> { return std::make_unique<SocketPeer>(); }},
                    Transport{"WebSocket", "ws", GAME_MESSAGE_ROOM_CONNECT_FAILED,
                              []() -> std::unique_ptr<RoomPeer> { return std::make_unique<WebSocketPeer>(); }}),
    testing::PrintToStringParamName());

} // namespace
