// A window of the desktop with a graphics context. It turns the desktop's events into touches, keys and text for
// input(), and its size into that of screen().
#pragma once

#include "engine/core/Geometry.h"

#include <memory>
#include <string>
#include <utility>

struct SDL_Window;
union SDL_Event;

namespace engine {

class Window {
public:
    // Null, with a log line, when there is no display or no graphics driver.
    static std::unique_ptr<Window> open(const std::string& title, Size pixels);
    ~Window();
    Window(const Window&) = delete;

    // False when the user closed the window.
    bool pollEvents();
    bool isHidden() const { return hidden_; } // put away by the user
    void show();
    // Whether the desktop may have forgotten what was shown last; asked once a frame.
    bool hasLostPicture() { return std::exchange(lostPicture_, false); }
    Size pixels() const;

private:
    Window() = default;
    void handle(const SDL_Event& event);
    void handleWindow(int event);
    bool typeWithControl(int letter);
    void followTextTarget();
    Vec2 toDesign(float x, float y) const;

    SDL_Window* window_ = nullptr;
    void* context_ = nullptr;
    bool closed_ = false;
    bool hidden_ = false;
    bool lostPicture_ = true;
    std::shared_ptr<const void> textTarget_; // held, or another one might come to stand in its place
};

} // namespace engine
