/*
 * Runs one WebSocket over a connection that the caller owns. A coroutine shakes hands, then reads
 * message after message and hands each to the service, while whatever the service sends is posted
 * to the connection's executor and joins a queue that is written one entry at a time. Once reading
 * has ended the stream's pointer is null, which turns later tasks into nothing. The bytes waiting
 * on all lines are also summed up, and a large sum lowers the limit for each line.
 */
#include "hall/SocketStream.h"

#include "hall/Terminal.h"

#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>

#include <atomic>
#include <chrono>
#include <deque>
#include <exception>
#include <utility>

namespace hall {

namespace asio = boost::asio;
namespace beast = boost::beast;
using Error = boost::system::error_code;

namespace {

constexpr std::size_t LongestFrame = 64 << 10;
constexpr std::size_t LongestQueue = 4 << 20; // of what somebody has not read yet
constexpr std::size_t LongQueue = 128 << 10;  // which is too long while all of them together are:
constexpr std::size_t MostQueued = 256 << 20;
std::atomic<std::size_t> queued = 0; // bytes on all lines
constexpr auto HandshakeTime = std::chrono::seconds(10);
constexpr const char* Question = "?";                     // tells the pings of a service from the line's own
constexpr auto LongestSilence = std::chrono::seconds(60); // a client answers the ping halfway by itself

// Posted tasks and pending handlers share ownership, so the object can outlive the coroutine that
// made it.
class SocketStream final : public Socket, public std::enable_shared_from_this<SocketStream> {
public:
    using Stream = beast::websocket::stream<asio::ip::tcp::socket&>;

    explicit SocketStream(asio::ip::tcp::socket& connection)
        : executor_(connection.get_executor())
        , rest_(executor_)
        , goodbyeTime_(executor_)
        , stream_(std::make_unique<Stream>(connection)) {
        // This counts a whole message, even one split into several frames. A longer one makes the
        // read fail, which ends the line.
        stream_->read_message_max(LongestFrame);
        stream_->set_option(beast::websocket::stream_base::timeout{HandshakeTime, LongestSilence, true});
    }

    // After a failed write the remaining entries stay in the queue, so their bytes leave the
    // common sum only here.
    ~SocketStream() override { queued -= waiting_; }

    Stream& stream() { return *stream_; }

    // The connection is gone; who still holds the socket talks to nobody.
    void end() {
        // The timer's handler holds this object and would keep it for up to ten seconds more.
        goodbyeTime_.cancel();
        stream_.reset();
    }

    void send(const std::string& text) override { queue({text}); }
    void sendBinary(const std::string& bytes) override { queue({.bytes = bytes, .binary = true}); }
    void ask() override { queue({.bytes = Question, .isPing = true}); }

    // What was sent before goes out first, if the other side takes it in time.
    void close() override {
        run([](SocketStream& self) {
            if (std::exchange(self.isClosing_, true)) return;
            // These ten seconds cover both the rest of the queue and the closing handshake; then
            // the connection is closed regardless.
            self.goodbyeTime_.expires_after(HandshakeTime);
            self.goodbyeTime_.async_wait([held = self.shared_from_this()](Error cancelled) {
                if (!cancelled && held->stream_) held->stream_->next_layer().close();
            });
            // If entries are left, the handler in write() says goodbye after the last of them.
            if (self.outgoing_.empty()) self.sayGoodbye();
        });
    }

    // This only sets the moment; runSocket does the waiting, after `received` has returned.
    void rest(std::chrono::seconds time) override { rest_.expires_after(time); }
    asio::steady_timer& endOfRest() { return rest_; }

    bool hasSaidGoodbye() const override { return hasSaidGoodbye_; }
    void hearGoodbye() { hasSaidGoodbye_ = true; }

    void cut() override {
        run([](SocketStream& self) {
            self.rest_.cancel();
            self.stream_->next_layer().close();
        });
    }

private:
    struct Outgoing {
        std::string bytes;
        bool binary = false;
        bool isPing = false;
    };

    void run(std::function<void(SocketStream& self)> task) {
        // The stream is tested when the task runs, not when it is posted, as the line may end in
        // between. The members have no lock, so the executor must run one handler at a time.
        asio::post(executor_, [self = shared_from_this(), task = std::move(task)] {
            if (self->stream_) task(*self);
        });
    }

