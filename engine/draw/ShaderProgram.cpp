#include "engine/draw/ShaderProgram.h"

#include "engine/core/Log.h"

#include <string>

namespace engine {

namespace {

const char* const vertexShader = R"(
attribute vec2 position;
attribute vec2 place;
attribute vec4 color;
attribute vec2 mark;
uniform vec4 view;
varying vec2 texturePlace;
varying vec4 tint;
varying float unit;
void main() {
    gl_Position = vec4(position * view.xy + view.zw, 0.0, 1.0);
    texturePlace = place;
    tint = vec4(color.rgb * color.a, color.a * mark.y);
    unit = mark.x * 255.0;
}
)";

// Pictures have more pixels than most screens show of them. Their smaller versions, taken as early as chips take them,
// would look soft: they are held back by the logarithm of 1.5, the density of the art.
const char* const sharpness = "-0.6";

// Built for one, two, four and eight textures, so that nothing is read that the call does not need.
std::string fragmentShader(int textures, bool cuts) {
    std::string code = "precision mediump float;\n"
                       "varying highp vec2 texturePlace;\n"
                       "varying vec4 tint;\n"
                       "varying float unit;\n"
                       "uniform float threshold;\n";
    for (int i = 0; i < textures; ++i)
        code += "uniform sampler2D texture" + std::to_string(i) + ";\n";
    code += "void main() {\n    vec4 texel;\n";
    for (int i = 0; i < textures; ++i) {
        const std::string number = std::to_string(i);
        code += i + 1 < textures ? "    if (unit < " + number + ".5) " : "    ";
        code += "texel = texture2D(texture" + number + ", texturePlace, " + sharpness + ");\n";
        if (i + 1 < textures) code += "    else\n";
    }
    if (cuts) code += "    if (texel.a * tint.a <= threshold) discard;\n";
    return code + "    gl_FragColor = texel * tint;\n}\n";
}

GLuint compile(GLenum kind, const std::string& code) {
    const GLuint shader = glCreateShader(kind);
    const char* text = code.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
        char message[1024] = "";
        glGetShaderInfoLog(shader, sizeof message, nullptr, message);
        log("a shader does not compile: %s", message);
    }
    return shader;
}

} // namespace

ShaderProgram::ShaderProgram(int textures, bool cuts)
    : handle(glCreateProgram()) {
    const GLuint shaders[] = {compile(GL_VERTEX_SHADER, vertexShader),
                              compile(GL_FRAGMENT_SHADER, fragmentShader(textures, cuts))};
    for (GLuint shader : shaders)
        glAttachShader(handle, shader);
    int attribute = 0;
    for (const char* name : {"position", "place", "color", "mark"})
        glBindAttribLocation(handle, attribute++, name);
    glLinkProgram(handle);
    for (GLuint shader : shaders)
        glDeleteShader(shader);
    glUseProgram(handle);
    view = glGetUniformLocation(handle, "view");
    threshold = glGetUniformLocation(handle, "threshold");
    for (int i = 0; i < textures; ++i)
        glUniform1i(glGetUniformLocation(handle, ("texture" + std::to_string(i)).c_str()), i);
}

} // namespace engine
