#pragma once

#include <cairo.h>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

struct Box {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
};

// One drawing, rasterised at the size that its root element names.
//
// A drawing may include other files of its art folder (the shared gradients and filters): they are looked up from that
// folder, not from the drawing's own. Drawings whose root element carries data-stretch="thirds" are made to be
// stretched as nine patches with their corners in the outer thirds. They keep their transparent border, because the
// thirds count from there.
class Picture {
public:
    // Throws a std::runtime_error that names the file when it cannot be read or drawn.
    Picture(const std::filesystem::path& file, const std::filesystem::path& artFolder);

    const std::string& name() const { return name_; }
    bool stretches() const { return stretches_; }
    int width() const { return cairo_image_surface_get_width(surface_.get()); }
    int height() const { return cairo_image_surface_get_height(surface_.get()); }
    cairo_surface_t* surface() const { return surface_.get(); }

    // The part that a sheet has to hold: everything but the transparent border. Its size differs from the whole
    // picture's by an even number, so that its centre lies a whole number of pixels from the picture's.
    const Box& content() const { return content_; }

    bool looksLike(const Picture& other) const;

private:
    void draw(const std::string& text, const std::filesystem::path& artFolder);
    Box findContent() const;

    std::string name_;
    bool stretches_ = false;
    std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> surface_{nullptr, cairo_surface_destroy};
    Box content_;
};

// Draws all files, on all processors. The order of the result is that of the files.
std::vector<Picture> drawAll(const std::vector<std::filesystem::path>& files, const std::filesystem::path& artFolder);

// Writes a surface as a PNG file, in one step as seen from outside. Throws when the file cannot be written.
void writePng(cairo_surface_t* surface, const std::filesystem::path& file);
