// The director's HTTP requests.
#include "framework/QELDirector.h"

#include "engine/net/Mask.h"
#include "framework/JsonUtil.h"
#include "framework/LogMask.h"

namespace qel {

namespace {

using Method = engine::HttpRequest::Method;

// Used for the query of a GET as well as for the body of the other methods, so a change here also
// changes the keys of the cache. The pairs a=1 and b=2 become "a=1&b=2"; no pairs give "".
std::string formText(const QELDirector::Params& params) {
    std::string text;
    for (const auto& [name, value] : params) {
        if (!text.empty()) text += '&';
        text += name + '=' + value;
    }
    return text;
}

// For the log alone: the request itself carries the enum value.
const char* nameOf(Method method) {
    switch (method) {
    case Method::Get:
        return "GET";
    case Method::Post:
        return "POST";
    case Method::Put:
        return "PUT";
    case Method::Delete:
        return "DEL";
    }
    return "";
}

bool isWholeAddress(const std::string& url) { return url.starts_with("http://") || url.starts_with("https://"); }

} // namespace

// The result is also the key in httpCache_, so httpGet() and httpGetJson() must both build it here
// from the same url and params. With a=1, "/list" becomes httpBaseUrl followed by "/list?a=1".
std::string QELDirector::addressOf(const std::string& url, const Params& params) const {
    const std::string address = isWholeAddress(url) ? url : httpBaseUrl + url;
    return params.empty() ? address : address + '?' + formText(params);
}

// Without the cache, the old reply is dropped and the new one is not kept. On a hit the callback
// runs before this method returns, without whileOwned(), so callers must be ready for it at once.
// A miss sends the request and keeps the reply.
void QELDirector::httpGet(const std::string& url, Params params, HttpCallback callback, Owner owner, bool useCache) {
    const std::string address = addressOf(url, params);
    // Built apart from the address because only the log may be masked; the request and the cache
    // need the real values.
    std::string shown = engine::maskSession(addressOf(url, {}));
    if (!params.empty()) shown += '?' + maskForm(url, params);

    if (!useCache) {
        httpCache_.erase(address);
    } else if (const auto cached = httpCache_.find(address); cached != httpCache_.end()) {
        engine::log("GET Cache %s", shown.c_str());
        engine::HttpResponse response;
        response.status = 200;
        // A copy, since the callback may erase the entry while it still reads the response, as
        // httpGetJson() does with an unreadable body.
        response.body = cached->second;
        if (callback) callback(response);
        return;
    } else {
        callback = [this, address, callback = std::move(callback)](const engine::HttpResponse& response) {
            // Stored before the callback runs: httpGetJson() relies on this order, as it erases
            // afterwards what proved unreadable. Other statuses are not kept, so a failed request
            // is sent again next time.
            if (response.status == 200) httpCache_[address] = response.body;
            if (callback) callback(response);
        };
    }
    engine::log("GET %s", shown.c_str());
    send(Method::Get, address, {}, whileOwned(owner, std::move(callback)));
}

// Passes the callback on as it is, so callers wrap it with whileOwned() first.
void QELDirector::send(Method method, const std::string& address, std::string form, HttpCallback callback,
                       std::vector<std::string> headers) {
    engine::HttpRequest request;
    request.method = method;
    request.url = address;
    request.body = std::move(form);
    request.headers = std::move(headers);
    engine::http().send(std::move(request), std::move(callback));
}

// Shared by POST, PUT and DELETE. The parameters travel in the body, and url is always put behind
// httpBaseUrl, even where GET would accept a whole address. httpCache_ is not touched: a cached
// GET keeps its reply after a POST to the same address.
void QELDirector::sendForm(Method method, const std::string& url, const Params& form, HttpCallback callback,
                           Owner owner, std::vector<std::string> headers) {
    engine::log("%s %s", nameOf(method), engine::maskSession(httpBaseUrl + url).c_str());
    send(method, httpBaseUrl + url, formText(form), whileOwned(owner, std::move(callback)), std::move(headers));
    engine::log("form:%s", maskForm(url, form).c_str());
}

void QELDirector::httpPost(const std::string& url, Params params, HttpCallback callback, Owner owner,
                           std::vector<std::string> headers) {
    sendForm(Method::Post, url, params, std::move(callback), owner, std::move(headers));
}

void QELDirector::httpPut(const std::string& url, Params params, HttpCallback callback, Owner owner) {
    sendForm(Method::Put, url, params, std::move(callback), owner);
}

void QELDirector::httpDelete(const std::string& url, Params params, HttpCallback callback, Owner owner) {
    sendForm(Method::Delete, url, params, std::move(callback), owner);
}

QELDirector::HttpCallback QELDirector::readJson(const std::string& url, HttpJsonCallback callback) {
    // mutings_ is copied when the request is made and compared when the reply comes. If it has
    // changed meanwhile, the status handler is skipped, but the callback still runs.
    return [this, url, mutings = mutings_, callback = std::move(callback)](const engine::HttpResponse& response) {
        const auto entry = httpStatusHandlers.find(response.status);
        if (entry != httpStatusHandlers.end() && mutings == mutings_) {
            const auto handler = entry->second; // it may take itself out of the table
            if (handler) handler(response.status);
        }
        // The callback gets the HTTP status, except that a 200 turns into 600 when the body does
        // not parse and into 601 when it is neither object nor array, such as a bare 5. For other
        // statuses doc stays null, so callbacks must check the code first.
        int code = response.status;
        rapidjson::Document doc;
        if (code == 200) {
            engine::log("httpresponse %s", maskReply(url, response.body).c_str());
            doc = JsonUtil::getDocument(response.body);
            if (doc.HasParseError())
                code = 600;
            else if (!doc.IsObject() && !doc.IsArray())
                code = 601;
        } else {
            engine::log("http status %d for %s", code, engine::maskSession(url).c_str());
        }
        if (callback) callback(code, doc);
    };
}

void QELDirector::httpGetJson(const std::string& url, Params params, HttpJsonCallback callback, Owner owner,
                              bool useCache) {
    // What could not be read is asked for again the next time: it may have come from a network that wants to be signed
    // in to first.
    auto forgetting = [this, address = addressOf(url, params),
                       callback = std::move(callback)](int code, rapidjson::Document& doc) {
        // Codes 600 and 601 count here too, although httpGet() has stored that reply for its
        // status 200. Erasing first lets the callback ask again at once.
        if (code != 200) httpCache_.erase(address);
        if (callback) callback(code, doc);
    };
    httpGet(url, std::move(params), readJson(url, std::move(forgetting)), owner, useCache);
}

void QELDirector::httpGetJson(const std::string& url, HttpJsonCallback callback, Owner owner, bool useCache) {
    httpGetJson(url, {}, std::move(callback), owner, useCache);
}

void QELDirector::httpPostGetJson(const std::string& url, Params params, HttpJsonCallback callback, Owner owner,
                                  std::vector<std::string> headers) {
    httpPost(url, std::move(params), readJson(url, std::move(callback)), owner, std::move(headers));
}

void QELDirector::httpPostGetJson(const std::string& url, HttpJsonCallback callback, Owner owner) {
    httpPostGetJson(url, {}, std::move(callback), owner);
}

void QELDirector::httpPutGetJson(const std::string& url, Params params, HttpJsonCallback callback, Owner owner) {
    httpPut(url, std::move(params), readJson(url, std::move(callback)), owner);
}

void QELDirector::httpDeleteGetJson(const std::string& url, Params params, HttpJsonCallback callback, Owner owner) {
    httpDelete(url, std::move(params), readJson(url, std::move(callback)), owner);
}

// The entries are sorted by owner, then by number, so those of one owner lie side by side between
// the two bounds.
void QELDirector::cancelHttpRequest(Owner owner) {
    if (!owner) return;
    awaited_.erase(awaited_.lower_bound({owner, 0}), awaited_.lower_bound({owner, ~std::uint64_t{0}}));
}

// Says whether the owner has entries left in awaited_; an owner who awaits nothing gives false.
// The bound may land on the next owner's entry, hence the comparison.
bool QELDirector::isValidTarget(Owner owner) const {
    const auto awaited = awaited_.lower_bound({owner, 0});
    return awaited != awaited_.end() && awaited->first == owner;
}

} // namespace qel
