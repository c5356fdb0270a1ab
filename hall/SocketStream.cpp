#include "hall/SocketStream.h"

#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>

#include <chrono>
#include <deque>

namespace hall {

namespace asio = boost::asio;
namespace beast = boost::beast;
using Error = boost::system::error_code;

namespace {

class SocketStream final : public Socket, public std::enable_shared_from_this<SocketStream> {
public:
    using Stream = beast::websocket::stream<asio::ip::tcp::socket&>;

    explicit SocketStream(asio::ip::tcp::socket& connection)
        : executor_(connection.get_executor())
        , rest_(executor_)
        , stream_(std::make_unique<Stream>(connection)) {}

    Stream& stream() { return *stream_; }

    // The connection is gone; who still holds the socket talks to nobody.
    void end() { stream_.reset(); }

    void send(const std::string& text) override { queue(text, false); }
    void sendBinary(const std::string& bytes) override { queue(bytes, true); }

    void close() override {
        run([](SocketStream& self) {
            self.stream_->async_close(beast::websocket::close_code::normal, [held = self.shared_from_this()](Error) {});
        });
    }

    void rest(std::chrono::seconds time) override { rest_.expires_after(time); }
    asio::steady_timer& endOfRest() { return rest_; }

    void cut() override {
        run([](SocketStream& self) {
            self.rest_.cancel();
            self.stream_->next_layer().close();
        });
    }

private:
    struct Outgoing {
        std::string bytes;
        bool binary;
    };

    void run(std::function<void(SocketStream& self)> task) {
        asio::post(executor_, [self = shared_from_this(), task = std::move(task)] {
            if (self->stream_) task(*self);
        });
    }

    void queue(const std::string& bytes, bool binary) {
        run([bytes, binary](SocketStream& self) {
            self.outgoing_.push_back({bytes, binary});
            if (self.outgoing_.size() == 1) self.write();
        });
    }

    void write() {
        stream_->binary(outgoing_.front().binary);
        stream_->async_write(asio::buffer(outgoing_.front().bytes), [self = shared_from_this()](Error error, auto) {
            self->outgoing_.pop_front();
            if (!error && self->stream_ && !self->outgoing_.empty()) self->write();
        });
    }

    asio::any_io_executor executor_;
    asio::steady_timer rest_;
    std::unique_ptr<Stream> stream_;
    std::deque<Outgoing> outgoing_;
};

} // namespace

asio::awaitable<void> runSocket(asio::ip::tcp::socket& connection,
                                const beast::http::request<beast::http::string_body>& handshake, Request request,
                                SocketService service) {
    const auto socket = std::make_shared<SocketStream>(connection);
    Error error;
    co_await socket->stream().async_accept(handshake, asio::redirect_error(asio::use_awaitable, error));
    if (error) co_return;
    if (service.opened) service.opened(socket, request);
    for (beast::flat_buffer buffer; !error; buffer.clear()) {
        co_await socket->stream().async_read(buffer, asio::redirect_error(asio::use_awaitable, error));
        if (!error && service.received)
            service.received(*socket, beast::buffers_to_string(buffer.data()), socket->stream().got_binary());
        Error cancelled;
        if (socket->endOfRest().expiry() > std::chrono::steady_clock::now())
            co_await socket->endOfRest().async_wait(asio::redirect_error(asio::use_awaitable, cancelled));
    }
    socket->end();
    if (service.closed) service.closed(*socket);
}

} // namespace hall
