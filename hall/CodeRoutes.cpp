// Codes that a phone's camera reads: payments, players, invitations.
#include "hall/Routes.h"

#include <png.h>
#include <qrencode.h>

#include <memory>

namespace hall {

namespace {

constexpr int PixelsPerDot = 8;
constexpr int Margin = 4; // dots around the code, without which cameras do not find it

std::string writePng(int size, const std::string& pixels) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = image.height = png_uint_32(size);
    image.format = PNG_FORMAT_GRAY;
    png_alloc_size_t length = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string file(length, '\0');
    png_image_write_to_memory(&image, file.data(), &length, 0, pixels.data(), 0, nullptr);
    file.resize(length);
    return file;
}

Reply drawCode(const std::string& content) {
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(
        QRcode_encodeData(int(content.size()), reinterpret_cast<const unsigned char*>(content.data()), 0, QR_ECLEVEL_M),
        QRcode_free);
    if (!code) return refuse(400); // there is nothing to draw, or more than a code can hold

    const int size = (code->width + 2 * Margin) * PixelsPerDot;
    std::string pixels(std::size_t(size) * std::size_t(size), '\xff');
    for (int y = 0; y < code->width * PixelsPerDot; ++y)
        for (int x = 0; x < code->width * PixelsPerDot; ++x)
            if (code->data[y / PixelsPerDot * code->width + x / PixelsPerDot] & 1)
                pixels[std::size_t((y + Margin * PixelsPerDot) * size + x + Margin * PixelsPerDot)] = '\0';
    return {200, writePng(size, pixels), "image/png"};
}

Reply code(Call& call) {
    return later(Helper::Codes, [content = call.request.text("content")] { return drawCode(content); });
}

constexpr Route routes[] = {
    {"GET", "/servlet/QRCodeServlet", {"content"}, false, code},
};

} // namespace

std::span<const Route> codeRoutes() { return routes; }

} // namespace hall
