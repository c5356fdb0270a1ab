// Pictures on their way from one user to others: read from his files, and written so that everybody can show them.
#pragma once

#include "engine/core/Limits.h"
#include "engine/draw/Texture.h"

#include <cstdint>
#include <span>
#include <string>

namespace engine {

// How much of a picture is taken. The standard is that for strangers.
struct PhotoLimits {
    std::size_t bytes = limits::PictureBytes;
    int side = limits::PictureSide;
    int passes = limits::PicturePasses;
};
// For what the user has on his own machine: photos of any camera, which become smaller before anybody else sees them.
inline constexpr PhotoLimits OwnPhoto{limits::OwnPictureBytes, limits::OwnPictureSide, limits::PicturePasses};

// Image::decodeForeign with other limits.
Image decodePhoto(std::span<const std::uint8_t> bytes, const PhotoLimits& limits);

// The picture on white paper. What it hides behind its transparent places is gone then.
Image onWhite(Image picture);

// The bytes of a JPEG file, which knows nothing transparent: the picture lies on white. "" for an empty one.
std::string toJpeg(const Image& picture);

} // namespace engine
