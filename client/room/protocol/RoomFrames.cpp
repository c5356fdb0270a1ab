/*
 * Packs messages into size-prefixed frames and cuts a received stream back into bodies. A reader
 * calls add() for a chunk, then next() until it gives nothing, and then looks at fault() to tell
 * waiting from failure. position_ moves past complete messages only, so a partial one is tried
 * again after the next chunk.
 */
#include "room/protocol/RoomFrames.h"

#include <google/protobuf/io/coded_stream.h>

#include <cstdint>

namespace {

using google::protobuf::io::CodedOutputStream;

constexpr std::size_t LongestPrefix = 4;

} // namespace

std::string RoomFrames::frame(const protocol::RMessageWrapper& message) {
    // This call also stores the sizes that the serialization below relies on; the message must not
    // change in between.
    const auto size = static_cast<std::uint32_t>(message.ByteSizeLong());
    std::string bytes(CodedOutputStream::VarintSize32(size) + size, '\0');
    auto* start = reinterpret_cast<std::uint8_t*>(bytes.data());
    message.SerializeWithCachedSizesToArray(CodedOutputStream::WriteVarint32ToArray(size, start));
    return bytes;
}

std::unique_ptr<protocol::RMessageWrapper> RoomFrames::read(std::string_view body) {
    auto message = std::make_unique<protocol::RMessageWrapper>();
    const bool complete = message->ParsePartialFromArray(body.data(), int(body.size())) && message->IsInitialized();
    return complete ? std::move(message) : nullptr;
}

void RoomFrames::add(const void* data, std::size_t length) {
    // This moves the buffer's contents, which is why earlier bodies become invalid.
    pending_.erase(0, position_);
    position_ = 0;
    pending_.append(static_cast<const char*>(data), length);
}

std::optional<std::string_view> RoomFrames::next() {
    if (fault_) return {};
    std::size_t size = 0;
    std::size_t prefix = 0;
    bool more = true;
    while (more && prefix < LongestPrefix) {
        if (position_ + prefix == pending_.size()) return {};
        const auto byte = static_cast<std::uint8_t>(pending_[position_ + prefix]);
        // Seven bits per byte, lowest first: 0xAC 0x02 gives 44 + (2 << 7) = 300.
        size |= std::size_t{byte & 0x7fu} << (7 * prefix++);
        more = byte & 0x80;
    }
    if (more || size > MostBytes) {
        fault_ = more ? "a message cannot be that long" : "a message is too large";
        return {};
    }
    if (pending_.size() - position_ - prefix < size) return {};
    const std::string_view body(pending_.data() + position_ + prefix, size);
    position_ += prefix + size;
    return body;
}

void RoomFrames::clear() { *this = {}; }
