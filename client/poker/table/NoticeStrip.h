// The strip over a poker table: one line of text, which runs through it when it is too long. It shows a notice of the
// server, or takes turns with the hints of the game. A player who wants no notices sees neither.
//
// A text may be followed by a command, "words|command": a tap on the words runs it.
#pragma once

#include "framework/QELController.h"

#include <functional>
#include <string>

namespace poker {

class NoticeStrip {
public:
    // In the table's layout. Without its nodes the strip does nothing. `askForHints` runs when none are known.
    NoticeStrip(const qel::QELController& table, std::function<void()> askForHints)
        : table_(table)
        , askForHints_(std::move(askForHints)) {}

    void showNotice(const std::string& text); // an empty one changes nothing
    void showHints(int gameType);             // now and then, from now on

private:
    bool hasRoom() const;
    void begin(const std::string& text, bool isVisible, std::function<void()> eachSecond);
    void write(const std::string& text);
    void showHint(int gameType);
    void scroll();

    const qel::QELController& table_;
    const std::function<void()> askForHints_;
};

} // namespace poker
