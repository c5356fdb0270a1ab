#include "framework/LogMask.h"

#include "engine/net/Mask.h"

#include <algorithm>
#include <vector>

namespace qel {

namespace {

constexpr std::string_view Hidden = "***";

// The services whose forms and replies hold what is nobody else's business. "*" stands for every field.
struct ServiceSecrets {
    std::string_view path;
    std::vector<std::string_view> formFields;
    std::vector<std::string_view> replyFields;
};
const ServiceSecrets Services[] = {
    // Names, passwords, phone numbers and codes; back come the session id and the account name, which alone signs a
    // guest in.
    {"/rest/user2/", {"*"}, {"*"}},
    // What players write: greetings, chats, the names of groups, posts, complaints.
    {"/rest/friend2/", {"n"}, {"*"}},
    {"/rest/message2/", {"*"}, {"*"}},
    {"/rest/group2/", {"a"}, {"*"}},
    {"/rest/sns2/", {"*"}, {"*"}},
    {"/rest/game2/feedback", {"*"}, {"*"}},
    // The receipt of a purchase, and the phone that an item is sent to.
    {"/rest/game2/pay_result", {"43", "47"}, {}},
    {"/rest/game2/property/exchange/", {"36"}, {}},
    // Where earnings are paid to.
    {"/rest/earn2/settlement", {"*"}, {}},
};

// What follows these words on the bus: the values of an outside account, the receipt of a purchase, a phone number, and
// what another player has written.
constexpr std::string_view WordsBeforeSecrets[] = {"loginSuccess", "paysuccess", "paySuccess",
                                                   "accessToken=", "mobileNum=", "showNotification"};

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

// Hides the texts that belong to these fields, also those in a list; numbers stay.
std::string hideTexts(std::string_view json, const std::vector<std::string_view>& fields) {
    std::string masked;
    std::string_view field;
    for (std::size_t at = 0; at < json.size(); ++at) {
        masked += json[at];
        if (json[at] != '"') continue;
        const std::size_t end = endOfText(json, at + 1);
        const std::string_view text = json.substr(at + 1, end - at - 1);
        const std::size_t next = std::min(json.find_first_not_of(" \t\r\n", end + 1), json.size());
        const bool isName = json.substr(next).starts_with(':');
        if (isName) field = text;
        masked += isName || !isSecret(fields, field) ? text : Hidden;
        masked += '"';
        at = end;
    }
    return masked;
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
    const ServiceSecrets* service = findService(path);
    return engine::maskSession(service && !service->replyFields.empty() ? hideTexts(json, service->replyFields)
                                                                        : std::string(json));
}

std::string maskMessage(std::string_view json) { return hideTexts(json, {"*"}); }

std::string maskArgument(std::string_view argument) {
    for (const std::string_view word : WordsBeforeSecrets) {
        const std::size_t at = argument.find(word);
        if (at == argument.npos) continue;
        std::size_t end = at + word.size();
        if (end < argument.size() && (argument[end] == ' ' || argument[end] == ':')) ++end;
        return engine::maskSession(argument.substr(0, end)) + std::string(end < argument.size() ? Hidden : "");
    }
    return engine::maskSession(argument);
}

} // namespace qel
