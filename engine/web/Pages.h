// What draws web pages: an engine of its own in a module beside this library. It is loaded with the first page and
// stays until the program ends. Where it is not installed there is none, and every page belongs to the system's
// browser.
//
// Only the pages of the hall and files of the program are shown: the engine is not kept up against hostile ones. What
// leads elsewhere, a link or a redirect, is reported and not followed.
//
// All of it is called on the engine thread, and answers there.
#pragma once

#include "engine/draw/Texture.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine::web {

struct PageEvents {
    std::function<void(const Image& picture)> onPicture;
    // A load has ended, whether or not the page came.
    std::function<void(const std::string& address, bool canGoBack, bool canGoForward)> onFinished;
    std::function<void(const std::string& address)> onForeign;
    // A field of the page takes text from now on, or no longer does.
    std::function<void(bool isTyping)> onTyping;
    // A list of the page was opened: Page::choose() answers, with a place in it or -1.
    std::function<void(const std::vector<std::string>& choices, int chosen)> onChoice;
};

enum class TouchStep { Down, Move, Up };
enum class PageKey { Backspace, Enter, Tab, Left, Right, Up, Down, Home, End, Delete };

// Places and sizes in pixels from the upper left.
class Page {
public:
    virtual ~Page() = default; // nothing is heard of it any more
    virtual void load(const std::string& address) = 0;
    virtual void reload() = 0;
    virtual void goBack() = 0;
    virtual void goForward() = 0;
    virtual void stop() = 0; // nothing is told of this load any more
    virtual void resize(int width, int height, double zoom) = 0;
    virtual void touch(TouchStep step, int finger, int x, int y) = 0;
    virtual void scroll(int x, int y, double wayX, double wayY) = 0;
    virtual void type(const std::string& utf8) = 0;
    virtual void press(PageKey key) = 0;
    virtual void endTyping() = 0;
    virtual void choose(int choice) = 0;
};

struct PageSetup {
    int width = 0;
    int height = 0;
    double zoom = 1;                 // pixels for each that the page counts with
    bool fitsWidth = false;          // a page that is wider is drawn smaller
    std::vector<std::string> places; // "http://host:port", "file:///folder": all below them is shown
    std::string failureText;         // stands in the place of a page that did not come
};

class Engine {
public:
    virtual ~Engine() = default;
    virtual std::unique_ptr<Page> open(const PageSetup& setup, PageEvents events) = 0;
};

// Null where none is installed.
Engine* pages();

// Whether the address lies below one of the places, however either of them is written.
bool isBelow(const std::vector<std::string>& places, const std::string& address);

} // namespace engine::web
