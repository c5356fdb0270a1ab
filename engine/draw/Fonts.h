// The fonts of the machine and those that the hall brings along, rasterised into pages that all labels share.
//
// A character that a font lacks comes from another installed font that has it; what none has is an empty box.
#pragma once

#include "engine/draw/Typeface.h"

#include <memory>
#include <string>

namespace engine {

class Fonts {
public:
    // By family name. All names that the machine does not have, as "" and mostly "arial", yield its Chinese sans-serif;
    // "bold" at the end of such a name its bold face.
    std::shared_ptr<Typeface> named(const std::string& name);
    // A font file of the search paths; null with a log line when it is none.
    std::shared_ptr<Typeface> fromFile(const std::string& file);

    // Labels compare this number: when it changes, the glyphs they remember are gone.
    int glyphGeneration() const;
    void forgetGlyphs();
    // After each frame: when the glyphs fill many more pages than a screen needs, they are forgotten, and the labels
    // that are still shown ask for theirs again.
    void endFrame();

private:
    friend Fonts& fonts();
    Fonts();
    ~Fonts();
    struct State;
    std::unique_ptr<State> state_;
};

Fonts& fonts();

} // namespace engine
