// The dialog that asks the player for a few words to go with something: "layout/socialhello.qel", which gets this as
// its user data.
#pragma once

#include <functional>
#include <string>

struct Greeting {
    std::string title;                                         // "": the one of the layout
    std::function<void(const std::string& greeting)> onSubmit; // not called when the player closes the dialog
};
