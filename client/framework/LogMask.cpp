#include "framework/LogMask.h"

#include "engine/net/Mask.h"

#include <algorithm>
#include <limits>

namespace qel {

namespace {

constexpr std::string_view Hidden = "***";

// The services that tell what the hall offers. Nobody's secrets go there or come back, nor does any name.
constexpr std::string_view ShownServices[] = {
    "/rest/game2/activities", "/rest/game2/activity/",  "/rest/game2/data",  "/rest/game2/matches",
    "/rest/game2/products",   "/rest/game2/properties", "/rest/game2/zones",
};

// The calls whose argument helps to understand a log, and how many of its words do.
struct ShownCall {
    std::string_view name;
    int words;
};
constexpr int All = std::numeric_limits<int>::max();
constexpr ShownCall ShownCalls[] = {
    // Where the player goes.
    {"game_ddz", All},
    {"game_poker", All},
    {"joinMatch", All},
    {"joinRoom", All},
    {"launcher", All},
    {"pushScene", All},
    {"replaceScene", All},
    {"show", 1},
    {"showChat", All},
    {"showResult", All},
    {"showZones", All},
    // What the hall tells him.
    {"alert", All},
    {"tip", All},
    // What is asked of a module; the rest is what it is done with.
    {"config", 2},
    {"doActivity", All},
    {"iap", 1},
    {"imagePicker", 1},
    {"match", 2},
    {"pay_callback", 1},
    {"platform", 1},
    {"property", 2},
    {"track", All},
    {"user", 1},
};

bool isShown(std::string_view path) {
    return std::any_of(std::begin(ShownServices), std::end(ShownServices),
                       [path](std::string_view service) { return path.find(service) != path.npos; });
}

int shownWords(std::string_view name) {
    const auto call = std::find_if(std::begin(ShownCalls), std::end(ShownCalls),
                                   [name](const ShownCall& candidate) { return candidate.name == name; });
    return call == std::end(ShownCalls) ? 0 : call->words;
}

// The end of the JSON text that begins at `start`, just behind its first quote.
std::size_t endOfText(std::string_view json, std::size_t start) {
    while (start < json.size() && json[start] != '"')
        start += json[start] == '\\' ? 2 : 1;
    return std::min(start, json.size());
}

} // namespace

std::string maskForm(std::string_view path, const std::map<std::string, std::string>& form) {
    const bool showsValues = isShown(path);
    std::string text;
    for (const auto& [name, value] : form) {
        if (!text.empty()) text += '&';
        text += name + '=';
        text += showsValues ? std::string_view(value) : Hidden;
    }
    return engine::maskSession(text);
}

std::string maskReply(std::string_view path, std::string_view json) {
    return isShown(path) ? engine::maskSession(json) : maskMessage(json);
}

// The names of the fields stay, and so do numbers: they tell enough.
std::string maskMessage(std::string_view json) {
    std::string masked;
    for (std::size_t at = 0; at < json.size(); ++at) {
        masked += json[at];
        if (json[at] != '"') continue;
        const std::size_t end = endOfText(json, at + 1);
        const std::size_t next = std::min(json.find_first_not_of(" \t\r\n", end + 1), json.size());
        const bool isName = json.substr(next).starts_with(':');
        masked += isName ? json.substr(at + 1, end - at - 1) : Hidden;
        masked += '"';
        at = end;
    }
    return masked;
}

std::string maskCall(std::string_view line) {
    const std::size_t name = std::min(line.find_first_of(" :"), line.size());
    std::size_t shown = std::min(name + 1, line.size());
    for (int words = shownWords(line.substr(0, name)); words > 0 && shown < line.size(); --words)
        shown = std::min(line.find(' ', shown), line.size() - 1) + 1;
    return engine::maskSession(line.substr(0, shown)) + std::string(shown < line.size() ? Hidden : "");
}

} // namespace qel
