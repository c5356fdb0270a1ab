// A post or one of its comments, as the hall tells them.
#pragma once

#include <rapidjson/document.h>

#include <string>

struct ShareSession {
    explicit ShareSession(const rapidjson::Value& record);

    int id = 0;
    int userId = 0; // of the author
    std::string name;
    std::string avatar;
    int gender = 0;
    int level = 0;
    std::string time; // as the hall writes it
    std::string content;
    // Of a post only:
    std::string pictures; // paths of the file server, with ";" between them
    std::string liked;    // "true" when the player likes it
    std::string likers;   // who does, in words
    std::string actions;  // what one can do about it: "<label>|<command line>;..."
    int count = 0;        // of its comments
};
