#pragma once

#include <cairo.h>
#include <filesystem>
#include <string>

// They write in one step as seen from outside, create the folder, and throw when the file cannot be written.
void writeFile(const std::filesystem::path& file, const std::string& bytes);
// A PNG file, or a JPEG file for a name that ends in ".jpg": much smaller, for a picture that covers the whole screen.
void writePicture(const std::filesystem::path& file, cairo_surface_t* surface);
