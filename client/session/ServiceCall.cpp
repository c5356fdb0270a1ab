/*
 * Sends a request to the server and sorts the answer into the caller's handlers. ask puts the id
 * into the path, ties the answer to the signed-in user and picks the HTTP method. Later answer
 * calls onAnswered, and then onFailed for a status other than 200, or else onSuccess or onRefused
 * by the code in the body.
 */
#include "session/ServiceCall.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/GameServices.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"

#include <utility>

namespace service {

namespace {

constexpr std::string_view IdMark = "{id}";
constexpr int Expired = 403; // the user hears that he has to sign in again

// Holds the body by reference, so it is good only while the answer is being handled.
struct Heard {
    int status;
    const rapidjson::Document& body;
};

void answer(const Call& call, int status, const rapidjson::Document& body) {
    if (call.onAnswered) call.onAnswered();
    if (status != 200) {
        // A null failureTip keeps a failure quiet; onFailed runs in either case.
        if (call.failureTip && status != Expired) MessageController::tipRes("main", call.failureTip);
        if (call.onFailed) call.onFailed();
        return;
    }
    Reply reply{body};
    if (call.keys.code) reply.code = JsonUtil::getInt(body, call.keys.code);
    if (call.keys.message) reply.message = JsonUtil::getString(body, call.keys.message);
    if (const auto& handler = reply.code == 0 ? call.onSuccess : call.onRefused) handler(reply);
}

} // namespace

void Reply::runMessage() const { fn::FunctionFactory::getInstance()->invoke(message, fn::Source::Server); }

std::string pathSegment(std::string_view text) {
    std::string segment = qel::StringUtil::urlEncode(text);
    // "a b+c" comes encoded as "a+b%2Bc" and leaves as "a%20b%2Bc": a real plus is already "%2B"
    // and is not touched.
    for (std::size_t plus = segment.find('+'); plus != segment.npos; plus = segment.find('+', plus))
        segment.replace(plus, 1, "%20"); // only a query writes blanks as "+"
    return segment;
}

void ask(Call call) {
    std::string path = call.path;
    if (const std::size_t mark = path.find(IdMark); mark != path.npos) {
        // An empty or dotted segment would lead to another path. The call ends here, and none of
        // its handlers runs.
        if (call.id.empty() || call.id == "." || call.id == "..") {
            engine::log("No id for %s", path.c_str());
            return;
        }
        path.replace(mark, IdMark.size(), pathSegment(call.id));
    }

    // Copied out first, since the lambda below takes the whole call with it.
    const Method method = call.method;
    const bool useCache = call.useCache;
    const bool changesCoins = call.changesCoins;
    qel::Owner owner = call.owner;
    qel::QELDirector::Params values = std::move(call.values);
    qel::QELDirector* director = qel::QELDirector::getInstance();
    std::function<void(const Heard&)> hear = [call = std::move(call)](const Heard& heard) {
        answer(call, heard.status, heard.body);
    };
    if (changesCoins) { // the answer matters to others than its screen
        // The owner now guards the handlers alone. The request goes out without one, so the
        // refresh still comes when the screen has closed.
        hear = director->whileOwned(std::exchange(owner, {}), std::move(hear));
        UserManager::getInstance()->needRefresh = true;
    }
    const auto reply =
        UserManager::getInstance()->forThisUser([hear, changesCoins](int status, rapidjson::Document& body) {
            hear({status, body});
            if (changesCoins) GameServices::refreshScore();
        });
    switch (method) {
    case Method::Get:
        return director->httpGetJson(path, std::move(values), reply, owner, useCache);
    case Method::Post:
        return director->httpPostGetJson(path, std::move(values), reply, owner);
    case Method::Delete:
        return director->httpDeleteGetJson(path, std::move(values), reply, owner);
    }
}

} // namespace service
