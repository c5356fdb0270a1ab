// What the command line asks for.
#pragma once

#include "engine/core/Geometry.h"

#include <optional>
#include <string>

struct Options {
    std::string layout;  // a layout file to show instead of the hall
    std::string walk;    // folder for a picture of each screen, taken on a walk through the hall
    std::string picture; // where to write what is on screen; without it a window opens
    engine::Size size{1334, 750};
    std::optional<double> after; // seconds until the picture is taken, or the window closes

    // Nothing when the program has no more to do: help was asked for, or an option is wrong. Both are said.
    static std::optional<Options> read(int count, char** arguments, int& exitCode);
};
