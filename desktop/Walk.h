// A guest's first visit, without a hand: goes through the screens of the hall by real touches at the places of their
// buttons, and writes a picture of each.
//
// It runs where there is no display, and as a test.
#pragma once

#include <string>

class Walk {
public:
    // The pictures go to this folder, as "01-loading.png" and so on.
    explicit Walk(std::string folder)
        : folder_(std::move(folder)) {}

    // From the launch to the lobby and its panels. False when a screen did not come, which is said.
    bool run();

private:
    struct Step;
    static const Step steps[];
    bool take(const Step& step);
    bool waitFor(const char* node);
    bool save(const char* name);

    std::string folder_;
    int pictures_ = 0;
};
