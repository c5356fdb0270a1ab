// What the graphics chip does with each vertex and pixel.
#pragma once

#include <GLES2/gl2.h>

namespace engine {

// Its attributes are, in this order: position, place in the texture, colour, and the mark that says which texture.
struct ShaderProgram {
    // For one, two, four or eight textures. One that `cuts` leaves out pixels with an alpha up to the threshold.
    ShaderProgram(int textures, bool cuts);
    ~ShaderProgram() { glDeleteProgram(handle); }
    ShaderProgram(const ShaderProgram&) = delete;
    ShaderProgram& operator=(const ShaderProgram&) = delete;

    const GLuint handle;
    GLint view = -1; // factors and offsets from design units to the view's -1 to 1
    GLint threshold = -1;
};

} // namespace engine
