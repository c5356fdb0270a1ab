// What the parts round a card table need to know of the game that is played there: top bar, chat panels and player card
// are the same at every table.
//
// What players say, show and throw goes to the table's server, which tells everybody there, the sender included.
// Nothing is shown before that.
#pragma once

#include "wire/tablemessage.h"

#include <string>

struct TableGame {
    // "ddz": its texts are the resource of that name, its layouts begin with it, and so do the rooms of voice calls.
    std::string name;
    void (*send)(const TableMessage& message);

    std::string text(const std::string& key) const;
    std::string layout(const std::string& part) const { return "layout/" + name + "_" + part + ".qel"; }
};
