#pragma once

#include <cairo.h>
#include <filesystem>
#include <string>

// Both write in one step as seen from outside, create the folder, and throw when the file cannot be written.
void writeFile(const std::filesystem::path& file, const std::string& bytes);
void writePng(const std::filesystem::path& file, cairo_surface_t* surface);
