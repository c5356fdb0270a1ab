/*
 * Encodes a cairo surface as PNG or JPEG in memory and then puts the bytes on the disk. Both
 * encoders get their pixels row by row from readRow, which turns cairo's premultiplied colours
 * into plain RGBA. writePicture has the whole picture encoded before writeFile touches the folder.
 */
#include "Output.h"

#include <algorithm>
#include <cstdio> // jpeglib.h needs it
#include <cstdlib>
#include <fstream>
#include <jpeglib.h>
#include <memory>
#include <png.h>
#include <stdexcept>
#include <vector>

namespace fs = std::filesystem;

namespace {

// The surface has the alpha multiplied into its colours, a PNG file does not.
void readRow(cairo_surface_t* surface, int y, std::vector<png_byte>& row) {
    // Rows lie a stride apart, which cairo chooses, so the address must not be worked out from the
    // width.
    const auto* pixels = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface) +
                                                           size_t(y) * cairo_image_surface_get_stride(surface));
    for (size_t x = 0; x < row.size() / 4; ++x) {
        const uint32_t alpha = pixels[x] >> 24;
        for (int channel = 0; channel < 3; ++channel) {
            // A pixel is one number with alpha on top, then red, green and blue: the shifts are
            // 16, 8 and 0.
            const uint32_t color = pixels[x] >> (16 - 8 * channel) & 255;
            // Half of alpha is added to round to the nearest: colour 64 at alpha 128 gives (16320
            // + 64) / 128 = 128. Alpha 0 has no colour to recover and would divide by zero.
            row[x * 4 + channel] = png_byte(alpha ? (color * 255 + alpha / 2) / alpha : 0);
        }
        row[x * 4 + 3] = png_byte(alpha);
    }
}

std::string png(cairo_surface_t* surface) {
    const int width = cairo_image_surface_get_width(surface);
    const int height = cairo_image_surface_get_height(surface);
    std::string bytes;
    png_structp writer = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(writer);
    png_set_write_fn(
        writer, &bytes,
        [](png_structp stream, png_bytep data, size_t size) {
            static_cast<std::string*>(png_get_io_ptr(stream))->append(reinterpret_cast<const char*>(data), size);
        },
        nullptr);
    // Plain rows load twice as fast as those predicted from their neighbours, and this art packs just as well.
    png_set_filter(writer, 0, PNG_FILTER_NONE);
    // The highest level costs time only while packing.
    png_set_compression_level(writer, 9);
    png_set_IHDR(writer, info, png_uint_32(width), png_uint_32(height), 8, PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    // The header goes out here, so all settings have to be made before.
    png_write_info(writer, info);
    std::vector<png_byte> row(size_t(width) * 4);
    for (int y = 0; y < height; ++y) {
        readRow(surface, y, row);
        png_write_row(writer, row.data());
    }
    png_write_end(writer, info);
    png_destroy_write_struct(&writer, &info);
    return bytes;
}

// JPEG has no alpha. It is dropped, not blended: a half transparent pixel appears in its full
// colour, and a fully transparent one turns black.
std::string jpeg(cairo_surface_t* surface) {
    constexpr int quality = 88;
    jpeg_compress_struct writer{};
    jpeg_error_mgr errors{};
    writer.err = jpeg_std_error(&errors);
    jpeg_create_compress(&writer);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    // libjpeg allocates the buffer itself and may replace it while it grows. Pointer and size are
    // valid only after jpeg_finish_compress, and the buffer is ours to free.
    jpeg_mem_dest(&writer, &bytes, &size);
    writer.image_width = JDIMENSION(cairo_image_surface_get_width(surface));
    writer.image_height = JDIMENSION(cairo_image_surface_get_height(surface));
    writer.input_components = 3;
    writer.in_color_space = JCS_RGB;
    // The defaults depend on in_color_space and bring a quality of their own, so they come after
    // the one and before the other.
    jpeg_set_defaults(&writer);
    jpeg_set_quality(&writer, quality, true);
    jpeg_start_compress(&writer, true);
    std::vector<png_byte> row(size_t(writer.image_width) * 4);
    std::vector<JSAMPLE> solid(size_t(writer.image_width) * 3);
    // jpeg_write_scanlines advances next_scanline, which ends the loop.
    while (writer.next_scanline < writer.image_height) {
        readRow(surface, int(writer.next_scanline), row);
        for (size_t x = 0; x < writer.image_width; ++x)
            std::copy_n(&row[x * 4], 3, &solid[x * 3]);
        JSAMPROW line = solid.data();
        jpeg_write_scanlines(&writer, &line, 1);
    }
    jpeg_finish_compress(&writer);
    jpeg_destroy_compress(&writer);
    // Frees the buffer after the returned string has copied it, also when that copy throws.
    const std::unique_ptr<unsigned char, decltype(&std::free)> owned(bytes, std::free);
    return {reinterpret_cast<const char*>(bytes), size};
}

} // namespace

void writeFile(const fs::path& file, const std::string& bytes) {
    fs::create_directories(file.parent_path());
    // The temporary file lies beside the target, so that the rename stays within one file system
    // and replaces an older file at once.
    const auto unfinished = fs::path(file) += ".part";
    std::ofstream stream(unfinished, std::ios::binary);
    stream << bytes;
    // Closing writes out what is still buffered. Only then does the check see every failure, that
    // of opening included; the target is untouched in that case.
    stream.close();
    if (!stream) throw std::runtime_error(file.string() + ": cannot be written");
    fs::rename(unfinished, file);
}

void writePicture(const fs::path& file, cairo_surface_t* surface) {
    // The comparison is exact: ".JPG" and ".jpeg" give a PNG.
    writeFile(file, file.extension() == ".jpg" ? jpeg(surface) : png(surface));
}
