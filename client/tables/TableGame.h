// What the parts round a card table need to know of the game that is played there: top bar, chat panels and player card
// are the same at every table.
//
// What players say, show and throw goes to the table's server, which tells everybody there, the sender included.
// Nothing is shown before that.
#pragma once

#include <string>

struct TableMessage {
    static constexpr int Nobody = 0;
    static constexpr int Voice = -1000;

    // What it is, and what `text` holds:
    //   1 and up      a phrase, by its place in UserManager::chatPhrases
    //   -1 .. -99     an animation in the middle of the table
    //   -101 .. -199  an emote over its sender
    //   -201 .. -299  a thing thrown at another player
    //   -301 .. -399  a red packet: the command that opens it, "doAction:<gift>"
    //   Voice         a voice message: the seconds, a blank, and the id of the uploaded file
    int code = 0;
    std::string text;
    int to = Nobody; // the id of the player whom it is for
};

struct TableGame {
    // "ddz": its texts are the resource of that name, its layouts begin with it, and so do the rooms of voice calls.
    std::string name;
    void (*send)(const TableMessage& message);

    std::string text(const std::string& key) const;
    std::string layout(const std::string& part) const { return "layout/" + name + "_" + part + ".qel"; }
};
