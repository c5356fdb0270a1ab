#pragma once

#include "Picture.h"

// Many pictures on one texture, with a property list that tells where each one lies. Pictures that look the same share
// one place. The list counts in the units of the drawings; its metadata name the density where that is not 1.
class Sheet {
public:
    static constexpr int kLargestSide = 2048;
    static constexpr int kGoodPixels = 2048; // on a side: any phone has room for it
    static constexpr int kMostPixels = 4096; // phones of some years ago take no more
    static constexpr int kGap = 2;

    // Finds the smallest sheet that holds all pictures, which were drawn with that density. Throws when even the
    // largest one does not.
    Sheet(std::vector<Picture> pictures, double density);

    // Writes NAME.png and NAME.plist into the folder.
    void write(const std::filesystem::path& folder, const std::string& name) const;

    // Writes a table of all frames for the people who lay out screens: name, size, and whether they stretch.
    void writeList(const std::filesystem::path& file) const;

private:
    struct Place {
        int x = 0;
        int y = 0;
    };

    // The first picture with the same pixels: the picture itself where there is none before it.
    size_t original(size_t index) const;

    // Puts the pictures into rows of the given width, the highest first, and returns the height that they take.
    int arrange(int width);
    // The next place that begins on a whole pixel.
    int onPixel(int place) const { return (place + step_ - 1) / step_ * step_; }
    std::string propertyList(const std::string& textureName) const;

    double density_;
    int step_;
    std::vector<Picture> pictures_;
    std::vector<size_t> originals_;
    std::vector<Place> places_;
    int width_ = 0;
    int height_ = 0;
};
