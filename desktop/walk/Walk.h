// A guest's first visit, without a hand: goes through the hall by real touches at the places of its buttons, and writes
// a picture of each screen.
//
// It runs where there is no display, and as a test. The clocks of the hall's tables move with the walk's frames, so an
// evening takes seconds; only the pictures are drawn.
//
// Each part of the hall has its own steps in a file beside this one, listed in Parts.h. A part that cannot go on
// throws, and the walk ends there:
//
//     void walkRanks(Walk& walk) {
//         walk.take({
//             {"rankBtn", "rankList", "ranks"}, // touches the button, waits for the list, writes "<number>-ranks.png"
//             {Walk::Back, "settingBtn"},
//         });
//     }
#pragma once

#include "engine/scene/Node.h"

#include <functional>
#include <initializer_list>
#include <string>

namespace hall {
class Rehearsal;
}

class Walk {
public:
    static constexpr char Back[] =
        "the back key"; // one object in the whole program, so that it can be told from a name

    // The pictures go to this folder, as "01-loading.png" and so on.
    Walk(hall::Rehearsal& server, std::string folder);

    // From the launch on. False when a screen did not come or no picture can be written, which is said.
    bool run();

    // What is touched, what shows that the next screen is there, and the picture's name.
    struct Step {
        const char* touch; // a node's name, or Back; null: nothing, the screen comes by itself
        const char* shows; // a node's name
        const char* picture = nullptr;
    };
    void take(std::initializer_list<Step> steps);

    // --- The same by hand, for tables and whatever has no names
    // The first visible node of that name, from below, or null. "popup/btn" is a "btn" within a "popup", "btn#2" the
    // second one.
    static engine::Node* find(std::string_view path);
    void touch(const engine::Node* node);
    // A finger that goes from one place to another; a tap when they are the same.
    void slide(engine::Vec2 from, engine::Vec2 to);
    void pressBack();
    // From a card table to the lobby, which may have a gift for today, or a new level to tell of.
    void leaveTable();
    // Pulls a long list along until that node can be touched.
    void reveal(const engine::Node* node);
    // `what` is said when it does not come. The hall answers in its own time.
    void waitUntil(const std::string& what, const std::function<bool()>& isThere);
    void pass(double seconds);
    // What the hall was asked for is there, and shown.
    void waitForAnswers();
    void save(const std::string& name);

    hall::Rehearsal& server;

private:
    // False when the steps end early, which is said.
    static bool goOn(const std::function<void()>& steps);
    void step(bool draws = false);
    void ignoreNews();

    const std::string folder_;
    int pictures_ = 0;
};
