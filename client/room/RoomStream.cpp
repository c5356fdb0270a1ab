#include "room/RoomStream.h"

#include "engine/core/Log.h"
#include "room/EventManager.h"

#include <google/protobuf/io/coded_stream.h>

#include <cstdint>

namespace {

using google::protobuf::io::CodedOutputStream;

constexpr std::size_t LONGEST_PREFIX = 4;

// False when the table cannot keep up.
bool queueMessage(const char* body, std::size_t size) {
    auto message = std::make_unique<protocol::RMessageWrapper>();
    if (message->ParsePartialFromArray(body, static_cast<int>(size)) && message->IsInitialized()) {
        return EventManager::sharedEventManager()->in(std::move(message));
    }
    engine::log("Room message phrase fail");
    return true;
}

} // namespace

std::string RoomStream::frame(const protocol::RMessageWrapper& message) {
    const auto size = static_cast<std::uint32_t>(message.ByteSizeLong());
    std::string bytes(CodedOutputStream::VarintSize32(size) + size, '\0');
    auto* start = reinterpret_cast<std::uint8_t*>(bytes.data());
    message.SerializeWithCachedSizesToArray(CodedOutputStream::WriteVarint32ToArray(size, start));
    return bytes;
}

void RoomStream::stop() {
    const std::lock_guard lock(mutex_);
    state_ = State::Stopped;
    pending_.clear();
}

void RoomStream::expect() {
    const std::lock_guard lock(mutex_);
    state_ = State::Expected;
}

void RoomStream::start() {
    const std::lock_guard lock(mutex_);
    if (state_ != State::Broken) state_ = State::Running;
}

void RoomStream::open(GameMessage notice) {
    const std::lock_guard lock(mutex_);
    if (state_ == State::Stopped) return;
    state_ = State::Running;
    EventManager::sharedEventManager()->in(std::move(notice));
}

void RoomStream::end(GameMessage notice) {
    const std::lock_guard lock(mutex_);
    if (state_ == State::Running || state_ == State::Broken) EventManager::sharedEventManager()->in(std::move(notice));
}

bool RoomStream::isBroken() const {
    const std::lock_guard lock(mutex_);
    return state_ == State::Broken;
}

bool RoomStream::receive(const void* data, std::size_t length) {
    const std::lock_guard lock(mutex_);
    if (state_ != State::Running) return true;
    pending_.append(static_cast<const char*>(data), length);
    std::size_t position = 0;
    while (takeMessage(position)) {
    }
    pending_.erase(0, position);
    if (state_ == State::Running) return true;
    pending_.clear();
    return false;
}

bool RoomStream::giveUp(const char* reason) {
    engine::log("The room server's stream is broken: %s", reason);
    state_ = State::Broken;
    return false;
}

// Queues the message at the position and moves on behind it. False when it is not complete yet, or the stream is
// broken.
bool RoomStream::takeMessage(std::size_t& position) {
    std::size_t size = 0;
    std::size_t prefix = 0;
    bool more = true;
    while (more && prefix < LONGEST_PREFIX) {
        if (position + prefix == pending_.size()) return false;
        const auto byte = static_cast<std::uint8_t>(pending_[position + prefix]);
        size |= std::size_t{byte & 0x7fu} << (7 * prefix++);
        more = byte & 0x80;
    }
    if (more || size > MOST_BYTES) return giveUp(more ? "a message cannot be that long" : "a message is too large");
    if (pending_.size() - position - prefix < size) return false;
    if (!queueMessage(pending_.data() + position + prefix, size)) return giveUp("too many messages wait");
    position += prefix + size;
    return true;
}
