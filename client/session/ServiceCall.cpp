#include "session/ServiceCall.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/GameServices.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"

namespace service {

namespace {

constexpr std::string_view IdMark = "{id}";
constexpr int Expired = 403; // the user hears that he has to sign in again

void answer(const Call& call, int status, const rapidjson::Document& body) {
    if (call.onAnswered) call.onAnswered();
    if (status != 200) {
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
    for (std::size_t plus = segment.find('+'); plus != segment.npos; plus = segment.find('+', plus))
        segment.replace(plus, 1, "%20"); // only a query writes blanks as "+"
    return segment;
}

void ask(Call call) {
    std::string path = call.path;
    if (const std::size_t mark = path.find(IdMark); mark != path.npos) {
        if (call.id.empty() || call.id == "." || call.id == "..") {
            engine::log("No id for %s", path.c_str());
            return;
        }
        path.replace(mark, IdMark.size(), pathSegment(call.id));
    }

    const Method method = call.method;
    const qel::Owner owner = call.owner;
    const bool useCache = call.useCache;
    qel::QELDirector::Params values = std::move(call.values);
    if (call.changesCoins) UserManager::getInstance()->needRefresh = true;
    const auto reply =
        UserManager::getInstance()->forThisUser([call = std::move(call)](int status, rapidjson::Document& body) {
            answer(call, status, body);
            if (call.changesCoins) GameServices::refreshScore();
        });
    qel::QELDirector* director = qel::QELDirector::getInstance();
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
