/*
 * Opens an SDL window with an OpenGL ES context and translates its events for the rest of the
 * engine. pollEvents() first brings the text input into line with the current edit box, then
 * passes each waiting event to handle(), which calls input() or screen() or sets a flag for the
 * owner to read. Positions arrive as points or as shares of the window and are turned into pixels
 * before screen() makes design units of them. The mouse and fingers share the same touch calls and
 * differ by their number.
 */
#include "engine/draw/Window.h"

#include "engine/core/Log.h"
#include "engine/scene/Input.h"
#include "engine/scene/Screen.h"

#include <SDL.h>

namespace engine {

namespace {

// A finger's number is never that of the mouse.
constexpr int MouseTouch = 0;
// How far a notch of the wheel moves what it scrolls, in design units.
constexpr float WheelStep = 100;

// Keys that do not lie in a run with equal order on both sides. Left and right variants fall
// together into one code.
struct KeyRow {
    SDL_Keycode from;
    KeyCode to;
};
constexpr KeyRow keys[] = {
    {SDLK_PAUSE, KeyCode::Pause},
    {SDLK_ESCAPE, KeyCode::Escape},
    {SDLK_AC_BACK, KeyCode::Back},
    {SDLK_BACKSPACE, KeyCode::Backspace},
    {SDLK_TAB, KeyCode::Tab},
    {SDLK_CAPSLOCK, KeyCode::CapsLock},
    {SDLK_LSHIFT, KeyCode::Shift},
    {SDLK_RSHIFT, KeyCode::Shift},
    {SDLK_LCTRL, KeyCode::Control},
    {SDLK_RCTRL, KeyCode::Control},
    {SDLK_LALT, KeyCode::Alt},
    {SDLK_RALT, KeyCode::Alt},
    {SDLK_MENU, KeyCode::Menu},
    {SDLK_APPLICATION, KeyCode::Menu},
    {SDLK_INSERT, KeyCode::Insert},
    {SDLK_HOME, KeyCode::Home},
    {SDLK_PAGEUP, KeyCode::PageUp},
    {SDLK_DELETE, KeyCode::Delete},
    {SDLK_END, KeyCode::End},
    {SDLK_PAGEDOWN, KeyCode::PageDown},
    {SDLK_LEFT, KeyCode::Left},
    {SDLK_RIGHT, KeyCode::Right},
    {SDLK_UP, KeyCode::Up},
    {SDLK_DOWN, KeyCode::Down},
    {SDLK_KP_ENTER, KeyCode::KeypadEnter},
    {SDLK_RETURN, KeyCode::Enter},
};

// The table is searched first, then whole runs are mapped by their distance from a first key. This
// relies on KeyCode listing F1 to F12, the digits, the letters and the signs in the same order as
// SDL, so a code put in between would shift the ones after it. Unknown keys give KeyCode::None.
KeyCode keyCode(SDL_Keycode key) {
    for (const KeyRow& row : keys)
        if (row.from == key) return row.to;
    const auto after = [key](KeyCode first, SDL_Keycode from) { return KeyCode(int(first) + int(key - from)); };
    if (key >= SDLK_F1 && key <= SDLK_F12) return after(KeyCode::F1, SDLK_F1);
    if (key >= SDLK_KP_1 && key <= SDLK_KP_9) return after(KeyCode(int(KeyCode::Digit0) + 1), SDLK_KP_1);
    // SDL places the keypad's 0 behind its 9, so it does not fit into the run above.
    if (key == SDLK_KP_0) return KeyCode::Digit0;
    if (key >= SDLK_a && key <= SDLK_z) return after(KeyCode::A, SDLK_a);
    if (key >= SDLK_SPACE && key <= SDLK_PERCENT) return after(KeyCode::Space, SDLK_SPACE);
    // From here on a circumflex stands between the signs.
    if (key >= SDLK_AMPERSAND && key <= SDLK_AT) return after(KeyCode::Digit0, SDLK_0);
    return KeyCode::None;
}

} // namespace

std::unique_ptr<Window> Window::open(const std::string& title, Size pixels) {
    // A finger arrives as a touch of its own, not as the mouse as well.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    // The other way round as well: the mouse must not arrive as a finger, or a click would count
    // twice.
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        log("there is no display: %s", SDL_GetError());
        return nullptr;
    }
    // Without a display the library opens windows that nobody sees.
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    if (driver == "offscreen" || driver == "dummy") {
        log("there is no display");
        // The destructor does this for an open window, but none exists yet.
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return nullptr;
    }
    // The attributes count for windows made after them, so they have to stand before
    // SDL_CreateWindow. The depth buffer is given up.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);

    // The constructor is private, which rules out std::make_unique. From here on the destructor
    // cleans up, so the failing return below also destroys a window without a context and leaves
    // the video subsystem.
    std::unique_ptr<Window> window(new Window);
    window->window_ =
        SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(pixels.width),
                         int(pixels.height), SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    window->context_ = window->window_ ? SDL_GL_CreateContext(window->window_) : nullptr;
    if (!window->context_) {
        log("cannot draw in a window: %s", SDL_GetError());
        return nullptr;
    }
    // Lets show() wait for the display's refresh.
    SDL_GL_SetSwapInterval(1);
    // SDL may begin with text input switched on. followTextTarget() acts on changes only, and with
    // no edit box at the start it would leave it on.
    SDL_StopTextInput();
    return window;
}

