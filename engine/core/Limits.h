// How much the program takes from strangers: from other players, and from servers that may be broken or not ours. What
// exceeds a limit is refused with a log line, as what cannot be read is. Files that the program brings itself have no
// limits here.
#pragma once

#include <cstddef>
#include <cstdint>

namespace engine::limits {

// Pictures. A photo of a phone's camera passes; the sides are those of the largest texture that most chips take.
constexpr std::size_t PictureBytes = std::size_t(16) << 20;
constexpr int PictureSide = 4096;
// A picture with a longer side is kept at half its size, as no screen shows more of it.
constexpr int PictureSideKept = 2048;
// Those that nobody shows any more are kept as far as this goes: they may be looked at again.
constexpr std::size_t IdlePictureBytes = std::size_t(30) << 20;
// A JPEG file may refine its picture in as many passes as it likes. Cameras and programs make about ten.
constexpr int PicturePasses = 50;
// The user's own files may be those of a large camera.
constexpr std::size_t OwnPictureBytes = std::size_t(64) << 20;
constexpr int OwnPictureSide = 10000;

// Recorded voices: samples a second, and how long somebody speaks.
constexpr std::uint64_t VoiceRateLeast = 8000;
constexpr std::uint64_t VoiceRateMost = 48000;
constexpr std::uint64_t VoiceSeconds = 120;

// What comes over the network, counted after unpacking.
constexpr std::size_t ReplyBytes = std::size_t(16) << 20;
constexpr std::size_t DownloadBytes = std::size_t(64) << 20;
constexpr std::size_t SocketMessageBytes = std::size_t(16) << 20;

} // namespace engine::limits
