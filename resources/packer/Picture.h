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

// One drawing, rasterised with `density` pixels for each unit of the size that its root element names. All measures
// here are in those units, except where the name says otherwise.
//
// A drawing may include other files of its art folder (the shared gradients and filters): they are looked up from that
// folder, not from the drawing's own. Drawings whose root element carries data-stretch="thirds" are made to be
// stretched as nine patches with their corners in the outer thirds. They keep their transparent border, because the
// thirds count from there.
class Picture {
public:
    // Throws a std::runtime_error that names the file when it cannot be read or drawn.
    Picture(const std::filesystem::path& file, const std::filesystem::path& artFolder, double density);

    const std::string& name() const { return name_; }
    bool stretches() const { return stretches_; }
    int width() const { return width_; }
    int height() const { return height_; }
    cairo_surface_t* surface() const { return surface_.get(); }

    // The part that a sheet has to hold: everything but the transparent border. It begins on a whole pixel, and its
    // size differs from the whole picture's by an even number, so that its centre lies a whole number of units from
    // the picture's.
    const Box& content() const { return content_; }

    bool looksLike(const Picture& other) const;

private:
    void draw(const std::string& text, const std::filesystem::path& artFolder, double density);
    Box findContent(double density) const;

    std::string name_;
    bool stretches_ = false;
    int width_ = 0;
    int height_ = 0;
    std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> surface_{nullptr, cairo_surface_destroy};
    Box content_;
};

// Pixels begin where units do only at every so many units: with 1.5 pixels a unit, at every second. Throws when the
// density has no such number below ten.
int unitsToWholePixels(double density);

// Draws all files, on all processors. The order of the result is that of the files.
std::vector<Picture> drawAll(const std::vector<std::filesystem::path>& files, const std::filesystem::path& artFolder,
                             double density);
