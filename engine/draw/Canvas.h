// The surface that frames are drawn on: a window, or memory without any display. The platform, or a test, opens one
// before the first texture is made.
#pragma once

#include "engine/core/Geometry.h"
#include "engine/draw/Texture.h"

#include <functional>
#include <memory>
#include <string>

namespace engine {

class Node;
class Renderer;

class Canvas {
public:
    // False with a log line when the machine has no display (a window) or no graphics driver (both).
    bool openWindow(const std::string& title, Size pixels);
    bool openOffscreen(Size pixels);
    void close();
    bool isOpen() const;
    bool isWindow() const;
    // The user has put the window away: nothing that is drawn is seen.
    bool isHidden() const;

    // Reads the window's events and passes them to input(); false when the user closed it.
    bool pollEvents();
    Renderer& renderer();
    // The director frames what it draws with these. A frame that looks like the last one is left out.
    void beginFrame();
    void endFrame(); // shows the frame, and answers captures

    // What is on the canvas now.
    Image readPixels();
    // Whether the frames, of which only what is new was drawn, have left the same picture as the last one drawn whole.
    bool validate();
    // Draws the node, or the running scene, into a picture at once, at its own size in design units.
    Image drawNode(Node* node);
    Image drawScene();
    // Saves the next frame; a plain file name goes to the writable folder. The answer comes on the engine thread with
    // the full path.
    void capture(const std::string& file, std::function<void(bool saved, const std::string& path)> done);

private:
    friend Canvas& canvas();
    Canvas();
    ~Canvas();
    struct State;
    std::unique_ptr<State> state_;
};

Canvas& canvas();

} // namespace engine
