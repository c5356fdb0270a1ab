/*
 * Tells a plain WAV recording from other bytes: the 44-byte head must have the fixed layout, and
 * the sizes and rates in it must agree with each other and with the real number of bytes.
 */
#include "engine/sound/Voice.h"

#include "engine/core/Limits.h"

#include <cstdint>

namespace engine {

bool isVoice(std::string_view bytes) {
    constexpr std::size_t HeadSize = 44;
    constexpr unsigned PlainSamples = 1;
    const std::string_view head = bytes.substr(0, HeadSize);
    if (bytes.size() <= HeadSize || !head.starts_with("RIFF") || head.substr(8, 8) != "WAVEfmt " ||
        head.substr(36, 4) != "data")
        return false;
    const auto number = [head](std::size_t at, std::size_t size) {
        std::uint64_t value = 0;
        // The lowest byte comes first, so this reads from the end: the bytes 44 AC give 0xAC44,
        // 44100.
        while (size-- > 0)
            value = value << 8 | std::uint8_t(head[at + size]);
        return value;
    };
    const std::uint64_t channels = number(22, 2), rate = number(24, 4), bits = number(34, 2);
    const std::uint64_t frame = channels * bits / 8, length = number(40, 4);
    const bool isKnownKind = number(16, 4) == 16 && number(20, 2) == PlainSamples && (channels == 1 || channels == 2) &&
                             (bits == 8 || bits == 16) && rate >= limits::VoiceRateLeast &&
                             rate <= limits::VoiceRateMost;
    // isKnownKind stands first, as it rules out a frame of 0, by which length would be divided.
    return isKnownKind && number(4, 4) == bytes.size() - 8 && length == bytes.size() - HeadSize &&
           length % frame == 0 && length <= limits::VoiceSeconds * rate * frame && number(28, 4) == rate * frame &&
           number(32, 2) == frame;
}

} // namespace engine
