// One question of the form that describes a new room, as the hall asks it: the number of rounds, who pays, ... The form
// shows a row of options for each, and sends the chosen values under the question's key.
#pragma once

#include <rapidjson/document.h>

#include <string>
#include <vector>

struct RoomField {
    enum class Kind {
        Checkbox, // any number of values
        Radio,    // one value
        Label,    // a text, nothing to choose
        Fixed     // looks like Radio, but keeps the values that it begins with
    };
    enum class Layout { Flow, Grid, None };
    struct Option {
        std::string value; // "" cannot be chosen
        std::string text;
    };

    explicit RoomField(const rapidjson::Value& record);

    bool isChosen(const std::string& value) const;
    // What a tap on the option does. False when nothing has changed.
    bool choose(const std::string& value);
    // As the form sends them: "a;b", in the order of choosing.
    std::string joinChosen() const;
    // For the player: "8 局". "" where nothing was to choose, or nothing is chosen.
    std::string describeChosen() const;

    Kind kind;
    std::string key;
    std::string name;
    bool isRequired;
    Layout layout;
    std::vector<Option> options;
    std::vector<std::string> chosen; // none if the hall's own choice is not among the options
};
