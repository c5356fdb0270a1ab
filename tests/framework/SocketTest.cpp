#include "Screens.h"

#include "framework/JsonUtil.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/websocket.hpp>
#include <gmock/gmock.h>

using qel::WebSocketState;
using testing::ElementsAre;

namespace {

// The other end of a connection. Its calls wait for what they ask for.
class Peer {
public:
    std::string address() const { return "ws://127.0.0.1:" + std::to_string(acceptor_.local_endpoint().port()); }
    void accept() {
        socket_.emplace(context_);
        acceptor_.accept(socket_->next_layer());
        socket_->accept();
    }
    void write(const std::string& text, bool binary = false) {
        socket_->binary(binary);
        socket_->write(boost::asio::buffer(text));
    }
    std::string read() {
        boost::beast::flat_buffer buffer;
        socket_->read(buffer);
        return boost::beast::buffers_to_string(buffer.data());
    }
    void close() { socket_->close(boost::beast::websocket::close_code::normal); }

private:
    using Tcp = boost::asio::ip::tcp;
    boost::asio::io_context context_;
    Tcp::acceptor acceptor_{context_, {boost::asio::ip::address_v4::loopback(), 0}};
    std::optional<boost::beast::websocket::stream<Tcp::socket>> socket_;
};

class Sockets : public Screens {
protected:
    std::unique_ptr<qel::JsonWebSocket> open(const std::string& address) {
        return director()->initWebsocket(
            address, [this](WebSocketState state, qel::JsonWebSocket*) { heard.push_back(std::to_string(int(state))); },
            [this](rapidjson::Document& doc) { heard.push_back(JsonUtil::docToString(doc)); });
    }
    bool waitFor(std::size_t count) {
        return frameUntil([&] { return heard.size() >= count; });
    }

    Peer peer;
    std::vector<std::string> heard; // messages, and the numbers of states
};

} // namespace

TEST_F(Sockets, BringObjectsAndTellWhatIsNone) {
    const auto socket = open(peer.address());
    peer.accept();
    peer.write("{\"b\": 1}");
    peer.write("{\"c\":2}", true);
    peer.write("[1,2]");
    peer.write("x");
    peer.write("");
    ASSERT_TRUE(waitFor(6));
    EXPECT_THAT(heard, ElementsAre("1", "{\"b\":1}", "{\"c\":2}", "5", "4", "4"));

    rapidjson::Document doc(rapidjson::kObjectType);
    JsonUtil::add(doc, "a", "春");
    EXPECT_TRUE(socket->sendMessage(doc));
    EXPECT_EQ(peer.read(), "{\"a\":\"春\"}");
}

TEST_F(Sockets, OpenAgainForTheSameListener) {
    director()->webSocketBaseUrl = peer.address();
    const auto socket = open("/socket/json/im/0");
    peer.accept();
    ASSERT_TRUE(waitFor(1));
    peer.close();
    ASSERT_TRUE(waitFor(2));
    ASSERT_TRUE(socket->open());
    peer.accept();
    peer.write("{}");
    ASSERT_TRUE(waitFor(4));
    EXPECT_THAT(heard, ElementsAre("1", "2", "1", "{}"));
}

TEST_F(Sockets, MayBeLetGoByTheirOwnListener) {
    std::unique_ptr<qel::JsonWebSocket> socket;
    socket = director()->initWebsocket(peer.address(),
                                       [&](WebSocketState state, qel::JsonWebSocket*) { socket.reset(); }, {});
    peer.accept();
    EXPECT_TRUE(frameUntil([&] { return !socket; }));
    EXPECT_ANY_THROW(peer.read()); // closed
}

TEST_F(Sockets, TellARefusal) {
    const auto socket = open("ws://127.0.0.1:1");
    ASSERT_TRUE(waitFor(2));
    EXPECT_THAT(heard, ElementsAre("3", "2"));
}
