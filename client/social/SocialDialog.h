// A small dialog without rules of its own: a menu, a choice, a picture. Whoever opens it fills it through `reader` and
// answers its buttons. Its layout names no controller. A touch beside it closes it.
#pragma once

#include "framework/QELController.h"

#include <functional>
#include <string>

class SocialDialog : public qel::QELController {
public:
    // While a node of this tag stands on a chat, its messages take no taps.
    static constexpr int MenuTag = 10001;
    // Of the cards and pictures that lie over a chat.
    static constexpr int CardTag = 10002;

    // `box` names the node that one touches beside. Null when the layout is missing.
    static SocialDialog* open(engine::Node* parent, const std::string& layout, const char* box, int tag = -1);

    // The dialog goes first, then `action` runs.
    void onClick(const char* button, std::function<void()> action);
    void close();
};
