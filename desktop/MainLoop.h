// Runs the frames of the program: in a window at the pace of the display, or off screen as fast as they come, until the
// picture is taken.
//
// A machine without a display gets pictures, and is told so.
#pragma once

#include "desktop/Options.h"

class MainLoop {
public:
    // False when the machine has no graphics driver at all.
    bool open(const Options& options);
    // Until the window closes, the director ends or the time is up. The program's exit code.
    int run();
    // Where the pictures of a walk through the hall go, which then takes the place of run(). Empty when none was asked
    // for.
    const std::string& walkFolder() const { return options_.walk; }
    // Closes the window. Nothing of the player goes on, and the hall knows that he reads no more: it may run in this
    // program still, and have a word for him when he comes back.
    static void close();

private:
    void runWindow();
    bool runPicture();

    Options options_;
};
