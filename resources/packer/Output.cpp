#include "Output.h"

#include <fstream>
#include <png.h>
#include <stdexcept>
#include <vector>

namespace fs = std::filesystem;

namespace {

// The surface has the alpha multiplied into its colours, a PNG file does not.
void readRow(cairo_surface_t* surface, int y, std::vector<png_byte>& row) {
    const auto* pixels = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface) +
                                                           size_t(y) * cairo_image_surface_get_stride(surface));
    for (size_t x = 0; x < row.size() / 4; ++x) {
        const uint32_t alpha = pixels[x] >> 24;
        for (int channel = 0; channel < 3; ++channel) {
            const uint32_t color = pixels[x] >> (16 - 8 * channel) & 255;
            row[x * 4 + channel] = png_byte(alpha ? (color * 255 + alpha / 2) / alpha : 0);
        }
        row[x * 4 + 3] = png_byte(alpha);
    }
}

} // namespace

void writeFile(const fs::path& file, const std::string& bytes) {
    fs::create_directories(file.parent_path());
    const auto unfinished = fs::path(file) += ".part";
    std::ofstream stream(unfinished, std::ios::binary);
    stream << bytes;
    stream.close();
    if (!stream) throw std::runtime_error(file.string() + ": cannot be written");
    fs::rename(unfinished, file);
}

void writePng(const fs::path& file, cairo_surface_t* surface) {
    const int width = cairo_image_surface_get_width(surface);
    const int height = cairo_image_surface_get_height(surface);
    std::string bytes;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    png_set_write_fn(
        png, &bytes,
        [](png_structp writer, png_bytep data, size_t size) {
            static_cast<std::string*>(png_get_io_ptr(writer))->append(reinterpret_cast<const char*>(data), size);
        },
        nullptr);
    // Plain rows load twice as fast as those predicted from their neighbours, and this art packs just as well.
    png_set_filter(png, 0, PNG_FILTER_NONE);
    png_set_compression_level(png, 9);
    png_set_IHDR(png, info, png_uint_32(width), png_uint_32(height), 8, PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png, info);
    std::vector<png_byte> row(size_t(width) * 4);
    for (int y = 0; y < height; ++y) {
        readRow(surface, y, row);
        png_write_row(png, row.data());
    }
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    writeFile(file, bytes);
}
