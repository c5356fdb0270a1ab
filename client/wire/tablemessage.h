// What players say, show and throw at a table, whatever is played there. Each family of games has messages of its own
// to carry it.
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
