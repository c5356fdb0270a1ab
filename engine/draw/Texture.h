// Pictures in the graphics memory, and the cache of those that come from files.
//
// A texture lives as long as something shows it. The cache holds it too until it lets go (see forgetUnused() in
// SpriteFrame.h): removing never takes a picture from a node that shows it. A missing or broken file is a log line and
// null.
//
// Art is drawn for large screens: a texture may hold more than one pixel a design unit. That shows in no measure but
// those in pixels.
#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Object.h"

#include <cstdint>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace engine {

// An RGBA picture in memory, top row first, alpha not multiplied in.
struct Image {
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> pixels;

    // PNG, JPEG and whatever else the image library reads; an empty picture when it is none.
    static Image decode(std::span<const std::uint8_t> bytes);
    // For pictures that come from strangers: PNG and JPEG by their first bytes, within the limits of core/Limits.h, and
    // nothing else. Photos come upright, however the camera was held. Any thread may decode.
    static Image decodeForeign(std::span<const std::uint8_t> bytes);
    // PNG or JPEG by the ending of `path`, a path of the file system.
    bool save(const std::string& path) const;
    // The same picture, no larger than this: its sides keep their proportion.
    Image fitInto(int mostWidth, int mostHeight) const;
    bool empty() const { return pixels.empty(); }
    // Row 0 is the top one.
    const std::uint8_t* at(int x, int y) const { return &pixels[std::size_t(y * width + x) * 4]; }
};

class Texture : public Object {
public:
    // Null for an empty image.
    static Texture* create(const Image& image);
    explicit Texture(const Image& image);
    ~Texture() override;
    // How many there are, shown or not.
    static int count();

    // In design units, as everything that sprites and frames count with.
    Size size() const { return {float(width_) / density_, float(height_) / density_}; }
    int pixelWidth() const { return width_; }
    int pixelHeight() const { return height_; }
    std::size_t bytes() const { return std::size_t(width_) * std::size_t(height_) * 4; }
    // Pixels a design unit. Set it before anything shows the texture.
    float density() const { return density_; }
    void setDensity(float density);
    unsigned handle() const { return handle_; }
    void setSmooth(bool smooth);
    void setRepeats(bool repeats);
    // Keeps smaller versions beside the picture, so that it does not flicker when it is shown at less than half its
    // size. Sheets have them always, and sprites ask for them where they show a whole picture that small.
    void makeShrinkable();
    // Replaces a part of the picture: glyph atlases grow this way.
    void update(int x, int y, const Image& part);

private:
    friend class RenderTarget;
    friend class TextureUpload;
    Texture(int width, int height, bool withSmaller = false); // to be filled, or drawn on

    int width_ = 0;
    int height_ = 0;
    float density_ = 1;
    unsigned handle_ = 0;
    bool smooth_ = true;
    bool askedToShrink_ = false;
    bool shrinkable_ = false;
    int session_ = 0; // a canvas that closed took its textures along
};

// A picture with the smaller versions that it is shown by when it is shown small, made ready for the graphics chip by
// any thread.
class PreparedPicture {
public:
    PreparedPicture() = default;
    // Sides longer than `longestSide` are halved until they fit; the density then tells the size that the picture had.
    explicit PreparedPicture(Image image, float density = 1, int longestSide = 1 << 30);
    bool empty() const { return levels_.empty(); }

private:
    friend class TextureUpload;
    std::vector<Image> levels_; // the alpha multiplied in
    float density_ = 1;
};

// Brings a prepared picture into a texture, a part at a time: sheets are too large for one frame.
class TextureUpload {
public:
    explicit TextureUpload(PreparedPicture picture);
    // True when the texture is whole.
    bool advance();
    // Null where there is no picture.
    Texture* texture() const { return texture_; }

private:
    void begin();
    PreparedPicture picture_;
    Ref<Texture> texture_;
    std::size_t level_ = 0;
    int row_ = 0;
};

class TextureCache {
public:
    // Loads the file through the search paths, or returns what is there under that name. A text file beside the picture
    // may tell its density: table.png.density says 1.5. A picture that holds up the frame is a line in the log: see
    // prepare().
    Texture* load(const std::string& file);

    // `done` is told on the engine thread, with null where the picture cannot be read; at once when the texture is
    // there.
    using Arrival = std::function<void(Texture* texture)>;
    // Loads the file ahead of its need, without holding up the frames: load() finds it later, or waits for the rest.
    void prepare(const std::string& file, Arrival done = {});
    // The door for what strangers send, such as the avatars of other players: see Image::decodeForeign. A picture that
    // is to be shown no longer than `longestSide`, in design units, takes no more memory than that needs. Of those that
    // nobody shows any more the cache keeps the latest, within the limits of core/Limits.h.
    void loadForeign(const std::string& file, Arrival done, float longestSide = std::numeric_limits<float>::max());

    Texture* add(const std::string& key, const Image& image);
    Texture* find(const std::string& key) const;
    // Under which it was loaded or added; "" when the cache does not have it.
    std::string keyOf(const Texture* texture) const;
    void remove(const std::string& key);
    // What is prepared stays for whoever will ask for it.
    void removeUnused();
    void removeAll();
    // The program's own pictures that somebody shows: `others` says how many hold each of them without showing it.
    std::vector<Ref<Texture>> shown(const std::map<const Texture*, int>& others) const;
    // Those that were prepared and not asked for yet. From now on they stay as long as they are held.
    std::vector<Ref<Texture>> takePrepared();
    // A line for each texture and their sum, for the log.
    std::string describe() const;

private:
    friend TextureCache& textures();
    TextureCache();
    ~TextureCache();
    // The cache knows it as `key`. Strangers' pictures are those with a limit to their sides, in pixels; 0 is none.
    void bring(const std::string& key, const std::string& file, int longestSide, Arrival done);
    struct State;
    std::unique_ptr<State> state_;
};

TextureCache& textures();

} // namespace engine
