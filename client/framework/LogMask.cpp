#include "framework/LogMask.h"

#include "engine/net/Mask.h"

#include <algorithm>
#include <vector>

namespace qel {

namespace {

constexpr std::string_view Hidden = "***";

// The services whose forms and replies hold secrets. "*" stands for every field.
struct ServiceSecrets {
    std::string_view path;
    std::vector<std::string_view> formFields;
    std::vector<std::string_view> replyFields;
};
const ServiceSecrets Services[] = {
    // Sign-in, registration and binding: names, passwords, codes; back come the session id and the account name, which
    // alone signs a guest in.
    {"/rest/user2/", {"*"}, {"C", "a"}},
    // The receipt of a purchase.
    {"/rest/game2/pay_result", {"43", "47"}, {}},
};

// What follows these words on the bus: the values of an outside account, and the receipt of a purchase.
constexpr std::string_view WordsBeforeSecrets[] = {"loginSuccess ", "paysuccess ", "paySuccess ", "accessToken="};

const ServiceSecrets* findService(std::string_view path) {
    const auto service = std::find_if(std::begin(Services), std::end(Services), [&](const ServiceSecrets& candidate) {
        return path.find(candidate.path) != path.npos;
    });
    return service == std::end(Services) ? nullptr : service;
}

bool isSecret(const std::vector<std::string_view>& fields, std::string_view name) {
    return std::any_of(fields.begin(), fields.end(),
                       [&](std::string_view field) { return field == "*" || field == name; });
}

// The end of the JSON text that begins at `start`, just behind its first quote.
std::size_t endOfText(std::string_view json, std::size_t start) {
    while (start < json.size() && json[start] != '"')
        start += json[start] == '\\' ? 2 : 1;
    return std::min(start, json.size());
}

// Hides the text of every member of that name.
void hideMember(std::string& json, std::string_view name) {
    const std::string key = '"' + std::string(name) + '"';
    for (std::size_t at = json.find(key); at != json.npos; at = json.find(key, at)) {
        at = json.find_first_not_of(" \t\r\n:", at + key.size());
        if (at == json.npos) return;
        if (json[at] != '"') continue;
        json.replace(at + 1, endOfText(json, at + 1) - at - 1, Hidden);
        at += Hidden.size() + 1;
    }
}

} // namespace

std::string maskForm(std::string_view path, const std::map<std::string, std::string>& form) {
    const ServiceSecrets* service = findService(path);
    std::string text;
    for (const auto& [name, value] : form) {
        if (!text.empty()) text += '&';
        text += name + '=';
        text += service && isSecret(service->formFields, name) ? Hidden : std::string_view(value);
    }
    return engine::maskSession(text);
}

std::string maskReply(std::string_view path, std::string_view json) {
    std::string masked = engine::maskSession(json);
    if (const ServiceSecrets* service = findService(path))
        for (const std::string_view field : service->replyFields)
            hideMember(masked, field);
    return masked;
}

std::string maskArgument(std::string_view argument) {
    for (const std::string_view word : WordsBeforeSecrets)
        if (const std::size_t at = argument.find(word); at != argument.npos)
            return engine::maskSession(argument.substr(0, at + word.size())) + std::string(Hidden);
    return engine::maskSession(argument);
}

} // namespace qel