// In the reverse order of opening. Either pointer may be null when open() gave up halfway.
Window::~Window() {
    if (context_) SDL_GL_DeleteContext(context_);
    if (window_) SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// The size in real pixels, which on a high density display is larger than what SDL_GetWindowSize
// tells.
Size Window::pixels() const {
    int width = 0;
    int height = 0;
    SDL_GL_GetDrawableSize(window_, &width, &height);
    return {float(width), float(height)};
}

void Window::show() { SDL_GL_SwapWindow(window_); }

bool Window::pollEvents() {
    // Before the events, so that keys and text in this round are judged by the edit box that is
    // current now.
    followTextTarget();
    SDL_Event event;
    while (SDL_PollEvent(&event))
        handle(event);
    return !closed_;
}

// The desktop's input method is on while an edit box is being edited, and puts its candidates beside it.
void Window::followTextTarget() {
    const std::shared_ptr<Input::TextTarget>& target = input().textTarget();
    // Compares identity and not content, so the input method is restarted only when another edit
    // box takes over or editing ends.
    if (target == textTarget_) return;
    textTarget_ = target;
    if (!target) {
        SDL_StopTextInput();
        return;
    }
    const Rect& area = target->area;
    // Design units count upwards, so maxY() is the upper edge, which becomes the top of SDL's
    // rectangle.
    const Vec2 corner = screen().toFrame({area.x, area.maxY()});
    const SDL_Rect place{int(corner.x), int(corner.y), int(area.width * screen().scaleX()),
                         int(area.height * screen().scaleY())};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
}

// The desktop counts in points, which may be several pixels each.
Vec2 Window::toDesign(float x, float y) const {
    // Starting at 1 keeps the division below from being one by zero. For a window 800 points wide
    // with 1600 pixels, x = 100 becomes pixel 200.
    int width = 1;
    int height = 1;
    SDL_GetWindowSize(window_, &width, &height);
    return screen().fromFrame({x * pixels().width / float(width), y * pixels().height / float(height)});
}

void Window::handleWindow(int event) {
    lostPicture_ = true; // it was uncovered, moved, resized or the like
    if (event == SDL_WINDOWEVENT_SIZE_CHANGED) screen().resizeFrame(pixels());
    if (event == SDL_WINDOWEVENT_MINIMIZED) hidden_ = true;
    if (event == SDL_WINDOWEVENT_RESTORED) hidden_ = false;
}

// What the control key makes of a letter for somebody who types. False when it is nothing.
bool Window::typeWithControl(int letter) {
    if (letter == SDLK_a) {
        // Press and release go out together, because the later SDL_KEYUP reports the letter and
        // would not release SelectAll.
        input().keyPressed(KeyCode::SelectAll);
        input().keyReleased(KeyCode::SelectAll);
    }
    if (letter == SDLK_v) {
        char* const pasted = SDL_GetClipboardText();
        input().textEntered(pasted);
        // SDL hands over a copy of the clipboard that the caller has to free.
        SDL_free(pasted);
    }
    return letter == SDLK_a || letter == SDLK_v;
}

void Window::handle(const SDL_Event& event) {
    // SDL gives finger positions as shares of the window from 0 to 1, so they are multiplied by
    // the pixels and do not pass through toDesign().
    const auto finger = [&] {
        return screen().fromFrame({event.tfinger.x * pixels().width, event.tfinger.y * pixels().height});
    };
    // Finger ids may be large, so they are folded into 1 to 1000, which leaves 0 to the mouse: id
    // 1234 becomes 235.
    const int fingerTouch = int(event.tfinger.fingerId % 1000) + MouseTouch + 1;
    const auto mouse = [&] { return toDesign(float(event.button.x), float(event.button.y)); };
    switch (event.type) {
    case SDL_QUIT:
        closed_ = true;
        break;
    case SDL_WINDOWEVENT:
        handleWindow(event.window.event);
        break;
    case SDL_MOUSEBUTTONDOWN:
        if (event.button.button == SDL_BUTTON_LEFT) input().touchBegan(MouseTouch, mouse());
        break;
    case SDL_MOUSEMOTION:
        // Movement counts as a touch only while the left button is down; mere hovering is dropped.
        if (event.motion.state & SDL_BUTTON_LMASK)
            input().touchMoved(MouseTouch, toDesign(float(event.motion.x), float(event.motion.y)));
        break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT) input().touchEnded(MouseTouch, mouse());
        break;
    case SDL_MOUSEWHEEL: {
        int x = 0;
        int y = 0;
        // The position is asked for separately, since the fields read from the wheel event hold
        // just the turn. The precise values keep fractions of a notch: half a notch up gives -50.
        SDL_GetMouseState(&x, &y);
        // The wheel tells where the look goes; the content goes the other way.
        const Vec2 way(-event.wheel.preciseX, -event.wheel.preciseY);
        input().wheelTurned(toDesign(float(x), float(y)), way * WheelStep);
        break;
    }
    case SDL_FINGERDOWN:
        input().touchBegan(fingerTouch, finger());
        break;
    case SDL_FINGERMOTION:
        input().touchMoved(fingerTouch, finger());
        break;
    case SDL_FINGERUP:
        input().touchEnded(fingerTouch, finger());
        break;
    case SDL_KEYDOWN:
        // Control with another letter, or without an edit box, goes on as an ordinary key press.
        if (textTarget_ && (event.key.keysym.mod & KMOD_CTRL) && typeWithControl(event.key.keysym.sym)) break;
        // A key that is held repeats only for those who write.
        if (!event.key.repeat || textTarget_) input().keyPressed(keyCode(event.key.keysym.sym));
        break;
    case SDL_KEYUP:
        input().keyReleased(keyCode(event.key.keysym.sym));
        break;
    case SDL_TEXTINPUT:
        input().textEntered(event.text.text);
        break;
    // Text still being composed by the input method; what the user finally accepts comes as
    // SDL_TEXTINPUT.
    case SDL_TEXTEDITING:
        input().textComposing(event.edit.text);
        break;
    default:
        break;
    }
}

} // namespace engine