    void queue(Outgoing outgoing) {
        run([outgoing = std::move(outgoing)](SocketStream& self) {
            if (self.isClosing_) return;
            self.waiting_ += outgoing.bytes.size();
            queued += outgoing.bytes.size();
            self.outgoing_.push_back(outgoing);
            // The new entry already counts. With 300 MiB waiting on all lines, one with 200 KiB is
            // closed and one with 100 KiB goes on; below 256 MiB in all, both may grow to 4 MiB.
            if (self.waiting_ > (queued > MostQueued ? LongQueue : LongestQueue)) {
                self.isClosing_ = true;
                return self.stream_->next_layer().close();
            }
            // More than one entry means that a write is under way, and its handler goes on with
            // the next.
            if (self.outgoing_.size() == 1) self.write();
        });
    }

    void write() {
        // The entry stays at the front until its write is done, because the buffer points into its
        // bytes. Appending to a deque does not move them.
        const Outgoing& next = outgoing_.front();
        const auto written = [self = shared_from_this()](Error error, std::size_t = 0) {
            self->waiting_ -= self->outgoing_.front().bytes.size();
            queued -= self->outgoing_.front().bytes.size();
            self->outgoing_.pop_front();
            if (error) self->isClosing_ = true; // nothing more gets through
            // end() may have dropped the stream while this write was pending.
            if (error || !self->stream_) return;
            if (!self->outgoing_.empty())
                self->write();
            else if (self->isClosing_)
                self->sayGoodbye();
        };
        if (next.isPing) return stream_->async_ping({next.bytes.data(), next.bytes.size()}, written);
        stream_->binary(next.binary);
        stream_->async_write(asio::buffer(next.bytes), written);
    }

    void sayGoodbye() {
        stream_->async_close(beast::websocket::close_code::normal, [self = shared_from_this()](Error) {});
    }

    asio::any_io_executor executor_;
    asio::steady_timer rest_;
    asio::steady_timer goodbyeTime_;
    std::unique_ptr<Stream> stream_;
    std::deque<Outgoing> outgoing_; // the first is being written
    std::size_t waiting_ = 0;       // bytes in there
    bool isClosing_ = false;
    bool hasSaidGoodbye_ = false;
};

} // namespace

asio::awaitable<void> runSocket(asio::ip::tcp::socket& connection,
                                const beast::http::request<beast::http::string_body>& handshake, Request request,
                                SocketService service) {
    const auto socket = std::make_shared<SocketStream>(connection);
    Error error;
    co_await socket->stream().async_accept(handshake, asio::redirect_error(asio::use_awaitable, error));
    // After a failed handshake the service hears neither `opened` nor `closed`.
    if (error) co_return;
    // What a service cannot deal with ends this line and no other.
    const auto tell = [&](const auto& happened, const auto&... what) {
        try {
            if (happened) happened(what...);
        } catch (const std::exception& failure) {
            terminal().complain(std::string("hall: a line ends: ") + failure.what());
            error = asio::error::operation_aborted;
        }
    };
    const std::shared_ptr<Socket> line = socket;
    // Beast calls this from within a read, so answers and goodbyes are noticed only while the loop
    // below is reading.
    socket->stream().control_callback([&](beast::websocket::frame_type kind, beast::string_view words) {
        if (kind == beast::websocket::frame_type::close) socket->hearGoodbye();
        if (kind == beast::websocket::frame_type::pong && words == Question) tell(service.answered, std::ref(*line));
    });
    tell(service.opened, line, request);
    // If `opened` has thrown, the error is set and nothing is read, but `closed` is still told.
    for (beast::flat_buffer buffer; !error; buffer.clear()) {
        co_await socket->stream().async_read(buffer, asio::redirect_error(asio::use_awaitable, error));
        if (!error)
            tell(service.received, std::ref(*line), beast::buffers_to_string(buffer.data()),
                 socket->stream().got_binary());
        Error cancelled;
        // A rest that was never set lies in the past and costs nothing.
        if (socket->endOfRest().expiry() > std::chrono::steady_clock::now())
            co_await socket->endOfRest().async_wait(asio::redirect_error(asio::use_awaitable, cancelled));
    }
    // The stream goes first, so whatever the service still sends from `closed` is dropped.
    socket->end();
    tell(service.closed, std::ref(*line));
}

} // namespace hall
